/*
 * Drives the edit mode of the note page in a real browser: the Markdown field with its preview,
 * the tags, the title, the keywords and the summary. `beforeEach` builds a small note library and
 * tag store in memory, opens the page and enters edit mode. The tests then act through the page
 * and mostly compare what its controller holds. A note pushed into `stored` plays a change that
 * comes from outside the page.
 */
import { BehaviorSubject, Subject } from 'rxjs';
import { beforeEach, expect, test, vi } from 'vitest';
import { page as browser, cdp, userEvent } from 'vitest/browser';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { NoteProvider } from '@/data/note/note_provider';
import type { TagProvider } from '@/data/note/tag_provider';
import { NoteSupplementProvider } from '@/data/supplement/note_supplement_provider';
import { TagController } from '@/data/tag_controller';
import { NoteModel } from '@/models/note_model';
import { QuestionCategory, QuestionModel } from '@/models/question_model';
import { TagCategory, TagModel } from '@/models/tag_model';
import { newNote } from '@/testing/records';
import { testScreen } from '@/testing/test_screen';
import { isOnScreen, scrollToPlace } from '@/widgets/screen_places';
import { NoteController } from '../shared/note_controller';
import { NoteDetailController } from './note_detail_controller';
import { page } from './note_detail_view';

const createTag = (id: number, name: string, category: TagCategory) => new TagModel({ id, name, category });
const tags = [
  createTag(1, '数学', TagCategory.subject),
  createTag(2, '物理', TagCategory.subject),
  createTag(3, '已掌握', TagCategory.mastery),
  createTag(4, '不懂', TagCategory.mastery),
  createTag(5, '错题', TagCategory.custom),
];
const time = new Date(2027, 0, 1);
/**
 * One tag of each kind: the subject 数学, the level 已掌握 and the custom 错题.
 */
const note = new NoteModel({
  ...{ id: 1, title: '原题', content: '甲乙丙', keywords: ['圆'], createTime: time, updateTime: time },
  tags: [tags[0]!, tags[2]!, tags[4]!],
});
/**
 * Hands the latest note to whoever subscribes, however late.
 */
let stored: BehaviorSubject<NoteModel>;
let controller: NoteDetailController;

beforeEach(async () => {
  // A subject can't have the name of another tag.
  const world = await testScreen({ stores: true, expectedErrors: /taken/ });
  stored = new BehaviorSubject(note);
  // These two members do for the whole NoteController, hence the cast below.
  const library = { noteProvider: { getNote: async () => stored.value }, onNote: () => stored };
  world.put(NoteController, library as unknown as NoteController);
  // A copy, so that a subject added by one test is unknown to the next.
  const known = [...tags];
  const writtenIds = new Subject<null>();
  const store = {
    getTags: async () => [...known],
    writtenIds,
    saveTag: async ({ name, category }: TagModel) => {
      // The message must match `expectedErrors` above.
      if (known.some((tag) => tag.name === name)) throw new Error('taken');
      known.push(createTag(9, name, category));
      // Comes after the push, so that whoever reads the tags upon it finds the new one.
      writtenIds.next(null);
      return known.at(-1);
    },
  };
  world.put(TagController, new TagController(store as unknown as TagProvider));
  const handle = navigator.to(page, { arguments: { noteId: 1 } });
  // Taken from the page's own scope, so the tests see the very controller that the page uses.
  controller = handle.scope.find(NoteDetailController);
  await button('编辑笔记').click();
});

/**
 * Exact, because some names contain others: 编辑 is also part of 编辑笔记, and 取消 of 取消编辑.
 */
const button = (name: string) => browser.getByRole('button', { name, exact: true });
const names = () => controller.editedTags.map(({ name }) => name);

test('what the note gets while a page covers the field stands there afterwards', async () => {
  const field = browser.getByLabelText('正文');
  // Taken while the page is in front; its visibility tells later when the page is covered.
  const tool = button('粗体').element();
  const above = navigator.to({ view: () => <p>助教</p> });
  await expect.poll(() => tool.checkVisibility()).toBe(false);
  // Arrives while the field is covered, so it must be caught up with when the page comes back.
  stored.next(note.copyWith({ content: '甲乙丙\n新段落' }));
  above.close();
  await expect.element(field).toHaveValue('甲乙丙\n新段落');
});

