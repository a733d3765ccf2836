/*
 * Checks that files of versions 1 to 19 end up with the schema of a new file and keep their
 * contents. The history list replays what each version brought and adds sample rows, createOldFile
 * builds a file from the entries that apply, and openToday then opens it with the real store,
 * which upgrades it. schemaOf makes the results comparable. Further tests cover a new file, the
 * repair of look-up indexes in a file of today's version, and an upgrade that fails halfway.
 */
import { beforeEach, expect, test } from 'vitest';
import type { DatabaseExecutor, DatabaseFactory, Row } from '@/platform/database/database';
import { createMemoryDatabaseFactory } from '@/platform/database/node_database';
import { testWorld } from '@/testing/test_world';
import { DatabaseSchemaManager } from './database_schema_manager';
import { MainDbService } from './main_db_service';
import { countdownTables } from './schema/countdown_tables';
import { noteTables, noteTextTable, tagTables, userTable } from './schema/note_tables';
import { scoreTables } from './schema/score_tables';
import { statisticsTable } from './schema/statistics_table';
import { storedDraftTable } from './schema/stored_draft_table';
import { studyRoomTables } from './schema/study_room_tables';
import { supplementTables } from './schema/supplement_tables';
import { createTables, type Table } from './schema/table';

class MainStore extends MainDbService {}

beforeEach(async () => {
  // The last test provokes this error on purpose.
  await testWorld({ expectedErrors: /views may not be indexed/ });
});

const openToday = (factory: DatabaseFactory) => new MainStore(factory).ready;

/** Tables with their columns, and the names of the indexes. */
async function schemaOf(database: DatabaseExecutor) {
  const objects = await database.rawQuery("SELECT type, name FROM sqlite_master WHERE name NOT LIKE 'sqlite_%'");
  const tables: Record<string, Row[]> = {};
  for (const { type, name } of objects) {
    // table_info tells the position, type, default, key and NOT NULL of each column, so two tables
    // are equal only when their columns also stand in the same order.
    if (type === 'table') tables[name as string] = await database.rawQuery(`PRAGMA table_info(${name})`);
  }
  const indexes = objects.filter(({ type }) => type === 'index').map(({ name }) => name);
  // Indexes are compared by name alone, and sorted because an upgrade may create them in another
  // order than a new file does.
  return { tables, indexes: indexes.sort() };
}

/**
 * Gives one table an older form by cutting the match out of today's definition; the other tables
 * pass through unchanged. A pattern that matches nothing cuts nothing and raises no error, so the
 * patterns have to follow any rewording of the definitions.
 */
const without = (tables: readonly Table[], name: string, columns: RegExp): Table[] =>
  tables.map((table) =>
    table.name === name ? { ...table, definition: table.definition.replace(columns, '') } : table,
  );

const time = '2024-01-01T08:00:00.000';
/**
 * There is no update_time here, because the tables before version 7 have no such column. The
 * upgrade has to fill it, and the test expects the value of create_time.
 */
const card = { id: 7, note_id: 1, type: 2, question: '牛顿第一定律', answer: '惯性', create_time: time };

