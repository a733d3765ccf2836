/*
 * Runs typed text and chat messages through the generator and checks what ends up in the store, on
 * the screen and in the prompts. A world is built before each test, and one scripted function
 * stands in for the model: `answers` makes it speak, `silence` holds it back. A note starts as an
 * unfinished draft and appears in `getNotes` once it is finished, so results are polled rather
 * than read at once. Some tests call `finishNote` directly, to decide what has happened to the
 * note before the answer arrives.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { QwenProvider } from '@/ai/qwen_provider';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { DbHistoryProvider } from '@/data/chat/db_history_provider';
import { NoteProvider } from '@/data/note/note_provider';
import { FlashcardProvider } from '@/data/supplement/flashcard_provider';
import { MistakeBookProvider } from '@/data/supplement/mistake_book_provider';
import { TagController } from '@/data/tag_controller';
import { ChatMessage, FileAttachment, ImageFileAttachment } from '@/models/chat_message';
import { FlashcardModel, FlashcardType } from '@/models/flashcard_model';
import { NoteFormat, NoteModel } from '@/models/note_model';
import { AppFiles } from '@/platform/files';
import { testWorld } from '@/testing/test_world';
import { NoteController } from '../shared/note_controller';
import { finishNote } from './finish_note';
import { GenerateNoteController } from './generate_note_controller';
import { findClosestSubject } from './note_metadata';

let store: NoteProvider;
let cards: FlashcardProvider;
let generator: GenerateNoteController;
const model = vi.fn<(prompt: string) => AsyncIterable<string>>();

beforeEach(async () => {
  const world = await testWorld({
    stores: true,
    expectedErrors: /解析元数据失败|服务暂不可用|响应为空|磁盘已满/,
    pages: { '/note': '' },
  });
  store = world.find(NoteProvider);
  cards = world.find(FlashcardProvider);
  const tags = world.find(TagController);
  await tags.loadTags();
  // The controller gets the same `store` that the tests hold, so a spy on `store.saveNote` also
  // catches what the generator saves.
  world.put(NoteController, new NoteController(store, tags));
  world.put(QwenProvider, { generateStream: model });
  generator = new GenerateNoteController();
});

// Resetting the navigator leaves the open pages, which ends the wait for a silent model. Waiting
// until no draft is left keeps a late write from reaching into the next test.
afterEach(async () => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  navigator.reset();
  // Whatever page was open has been left.
  await vi.waitFor(async () => expect(await store.getUnfinishedNotes()).toEqual([]));
});

/**
 * The chunks arrive one by one, as from a stream. With no chunks the stream ends without having
 * said anything.
 */
const answers = (...chunks: string[]) =>
  model.mockImplementation(async function* () {
    yield* chunks;
  });
/**
 * The stream neither yields nor ends, so a note stays a draft until its page is left or its time
 * is up.
 */
const silence = () =>
  model.mockImplementation(async function* () {
    await new Promise(() => {});
  });
const document = (text: string) => [{ insert: `${text}\n` }];
/** As whoever waits for the new note sees it. Answers whether there is one. */
const write = async (text: string, delta: Parameters<typeof generator.handleTextNote>[1] = document(text)) => {
  // A null note was refused or could not be stored. Finishing is started here but not awaited, so
  // the draft can still be inspected afterwards.
  const note = await generator.handleTextNote(text, delta);
  if (note) generator.finish(note);
  return note !== null;
};
const allNotes = async () => [...(await store.getNotes()), ...(await store.getUnfinishedNotes())];
/**
 * Unfinished notes are absent from `getNotes`, so a length of one means that the note has reached
 * the library.
 */
const finished = async () => {
  await vi.waitFor(async () => expect(await store.getNotes()).toHaveLength(1));
  const [note] = await store.getNotes();
  return { ...note!, subject: note!.tags[0]?.name };
};

// In the first case the JSON is split inside the title and has words around it. Its keywords split
// into 圆, an empty one, 面积 and 圆 again, of which two remain, and its summary is dropped because
// the text is short. An answer without JSON gives 未命名笔记, while a title that is no string leaves
// the provisional one.
test.each([
  {
    chunks: ['好的：{"title": "⭕ 圆的', '面积", "keywords": "圆,, 面积 ,圆", "subject": "数学", "summary": "短"}完'],
    expected: { title: '⭕ 圆的面积', keywords: ['圆', '面积'], subject: '数学', summary: null },
  },
  { chunks: ['我不知道'], expected: { title: '未命名笔记', keywords: [], subject: '其它' } },
  { chunks: ['{"title": 3, "keywords": 4}'], expected: { title: '圆的面积是πr²', keywords: [] } },
  { chunks: ['服务暂不可用'], expected: { title: '圆的面积是πr²', keywords: [], subject: '其它' } },
  { chunks: [], expected: { title: '圆的面积是πr²' } },
])('a typed note is finished whatever the model answers: $chunks', async ({ chunks, expected }) => {
  answers(...chunks);
  expect(await write('圆的面积是πr²')).toBe(true);
  expect(await finished()).toMatchObject({ ...expected, isDraft: false, format: NoteFormat.richText });
});

