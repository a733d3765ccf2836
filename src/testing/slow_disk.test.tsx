/*
 * Types into the app's editors in a real browser while database transactions are held back, then
 * checks what is stored, what is kept as a draft and what the editor shows when it is opened
 * again. `beforeEach` stores two notes, an idea and a countdown, and the `editors` table says how
 * an editor is opened, found, saved and read back. `saveSlowly` leaves a save pending with 甲 in it
 * and 乙 typed after it; calling `goOn` on the disk it returns lets the transactions run.
 * `saveInPart` builds on that and makes the disk full once the first text is through.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page as browser, cdp, userEvent } from 'vitest/browser';
import { QwenProvider } from '@/ai/qwen_provider';
import { Draft } from '@/core/drafts';
import { navigator } from '@/core/navigator';
import { NoteProvider } from '@/data/note/note_provider';
import { NoteSupplementProvider } from '@/data/supplement/note_supplement_provider';
import { TagController } from '@/data/tag_controller';
import type { CountdownModel } from '@/models/countdown_model';
import { CountdownType } from '@/models/countdown_type';
import { InspirationCategory, InspirationModel } from '@/models/inspiration_model';
import { NoteFormat } from '@/models/note_model';
import { CountdownRepository } from '@/modules/countdown/countdown_repository';
import { openCreatePage } from '@/modules/countdown/create/open_create_page';
import { writeNote } from '@/modules/note/create/new_notes';
import { page as notePage } from '@/modules/note/detail/note_detail_view';
import { page as reviewPage } from '@/modules/review/immersive/immersive_review_page';
import { page as thoughtPage } from '@/modules/review/immersive/thought_input_page';
import { ideaText } from '@/modules/supplement/idea_text';
import { openIdeaInput } from '@/modules/supplement/ideas/idea_input';
import { openIdeaPage } from '@/modules/supplement/ideas/open_idea_page';
import type { Database } from '@/platform/database/database';
import { newCountdown, newNote } from './records';
import { type TestScreen, testScreen } from './test_screen';

let world: TestScreen;
let noteId: number;
let richNoteId: number;
let idea: InspirationModel;
let countdown: CountdownModel;

beforeEach(async () => {
  world = await testScreen({
    stores: true,
    expectedErrors: /元数据|回答|磁盘已满/,
    pages: {
      '/': '首页',
      '/note': notePage,
      '/review_immersive': reviewPage,
      '/thought_input': thoughtPage,
    },
  });
  // The model's stream neither yields nor ends, so no generated text or error from it can mix with
  // what the tests check.
  world.put(QwenProvider, { generateStream: () => silence() });
  await world.find(TagController).loadTags();
  const note = newNote({ title: '题', content: '惯性与质量', format: NoteFormat.markdown });
  noteId = await world.find(NoteProvider).saveNote(note);
  const document = newNote({ content: JSON.stringify([{ insert: '文\n' }]), format: NoteFormat.richText });
  richNoteId = await world.find(NoteProvider).saveNote(document);
  const ideas = world.find(NoteSupplementProvider);
  const written = new InspirationModel({ noteId, content: '想', category: InspirationCategory.textFragmentIdea });
  // Read back after saving, because the entries for stored ideas need its id.
  idea = (await ideas.getInspiration((await ideas.saveInspiration(written))!))!;
  countdown = newCountdown('考', 9);
  await world.find(CountdownRepository).createCountdown(countdown);
  navigator.toNamed('/');
});

async function* silence(): AsyncGenerator<string> {
  await new Promise(() => {});
}

/**
 * The last match is taken, since pages and dialogs can lie over others that have a button of the
 * same name. The exact name keeps 保存 from matching 保存修改.
 */
const button = (name: string) => browser.getByRole('button', { name, exact: true }).last();
const richText = () => document.querySelector<HTMLElement>('.ql-editor[contenteditable=true]');
const countdowns = async () =>
  (await (await world.find(CountdownRepository).ready).query('Countdown')).map(({ title }) => String(title));
const editNote = async (id: number) => {
  // With the note page on top, the editing button is not tapped again; the caller goes straight on
  // to the text. This is the case when a test closes the text editor and opens it a second time.
  if (navigator.topPage?.name === '/note') return;
  navigator.toNamed('/note', { arguments: { noteId: id } });
  await button('编辑笔记').click();
};
const ideas = async () => {
  const stored = await world.find(NoteSupplementProvider).getNoteInspirations(noteId);
  return stored.map(({ content }) => ideaText(content).trim());
};

