/*
 * Runs the group store in a new world for each test and checks names, links and tables mainly by
 * the note counts of `getGroupsWithStats`. `database` is the connection the store itself has open;
 * through it the tests bring about and look at what the store's methods do not offer.
 */
import { beforeEach, expect, test } from 'vitest';
import { NoteGroup } from '@/models/note_group';
import { type Database, DatabaseFactory } from '@/platform/database/database';
import { type TestWorld, testWorld } from '@/testing/test_world';
import { NoteGroupProvider } from './note_group_provider';

let world: TestWorld;
let store: NoteGroupProvider;
let database: Database;

beforeEach(async () => {
  world = await testWorld({ stores: true, expectedErrors: /without an ID/ });
  store = world.find(NoteGroupProvider);
  database = await store.ready;
});

const create = (name: string) => store.createGroup(new NoteGroup(name));
const groups = async () =>
  Object.fromEntries((await store.getGroupsWithStats()).map(({ group, noteCount }) => [group.name, noteCount]));

test('groups created side by side under one name are numbered, whatever a hidden group is called', async () => {
  await create('数学');
  // `deleteGroup` removes the row, so a hidden group can only be made by hand. Its name counts as
  // free: the first of the three new groups gets it without a number.
  await database.execute('UPDATE NoteGroup SET is_deleted = 1');
  const ids = await Promise.all(['数学', '数学', '数学'].map(create));
  expect(await groups()).toEqual({ 数学: 0, '数学 (1)': 0, '数学 (2)': 0 });

  const [first, second] = (await store.getGroupsWithStats()).map(({ group }) => group);
  expect(ids).toContain(first!.id);
  await store.updateGroup(first!.copyWith({ name: '几何' }));
  await store.deleteGroup(second!.id!);
  expect(await groups()).toEqual({ 几何: 0, '数学 (2)': 0 });
  await expect(store.updateGroup(new NoteGroup('新'))).rejects.toThrow('Cannot update a group without an ID');
});

test('a note is in a group once, and a deleted note in none', async () => {
  const [a, b] = [await create('a'), await create('b')];
  await store.addNotesToGroup(['1', '2'], a);
  const times = (await store.getGroupsWithStats()).map(({ lastActivityTime }) => lastActivityTime);
  expect(times).toEqual([expect.any(Date), null]);
  const links = await database.query('NoteGroupRelation');
  // Note 2 is linked already and 3 is named twice, so just one link is added. The earlier rows
  // must stay as they were, with their ids and times.
  await store.addNotesToGroup(['2', '3', '3'], a);
  // Note 12 shows that ids are compared whole: removing note 1 below must leave it alone.
  await store.addNotesToGroup(['1', '12'], b);
  expect(await groups()).toEqual({ a: 3, b: 2 });
  expect(await database.query('NoteGroupRelation')).toEqual(expect.arrayContaining(links));
  expect((await store.getGroupsForNote('1')).map((group) => group.name).sort()).toEqual(['a', 'b']);

  await store.removeNotesFromGroup([], a);
  await store.removeNoteFromGroup('3', a);
  await store.removeNotesFromAllGroups([1]);
  expect(await groups()).toEqual({ a: 1, b: 1 });
  // Sorted as text, hence 12 before 2.
  expect((await store.getGroupedNoteIds()).sort()).toEqual([12, 2]);
  await store.deleteGroup(b);
  expect(await store.getGroupedNoteIds()).toEqual([2]);
});

test('an older file, and one without its tables, gets them', async () => {
  await store.close();
  // The lower version sends the file through the upgrade; the dropped table, in a file of today's
  // version, is found missing only by the look at every start. The drop takes the first group's
  // link with it, so `a` ends with 0 notes.
  for (const statement of ['PRAGMA user_version = 2', 'DROP TABLE NoteGroupRelation']) {
    const file = await world.find(DatabaseFactory).open('notes_db.db');
    await file.execute(statement);
    await file.close();
    await store.addNotesToGroup(['1'], await create('a'));
    await store.close();
  }
  expect(await groups()).toEqual({ a: 0, 'a (1)': 1 });
});