test('a tool encloses what is selected, can be undone, and ends what is being composed', async () => {
  const field = browser.getByLabelText('正文');
  stored.next(note.copyWith({ content: '甲乙丙丁' }));
  // A tap near the first character of the preview opens the field.
  await browser.getByText('甲乙丙丁').click({ position: { x: 2, y: 2 } });
  await expect.element(field).toHaveValue('甲乙丙丁');
  const element = field.element() as HTMLTextAreaElement;
  expect(document.activeElement).toBe(element);

  // Offsets 1 to 3 hold 乙丙.
  element.setSelectionRange(1, 3);
  await button('粗体').click();
  expect(controller.editedContent).toBe('甲**乙丙**丁');
  await userEvent.keyboard('{Control>}z{/Control}');
  expect(controller.editedContent).toBe('甲乙丙丁');

  element.setSelectionRange(4, 4);
  // Leaves "wu" as an unfinished word of an input method at the end of the text. The tool must
  // keep it and write behind it.
  await cdp().send('Input.imeSetComposition', { text: 'wu', selectionStart: 2, selectionEnd: 2 });
  await button('分隔线').click();
  expect(controller.editedContent).toBe('甲乙丙丁wu\n---\n');
  await button('预览').click();
  await expect.element(browser.getByText('甲乙丙丁wu')).toBeVisible();
  // Pressed in the preview: the field opens first, at the last cursor, so the "# " lands at the
  // end.
  await button('标题').click();
  expect(controller.editedContent).toBe('甲乙丙丁wu\n---\n# ');
});

test('marks are drawn in the preview, and while the text is written they stay with their passages', async () => {
  const question = '关于以下内容: "质量"，为什么？';
  const category = QuestionCategory.noteQuestion;
  await registry.find(NoteProvider).saveNote(newNote());
  const asked = new QuestionModel({ noteId: 1, question, answer: '答', category });
  // The id must be 1, since the text below refers to the question as q^1^.
  expect(await registry.find(NoteSupplementProvider).saveQuestion(asked)).toBe(1);
  stored.next(note.copyWith({ content: 'q^1^质量是属性，==idea|||惯性|||idea-2==也是' }));
  await button('取消编辑').click();
  await button('编辑笔记').click();
  await expect.element(browser.getByText('惯性', { exact: true })).toHaveStyle({ borderBottomStyle: 'solid' });
  await browser.getByText('也是').click({ position: { x: 1, y: 5 } });
  const field = browser.getByLabelText('正文');
  // Neither the q^1^ nor the signs around 惯性 are in the field.
  await expect.element(field).toHaveValue('质量是属性，惯性也是');
  await userEvent.keyboard('{Home}力学的');
  // Typed at the start of the line, the words go before the mark, which stays with 质量.
  expect(controller.editedContent).toBe('力学的q^1^质量是属性，==idea|||惯性|||idea-2==也是');
  // The field now reads 力学的质量是属性，惯性也是, so 3 to 5 is 质量. Its mark goes with it, the one around 惯性
  // stays.
  (field.element() as HTMLTextAreaElement).setSelectionRange(3, 5);
  await userEvent.keyboard('{Delete}');
  expect(controller.editedContent).toBe('力学的是属性，==idea|||惯性|||idea-2==也是');
});

/** The place of these words in the preview. */
function shown(words: string): Range {
  // Goes through the text nodes in order, so the words must lie within a single one.
  const texts = document.createTreeWalker(document.querySelector('main')!, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) {
    const at = texts.currentNode.nodeValue!.indexOf(words);
    if (at < 0) continue;
    const range = document.createRange();
    range.setStart(texts.currentNode, at);
    range.setEnd(texts.currentNode, at + words.length);
    return range;
  }
  // Throws, so that `vi.waitFor` tries again until the words are there.
  throw new Error(`"${words}" is not shown`);
}

