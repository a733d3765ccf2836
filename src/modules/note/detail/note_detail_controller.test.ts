/*
 * Runs the controller of the note page against the stores of a test world, with fakes put in for
 * the model and the login. A typical test stores a note, opens a page for it, edits through the
 * controller and compares the outcome with what the store holds. beforeEach renews the stores, the
 * library and the tags that the helpers share, so save and open work only after it has run.
 * Changes made elsewhere are played by writing to the store directly.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { QwenProvider } from '@/ai/qwen_provider';
import { StudentLogin } from '@/ai/student_login';
import { Draft } from '@/core/drafts';
import { navigator, type PageHandle } from '@/core/navigator';
import { registry } from '@/core/registry';
import { NoteProvider } from '@/data/note/note_provider';
import { FlashcardProvider } from '@/data/supplement/flashcard_provider';
import { TagController } from '@/data/tag_controller';
import { FlashcardModel, FlashcardType } from '@/models/flashcard_model';
import { type NoteFields, NoteFormat } from '@/models/note_model';
import type { TagModel } from '@/models/tag_model';
import { newNote } from '@/testing/records';
import { storedTags } from '@/testing/test_stores';
import { testWorld } from '@/testing/test_world';
import { NoteController } from '../shared/note_controller';
import { letWait, waitingNote } from '../shared/waiting_note';
import { NoteDetailController, type NotePageArguments } from './note_detail_controller';

let store: NoteProvider;
let cards: FlashcardProvider;
let library: NoteController;
let tags: Record<string, TagModel>;
/**
 * Plays the model. A test sets the stream for a single call with mockImplementationOnce, before it
 * asks for a summary.
 */
const answer = vi.fn<() => AsyncGenerator<string>>();

beforeEach(async () => {
  // The pattern covers the two failures that tests below provoke on purpose.
  const world = await testWorld({ stores: true, expectedErrors: /磁盘已满|服务暂不可用/ });
  store = world.find(NoteProvider);
  cards = world.find(FlashcardProvider);
  world.put(QwenProvider, { generateStream: answer });
  world.put(StudentLogin, { checkPermission: async () => true });
  tags = await storedTags();
  library = world.put(NoteController, new NoteController(store, world.find(TagController)));
});

const save = (fields: Partial<NoteFields> = {}) =>
  store.saveNote(newNote({ title: '原题', content: '正文', tags: [tags.数学!], ...fields }));

/**
 * The view is null, as only the controller matters here. It is created in binding and callers use
 * it at once, so navigator.to has to run binding before it returns.
 */
function open(options: Partial<NotePageArguments>): { page: PageHandle; controller: NoteDetailController } {
  let controller!: NoteDetailController;
  const page = navigator.to(
    {
      view: () => null,
      binding: (handle) => {
        controller = registry.put(NoteDetailController, new NoteDetailController(library, handle));
      },
    },
    { arguments: options as NotePageArguments, duration: 0 },
  );
  return { page, controller };
}

/**
 * Toggles once before the note has loaded, which must have no effect, so the tests get a
 * controller that holds its note and is not yet editing.
 */
async function openNote(fields?: Partial<NoteFields>): Promise<NoteDetailController> {
  const { controller } = open({ noteId: await save(fields) });
  controller.toggleEditingMode();
  expect(controller.isEditing, 'nothing can be edited before the note is there').toBe(false);
  await vi.waitFor(() => expect(controller.note).not.toBeNull());
  return controller;
}

/**
 * Reads the store afresh, so that a test doesn't compare the controller with itself.
 */
const stored = async (controller: NoteDetailController) => (await store.getNote(controller.note!.id!))!;
const messages = () => navigator.snackbars.map(({ title, message }) => `${title} / ${message}`);