interface Editor {
  open: () => unknown;
  /** What takes the typed words. */
  field: () => Element | null;
  /**
   * The exact name of the button that saves, as `button` looks it up.
   */
  save: string;
  /** The words that are stored, in whatever holds them. */
  stored: () => Promise<string[]>;
  /**
   * What `stored` returns from the setup besides the text under test. Left out where the test
   * changes the stored record itself.
   */
  before?: string[];
  /** What the field shows when the editor is opened for the next time. */
  next?: string;
}

/**
 * Returns a function so that the page is searched anew at each call. It gives null as long as no
 * such field exists, which the polls rely on.
 */
const input = (name: string) => () => browser.getByRole('textbox', { name }).query();
const selected = { text: '惯性', passage: { text: '惯性', paragraph: 0, range: { start: 0, end: 2 } } };

/**
 * The table is built when the module loads, before `beforeEach` has run. Whatever uses `noteId`,
 * `idea` or `countdown` must therefore stay inside a function and not be read into a plain field.
 */
const editors: Record<string, Editor> = {
  'a new note': {
    open: writeNote,
    field: richText,
    save: '保存',
    stored: async () => {
      const notes = [
        ...(await world.find(NoteProvider).getNotes()),
        ...(await world.find(NoteProvider).getUnfinishedNotes()),
      ];
      // Finished and unfinished notes are read together, as a new note may still be among the
      // unfinished ones. Without the two notes of the setup only the new one remains; its first
      // insert 甲乙 with a line break is trimmed to 甲乙.
      return notes
        .filter(({ id }) => ![noteId, richNoteId].includes(id!))
        .map(({ content }) => JSON.parse(content)[0].insert.trim());
    },
  },
  'a short idea': {
    open: () => openIdeaInput({ noteId }),
    field: input('想法'),
    save: '添加',
    before: ['想'],
    stored: ideas,
  },
  'an idea about a passage': {
    open: () => openIdeaPage({ noteId, selected }),
    field: richText,
    save: '保存',
    before: ['想'],
    stored: ideas,
  },
  'a stored idea': {
    open: () => openIdeaPage({ ideaId: idea.id!, isEditing: true }),
    field: richText,
    save: '保存',
    stored: ideas,
    next: '想甲乙',
  },
  'a stored short idea': {
    open: () => openIdeaInput({ noteId, idea }),
    field: input('想法'),
    save: '添加',
    stored: ideas,
    next: '想甲乙',
  },
  'a thought during a review': {
    open: () => {
      // After the input page is closed the review is still on top, so opening again must not push
      // a second review.
      if (navigator.topPage?.name !== '/review_immersive') {
        navigator.toNamed('/review_immersive', { arguments: { noteIds: [noteId] } });
      }
      navigator.toNamed('/thought_input');
    },
    field: input('想法'),
    save: '保存',
    before: ['想'],
    stored: ideas,
  },
  'a countdown': {
    open: () => openCreatePage({ type: CountdownType.exam }),
    field: input('标题'),
    save: '创建倒数日',
    before: ['考'],
    stored: countdowns,
  },
  'a stored countdown': {
    open: () => openCreatePage({ type: countdown.type, countdown }),
    field: input('标题'),
    save: '保存修改',
    stored: countdowns,
    next: '考甲乙',
  },
  "a note's title": {
    open: async () => {
      if (navigator.topPage?.name !== '/note') navigator.toNamed('/note', { arguments: { noteId } });
      await button('编辑笔记').click();
    },
    field: input('标题'),
    save: '保存',
    stored: async () => [(await world.find(NoteProvider).getNote(noteId))!.title],
    next: '题甲乙',
  },
  'the text of a stored note': {
    open: async () => {
      await editNote(richNoteId);
      await browser.getByRole('button', { name: '点击编辑富文本内容' }).click();
    },
    field: richText,
    save: '保存',
    stored: async () => [JSON.parse((await world.find(NoteProvider).getNote(richNoteId))!.content)[0].insert.trim()],
    next: '文甲乙',
  },
};

/**
 * An input has a value, the rich text only its text content. An empty value stays '' while a
 * missing field gives undefined, so polling for '' also waits until the field is there.
 */
const textOf = (field: Element | null) => (field as HTMLInputElement | null)?.value ?? field?.textContent;