// The 30 seconds are `longestFinishing`; closing the page ends the wait sooner.
test.each([
  ['30 seconds', () => vi.advanceTimersByTime(30_000)],
  ['the way back', () => navigator.topPage!.close()],
])('a silent model keeps no note out of the library after %s, and may still answer later', async (_name, wait) => {
  // Just the timers are faked, so the clock and the promises of the store go on as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] });
  let answer!: (text: string) => void;
  model.mockImplementation(async function* () {
    // The stream hangs here until the test calls `answer`, long after the note has been finished
    // without it.
    yield await new Promise<string>((resolve) => {
      answer = resolve;
    });
  });
  await write('晚到');
  expect(await store.getNotes()).toEqual([]);
  wait();
  expect((await finished()).subject).toBe('其它');
  answer('{"title": "迟来的题目", "subject": "物理"}');
  await vi.waitFor(async () => expect(await finished()).toMatchObject({ title: '迟来的题目', subject: '物理' }));
});

// The first stream stays silent, so the note is still a draft when the student edits it.
// `finishNote` then gets the draft as it was before: title and subject differ from it by now and
// are kept, while the untouched keywords are filled in.
test('the answer leaves alone what the student has changed meanwhile', async () => {
  silence();
  await write('甲');
  const [draft] = await store.getUnfinishedNotes();
  const [, , english] = registry.find(TagController).subjectTags;
  answers('{"title": "机器的", "keywords": ["机器"], "subject": "数学"}');
  await store.updateNote(draft!.id!, (note) => note.copyWith({ title: '我的', tags: [english!], isFavorite: true }));
  await finishNote(draft!, '甲');
  expect(await finished()).toMatchObject({ title: '我的', keywords: ['机器'], subject: '英语', isFavorite: true });
});

// Without the student's own tag, 日语 would become 语文 through its 语, and python would become 其它. The
// second pair shows that case does not matter.
test.each([
  ['日语', '日语'],
  ['Python', 'python'],
])("the student's own subject %s is taken for %s, and the note's cards get it", async (own, named) => {
  await registry.find(TagController).addTag(own);
  const time = new Date(2027, 0, 1);
  const fields = { title: '题', content: '题', createTime: time, updateTime: time, isDraft: true };
  const noteId = await store.saveNote(new NoteModel(fields));
  const card = { noteId, type: FlashcardType.questionAnswer, question: '', answer: '', isAutoGenerated: true };
  // One card has no subject yet and takes the note's; the other already has tag 1 and must keep
  // it.
  await cards.saveFlashcards([new FlashcardModel(card), new FlashcardModel({ ...card, subjectTagId: 1 })]);
  answers(`{"subject": "${named}"}`);
  await finishNote(new NoteModel({ ...fields, id: noteId }), '题', 'solve');
  const [tag] = (await store.getNote(noteId))!.tags;
  expect(tag!.name).toBe(own);
  expect((await cards.getNoteFlashcards(noteId)).map((saved) => saved.subjectTagId).sort()).toEqual([1, tag!.id]);
});

test('what the student gets wrong while the cards get their subject stays in the mistake book', async () => {
  const mistakes = registry.find(MistakeBookProvider);
  const time = new Date(2027, 0, 1);
  const fields = { title: '题', content: '题', createTime: time, updateTime: time, isDraft: true };
  const noteId = await store.saveNote(new NoteModel(fields));
  const card = { noteId, type: FlashcardType.questionAnswer, question: '', answer: '', isAutoGenerated: true };
  await cards.saveFlashcards(Array.from({ length: 40 }, () => new FlashcardModel(card)));
  const made = await cards.getNoteFlashcards(noteId);
  answers('{"subject": "物理"}');
  // Not awaited, so the cards get their subject while the loop below puts them into the mistake
  // book. The loop passes copies read before there was a subject, and neither write may undo the
  // other.
  const finishing = finishNote(new NoteModel({ ...fields, id: noteId }), '题', 'solve');
  for (const one of made) await mistakes.addToMistakeBook(one, '错');
  await finishing;
  const stored = await cards.getNoteFlashcards(noteId);
  expect(stored.every(({ isInMistakeBook, subjectTag }) => isInMistakeBook && subjectTag?.name === '物理')).toBe(true);
});

// Whole names win over fragments: 文科数学 is 数学 although 文 alone means 语文. Among fragments the order
// of the list decides, so 生命科学 meets 生 before 科 and becomes 生物.
test.each([
  ['英语学科', '英语'],
  ['外语', '英语'],
  ['汉语言', '语文'],
  ['生命科学', '生物'],
  ['计算机', '数学'],
  ['编程', '其它'],
  ['生物学', '生物'],
  ['文科数学', '数学'],
  ['人文地理', '地理'],
  ['科学', '科学'],
])('%s counts as %s', (subject, expected) => {
  expect(findClosestSubject(subject)).toBe(expected);
});