/** What each version brought, with one row in every table that a later version reshapes. */
const history: { since: number; until?: number; create(database: DatabaseExecutor): Promise<void> }[] = [
  {
    since: 1,
    async create(database) {
      await createTables(database, [...noteTables, ...tagTables]);
      const note = { id: 1, title: '力', content: '内容', create_time: time, update_time: time, format: 'markdown' };
      await database.insert('Note', note);
      await database.insert('Tag', { id: 1, name: '物理', category: 1 });
      await database.insert('NoteTag', { note_id: 1, tag_id: 1 });
    },
  },
  {
    since: 1,
    until: 6,
    async create(database) {
      await database.execute(
        'CREATE TABLE Flashcard (id INTEGER PRIMARY KEY AUTOINCREMENT, note_id INTEGER, type INTEGER, question TEXT, answer TEXT, create_time TEXT, colour TEXT)',
      );
      await database.insert('Flashcard', card);
      // AUTOINCREMENT remembers the highest id ever given, even after its row is deleted. With 90
      // used up here, the next card after the upgrade has to get 91 and not 8.
      await database.insert('Flashcard', { ...card, id: 90 });
      await database.delete('Flashcard', { where: 'id = 90' });
      await database.execute('CREATE TABLE Inspiration (id TEXT, note_id INTEGER, content TEXT, create_time TEXT)');
      await database.insert('Inspiration', { id: '3', note_id: 1, content: '想法', create_time: time });
      // This id can't become an integer key. The test expects the row to be dropped without
      // stopping the upgrade, while the text '3' above turns into the number 3.
      await database.insert('Inspiration', { id: 'x', note_id: 1, content: '编号无法保留', create_time: time });
    },
  },
  {
    since: 7,
    async create(database) {
      await createTables(database, supplementTables);
      // The contents equal those of the older form, so the same expectations hold for every
      // version.
      await database.insert('Flashcard', { ...card, update_time: time });
      await database.insert('Inspiration', {
        id: 3,
        note_id: 1,
        content: '想法',
        create_time: time,
        update_time: time,
      });
    },
  },
  { since: 8, create: (database) => createTables(database, [userTable]) },
  {
    since: 9,
    until: 10,
    async create(database) {
      // The pattern removes the line that begins with the client column, and the indexes are
      // emptied as well. The upgrade has to add both again.
      await createTables(database, without([{ ...statisticsTable, indexes: [] }], statisticsTable.name, /client.*\n/));
      const event = { event_type: 'note', user_id: 'u', event_date: '2024-01-01', event_data: '{}' };
      await database.insert(statisticsTable.name, { ...event, id: 42, created_at: '2024-01-01 08:00:00' });
      // No time can be read from this one, so its client_event_id is expected to end in 0 instead
      // of a minute.
      await database.insert(statisticsTable.name, { ...event, id: 43, created_at: '?' });
    },
  },
  { since: 11, create: (database) => createTables(database, [statisticsTable]) },
  { since: 12, create: (database) => createTables(database, scoreTables) },
  {
    since: 13,
    until: 13,
    // Version 13 alone had the countdowns without the columns from reminders to the end of the
    // definition.
    create: (database) => createTables(database, without(countdownTables, 'Countdown', /,\s*reminders[\s\S]*$/)),
  },
  { since: 14, create: (database) => createTables(database, countdownTables) },
  {
    since: 13,
    // An entry of its own after both forms of the table, since entries run in list order and the
    // table must exist by now. It names only columns that both forms have.
    async create(database) {
      const kinds = { countdown_type: 'exam', emotional_category: 'calm' };
      await database.insert('Countdown', {
        id: 'c',
        title: '高考',
        target_date: time,
        ...kinds,
        created_at: time,
        updated_at: time,
      });
    },
  },
  {
    since: 15,
    until: 15,
    async create(database) {
      // In version 15 the members lacked the avatar columns, and the rooms had owner_id in first
      // place and NOT NULL. As the position counts in the comparison, the upgrade can't leave that
      // column where it is.
      const older = without(studyRoomTables, 'study_members', /avatar_type[\s\S]*avatar_updated_at TEXT,/);
      await createTables(
        database,
        without(older, 'study_rooms', /owner_id TEXT,/).map((table) =>
          table.name === 'study_rooms'
            ? { ...table, definition: `owner_id TEXT NOT NULL, ${table.definition}` }
            : table,
        ),
      );
      await database.insert('study_members', {
        id: 5,
        room_id: 'r',
        user_id: 'u',
        avatar: 'a',
        joined_at: time,
        mute: 1,
      });
    },
  },
  { since: 16, create: (database) => createTables(database, studyRoomTables) },
  {
    since: 17,
    async create(database) {
      await createTables(database, [noteTextTable]);
      // A text derived under older rules must not survive: after opening, the test expects null
      // here for every version.
      await database.insert('NoteText', { note_id: 1, text: 'read by older rules' });
    },
  },
  { since: 18, create: (database) => createTables(database, [storedDraftTable]) },
];

async function createOldFile(factory: DatabaseFactory, version: number) {
  const database = await factory.open('notes.db', {
    version,
    onCreate: async (transaction) => {
      for (const { since, until = 99, create } of history) {
        // An entry applies from since to until, both included. Version 10 gets the supplements of
        // 7 and the statistics of 9, but neither the old cards, which end at 6, nor the statistics
        // of 11.
        if (since <= version && version <= until) await create(transaction);
      }
    },
  });
  // The file must be closed before the store opens it under the same name.
  await database.close();
}