/** Of what was typed, the disk has still to take the first sign when this is done. */
async function saveSlowly({ open, field, save }: Editor) {
  // Of all stores.
  const databases: Database = Object.getPrototypeOf(await world.find(NoteProvider).ready);
  // Taken before the spy replaces it, so that the replacement can still run the real transaction
  // on whichever database it was called.
  const { transaction } = databases;
  const disk = { isFull: false, goOn: () => {} };
  // One promise holds all transactions. Once it is resolved, later ones pass without delay too.
  const held = new Promise<void>((resolve) => {
    disk.goOn = resolve;
  });
  void open();
  await expect.poll(field).not.toBeNull();
  (field() as HTMLElement).focus();
  // The caret goes to the end first, so a stored 想 becomes 想甲 and not 甲想.
  await userEvent.keyboard('{Control>}{End}{/Control}甲');
  vi.spyOn(databases, 'transaction').mockImplementation(async function (this: Database, run) {
    await held;
    // Looked at after the wait, so a disk that becomes full while a transaction is held makes that
    // one fail as well.
    if (disk.isFull) throw new Error('磁盘已满');
    return transaction.call(this, run);
  } as Database['transaction']);
  await button(save).click();
  await userEvent.keyboard('乙');
  return disk;
}

const unsaved = () => Draft.names('').filter((name) => !name.endsWith('waiting'));

test.each(Object.entries(editors))(
  '%s on a slow disk is stored once, with all that was typed meanwhile',
  async (_name, editor) => {
    const { open, field, save, stored, before = [], next = '' } = editor;
    const disk = await saveSlowly(editor);
    // As long as it turns, it may have no name.
    (button(save).query() as HTMLElement | null)?.click();
    // While the save is pending, its text must not be offered as an unsaved draft.
    expect(Draft.offered('')).toEqual([]);

    navigator.top!.close();
    void open();
    await expect.poll(field).toBeNull();
    // The poll above passes as soon as the old field is gone. The pause shows that the editor
    // opened anew stays away as long as the disk is held.
    await new Promise((resolve) => setTimeout(resolve, 300));
    expect(field()).toBeNull();
    disk.goOn();
    await expect.poll(() => textOf(field())).toBe(next);
    expect(browser.getByText('已恢复未保存的内容').query()).toBeNull();
    // A stored record is changed in place, 想 to 想甲乙, while a new one joins those of before: 想 and
    // 甲乙. Both sides are sorted because the order of the records doesn't matter here.
    expect((await stored()).toSorted()).toEqual([...before, next || '甲乙'].toSorted());
    expect(unsaved()).toEqual([]);
  },
);

test.each(Object.entries(editors))(
  '%s waits on a slow disk for the word that is being composed',
  async (_name, editor) => {
    const { field, stored, before = [], next = '甲乙' } = editor;
    const disk = await saveSlowly(editor);
    await userEvent.keyboard('{Backspace}');
    // Goes through the browser's debugging protocol because plain key presses insert finished
    // text. The field now shows 甲 and the unfinished yi.
    await cdp().send('Input.imeSetComposition', { text: 'yi', selectionStart: 2, selectionEnd: 2 });
    disk.goOn();
    // Leaves the released save time to finish too early; 甲 or 甲yi would then be stored instead of
    // 甲乙.
    await new Promise((resolve) => setTimeout(resolve, 500));
    await cdp().send('Input.insertText', { text: '乙' });
    await expect.poll(field).toBeNull();
    expect((await stored()).toSorted()).toEqual([...before, next].toSorted());
    navigator.topPage!.close();
    await expect.poll(() => world.find(NoteProvider).getUnfinishedNotes()).toEqual([]);
  },
);

test.each(['a short idea', 'a thought during a review', 'a countdown'])(
  '%s that is emptied while a slow disk stores it was no failure',
  async (name) => {
    const { field, stored, before = [] } = editors[name]!;
    const disk = await saveSlowly(editors[name]!);
    // Removes 乙 and 甲, while the held save still carries 甲.
    await userEvent.keyboard('{Backspace}{Backspace}');
    disk.goOn();
    await expect.poll(async () => (await stored()).toSorted()).toEqual([...before, '甲'].toSorted());
    await expect.poll(() => Draft.offered('')).not.toEqual([]);
    // The field stays empty and no snackbar reports an error, although 甲 was stored.
    expect([textOf(field()), navigator.snackbars.map(({ title }) => title)]).toEqual(['', []]);
  },
);

