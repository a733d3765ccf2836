import type { DatabaseExecutor, Row } from '@/platform/database/database';
import { countdownTables } from './countdown_tables';
import { noteTextTable, userTable } from './note_tables';
import { scoreTables } from './score_tables';
import { statisticsTable } from './statistics_table';
import { storedDraftTable } from './stored_draft_table';
import { studyMemberTable, studyRoomTables } from './study_room_tables';
import { supplementTables } from './supplement_tables';
import { type Column, columnsOf, createTables, rebuildTable } from './table';

interface UpgradeStep {
  /** Runs for files older than this version. */
  below: number;
  run(database: DatabaseExecutor): Promise<void>;
}

/** In the order in which they run. Each leaves alone what already has today's form. */
export const upgradeSteps: readonly UpgradeStep[] = [
  { below: 8, run: (database) => createTables(database, [userTable]) },
  { below: 7, run: rebuildSupplements },
  { below: 11, run: completeStatistics },
  { below: 12, run: (database) => createTables(database, scoreTables) },
  { below: 13, run: (database) => createTables(database, countdownTables) },
  { below: 15, run: (database) => createTables(database, studyRoomTables) },
  { below: 16, run: completeStudyMembers },
  { below: 14, run: completeCountdowns },
  { below: 17, run: addNoteTexts },
  { below: 18, run: (database) => createTables(database, [storedDraftTable]) },
  // The rules for plain text have changed. As in `addNoteTexts`, the texts themselves come later.
  { below: 20, run: (database) => database.execute('UPDATE NoteText SET text = NULL') },
];

/** Before version 7 these tables had other columns. */
async function rebuildSupplements(database: DatabaseExecutor): Promise<void> {
  for (const table of supplementTables) await rebuildTable(database, table, completeSupplement);
}

/** What an old row lacks must not cost the student the row. */
function completeSupplement(row: Row, columns: readonly Column[]): Row {
  const time = row.create_time ?? row.update_time ?? row.added_date ?? '';
  const missing = columns.filter(
    ({ name, notnull, dflt_value }) => notnull && dflt_value === null && (row[name] ?? null) === null,
  );
  return Object.fromEntries(
    missing.map(({ name, type }) => [name, type !== 'TEXT' ? 0 : /_(time|date)$/.test(name) ? time : '']),
  );
}

/** Up to version 10 events had no id of the client's own; the table may be missing, in that form or in today's. */
async function completeStatistics(database: DatabaseExecutor): Promise<void> {
  const columns = await columnsOf(database, statisticsTable.name);
  if (columns.length > 0 && !columns.some(({ name }) => name === 'client_event_id')) {
    await rebuildTable(database, statisticsTable, (row) => {
      const minute = Math.floor(Date.parse(String(row.created_at)) / 60_000) || 0;
      return { client_event_id: `${row.event_type ?? ''}_legacy_${row.id}_${minute}` };
    });
  }
  await createTables(database, [statisticsTable]);
}

async function completeStudyMembers(database: DatabaseExecutor): Promise<void> {
  const names = (await columnsOf(database, studyMemberTable.name)).map(({ name }) => name);
  const complete = ['avatar_type', 'avatar_data', 'avatar_updated_at'].every((name) => names.includes(name));
  if (!complete) await rebuildTable(database, studyMemberTable);
}

async function completeCountdowns(database: DatabaseExecutor): Promise<void> {
  const names = (await columnsOf(database, 'Countdown')).map(({ name }) => name);
  const added = {
    reminders: 'TEXT',
    is_recurring: 'INTEGER NOT NULL DEFAULT 0',
    calendar_type: "TEXT NOT NULL DEFAULT 'gregorian'",
  };
  for (const [name, type] of Object.entries(added)) {
    if (!names.includes(name)) await database.execute(`ALTER TABLE Countdown ADD COLUMN ${name} ${type}`);
  }
}

/** The texts themselves come later: no start waits until thousands of notes have been read. */
async function addNoteTexts(database: DatabaseExecutor): Promise<void> {
  await createTables(database, [noteTextTable]);
  await database.execute('INSERT OR IGNORE INTO NoteText (note_id) SELECT id FROM Note');
}
