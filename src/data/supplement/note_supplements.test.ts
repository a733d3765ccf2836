/*
 * Runs the stores of notes, cards, mistakes and supplements together on one database, to show that
 * they keep each other's records and marks consistent. Each test starts in a new world and mostly
 * works through the stores, going to the database directly only to plant odd values or to provoke
 * failures. A trigger that raises 'full' makes one kind of statement fail in the middle of a
 * transaction, and a renamed or dropped table makes reads or writes fail. What was there before
 * must then still be there.
 */
import { beforeEach, expect, test } from 'vitest';
import { AnalysisType, FlashcardAnalysisModel } from '@/models/flashcard_analysis_model';
import { FlashcardModel, FlashcardType } from '@/models/flashcard_model';
import { ImageContentModel } from '@/models/image_content_model';
import { InspirationCategory, InspirationModel } from '@/models/inspiration_model';
import { NoteModel } from '@/models/note_model';
import { QuestionCategory, QuestionModel } from '@/models/question_model';
import type { Database } from '@/platform/database/database';
import { MemoryFiles } from '@/platform/files';
import { newNote } from '@/testing/records';
import { testWorld } from '@/testing/test_world';
import { NoteProvider } from '../note/note_provider';
import { FlashcardProvider } from './flashcard_provider';
import { MistakeBookProvider } from './mistake_book_provider';
import { NoteSupplementProvider } from './note_supplement_provider';

let notes: NoteProvider;
let cards: FlashcardProvider;
let mistakes: MistakeBookProvider;
let store: NoteSupplementProvider;
let database: Database;
let files: MemoryFiles;

beforeEach(async () => {
  // The failing cases log errors on purpose; the pattern names those that are expected, such as
  // 'full' from the triggers and 'no such table' from the renamed or dropped tables.
  const world = await testWorld({
    stores: true,
    expectedErrors: /full|no such table|没有这条记录|无法读取的一项|解析referenced_note_ids字段失败/,
  });
  files = world.find(MemoryFiles);
  notes = world.find(NoteProvider);
  cards = world.find(FlashcardProvider);
  mistakes = world.find(MistakeBookProvider);
  store = world.find(NoteSupplementProvider);
  // The same database that the stores use, so triggers and direct updates made here act on their
  // statements.
  database = await store.ready;
});

/**
 * The given fields come last and win over the defaults. Without an id, each save makes a new
 * record.
 */
const newQuestion = (fields: { id?: number; parentId?: number; question?: string } = {}) =>
  new QuestionModel({
    noteId: 1,
    question: '为什么',
    answer: '因为',
    category: QuestionCategory.noteQuestion,
    ...fields,
  });
const newIdea = (fields: { id?: number; referencedNoteIds?: number[] } = {}) =>
  new InspirationModel({ noteId: 1, content: '想法', category: InspirationCategory.noteIdea, ...fields });