test('long texts are summed up, and the model sees their formulas', async () => {
  silence();
  const text = '长'.repeat(199);
  // The 199 characters alone are too short for a summary; the formula's source `$x^2$` brings the
  // text for the model to 204, past the limit of 200.
  await write(text, [{ insert: text }, { insert: { 'latex-inline': 'x^2' } }]);
  // The line break that ends every document is no character of the student's.
  await write('短'.repeat(199));
  const [long, short] = model.mock.calls.map(([prompt]) => prompt);
  expect(long).toContain('长$x^2$');
  expect(long).toContain('摘要');
  expect(short).not.toContain('摘要');
});

// Up to 20 units stay whole. The emoji takes two, so 19 characters and an emoji make 21, and the
// cut falls before it instead of through it. A lone formula placeholder is not blank, so the note
// is stored, but it leaves no words for a title.
test.each([
  ['  二十个字以内的都留着，空白也一样', '  二十个字以内的都留着，空白也一样'],
  [`${'字'.repeat(20)}`, '字'.repeat(20)],
  [`${'字'.repeat(21)}`, `${'字'.repeat(20)}...`],
  [`${'字'.repeat(19)}😀`, `${'字'.repeat(19)}...`],
  ['\uFFFC\n', '未命名笔记'],
])('the provisional title of %j', async (text, title) => {
  silence();
  await write(text);
  expect((await store.getUnfinishedNotes())[0]!.title).toBe(title);
});

test('blank notes and failures open no page', async () => {
  expect(await write(' \n')).toBe(false);
  // Rejects once, so the failure meets this save and no later one.
  vi.spyOn(store, 'saveNote').mockRejectedValueOnce(new Error('磁盘已满'));
  expect(await write('甲')).toBe(false);
  expect(await generator.createNoteFromChatMessages([])).toBe(false);
  expect(navigator.snackbars.map(({ message }) => message)).toEqual([
    '笔记内容不能为空',
    '保存笔记失败：磁盘已满',
    '保存笔记失败: 没有可保存的消息',
  ]);
  expect([await allNotes(), navigator.topPage]).toEqual([[], null]);
});

test('chat messages become one note with their pictures', async () => {
  silence();
  const bytes = new Uint8Array([1, 2]);
  const picture = new ImageFileAttachment({ name: '图.png', mimeType: 'image/png', data: bytes });
  const file = new FileAttachment({ name: '表.pdf', mimeType: 'application/pdf', data: bytes });
  const reply = ChatMessage.llm();
  reply.append('### **答** $x^2$');
  const question = ChatMessage.user('', [picture, file]);
  await registry.find(DbHistoryProvider).saveChatMessage(question);
  // The learning journey has the message without its bytes, and the student taps twice.
  const [stored] = await registry.find(DbHistoryProvider).searchMessagesByDateRangeAndKeyword({});
  // Both calls start before either is done. The second is turned away and answers false, so there
  // is one note.
  const taps = [1, 2].map(() => generator.createNoteFromChatMessages([stored!, reply]));
  expect(await Promise.all(taps)).toEqual([true, false]);
  const { noteId } = navigator.topPage!.arguments as { noteId: number };
  const note = (await store.getNote(noteId))!;
  // The first message has no text that could be a title, so the fixed one is used.
  expect(note).toMatchObject({
    title: '来自对话的笔记',
    content: '我：\n\n\n\nAI：\n### **答** $x^2$\n',
    isDraft: true,
  });
  // The PDF is left out, since a note takes over pictures alone.
  expect(note.directAttachments.map(({ name, fileStored }) => [name, fileStored])).toEqual([['图.png', true]]);
  expect(await registry.find(AppFiles).read(note.directAttachments[0]!.getFullFilePath())).toEqual(bytes);
  await generator.createNoteFromChatMessages([reply], { initialTitle: '起好的' });
  await generator.createNoteFromChatMessages([reply]);
  const titles = (await store.getUnfinishedNotes()).map(({ title }) => title);
  expect(titles).toEqual(expect.arrayContaining(['起好的', '答 x²']));
});

test('the page of a new note opens above nothing that the student has opened since', async () => {
  silence();
  const answer = ChatMessage.llm();
  answer.append('甲');
  const saveNote = store.saveNote.bind(store);
  // The sheet opens while the note is being saved, between the generator's two looks at
  // `navigator.top`. They differ, so the note is stored and finished without a page.
  vi.spyOn(store, 'saveNote').mockImplementationOnce(async (...note) => {
    navigator.sheet(() => null, { label: '拍一拍' });
    return saveNote(...note);
  });
  navigator.to({ view: () => null });
  const { topPage } = navigator;
  expect(await generator.createNoteFromChatMessages([answer])).toBe(true);
  expect(navigator.topPage).toBe(topPage);
});
