/*
 * Draws stored notes in a browser and checks the way from a selection to a mark and back.
 * Selections are set in the page, read as places in numbered paragraphs and turned into Markdown,
 * which then goes to the clipboard, a feature's screen or the stored note. NoteView follows the
 * store, so a written or removed mark shows up by itself; tests that go on in the page poll for
 * that redraw first.
 */
import { useEffect, useState } from 'react';
import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { page as browser, userEvent } from 'vitest/browser';
import { navigator } from '@/core/navigator';
import { changeMarks } from '@/data/note/note_marks';
import { NoteProvider } from '@/data/note/note_provider';
import { annotatedLists } from '@/markdown_text/component_lists';
import { MarkdownOperation } from '@/markdown_text/markup_format';
import { parseMarkdown } from '@/markdown_text/parsed_markdown';
import { markedText } from '@/markdown_text/passage_mark';
import { readSpans, sizeOf } from '@/markdown_text/read_spans';
import { notes as schoolNotes } from '@/markdown_text/school_notes';
import { MemoryClipboard } from '@/platform/memory_platform';
import { copySelection } from '@/testing/paste';
import { newNote } from '@/testing/records';
import { type TestScreen, testScreen } from '@/testing/test_screen';
import { loadFormulaRenderer } from '@/widgets/katex/formula';
import { MarkdownStyleProvider } from '../markdown_style_provider';
import { IdeaScreens, PassageQuestions, QuestionScreens } from './note_screens';
import { readNoteSelection } from './note_selection';
import { removeMark } from './remove_mark';
import { readPlaces } from './view_places';

let world: TestScreen;
let notes: NoteProvider;

beforeAll(async () => {
  await loadFormulaRenderer();
});

beforeEach(async () => {
  world = await testScreen({ stores: true });
  notes = world.find(NoteProvider);
});

/** As the note's page shows it. */
function NoteView({ id, content }: { id: number; content: string }) {
  const [text, setText] = useState(content);
  // Takes over each text the store reports; without this the view would keep the text it was
  // opened with.
  useEffect(() => {
    const following = notes.onNote(id).subscribe((note) => setText(note!.content));
    return () => following.unsubscribe();
  }, [id]);
  return MarkdownStyleProvider.buildInteractiveMarkdown(text, id);
}

/** Opens the note and gives its view. */
async function openNote(content: string) {
  const id = await notes.saveNote(newNote({ content }));
  navigator.to({ view: () => <NoteView id={id} content={content} /> });
  await expect.element(browser.getByText(/\S/).first()).toBeVisible();
  // The last match is taken because an earlier page can still be in the document; the paragraph's
  // parent serves as the view.
  const view = await vi.waitUntil(() => [...document.querySelectorAll('[data-md-id=md_paragraph_0]')].at(-1));
  return { id, view: view.parentElement!, stored: async () => (await notes.getNote(id))!.content };
}

/** Where the text stands in the view for the n-th time, formulas aside. */
function find(view: Element, text: string, count = 1): [Text, number] {
  const walker = document.createTreeWalker(view, NodeFilter.SHOW_TEXT);
  for (let node = walker.nextNode() as Text | null; node; node = walker.nextNode() as Text | null) {
    // Text in an embed is passed over, so the x of a formula does not count as an occurrence.
    if (node.parentElement!.closest('[data-embed]')) continue;
    for (let at = node.data.indexOf(text); at >= 0; at = node.data.indexOf(text, at + 1)) {
      // The count runs down over the whole view, not per node: with x in three nodes, a count of 2
      // gives the second.
      if (--count === 0) return [node, at];
    }
  }
  throw new Error(`"${text}" is not shown`);
}

function select(view: Element, first: string, last = first, count = 1): void {
  const [end, at] = find(view, last, count);
  document.getSelection()!.setBaseAndExtent(...find(view, first, count), end, at + last.length);
}

const toolbar = browser.getByRole('toolbar');
// A sheet that is still moving out lies below the one that opened after it.
const button = (name: string) => browser.getByRole('button', { name, exact: true }).last();
const copied = () => world.find(MemoryClipboard).text;

test('the keyboard copies what the toolbar does, with formulas and all numbers of a list', async () => {
  const { view } = await openNote('1. 动能 $\\frac12mv^2$\n2. 势能\n\n完');
  select(view, '动能', '势能');
  // Listens before the copy is made, and once only, so that the promise gets the data of this
  // copy.
  const copied = new Promise((resolve) => {
    document.addEventListener('copy', ({ clipboardData }) => resolve(clipboardData!.getData('text/plain')), {
      once: true,
    });
  });
  await copySelection();
  expect(await copied).toBe('1. 动能 $\\frac12mv^2$\n2. 势能');
});