test('a new file has every table and index, and the predefined tags once', async () => {
  const database = await openToday(createMemoryDatabaseFactory());
  const schema = await schemaOf(database);
  expect(Object.keys(schema.tables)).toHaveLength(28);
  expect(schema.indexes.filter((name) => String(name).startsWith('idx_'))).toHaveLength(50);
  const tags = await database.rawQuery('SELECT category, is_system, COUNT(*) AS count FROM Tag GROUP BY 1, 2');
  expect(tags).toEqual([
    { category: 1, is_system: 1, count: 11 },
    { category: 2, is_system: 1, count: 3 },
  ]);
  // A changed tag shows whether the second createAllTables leaves existing rows alone. It must
  // neither reset the category to 1 nor add the name again.
  await database.update('Tag', { category: 0 }, { where: "name = '数学'" });
  const before = await database.query('Tag');
  await DatabaseSchemaManager.createAllTables(database);
  expect(await database.query('Tag')).toEqual(before);
  expect(await schemaOf(database)).toEqual(schema);
});

test.each(Array.from({ length: 19 }, (_, index) => index + 1))(
  "a file of version %i has today's form afterwards and all that it held",
  async (version) => {
    const factory = createMemoryDatabaseFactory();
    // Comes from a factory of its own, so that it shares no file with the old version.
    const fresh = await schemaOf(await openToday(createMemoryDatabaseFactory()));
    await createOldFile(factory, version);
    const database = await openToday(factory);
    expect(await schemaOf(database)).toEqual(fresh);
    expect(await database.rawQuery('PRAGMA user_version')).toEqual([{ user_version: 20 }]);
    // toMatchObject ignores further columns but not further rows, so these checks also catch
    // duplicates and leftovers.
    expect(await database.query('Note')).toMatchObject([{ id: 1, title: '力', content: '内容' }]);
    expect(await database.query('NoteText')).toEqual([{ note_id: 1, text: null }]);
    expect(await database.query('NoteTag')).toMatchObject([{ note_id: 1, tag_id: 1 }]);
    expect(await database.query('Flashcard')).toMatchObject([{ ...card, update_time: time, difficulty: 3 }]);
    expect(await database.query('Inspiration')).toMatchObject([{ id: 3, content: '想法', update_time: time }]);
    if (version < 7) expect(await database.insert('Flashcard', { ...card, id: null, update_time: time })).toBe(91);
    if (version === 9 || version === 10) {
      // The stored time counts as local time, hence the local Date with month 0 for January. In
      // UTC, 8 o'clock gives minute 28401600.
      const minute = Math.floor(new Date(2024, 0, 1, 8).getTime() / 60_000);
      expect(await database.query(statisticsTable.name, { columns: ['id', 'client_event_id', 'synced'] })).toEqual([
        { id: 42, client_event_id: `note_legacy_42_${minute}`, synced: 0 },
        { id: 43, client_event_id: 'note_legacy_43_0', synced: 0 },
      ]);
    }
    if (version >= 13) {
      const added = { reminders: null, is_recurring: 0, calendar_type: 'gregorian' };
      expect(await database.query('Countdown')).toMatchObject([{ id: 'c', title: '高考', ...added }]);
    }
    if (version === 15) {
      const member = { id: 5, room_id: 'r', avatar: 'a', mute: 1, avatar_type: null };
      expect(await database.query('study_members')).toMatchObject([member]);
    }
  },
);

test('a file of today gets the look-up indexes that it lacks, and loses those that nobody needs any more', async () => {
  const factory = createMemoryDatabaseFactory();
  const database = await openToday(factory);
  const schema = await schemaOf(database);
  await database.execute('DROP INDEX lookup_note_labels');
  // The name must begin with lookup_, as other indexes are not dropped on opening. The file
  // already has today's version, so no upgrade step could do the repair.
  await database.execute('CREATE INDEX lookup_note_search ON Note (is_draft)');
  await database.close();
  expect(await schemaOf(await openToday(factory))).toEqual(schema);
});

test('a failure in a late step leaves the old file as it was', async () => {
  const factory = createMemoryDatabaseFactory();
  await createOldFile(factory, 6);
  const old = await factory.open('notes.db');
  // Stands where the countdowns should be, long after the supplements have been rebuilt.
  await old.execute('CREATE VIEW Countdown AS SELECT 1 AS target_date');
  const before = await schemaOf(old);
  await old.close();
  await expect(openToday(factory)).rejects.toThrow('views may not be indexed');
  // Opened without a version, the file is looked at as it is and not upgraded again.
  const after = await factory.open('notes.db');
  expect(await schemaOf(after)).toEqual(before);
  expect(await after.rawQuery('PRAGMA user_version')).toEqual([{ user_version: 6 }]);
  expect(await after.query('Flashcard')).toMatchObject([card]);
});