test('what the student typed and what others changed meanwhile are both kept', async () => {
  const controller = await openNote();
  const id = controller.note!.id!;
  controller.toggleEditingMode();
  controller.updateContent('我写的');
  // Plays another page that writes during the edit. The title, untouched by the student, takes the
  // new value; the content was changed on both sides from 正文, so both lines stay, the student's
  // first.
  await store.updateNote(id, (note) =>
    note.copyWith({ title: '新题', content: '别处写的', keywords: ['圆'], isFavorite: true }),
  );
  await vi.waitFor(() => expect(controller.editedTitle).toBe('新题'));
  expect(controller.editedContent).toBe('我写的\n别处写的');
  controller.removeKeyword('圆');
  expect(controller.editedKeywords).toEqual([]);

  // Not awaited, so the next line types while the save is under way. The stored content must still
  // hold 还有, which was typed after the first call began.
  const saving = controller.saveChanges();
  controller.updateContent('我写的，还有\n别处写的');
  expect(await controller.saveChanges(), 'a second tap joins in').toBe(true);
  expect(await saving).toBe(true);
  expect(controller.isEditing).toBe(false);
  expect(await stored(controller)).toMatchObject({
    title: '新题',
    content: '我写的，还有\n别处写的',
    keywords: [],
    isFavorite: true,
  });
  expect(controller.note).toEqual(await stored(controller));
});

test('subject and level come back like the words, and joined with those of another page there is one of each', async () => {
  const controller = await openNote();
  const { id } = controller.note!;
  controller.toggleEditingMode();
  controller.removeTag(tags.数学!);
  for (const tag of [tags.物理!, tags.不懂!]) controller.addTag(tag);
  navigator.topPage!.close();

  // The draft holds 物理 and 不懂, begun from 数学, while the store now holds 数学 and 已掌握. 已掌握 and 不懂
  // share a category, of which only the first tag is kept, and the student's own stands first, so
  // 不懂 remains.
  await store.updateNote(id!, (note) => note.copyWith({ tags: [...note.tags, tags.已掌握!] }));
  const { controller: next } = open({ noteId: id! });
  await vi.waitFor(() => expect(next.note).not.toBeNull());
  next.toggleEditingMode();
  expect([next.draft!.isRestored, next.editedTags.map(({ name }) => name)]).toEqual([true, ['物理', '不懂']]);
  await next.saveChanges();
  expect((await stored(next)).tags.map(({ name }) => name).sort()).toEqual(['不懂', '物理']);
});

test('a failed save keeps edit mode and the text', async () => {
  const controller = await openNote();
  controller.toggleEditingMode();
  controller.updateTitle('改过');
  // Fails a single call; the next one reaches the store again, so the same edit can be saved at
  // the second try.
  vi.spyOn(store, 'updateNotes').mockRejectedValueOnce(new Error('磁盘已满'));
  expect(await controller.saveChanges()).toBe(false);
  expect(messages()).toEqual(['错误 / 保存笔记失败：磁盘已满']);
  expect([controller.isEditing, controller.editedTitle]).toEqual([true, '改过']);
  expect(await controller.saveChanges()).toBe(true);
  expect((await stored(controller)).title).toBe('改过');
});

test('cancelling leaves the note as it was, and the next edit begins from it', async () => {
  const controller = await openNote({ keywords: ['圆'], summary: '旧' });
  controller.toggleEditingMode();
  controller.removeKeyword('圆');
  controller.updateSummary('');
  controller.cancelEditing();
  controller.toggleEditingMode();
  expect([controller.editedKeywords, controller.editedSummary]).toEqual([['圆'], '旧']);
  controller.updateSummary('');
  await controller.saveChanges();
  // An emptied summary is stored as null, not as an empty string.
  expect((await stored(controller)).summary).toBeNull();
});

