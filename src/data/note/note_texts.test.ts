/*
 * Runs the note store against a test database to check how the plain text kept beside each note is
 * written, filled in and searched. Before each test a new world is made, and its store and opened
 * database go into the shared variables that the helpers read. Notes are written and searched
 * through the store, while direct statements on the database bring about what the store would not
 * do itself, such as erased texts or a failing write.
 */
import { beforeEach, expect, test } from 'vitest';
import { NoteFormat, type NoteModel } from '@/models/note_model';
import type { Database } from '@/platform/database/database';
import { newNote } from '@/testing/records';
import { type TestWorld, testWorld } from '@/testing/test_world';
import { NoteProvider } from './note_provider';

let world: TestWorld;
let store: NoteProvider;
let database: Database;

beforeEach(async () => {
  world = await testWorld({ stores: true });
  store = world.find(NoteProvider);
  database = await store.ready;
});

const everywhere = { searchTitle: true, searchContent: true, searchKeywords: true, searchTags: true };
/**
 * Joined by spaces, so a title in these tests must hold none where the result is split again. No
 * match gives ''.
 */
const titles = (notes: readonly NoteModel[]) => notes.map((note) => note.title).join(' ');
const search = async (term: string) => titles(await store.searchNotes({ words: [[term]], scope: everywhere }));
const minute = (number: number) => new Date(2027, 0, 1, 0, number);
/**
 * The word is split over two runs, so the raw JSON never holds it whole: only the extracted text
 * can match 光合作用.
 */
const bold = (start: string, rest: string) =>
  JSON.stringify([{ insert: start, attributes: { bold: true } }, { insert: `${rest}\n` }]);
/** As an earlier version left them. */
const forgetTexts = () => database.execute('UPDATE NoteText SET text = NULL');
const storedTexts = async () => (await database.query('NoteText')).map(({ text }) => text);

test('a search reads what the student reads, in notes of every age', async () => {
  const rich = await store.saveNote(
    newNote({ title: 'rich', content: bold('光合', '作用'), format: NoteFormat.richText }),
  );
  const marked = '植物的hp^h-7^呼吸hs^h-7^**作用**';
  await store.saveNote(newNote({ title: 'marked', content: marked, format: NoteFormat.markdown }));
  for (const isOld of [false, true]) {
    if (isOld) {
      await forgetTexts();
      // Without a stored text the search falls back to the raw content, where this word stands
      // unbroken by marks.
      expect(await search('植物')).toBe('marked');
      await store.fillPlainTexts();
    }
    expect([await search('光合作用'), await search('呼吸作用'), await search('植物的呼吸')]).toEqual([
      'rich',
      'marked',
      'marked',
    ]);
    expect([await search('insert'), await search('bold'), await search('h-7')]).toEqual(['', '', '']);
  }
  await store.updateNoteContent(rich, bold('蒸腾', '作用'));
  expect([await search('光合作用'), await search('蒸腾作用')]).toEqual(['', 'rich']);
  expect((await store.getNote(rich))!.plainText).toBe('蒸腾作用\n');
  expect((await store.getNote(rich))!.copyWith({ content: '' }).plainText).toBeNull();
  await store.deleteNote(rich);
  expect(await storedTexts()).toHaveLength(1);
});

test('missing texts are filled in from where the last run ended, and never replace newer ones', async () => {
  for (let number = 1; number <= 45; number++) await store.saveNote(newNote({ content: `**${number}**` }));
  await forgetTexts();
  world.expectedErrors = /ended/;
  // Pieces are of 20 notes, so note 30 fails in the second. Its transaction takes 21 to 40 back
  // with it, and only the first 20 texts stay.
  await database.execute(
    `CREATE TRIGGER ended BEFORE UPDATE ON NoteText WHEN NEW.note_id = 30 BEGIN SELECT RAISE(ABORT, 'ended'); END`,
  );
  await store.fillPlainTexts();
  expect((await storedTexts()).filter((text) => text !== null)).toHaveLength(20);
  await database.execute('DROP TRIGGER ended');

  // Not awaited yet: notes 21 and 22 lead the next piece, so the change and the deletion compete
  // with it.
  const filling = store.fillPlainTexts();
  await Promise.all([store.updateNoteContent(21, '新'), store.deleteNote(22)]);
  await filling;
  const texts = await storedTexts();
  expect(texts).toHaveLength(44);
  expect(texts.slice(19, 22)).toEqual(['20', '新', '23']);
  expect(texts).not.toContain(null);
});

test('of many matches those in the title come first, then those in keywords, then those in the text', async () => {
  const save = (number: number, fields: object) =>
    store.saveNote(newNote({ title: `${number}`, updateTime: minute(number), ...fields }));
  await save(1, { title: '1函数' });
  await save(2, { keywords: ['函数'] });
  for (let number = 3; number <= 60; number++) await save(number, { content: '函数' });
  const found = (await search('函数')).split(' ');
  expect(found).toHaveLength(50);
  // Title and keyword take one place each, which leaves 48 for the text matches: 60 down to 13.
  // The chosen notes are then listed by latest change, so the two best, being oldest, stand last.
  expect([found[0], found[47], ...found.slice(48)]).toEqual(['60', '13', '2', '1函数']);
});