test('the cursor is where the student is, and the preview shows what was being written', async () => {
  const table = '| 量 | 单位 |\n|---|---|\n| 力 | N |\n| 功 | J |';
  // Bold words, formulas and tables take other lengths in the Markdown than on the screen, so a
  // position that is merely counted over would soon be wrong.
  const paragraphs = Array.from({ length: 80 }, (_, n) => `第${n}段 **功率** $P=\\frac{W}{t}$ 尾${n}。\n\n${table}`);
  stored.next(note.copyWith({ content: paragraphs.join('\n\n') }));
  const field = browser.getByLabelText('正文').element() as HTMLTextAreaElement;
  // The four characters before the cursor and the four after it.
  const written = () => field.value.slice(field.selectionStart - 4, field.selectionStart + 4);
  await vi.waitFor(() => shown('尾79。'));
  await button('编辑').click();
  expect(field.selectionStart, 'the first paragraph on the screen').toBe(0);
  await button('预览').click();

  await scrollToPlace(shown('尾60。'));
  const paragraph = shown('尾60。').startContainer.parentElement!;
  // The tap goes one pixel into "60。", so the cursor belongs between 尾 and 60: "}$ 尾" before it
  // and "60。" with the line break after it.
  const [words, box] = [shown('60。').getBoundingClientRect(), paragraph.getBoundingClientRect()];
  const position = { x: words.left - box.left + 1, y: words.top - box.top + words.height / 2 };
  await browser.elementLocator(paragraph).click({ position });
  expect(written()).toBe('}$ 尾60。\n');

  // Puts the cursor before 尾30。, far from paragraph 60, so the preview has to scroll to show it.
  field.setSelectionRange(field.value.indexOf('尾30。'), field.value.indexOf('尾30。'));
  await button('预览').click();
  await vi.waitFor(() => expect(isOnScreen(shown('尾30。'))).toBe(true));
  await button('编辑').click();
  expect(written(), 'still on the screen').toBe('t}$ 尾30。');
  await button('预览').click();
  // Paragraph 30 is off the screen now, so the last cursor no longer counts and the visible text
  // decides.
  await scrollToPlace(shown('尾70。'));
  await button('编辑').click();
  // Only a lower bound, as the exact paragraph depends on how much fits on the screen.
  expect(Number(/第(\d+)段/.exec(field.value.slice(field.selectionStart))![1])).toBeGreaterThan(65);
});

test('a note has one subject and one level, and a new subject is stored at once', async () => {
  await button('已掌握').click();
  const levels = browser.getByRole('dialog').getByRole('button');
  // The store lists these two the other way round.
  expect(levels.elements().map(({ textContent }) => textContent)).toEqual(['不懂', '已掌握']);
  await button('不懂').click();
  // The new level replaces the old one and comes last.
  expect(names()).toEqual(['数学', '错题', '不懂']);

  await button('移除数学').click();
  await button('+ 选择学科').click();
  await button('+ 添加新学科').click();
  const field = browser.getByLabelText('输入学科名称');
  // The first name is taken, and the dialog stays open for the second try. The second loses its
  // spaces.
  for (const [name, message] of [
    ['错题', '添加标签失败'],
    [' 日语 ', '新学科标签已添加并选中: 日语'],
  ] as const) {
    await field.fill(name);
    await button('添加').click();
    await vi.waitFor(() => expect(navigator.snackbars.at(-1)?.message).toBe(message));
  }
  expect(names()).toEqual(['错题', '不懂', '日语']);
  // The TagController knows the subject although the note itself hasn't been saved.
  expect(registry.find(TagController).subjectTags.map(({ name }) => name)).toContain('日语');
});

test('title, keywords and summary are shown as they were edited', async () => {
  const title = browser.getByRole('textbox', { name: '标题' });
  await expect.element(title).toHaveFocus();
  // The cursor stands behind the old title, so 二 is added to it. Enter leaves the field and no
  // line break.
  await userEvent.keyboard('二{Enter}');
  expect(controller.editedTitle).toBe('原题二');
  await expect.element(title).not.toHaveFocus();

  await button('移除圆').click();
  expect(button('移除圆').elements()).toHaveLength(0);
  await button('+ 添加关键词').click();
  await browser.getByLabelText('输入关键词').fill('切');
  // Cancelling keeps what was typed as a draft, which the next prompt shows again.
  await button('取消').click();
  await button('+ 添加关键词').click();
  await expect.element(browser.getByLabelText('输入关键词')).toHaveValue('切');
  await browser.getByLabelText('输入关键词').fill(' 切线 ');
  await userEvent.keyboard('{Enter}');
  await expect.element(button('移除切线')).toBeVisible();
  // Stored without the spaces around it, and 圆 is gone.
  expect(controller.editedKeywords).toEqual(['切线']);

  await browser.getByLabelText('摘要').fill('新摘要');
  expect(controller.editedSummary).toBe('新摘要');
});