test('what was cancelled by mistake comes back with its tags, and a rich text in its own page is left alone', async () => {
  const controller = await openNote({ format: NoteFormat.richText, content: '[{"insert":"正文\\n"}]' });
  // The rich text has a draft of its own, apart from the one for the title, summary and tags. It
  // is filled here as if its page had been left half written, and cancelling the other fields must
  // not remove it.
  const document = new Draft(controller.documentDraft, { document: '' });
  document.keepNow({ document: '写了一半' });
  controller.toggleEditingMode();
  controller.cancelEditing();
  expect(navigator.snackbars.at(-1)!.action, 'nothing was changed').toBeUndefined();
  controller.toggleEditingMode();
  controller.updateTitle('改过');
  controller.addTag(tags.不懂!);
  controller.cancelEditing();
  expect([controller.isEditing, document.isKept]).toEqual([false, true]);
  expect(messages().at(-1)).toBe('已取消 / 正文里未保存的修改还在');
  const { onTap: undo } = navigator.snackbars.at(-1)!.action!;
  // A new edit has begun before the undo is tapped. The undo brings back the title and the tags
  // but must not overwrite the summary written since.
  controller.toggleEditingMode();
  controller.updateSummary('新写的');
  undo();
  await vi.waitFor(() => expect(controller.editedTitle).toBe('改过'));
  expect([controller.editedSummary, controller.editedTags.map(({ name }) => name)]).toEqual([
    '新写的',
    ['数学', '不懂'],
  ]);

  // Once the page is closed there is no edit to return to, so the undo must put the texts back
  // into the draft, where the next opening can find them.
  controller.cancelEditing();
  navigator.topPage!.close();
  navigator.snackbars.at(-1)!.action!.onTap();
  const left = () => Draft.left<{ title: string }>(`${controller.draftNames}texts`).title;
  await vi.waitFor(() => expect(left(), 'for the next time').toBe('改过'));
});

test('a rich text that was opened while its note was being stored can be saved', async () => {
  const before = '[{"insert":"正文\\n"}]';
  const controller = await openNote({ format: NoteFormat.richText, content: before });
  controller.toggleEditingMode();
  controller.updateTitle('改过');
  const saving = controller.saveChanges();
  // The second argument is the content that the document was opened with. The title's save has not
  // been awaited yet, and neither save may undo the other: the stored note ends with the new title
  // and the new text.
  expect(await controller.saveDocument([{ insert: '正文，写完了\n' }], before)).toBe(true);
  expect(await saving).toBe(true);
  expect(await stored(controller)).toMatchObject({ title: '改过', content: '[{"insert":"正文，写完了\\n"}]' });

  controller.toggleEditingMode();
  controller.updateTitle('又改');
  // After this failure only the title waits in the edit; editedContent must still equal the stored
  // content, not the text that could not be saved.
  vi.spyOn(store, 'updateNotes').mockRejectedValueOnce(new Error('磁盘已满'));
  const { content } = await stored(controller);
  expect(await controller.saveDocument([{ insert: '新\n' }], content)).toBe(false);
  expect([controller.editedTitle, controller.editedContent], 'the text is still in its own page').toEqual([
    '又改',
    content,
  ]);
  // Stores the waiting title together with the text and ends the edit, without a call of
  // saveChanges.
  expect(await controller.saveDocument([{ insert: '新\n' }], content)).toBe(true);
  expect(controller.isEditing).toBe(false);
  expect(await stored(controller)).toMatchObject({ title: '又改', content: '[{"insert":"新\\n"}]' });
});

test("the note's flashcards follow its subject, and a removed subject stays", async () => {
  const controller = await openNote();
  const noteId = controller.note!.id!;
  await letWait(controller.note!);
  await cards.saveFlashcard(
    new FlashcardModel({
      noteId,
      question: '问',
      answer: '答',
      isAutoGenerated: true,
      type: FlashcardType.questionAnswer,
    }),
  );
  controller.toggleEditingMode();
  controller.removeTag(tags.数学!);
  expect(await controller.saveChanges()).toBe(true);
  // Removing the subject alone leaves subjectTag at 数学, while the waiting note is told that it has
  // no subject.
  expect(controller.subjectTag?.name).toBe('数学');
  expect(waitingNote(noteId).initial.hasSubject).toBe(false);

  controller.toggleEditingMode();
  // 数学 is still the subject, so it is taken out again before 物理 goes in. The card was saved
  // without a subject tag and must then carry the id of 物理.
  controller.removeTag(tags.数学!);
  controller.addTag(tags.物理!);
  await controller.saveChanges();
  expect((await cards.getNoteFlashcards(noteId))[0]!.subjectTagId).toBe(tags.物理!.id);
  expect(waitingNote(noteId).initial.hasSubject).toBe(true);
});

async function* chunks(...texts: string[]) {
  yield* texts;
}

