/*
 * Brings a chat database from before version 2 to the layout where attachments lie in files, and
 * keeps a record of upgrades. The columns must be added first, because the copying selects rows by
 * `fileStored` and then fills in `storedFilename`. Bytes are read from one row, written through
 * the storage helper, and only then is the row marked. The history tables are created when
 * something is first recorded in them.
 */
import { clock } from '@/base/clock';
import { log } from '@/base/log';
import type { DatabaseExecutor, Row } from '@/platform/database/database';
import { columnsOf, createTables, type Table } from '../schema/table';
import type { AttachmentStorageHelper } from './attachment_storage_helper';
import { attachmentTable } from './chat_tables';

/**
 * The default matters: rows that exist already get 0, which the copying looks for. With NULL,
 * `fileStored = 0` would match none of them.
 */
const addedColumns = [
  ['storedFilename', 'TEXT'],
  ['fileStored', 'INTEGER DEFAULT 0'],
  ['url', 'TEXT'],
] as const;

/** The first version kept all photos in the database itself. */
export class DbMigrationService {
  constructor(
    private readonly _database: DatabaseExecutor,
    private readonly _storage: AttachmentStorageHelper,
  ) {}

  /** Nothing can be saved without these columns, so a failure must end the upgrade. */
  async addAttachmentStorageColumns(): Promise<void> {
    // SQLite refuses to add a column that exists, so those already present are skipped and the
    // step can be repeated.
    const present = (await columnsOf(this._database, attachmentTable.name)).map(({ name }) => name);
    for (const [name, type] of addedColumns) {
      if (present.includes(name)) continue;
      await this._database.execute(`ALTER TABLE Attachment ADD COLUMN ${name} ${type}`);
      log(`成功添加${name}列`);
    }
  }

  /** What can't be copied stays readable in the database. */
  async migrateExistingAttachmentsToFileSystem(): Promise<void> {
    // Reads no `data` here, as that would load all photos at once. Rows whose message is gone are
    // left alone.
    const rows = await this._database.query(attachmentTable.name, {
      columns: ['id', 'messageId', 'type', 'name'],
      where: 'fileStored = 0 AND messageId IN (SELECT id FROM ChatMessage)',
    });
    // Skipped rows appear in the total only: of five rows with one copied, two failed, one without
    // a name and one without bytes, the log says 5, 1 and 2.
    let moved = 0;
    let failed = 0;
    for (const { id, messageId, type, name } of rows) {
      if ((type !== 'file' && type !== 'image') || name === null) continue;
      try {
        const bytes = await this.#safeQueryBlob(id as number);
        if (!bytes?.length) continue;
        // Named after the row's id, so copying the same row again gives the same name. The file
        // comes before the update: if either fails, the row keeps 0 and still has its bytes.
        const storedFilename = await this._storage.saveAttachment(String(messageId), String(name), bytes, String(id));
        await this.#update(id as number, { storedFilename, fileStored: 1 });
        moved++;
      } catch (error) {
        log(`迁移附件 ${name} 失败: `, error);
        failed++;
      }
    }
    log(`附件迁移完成 - 总计: ${rows.length}, 成功: ${moved}, 失败: ${failed}`);
  }

  /** One row at a time, so that a photo too large for the memory fails alone. Such a row is marked by a 2. */
  async #safeQueryBlob(id: number): Promise<Uint8Array | null> {
    try {
      const [row] = await this._database.query(attachmentTable.name, { columns: ['data'], ...withId(id) });
      return row!.data as Uint8Array | null;
    } catch (error) {
      log(`无法读取附件ID ${id} 的数据，已跳过: `, error);
      // The 2 takes the row out of the query for `fileStored = 0`. If this update fails too, the
      // error reaches the loop, which counts the row as failed.
      await this.#update(id, { fileStored: 2 });
      return null;
    }
  }

  #update(id: number, values: { storedFilename?: string; fileStored: number }): Promise<number> {
    return this._database.update(attachmentTable.name, values, withId(id));
  }
}

const withId = (id: number) => ({ where: 'id = ?', whereArgs: [id] });

const versionTable: Table = {
  name: 'DbVersionHistory',
  definition: 'id INTEGER PRIMARY KEY AUTOINCREMENT, version INTEGER, timestamp INTEGER',
};

const migrationTable: Table = {
  name: 'DbMigrationHistory',
  definition: `id INTEGER PRIMARY KEY AUTOINCREMENT, oldVersion INTEGER, newVersion INTEGER, description TEXT,
    timestamp INTEGER`,
};

/** Never fails: an upgrade is worth more than its record. */
export const recordVersion = (database: DatabaseExecutor, version: number): Promise<void> =>
  record(database, versionTable, { version }, '记录数据库版本失败: ');

/** Never fails, as above. */
export const recordMigration = (
  database: DatabaseExecutor,
  oldVersion: number,
  newVersion: number,
  description: string,
): Promise<void> => record(database, migrationTable, { oldVersion, newVersion, description }, '记录迁移历史失败: ');

/**
 * Creates the table before each insert, so it must bear a table that exists: one upgrade can
 * record two migrations. Errors end here in the log, which is what lets both callers promise not
 * to fail.
 */
async function record(database: DatabaseExecutor, table: Table, row: Row, failure: string): Promise<void> {
  try {
    await createTables(database, [table]);
    await database.insert(table.name, { ...row, timestamp: clock.now().getTime() });
  } catch (error) {
    log(failure, error);
  }
}