test('the toolbar acts on the present selection, however it was made, and never on an earlier one', async () => {
  const { view } = await openNote('设 $x^2$ 为 **实数**\n\n- 甲\n- 乙丙\n\n| 丁 | 戊 |\n|---|---|\n| 己 | 庚 |');
  select(view, '为 ', '实');
  await button('复制').click();
  expect(copied()).toBe('为 实');
  await expect.element(toolbar).not.toBeInTheDocument();

  select(view, '设', '乙');
  await expect.element(toolbar).toBeVisible();
  select(view, '己', '庚');
  // One timer turn lets the selection change arrive. The toolbar must be gone by then, and the
  // click below waits until it is back.
  await new Promise((resolve) => setTimeout(resolve));
  await expect.element(toolbar).not.toBeInTheDocument();
  await button('复制').click();
  expect(copied()).toBe('己\t庚');

  select(view, '设', '乙');
  await button('复制').click();
  // The formula comes back in its source form, while the bold signs and the dashes of the list are
  // left out.
  expect(copied()).toBe('设 $x^2$ 为 实数\n\n甲\n乙');
  // Selects only what is drawn inside the formula, which still has to be copied as its whole
  // source.
  document.getSelection()!.selectAllChildren(view.querySelector('[data-embed]')!);
  await button('复制').click();
  expect(copied()).toBe('$x^2$');
});

test('the page counts the characters of school notes as their text does', async () => {
  for (const [subject, text] of Object.entries(schoolNotes)) {
    const { view } = await openNote(text);
    for (const { number, spans } of parseMarkdown(text, annotatedLists).paragraphs) {
      const paragraph = view.querySelector(`[data-md-id=md_paragraph_${number}]`);
      // A parsed paragraph that has no element under its number is skipped and does not fail the
      // test.
      if (!paragraph) continue;
      document.getSelection()!.selectAllChildren(paragraph);
      // The sizes of the pieces add up to the offset where a selection of the whole paragraph must
      // end.
      const offset = readSpans(spans).reduce((sum, piece) => sum + sizeOf(piece), 0);
      const end = { paragraph: number, offset };
      expect(readPlaces(view, document.getSelection()), subject).toEqual({
        start: { paragraph: number, offset: 0 },
        end,
      });
    }
  }
});

test('the numbers of a list are not counted either where only WebKit’s own names are known', async () => {
  const { view } = await openNote('1. 惯性是物体的性质');
  const styleOf = window.getComputedStyle;
  vi.spyOn(window, 'getComputedStyle').mockImplementation((element, pseudo) => {
    const style = styleOf(element, pseudo);
    return new Proxy(style, {
      get: (_, name) => {
        // Reads as undefined, as in a browser that knows only a prefixed name, so the list number
        // has to be recognised as unselectable without it.
        const value = name === 'userSelect' ? undefined : Reflect.get(style, name);
        // Methods are bound to the real style, since the browser refuses to run them on a proxy.
        return typeof value === 'function' ? value.bind(style) : value;
      },
    });
  });
  select(view, '惯性');
  expect(readNoteSelection(view, '1. 惯性是物体的性质')!.text).toBe('惯性');
});

test('marks go where the text was selected, and taken out again leave the note as it was', async () => {
  // Each repeat has one x that find counts, as the one in the formula is skipped. So 1 to 100 lie
  // before the list, 101 to 104 in it and 105 to 108 in the table.
  const around = '设 x 为 $x$，'.repeat(100);
  const text = `${around}\n\n- x 与 **x**\n- x，$\\frac{x}{2}$ 与 x\n\n| x | x |\n|---|---|\n| x | x |\n\n${around}`;
  const { id, view, stored } = await openNote(text);
  let marks = 0;
  const mark = async (count: number, operation: MarkdownOperation, markId: string) => {
    select(view, 'x', 'x', count);
    // Reads against the Markdown as stored now, since earlier marks have changed it but not the
    // words on the page.
    const selected = readNoteSelection(view, await stored())!;
    await notes.updateNote(
      id,
      changeMarks((markdown) => markedText(markdown, selected, operation, markId)),
    );
    // Waits for the redraw, which could otherwise upset the next selection.
    await expect.poll(() => view.querySelectorAll('[data-mark]').length).toBe(++marks);
  };
  await mark(104, MarkdownOperation.highlight, '1');
  // 102 is the x in bold, in front of the mark just set at 104; the new signs must go inside the
  // bold ones.
  await mark(102, MarkdownOperation.association, 'idea-2');
  expect(await stored()).toMatch(
    /- x 与 \*\*==association\|\|\|x\|\|\|idea-2==\*\*\n- x，\$[^$]+\$ 与 hp\^h-1\^xhs\^h-1\^\n/,
  );
  // 108 is the last cell of the table: a highlight is taken there, while an idea is not.
  await mark(108, MarkdownOperation.highlight, '3');
  expect(await stored()).toMatch(/\n\| x \| hp[^|]+ \|\n\n/);

  // The highlights go one by one in page order, first the one in the list, by way of the keyboard
  // and the menu.
  for (let left = 2; left > 0; left--) {
    const highlight = () => document.querySelectorAll<HTMLElement>('[data-mark=highlight]');
    expect(highlight()).toHaveLength(left);
    // Its words are its button, since it has no sign.
    highlight()[0]!.querySelector<HTMLElement>('[role=button]')!.focus();
    await userEvent.keyboard('{Enter}');
    await button('清除高亮').click();
    await expect.poll(() => highlight().length).toBe(left - 1);
  }
  await removeMark(id, MarkdownOperation.association, 'idea-2');
  expect(await stored()).toBe(text);
});