test.each([
  {
    editor: "a note's title",
    open: '+ 添加关键词',
    add: '添加',
    added: async () => (await world.find(NoteProvider).getNote(noteId))!.keywords.length,
  },
  {
    editor: 'a stored countdown',
    open: '添加提醒',
    add: '确定',
    added: async () => (await world.find(CountdownRepository).getCountdown(countdown.id))!.reminders?.length,
  },
])('what is added in a dialog while a slow disk stores $editor is stored after it', async (given) => {
  const disk = await saveSlowly(editors[given.editor]!);
  await button(given.open).click();
  // A trial click waits until the button can be clicked but doesn't press it, so the dialog is
  // open before 词 is typed.
  await button(given.add).click({ trial: true });
  await userEvent.keyboard('词');
  disk.goOn();
  // Lets the editor's own save end while the dialog is still open, so that the addition comes
  // after it.
  await new Promise((resolve) => setTimeout(resolve, 300));
  await button(given.add).click();
  await expect.poll(given.added).toBe(1);
  await expect.poll(unsaved).toEqual([]);
});

/** The disk takes only the first sign. */
async function saveInPart(editor: Editor) {
  const disk = await saveSlowly(editor);
  const { keepNow } = Draft.prototype;
  // Comes between the two texts.
  const keeping = vi.spyOn(Draft.prototype, 'keepNow').mockImplementation(function (this: Draft<object>, fields) {
    // The draft keeps its fields during a save once the first text is through. From here on each
    // transaction throws, so 甲 is stored and the rest is not.
    if (this.isSaving) disk.isFull = true;
    keepNow.call(this, fields);
  });
  disk.goOn();
  // Until the disk is full the polled value is false and the poll goes on. Then it waits for the
  // draft that the failed save leaves behind.
  await expect.poll(() => disk.isFull && Draft.offered('').length).toBeGreaterThan(0);
  keeping.mockRestore();
  disk.isFull = false;
}

test.each(Object.entries(editors))(
  '%s of which the disk takes only the first text is stored once, by the next tap',
  async (_name, editor) => {
    const { field, save, stored, before = [], next = '甲乙' } = editor;
    await saveInPart(editor);
    await button(save).click();
    await expect.poll(field).toBeNull();
    // The second save must complete the record of the first: 想 and 甲乙, not 想, 甲 and 甲乙.
    expect((await stored()).toSorted()).toEqual([...before, next].toSorted());
    expect(unsaved()).toEqual([]);
    // A new note is being finished until its page is left.
    navigator.topPage!.close();
    await expect.poll(() => world.find(NoteProvider).getUnfinishedNotes()).toEqual([]);
  },
);

test.each(['a new note', 'a short idea', 'a thought during a review'])(
  'of %s of which the disk takes only the first text, the rest is in the editor',
  async (name) => {
    const { open, field, stored, before = [] } = editors[name]!;
    await saveInPart(editors[name]!);
    navigator.top!.close();
    void open();
    // Only 乙 is left for the new editor, because 甲 already has a record of its own.
    await expect.poll(() => textOf(field())).toBe('乙');
    expect((await stored()).toSorted()).toEqual([...before, '甲'].toSorted());
    // The library has the note.
    await expect.poll(() => world.find(NoteProvider).getUnfinishedNotes()).toEqual([]);
  },
);

test('of a countdown of which the disk takes only the first text, the rest is in the form of the stored one', async () => {
  const { open, field } = editors['a countdown']!;
  await saveInPart(editors['a countdown']!);
  navigator.top!.close();
  void open();
  // Unlike the editors above, the form for a new countdown begins empty; the rest belongs to the
  // row that was stored with the title 甲.
  await expect.poll(() => textOf(field())).toBe('');
  navigator.top!.close();

  const database = await world.find(CountdownRepository).ready;
  const [row] = await database.query('Countdown', { where: "title = '甲'" });
  const stored = (await world.find(CountdownRepository).getCountdown(row!.id as string))!;
  void openCreatePage({ type: stored.type, countdown: stored });
  // The draft's title takes the place of the stored 甲, and saving it changes that row instead of
  // adding a third.
  await expect.poll(() => textOf(field())).toBe('甲乙');
  await button('保存修改').click();
  await expect.poll(async () => (await countdowns()).toSorted()).toEqual(['考', '甲乙'].toSorted());
});
