import { beforeEach, expect, test } from 'vitest';
import { replacePrint } from '@/base/log';
import { AnalysisType, FlashcardAnalysisModel } from '@/models/flashcard_analysis_model';
import { FlashcardModel, FlashcardType } from '@/models/flashcard_model';
import { ImageContentModel } from '@/models/image_content_model';
import { InspirationCategory, InspirationModel } from '@/models/inspiration_model';
import { NoteModel } from '@/models/note_model';
import { QuestionCategory, QuestionModel } from '@/models/question_model';
import type { Database } from '@/platform/database/database';
import { createMemoryDatabaseFactory } from '@/platform/database/node_database';
import { MemoryFiles } from '@/platform/files';
import { NoteProvider } from '../note/note_provider';
import { NoteSupplementProvider } from './note_supplement_provider';

let notes: NoteProvider;
let store: NoteSupplementProvider;
let database: Database;
let files: MemoryFiles;

beforeEach(async () => {
  replacePrint(() => {});
  const factory = createMemoryDatabaseFactory();
  files = new MemoryFiles();
  notes = new NoteProvider(factory, files);
  store = new NoteSupplementProvider(factory, files, notes);
  database = await store.ready;
});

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
const settled = () => new Promise((resolve) => setTimeout(resolve));

test('questions keep their thread', async () => {
  const id = (await store.saveQuestion(newQuestion()))!;
  const followUp = (await store.saveQuestion(newQuestion({ parentId: id, question: '然后呢' })))!;
  expect(await store.getQuestion(id)).toMatchObject({ parentId: id, category: QuestionCategory.noteQuestion });
  expect(await store.getFollowUpQuestions(id)).toMatchObject([{ id: followUp, parentId: id }]);
  expect(await store.saveQuestion(newQuestion({ id }))).toBe(id);
  expect((await store.getQuestion(id))!.parentId).toBe(id);

  await database.update('Question', { category: 7 }, { where: 'id = ?', whereArgs: [id] });
  expect((await store.getQuestion(id))!.category).toBe(QuestionCategory.textFragmentQuestion);
  expect(await store.deleteQuestion(id)).toBe(true);
  expect(await store.getNoteQuestions(1)).toMatchObject([{ id: followUp }]);
});

test('a question whose thread cannot be written is not stored', async () => {
  await database.execute("CREATE TRIGGER full BEFORE UPDATE ON Question BEGIN SELECT RAISE(ABORT, 'full'); END");
  expect(await store.saveQuestion(newQuestion())).toBeNull();
  expect(await store.getNoteQuestions(1)).toEqual([]);
});

test('ideas keep the notes that they name', async () => {
  const id = (await store.saveInspiration(newIdea({ referencedNoteIds: [3, 7] })))!;
  const stored = (await store.getInspiration(id))!;
  expect(stored).toMatchObject({ category: InspirationCategory.noteIdea, referencedNoteIds: [3, 7] });
  const cases: [string | null, number[][]][] = [
    [null, [[]]],
    ['{}', [[]]],
    ['["4"]', [[4]]],
    ['[null]', []],
    ['no', []],
  ];
  for (const [text, expected] of cases) {
    await database.update('Inspiration', { referenced_note_ids: text });
    expect((await store.getNoteInspirations(1)).map((idea) => idea.referencedNoteIds)).toEqual(expected);
  }
  expect(await store.deleteInspiration(id)).toBe(true);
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
  const strange = (await store.saveImageContent(newContent('/gone/b.png')))!;
  expect(await store.deleteImageContent(strange)).toBe(true);
  expect(await store.deleteImageContent(strange)).toBe(true);
  expect(await store.getNoteImageContents(1)).toEqual([]);
});

test('an analysis is found by its card and kind', async () => {
  const { solutionAnalysis, mistakeAnalysis } = AnalysisType;
  const analysis = { flashcardId: 5, noteId: 1, content: '思路' };
  const id = await store.saveFlashcardAnalysis(new FlashcardAnalysisModel({ ...analysis, type: mistakeAnalysis }));
  expect(await store.getFlashcardAnalysis(5, mistakeAnalysis)).toMatchObject({ ...analysis, id });
  expect(await store.getFlashcardAnalysis(5, solutionAnalysis)).toBeNull();
});

test('deleting a note deletes all that hangs on it, and those who watch notes and cards hear of it', async () => {
  const now = new Date();
  const noteId = await notes.saveNote(new NoteModel({ title: '', content: '', createTime: now, updateTime: now }));
  const card = { noteId, question: '', answer: '', isAutoGenerated: false };
  await store.saveFlashcards([
    new FlashcardModel({ ...card, type: FlashcardType.manualEntry }),
    new FlashcardModel({ ...card, type: FlashcardType.fillInBlank }),
  ]);
  await store.saveInspiration(new InspirationModel({ ...newIdea(), noteId }));
  const { flashcards, inspirations, questions, imageContents } = await store.getAllNoteSupplements(noteId);
  expect([flashcards, inspirations, questions, imageContents].map((list) => list.length)).toEqual([1, 1, 0, 0]);

  await settled();
  let heard = 0;
  const subscription = store.onNotesAndCards().subscribe(() => heard++);
  await settled();
  expect(heard).toBe(1);
  await notes.deleteNote(noteId);
  await settled();
  expect(heard).toBe(2);
  await store.saveQuestion(newQuestion());
  await settled();
  expect(heard).toBe(3);
  subscription.unsubscribe();
  expect(await store.getAllFlashcards()).toEqual([]);
});