test('question marks are numbered by their place, however often they are drawn', async () => {
  const { id } = await openNote('q^5^甲\n- q^6^乙\n\n==idea|||丙|||idea-1==\n\n> q^7^丁 q^8^戊');
  const numbers = () => [...document.querySelectorAll('[data-mark] sup')].map((sup) => sup.textContent);
  // The ids 5 to 8 play no part, and the idea in between takes no number.
  expect(numbers()).toEqual(['1', '2', '3', '4']);
  await removeMark(id, MarkdownOperation.question, '5');
  await expect.poll(numbers).toEqual(['1', '2', '3']);
  navigator.to({ view: () => MarkdownStyleProvider.buildReadingModeMarkdownWithMarkup('q^1^甲') });
  // The first page is still in the document, so its three numbers come before the new view, which
  // starts at 1 again.
  await expect.poll(numbers).toEqual(['1', '2', '3', '1']);
});

test('marks open what their feature has, and say so where there is none', async () => {
  const open = vi.fn(async () => {});
  world.put(IdeaScreens, { open });
  // The second idea has no id, which leads to the notice instead of a screen.
  await openNote('==idea|||甲|||idea-42== ==idea|||乙== \n\nq^7^丙');
  const sign = (name: string, place: number) => browser.getByRole('button', { name }).nth(place);
  await sign('想法标记', 0).click();
  expect(open).toHaveBeenCalledWith(42, '甲');
  await sign('想法标记', 1).click();
  await expect.element(browser.getByText('无法获取想法详情')).toBeVisible();
  navigator.snackbars[0]!.close();
  await sign('问题标记', 0).click();
  await expect.element(browser.getByText('这项功能还没有开放')).toBeVisible();

  // Registered only now: the screen is looked up at the tap, so the mark already drawn can open
  // it.
  world.put(QuestionScreens, { open });
  await sign('问题标记', 0).click();
  expect(open).toHaveBeenLastCalledWith(7, '丙');
});

test('what is stored about a passage can be marked where it stands, but not in a table', async () => {
  const { question, idea } = MarkdownOperation;
  const write = vi.fn<IdeaScreens['write']>();
  const ask = vi.fn<PassageQuestions['ask']>();
  world.put(IdeaScreens, { write });
  world.put(PassageQuestions, { ask });
  const { id, view, stored } = await openNote('惯性与 质量\n\n| 力 | 功 |\n|---|---|\n| 能 | 热 |');
  const content = await stored();
  select(view, '惯性');
  await button('写想法').click();
  expect(write).toHaveBeenCalledWith(id, expect.objectContaining({ text: '惯性' }));
  // The selection was read before 新的 came in front, and its mark must still land on 惯性.
  expect(markedText(`新的\n\n${content}`, write.mock.lastCall![1], idea, 'idea-5')).toContain(
    '==idea|||惯性|||idea-5==与',
  );
  select(view, '质量');
  await button('与AI对话').click();
  expect(markedText(content, ask.mock.lastCall![1], question, '6')).toContain('与 q^6^质量');
  // Reaches across two cells, whose texts are joined by a tab. The screen still gets the passage,
  // but no mark can be written for it.
  select(view, '能', '热');
  await button('写想法').click();
  expect(write).toHaveBeenLastCalledWith(id, expect.objectContaining({ text: '能\t热' }));
  expect(markedText(content, write.mock.lastCall![1], idea, 'idea-7')).toBeNull();
});