/**
 * A timer fires only after the microtasks queued before it, so announcements sent with
 * queueMicrotask have gone out by then.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve));

test('what is stored about a part of a note has its mark there, or neither is stored', async () => {
  const noteId = await notes.saveNote(newNote({ content: '惯性' }));
  const content = async () => (await notes.getNote(noteId))!.content;
  const idea = new InspirationModel({ noteId, content: '想法', category: InspirationCategory.textFragmentIdea });
  const mark = (markdown: string, id: number) => `${markdown}^${id}^`;
  // The idea is written before the note, so this failure strikes when the idea's row already
  // exists in the transaction. The empty list below shows that the row was rolled back.
  await database.execute("CREATE TRIGGER full BEFORE UPDATE ON Note BEGIN SELECT RAISE(ABORT, 'full'); END");
  expect(await store.saveMarkedInspiration(idea, mark, '惯性：想法')).toBeNull();
  expect(await store.getNoteInspirations(noteId)).toEqual([]);
  await database.execute('DROP TRIGGER full');
  const changes: unknown[] = [];
  const following = notes.onNote(noteId).subscribe((note) => changes.push(note?.content));
  const { id, isMarked } = (await store.saveMarkedInspiration(idea, mark, '惯性：想法'))!;
  expect([isMarked, await content()]).toEqual([true, `惯性^${id}^`]);
  // Watchers get the new text some time after the save has returned, hence the polling.
  await expect.poll(() => changes.at(-1)).toBe(`惯性^${id}^`);
  following.unsubscribe();
  // A mark function that gives null means that no place was found: the record is stored all the
  // same and the note stays as it is.
  expect(await store.saveMarkedQuestion(newQuestion(), () => null)).toMatchObject({ isMarked: false });
  expect(await store.saveMarkedInspiration(idea, () => null, '惯性：想法')).toMatchObject({ isMarked: false });
  // Both rows come from the same object. The marked one keeps its own content, while the unmarked
  // one got the replacement text that names the passage.
  expect((await store.getNoteInspirations(noteId)).map((stored) => stored.content)).toEqual(['想法', '惯性：想法']);
  expect(await content()).toBe(`惯性^${id}^`);
});

test('what is deleted goes with its mark, or both stay', async () => {
  // The inline code holds characters that look just like the mark of question 1. They have to
  // survive when that question is deleted.
  const text = '`kq^1^`，力与能';
  const noteId = await notes.saveNote(newNote({ content: text }));
  const content = async () => (await notes.getNote(noteId))!.content;
  const idea = new InspirationModel({ noteId, content: '想法', category: InspirationCategory.textFragmentIdea });
  const question = new QuestionModel({ ...newQuestion(), noteId });
  const mark = (markdown: string, id: number) => markdown.replace('力', `==idea|||力|||idea-${id}==`);
  const ideaId = (await store.saveMarkedInspiration(idea, mark, '力：想法'))!.id;
  const questionId = (await store.saveMarkedQuestion(question, (markdown, id) => markdown.replace('能', `q^${id}^能`)))!
    .id;
  // The test depends on this id: with another one, `^1^` in the code would not resemble the
  // question's mark and the last check would prove nothing.
  expect(questionId).toBe(1);
  const marked = await content();
  // Both deletions start at once and change the text of the same note. If one worked from a text
  // read before the other's change, it would bring back the other's mark.
  const remove = () => Promise.all([store.deleteQuestionWithFollowUps(questionId), store.deleteInspiration(ideaId)]);
  await database.execute("CREATE TRIGGER full BEFORE UPDATE ON Note BEGIN SELECT RAISE(ABORT, 'full'); END");
  // Here the note cannot be updated, so each deletion has to take back the removal of its record
  // as well.
  expect(await remove()).toEqual([false, false]);
  expect([await content(), (await store.getNoteInspirations(noteId)).length]).toEqual([marked, 1]);
  await database.execute('DROP TRIGGER full');
  expect(await remove()).toEqual([true, true]);
  // The square in the program is the student's own.
  expect([await content(), (await store.getNoteQuestions(noteId)).length]).toEqual([text, 0]);
});

test('questions keep their thread', async () => {
  const id = (await store.saveQuestion(newQuestion()))!;
  const followUp = (await store.saveQuestion(newQuestion({ parentId: id, question: '然后呢' })))!;
  // The question was saved without a parent and names itself as one: a first question is the root
  // of its own thread. That is why getFollowUpQuestions has to leave out the row whose id equals
  // its parent_id.
  expect(await store.getQuestion(id)).toMatchObject({ parentId: id, category: QuestionCategory.noteQuestion });
  expect(await store.getFollowUpQuestions(id)).toMatchObject([{ id: followUp, parentId: id }]);
  // Saving the stored question again from an object without a parent must not detach it from its
  // thread.
  expect(await store.saveQuestion(newQuestion({ id }))).toBe(id);
  expect((await store.getQuestion(id))!.parentId).toBe(id);

  // Written past the store, to show which category a question gets when its row holds this number.
  await database.update('Question', { category: 7 }, { where: 'id = ?', whereArgs: [id] });
  expect((await store.getQuestion(id))!.category).toBe(QuestionCategory.textFragmentQuestion);
  expect(await store.deleteQuestion(id)).toBe(true);
  // Only the question itself was deleted; the follow-up stays, although its parent is gone.
  expect(await store.getNoteQuestions(1)).toMatchObject([{ id: followUp }]);
});

test('a first question goes with its follow-ups or not at all', async () => {
  const id = (await store.saveQuestion(newQuestion()))!;
  await store.saveQuestion(newQuestion({ parentId: id }));
  const other = (await store.saveQuestion(newQuestion()))!;
  // Fails only for follow-ups, whose id differs from their parent_id. The first question could be
  // deleted by itself, so the three remaining rows prove that the whole deletion was undone.
  await database.execute(
    "CREATE TRIGGER full BEFORE DELETE ON Question WHEN OLD.id != OLD.parent_id BEGIN SELECT RAISE(ABORT, 'full'); END",
  );
  expect(await store.deleteQuestionWithFollowUps(id)).toBe(false);
  expect(await store.getNoteQuestions(1)).toHaveLength(3);
  await database.execute('DROP TRIGGER full');
  expect(await store.deleteQuestionWithFollowUps(id)).toBe(true);
  expect(await store.getNoteQuestions(1)).toMatchObject([{ id: other }]);
});

test("a note's list follows every card, question and idea, and keeps what it shows while nothing can be read", async () => {
  const seen: string[] = [];
  const watch = store
    .createUpdateStream(() => store.getAllNoteSupplements(1))
    .subscribe(({ flashcards, inspirations, questions }) => {
      const mistakeCount = flashcards[0]?.mistakeCount ?? '-';
      // One string for each state of the list: ideas, questions, cards, and the mistake count of
      // the first card. '1 1 1 0' is one of each with no mistake yet, and '-' stands for no card.
      seen.push([inspirations.length, questions.length, flashcards.length, mistakeCount].join(' '));
    });
  const shows = (expected: string) => expect.poll(() => seen.at(-1)).toBe(expected);
  await shows('0 0 0 -');
  const idea = (await store.saveInspiration(newIdea()))!;
  const question = (await store.saveQuestion(newQuestion()))!;
  // Has to be a manualEntry card, because getAllNoteSupplements leaves out the other kinds.
  const card = { noteId: 1, type: FlashcardType.manualEntry, question: '', answer: '', isAutoGenerated: false };
  const id = await cards.saveFlashcard(new FlashcardModel(card));
  await shows('1 1 1 0');
  // Written through another store than the one being watched; the list has to follow it as well.
  // The count rises from the stored 0 to 1.
  await mistakes.addToMistakeBook(new FlashcardModel({ ...card, id }), 'x');
  await shows('1 1 1 1');
  await store.deleteInspiration(idea);
  await shows('0 1 1 1');
  await store.deleteQuestion(question);
  await shows('0 0 1 1');
  // One failing query makes the whole read of the supplements fail. The card's deletion still
  // succeeds and sets off a new read, which must not replace the list with an empty or partial
  // one.
  await database.execute('ALTER TABLE Question RENAME TO Lost');
  await cards.deleteFlashcard(id!);
  await settled();
  await database.execute('ALTER TABLE Lost RENAME TO Question');
  // Still shows the deleted card: the last state that could be read stays, instead of '0 0 0 -'.
  expect(seen.at(-1)).toBe('0 0 1 1');
  watch.unsubscribe();
});

test('a question whose thread cannot be written is not stored', async () => {
  // A new first question gets its own id as parent by an update after the insert. Blocking that
  // update must also undo the insert, or a question without a thread would remain.
  await database.execute("CREATE TRIGGER full BEFORE UPDATE ON Question BEGIN SELECT RAISE(ABORT, 'full'); END");
  expect(await store.saveQuestion(newQuestion())).toBeNull();
  expect(await store.getNoteQuestions(1)).toEqual([]);
});

test('ideas keep the notes that they name', async () => {
  const id = (await store.saveInspiration(newIdea({ referencedNoteIds: [3, 7] })))!;
  const stored = (await store.getInspiration(id))!;
  expect(stored).toMatchObject({ category: InspirationCategory.noteIdea, referencedNoteIds: [3, 7] });
  // Each case pairs the stored text with the lists expected for all ideas of the note, here a
  // single one. Text that is no JSON list gives an empty list, the string "4" becomes a number,
  // and a null entry is dropped while its neighbour stays.
  const cases: [string | null, number[][]][] = [
    [null, [[]]],
    ['{}', [[]]],
    ['["4"]', [[4]]],
    ['[null, 5]', [[5]]],
    ['no', [[]]],
  ];
  for (const [text, expected] of cases) {
    // Has no filter and so changes every idea, which is fine as there is only one.
    await database.update('Inspiration', { referenced_note_ids: text });
    expect((await store.getNoteInspirations(1)).map((idea) => idea.referencedNoteIds)).toEqual(expected);
  }
  expect(await store.deleteInspiration(id)).toBe(true);
  // The object still carries the id of the deleted row. Saving it gives null and does not bring
  // the idea back under a new id.
  expect(await store.saveInspiration(stored)).toBeNull();
  await database.execute('DROP TABLE Inspiration');
  expect(await store.deleteInspiration(id)).toBe(false);
});

test('the picture of an image content goes with it', async () => {
  const newContent = (imagePath: string) =>
    new ImageContentModel({ noteId: 1, title: 't', ocrText: '', organizedContent: '', imagePath, subjectTagId: 2 });
  await files.write('documents/a.png', new Uint8Array(1));
  const id = (await store.saveImageContent(newContent('documents/a.png')))!;
  expect(await store.getImageContent(id)).toMatchObject({ title: 't', subjectTag: { name: '数学' } });
  expect(await store.deleteImageContent(id)).toBe(true);
  expect(await files.exists('documents/a.png')).toBe(false);
  // No file was ever written at this path. The record must go even so, since the picture is
  // deleted after the transaction and its failure is only logged.
  const strange = (await store.saveImageContent(newContent('/gone/b.png')))!;
  expect(await store.deleteImageContent(strange)).toBe(true);
  // The second deletion finds no record and therefore no picture, and still counts as done.
  expect(await store.deleteImageContent(strange)).toBe(true);
  expect(await store.getNoteImageContents(1)).toEqual([]);
});

test('an analysis is found by its card and kind', async () => {
  const { solutionAnalysis, mistakeAnalysis } = AnalysisType;
  const analysis = { flashcardId: 5, noteId: 1, content: '思路' };
  const id = await cards.saveFlashcardAnalysis(new FlashcardAnalysisModel({ ...analysis, type: mistakeAnalysis }));
  expect(await cards.getFlashcardAnalysis(5, mistakeAnalysis)).toMatchObject({ ...analysis, id });
  // The same card with the other kind finds nothing: card and kind must both match.
  expect(await cards.getFlashcardAnalysis(5, solutionAnalysis)).toBeNull();
});

test('deleting a note deletes all that hangs on it, and those who watch notes and cards hear of it', async () => {
  const now = new Date();
  const noteId = await notes.saveNote(new NoteModel({ title: '', content: '', createTime: now, updateTime: now }));
  const card = { noteId, question: '', answer: '', isAutoGenerated: false };
  // Two kinds on purpose: the supplements below count only the manualEntry card, while the
  // deletion of the note has to take both.
  await cards.saveFlashcards([
    new FlashcardModel({ ...card, type: FlashcardType.manualEntry }),
    new FlashcardModel({ ...card, type: FlashcardType.fillInBlank }),
  ]);
  await store.saveInspiration(new InspirationModel({ ...newIdea(), noteId }));
  const { flashcards, inspirations, questions, imageContents } = await store.getAllNoteSupplements(noteId);
  expect([flashcards, inspirations, questions, imageContents].map((list) => list.length)).toEqual([1, 1, 0, 0]);

  // Lets the announcements of the writes above pass first, so that counting starts at 0.
  await settled();
  let heard = 0;
  const subscription = cards.onNotesAndCards().subscribe(() => heard++);
  await notes.updateNotePinned(noteId, true);
  await settled();
  expect(heard).toBe(1);
  await notes.deleteNote(noteId);
  await settled();
  // One deletion is heard once, even though cards and an idea went along with the note.
  expect(heard).toBe(2);
  await store.saveQuestion(newQuestion());
  await settled();
  // The write of a question is heard here too, although it is neither a note nor a card.
  expect(heard).toBe(3);
  subscription.unsubscribe();
  // No card was deleted directly; they went with their note.
  expect(await cards.getAllFlashcards()).toEqual([]);
});