test('a summary sees formulas, is stored also after cancelling, and a failure leaves the old one', async () => {
  // The formula is an embed, not text. The prompt has to contain it between dollar signs, as '解
  // $x^2$', or the model would not see it.
  const document = JSON.stringify([{ insert: '解 ' }, { insert: { 'latex-inline': 'x^2' } }, { insert: '\n' }]);
  const controller = await openNote({ content: document, format: NoteFormat.richText, summary: '旧' });
  // The failure arrives as ordinary text in the stream, not as a thrown error. It has to be told
  // apart from a summary, or it would replace 旧.
  answer.mockImplementationOnce(() => chunks('服务暂不可用'));
  await controller.generateSummary();
  expect(messages()).toEqual(['摘要生成失败 / 请稍后重试: 服务暂不可用']);
  expect((await stored(controller)).summary).toBe('旧');

  // The pieces are joined and lose the signs of bold: '**平方**' and '的解' are stored as 平方的解.
  answer.mockImplementationOnce(() => chunks('**平方**', '的解'));
  controller.toggleEditingMode();
  const generating = controller.generateSummary();
  controller.cancelEditing();
  await generating;
  expect(answer).toHaveBeenLastCalledWith(expect.stringContaining('解 $x^2$'), expect.anything());
  expect((await stored(controller)).summary).toBe('平方的解');

  // The action of the last message brings back the summary from before the generation.
  navigator.snackbars.at(-1)!.action!.onTap();
  await vi.waitFor(async () => expect((await stored(controller)).summary, "the student's own").toBe('旧'));
});

// With true, the student's summary is saved before the generation is awaited; with false, it is
// only in the edit by then. The model's text must give way in both cases, and the last save must
// not bring it back.
test.each([true, false])('a summary that the student wrote meanwhile stays, stored or not: %s', async (isSaved) => {
  const controller = await openNote({ content: '惯性', summary: '旧' });
  answer.mockImplementationOnce(() => chunks('模型的'));
  const generating = controller.generateSummary();
  controller.toggleEditingMode();
  controller.updateSummary('我写的');
  if (isSaved) await controller.saveChanges();
  await generating;
  await controller.saveChanges();
  expect((await stored(controller)).summary).toBe('我写的');
});

test('the placeholder of a new note lasts until it is finished, and never long', async () => {
  // Only these timers are faked; Date and promises stay real. vi.waitFor moves a faked clock on a
  // little at each check, so the first look comes at 28 s, with room before the limit, and the
  // placeholder must be gone 2 s later.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] });
  const noteId = await save({ isDraft: true });
  const { controller: forgotten } = open({ noteId, isGeneratingMetadata: true });
  await vi.waitFor(() => expect(forgotten.note).not.toBeNull());
  vi.advanceTimersByTime(28_000);
  expect(forgotten.isGeneratingMetadata).toBe(true);
  vi.advanceTimersByTime(2_000);
  expect(forgotten.isGeneratingMetadata).toBe(false);

  // The note is still a draft, so a second page shows the placeholder anew. vi.waitFor gives up
  // after one second by default, far from the limit, so only the finished note can end it here.
  const { controller } = open({ noteId, isGeneratingMetadata: true });
  await vi.waitFor(() => expect(controller.note).not.toBeNull());
  await store.updateNote(noteId, (note) => note.copyWith({ isDraft: false }));
  await vi.waitFor(() => expect(controller.isGeneratingMetadata).toBe(false));
});

test('a page without a note closes itself', async () => {
  // The first two pages close themselves: one gets no id, the other an id that the store doesn't
  // have. The third finds its note and stays open until that note is deleted.
  const [none, missing] = [open({}), open({ noteId: 99 })];
  const deleted = open({ noteId: await save() });
  await vi.waitFor(() => expect(deleted.controller.note).not.toBeNull());
  expect([none.page.isOpen, missing.page.isOpen, deleted.page.isOpen]).toEqual([false, false, true]);
  expect(messages()).toEqual(['错误 / 没有提供有效的笔记', '错误 / 找不到笔记']);
  await store.deleteNote(deleted.controller.note!.id!);
  await vi.waitFor(() => expect(deleted.page.isOpen).toBe(false));
});
