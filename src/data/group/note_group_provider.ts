import { clock, localIso } from '@/base/clock';
import { optional, readTime } from '@/models/map_values';
import { NoteGroup, type NoteGroupWithStats } from '@/models/note_group';
import type { Database, DatabaseExecutor } from '@/platform/database/database';
import { BaseDbService } from '../base_db_service';
import { readRows } from '../read_rows';
import { createTables, type Table } from '../schema/table';

const tables: readonly Table[] = [
  {
    name: 'NoteGroup',
    definition: `id TEXT PRIMARY KEY, name TEXT NOT NULL, description TEXT, color INTEGER NOT NULL DEFAULT 4280391411,
      icon TEXT, created_at TEXT NOT NULL, updated_at TEXT NOT NULL, is_default INTEGER NOT NULL DEFAULT 0,
      is_deleted INTEGER NOT NULL DEFAULT 0`,
  },
  {
    name: 'NoteGroupRelation',
    definition: `id TEXT PRIMARY KEY, note_id TEXT NOT NULL, group_id TEXT NOT NULL, added_at TEXT NOT NULL,
      FOREIGN KEY (group_id) REFERENCES NoteGroup(id) ON DELETE CASCADE, UNIQUE(note_id, group_id)`,
    indexes: [
      { name: 'idx_group_relation_note_id', column: 'note_id' },
      { name: 'idx_group_relation_group_id', column: 'group_id' },
    ],
  },
];

const isListed = 'note_id IN (SELECT value FROM json_each(?))';

/**
 * The store of note groups, in a file of its own. It keeps the ids of notes as decimal text and hears of deleted notes
 * only through `removeNotesFromAllGroups`. Writes pass their failures on.
 */
export class NoteGroupProvider extends BaseDbService {
  readonly dbName = 'notes_db';
  readonly version = 3;

  /** A file of today's version may lack its tables, so they are looked for at every start. */
  protected override completeOpened(database: Database): Promise<void> {
    return this.createTables(database);
  }

  override createTables(database: DatabaseExecutor): Promise<void> {
    return createTables(database, tables);
  }

  override upgradeTables(database: DatabaseExecutor): Promise<void> {
    return this.createTables(database);
  }

  /** Gives the new group's id. A name that another group has gets a number. */
  createGroup(group: NoteGroup): Promise<string> {
    return this.write('Error creating group: ', async (transaction) => {
      const rows = await transaction.query('NoteGroup', { columns: ['name'], where: 'is_deleted = 0' });
      const names = new Set(rows.map((row) => row.name));
      let { name } = group;
      for (let number = 1; names.has(name); number++) name = `${group.name} (${number})`;
      const id = group.id ?? crypto.randomUUID();
      await transaction.insert('NoteGroup', group.copyWith({ id, name }).toMap(), 'replace');
      return id;
    });
  }

  /** The caller sets the time of the change. */
  async updateGroup(group: NoteGroup): Promise<void> {
    await this.write('Error updating group: ', async (transaction) => {
      if (group.id === null) throw new Error('Cannot update a group without an ID');
      await transaction.update('NoteGroup', group.toMap(), { where: 'id = ?', whereArgs: [group.id] });
    });
  }

  /** The notes themselves stay. */
  async deleteGroup(groupId: string): Promise<void> {
    await this.write('Error deleting group: ', async (transaction) => {
      await transaction.delete('NoteGroupRelation', { where: 'group_id = ?', whereArgs: [groupId] });
      await transaction.delete('NoteGroup', { where: 'id = ?', whereArgs: [groupId] });
    });
  }

  /** A note that is in the group already keeps the time when it was added. */
  async addNotesToGroup(noteIds: readonly string[], groupId: string): Promise<void> {
    const links = noteIds.map((noteId) => [crypto.randomUUID(), noteId]);
    await this.write('Error batch adding notes to group: ', (transaction) =>
      transaction.rawInsert(
        `INSERT INTO NoteGroupRelation (id, note_id, group_id, added_at)
         SELECT value ->> 0, value ->> 1, ?, ? FROM json_each(?) WHERE true
         ON CONFLICT (note_id, group_id) DO NOTHING`,
        [groupId, localIso(clock.now()), JSON.stringify(links)],
      ),
    );
  }

  removeNoteFromGroup(noteId: string, groupId: string): Promise<void> {
    return this.removeNotesFromGroup([noteId], groupId);
  }

  async removeNotesFromGroup(noteIds: readonly string[], groupId: string): Promise<void> {
    const filter = { where: `group_id = ? AND ${isListed}`, whereArgs: [groupId, JSON.stringify(noteIds)] };
    await this.write('Error batch removing notes from group: ', (transaction) =>
      transaction.delete('NoteGroupRelation', filter),
    );
  }

  /** For notes that were deleted. */
  async removeNotesFromAllGroups(noteIds: readonly number[]): Promise<void> {
    if (noteIds.length === 0) return;
    const filter = { where: isListed, whereArgs: [JSON.stringify(noteIds.map(String))] };
    await this.write('Error removing notes from all groups: ', (transaction) =>
      transaction.delete('NoteGroupRelation', filter),
    );
  }

  /** Every note that is in some group, to find those that no longer exist. Passes a failure on. */
  async getGroupedNoteIds(): Promise<number[]> {
    const rows = await (await this.ready).query('NoteGroupRelation', { distinct: true, columns: ['note_id'] });
    return rows.map((row) => Number(row.note_id)).filter(Number.isSafeInteger);
  }

  /** In the order in which they were added. Passes a failure on: a group that cannot be read is not empty. */
  async getNoteIdsInGroup(groupId: string): Promise<string[]> {
    const options = { columns: ['note_id'], where: 'group_id = ?', whereArgs: [groupId], orderBy: 'rowid' };
    return (await (await this.ready).query('NoteGroupRelation', options)).map((row) => row.note_id as string);
  }

  /** By name. Passes a failure on: a student whose groups cannot be read has not lost them. */
  async getGroupsWithStats(): Promise<NoteGroupWithStats[]> {
    const rows = await (await this.ready).rawQuery(
      `SELECT NoteGroup.*, COUNT(note_id) AS note_count, MAX(added_at) AS last_activity
       FROM NoteGroup LEFT JOIN NoteGroupRelation ON group_id = NoteGroup.id
       WHERE is_deleted = 0 GROUP BY NoteGroup.id ORDER BY name`,
    );
    return readRows('NoteGroup', rows, (row) => ({
      group: NoteGroup.fromMap(row),
      noteCount: row.note_count as number,
      lastActivityTime: optional(row, 'last_activity', readTime),
    }));
  }

  /** After a failure, which is logged, none. */
  getGroupsForNote(noteId: string): Promise<NoteGroup[]> {
    return this.attempt('Error getting groups for note: ', [], async (database) => {
      const sql = `SELECT NoteGroup.* FROM NoteGroupRelation JOIN NoteGroup ON NoteGroup.id = group_id
        WHERE note_id = ? AND is_deleted = 0`;
      return readRows('NoteGroup', await database.rawQuery(sql, [noteId]), NoteGroup.fromMap);
    });
  }
}
