import mime from 'mime/lite';
import { describeError, log } from '@/base/log';
import { registry } from '@/core/registry';
import { Attachment, ChatMessage, FileAttachment, ImageFileAttachment } from '@/models/chat_message';
import {
  type Database,
  type DatabaseExecutor,
  DatabaseFactory,
  type QueryOptions,
  type Row,
} from '@/platform/database/database';
import { AppFiles } from '@/platform/files';
import { BaseDbService } from '../base_db_service';
import { allOf, type Condition, holdsReadTerm } from '../conditions';
import { readRows } from '../read_rows';
import { createIndexes, createTables } from '../schema/table';
import { AttachmentStorageHelper, type StoredFile } from './attachment_storage_helper';
import { attachmentTable, chatTables, messageTable } from './chat_tables';
import { DbMigrationService, recordMigration, recordVersion } from './db_migration_service';

/** Which messages a search finds. Times are milliseconds since the epoch, both included. */
export interface MessageSearch {
  startTime?: number;
  endTime?: number;
  /** How many of the newest to skip. */
  offset?: number;
  /** Twenty unless it is given. A followed list is read again in one piece. */
  limit?: number;
}

/** So much of an image stays in the database beside its file. */
const keptOfImage = 10_240;

/** A message with its attachments, but for their bytes, in one row: another statement would take as long again. */
const messageColumns = [
  'id, origin, text, updated',
  `(SELECT json_group_array(json_object(
      'id', CAST(id AS TEXT), 'messageId', messageId, 'type', coalesce(type, 'file'), 'name', name,
      'mimeType', mimeType, 'url', url, 'storedFilename', storedFilename, 'fileStored', fileStored) ORDER BY id)
    FROM Attachment WHERE messageId = ChatMessage.id) AS attachments`,
];

const noBytes = new Uint8Array();

/**
 * The lasting history of the tutor's conversations, in a file of its own. The bytes of photos lie in files beside it and
 * are read only for a note.
 */
export class DbHistoryProvider extends BaseDbService {
  readonly dbName = 'chat_messages';
  readonly version = 3;
  protected override readonly datedTables = [{ name: messageTable.name, time: 'updated', isInMilliseconds: true }];
  readonly #files: AppFiles;
  readonly #storage: AttachmentStorageHelper;
  /** Where photos that lie only in the database were copied to in this run, by the ids of their rows. */
  readonly #copies = new Map<string, Promise<StoredFile | null>>();

  constructor(factory = registry.find(DatabaseFactory), files = registry.find(AppFiles)) {
    super(factory);
    this.#files = files;
    this.#storage = new AttachmentStorageHelper(files);
  }

  /** Older files lack the indexes. Without them the learning journey is slower, but works. */
  protected override completeOpened(database: Database): Promise<void> {
    return createIndexes(database, chatTables).catch((error) => log('创建聊天记录索引失败: ', error));
  }

  /** Leaves the rows alone that were saved from a damaged file, and has open lists show them. */
  override async createTables(database: DatabaseExecutor): Promise<void> {
    await createTables(database, chatTables);
    this.triggerUpdate();
  }

  override async upgradeTables(database: DatabaseExecutor, oldVersion: number, newVersion: number): Promise<void> {
    log(`数据库升级: 从版本 ${oldVersion} 到 ${newVersion}`);
    if (oldVersion < 2) {
      log('执行迁移: 添加附件存储相关字段');
      const migration = new DbMigrationService(database, this.#storage);
      const record = (description: string) => recordMigration(database, oldVersion, newVersion, description);
      await migration.addAttachmentStorageColumns();
      await record('添加附件存储列成功');
      try {
        await migration.migrateExistingAttachmentsToFileSystem();
        await record('迁移现有附件到文件系统成功');
      } catch (error) {
        log('迁移附件到文件系统失败: ', error);
        await record(`迁移附件到文件系统失败: ${describeError(error)}`);
      }
    }
    await recordVersion(database, newVersion);
    log('数据库升级完成');
  }

  /**
   * Stores the message with its photos, or nothing. One that is saved again takes the place of what was stored of it.
   * Passes failures on.
   */
  async saveChatMessage(message: ChatMessage): Promise<void> {
    const isStored = ({ id, messageId }: Attachment) => id !== null && messageId === message.id;
    const kept = message.attachments.filter(isStored).map(({ id }) => Number(id));
    const written: string[] = [];
    try {
      const rows: Row[] = [];
      for (const attachment of message.attachments) {
        if (isStored(attachment)) continue;
        rows.push(await this.#newRow(message.id, attachment, written));
      }
      const replaced = await this.write('保存聊天消息失败: ', async (transaction) => {
        await writeMessage(transaction, message);
        const filter = {
          where: 'messageId = ? AND id NOT IN (SELECT value FROM json_each(?))',
          whereArgs: [message.id, JSON.stringify(kept)],
        };
        const old = await transaction.query(attachmentTable.name, { columns: ['storedFilename'], ...filter });
        await transaction.delete(attachmentTable.name, filter);
        for (const row of rows) await transaction.insert(attachmentTable.name, row);
        return old.flatMap(({ storedFilename }) => (storedFilename === null ? [] : String(storedFilename)));
      });
      await this.#storage.deleteAttachments(message.id, replaced);
    } catch (error) {
      await this.#storage.deleteAttachments(message.id, written);
      throw error;
    }
  }

  /** Passes failures on. */
  deleteMessage(id: string): Promise<void> {
    return this.deleteMessages([id]);
  }

  /** All or none. Passes failures on. */
  async deleteMessages(ids: readonly string[]): Promise<void> {
    if (ids.length === 0) return;
    const listed = 'IN (SELECT value FROM json_each(?))';
    const whereArgs = [JSON.stringify(ids)];
    await this.write('删除消息失败: ', async (transaction) => {
      await transaction.delete(messageTable.name, { where: `id ${listed}`, whereArgs });
      await transaction.delete(attachmentTable.name, { where: `messageId ${listed}`, whereArgs });
    });
    await Promise.all(ids.map((id) => this.#storage.deleteMessageAttachments(id)));
  }

  /**
   * Twenty messages, newest first; a range counts only with both its ends. Their attachments come without bytes: see
   * `fileOf` and `withBytes`. Fails when the database can't be read, as all searches and counts do.
   */
  searchMessagesByDateRangeAndKeyword({
    keyword,
    ...search
  }: MessageSearch & { keyword?: string }): Promise<ChatMessage[]> {
    return this.#search(filterOf(wholeRange(search), keyword ? [keyword] : []), search);
  }

  /** As above, where the text holds any of the keywords. Each end of a range counts by itself. */
  searchMessagesByKeywordsAndDateRange({
    keywords,
    ...search
  }: MessageSearch & { keywords: readonly string[] }): Promise<ChatMessage[]> {
    if (keywords.length === 0) return this.searchMessagesByDateRangeAndKeyword(search);
    return this.#search(filterOf(search, keywords), search);
  }

  getSearchResultCount({ keyword, ...search }: MessageSearch & { keyword?: string }): Promise<number> {
    return this.#count(filterOf(wholeRange(search), keyword ? [keyword] : []));
  }

  getKeywordsSearchResultCount({
    keywords,
    ...search
  }: MessageSearch & { keywords: readonly string[] }): Promise<number> {
    if (keywords.length === 0) return this.getSearchResultCount(search);
    return this.#count(filterOf(search, keywords));
  }

  /** Where the bytes of a stored attachment lie, and how many there are; null when they are lost. Never fails. */
  async fileOf(attachment: FileAttachment): Promise<StoredFile | null> {
    const { id, messageId, storedFilename, fileStored } = attachment;
    const file = fileStored && storedFilename ? await this.#storage.getAttachmentFile(messageId, storedFilename) : null;
    if (file || id === null) return file;
    const copy = this.#copies.get(id) ?? this.#copyFromDatabase(id, attachment.mimeType);
    this.#copies.set(id, copy);
    // The phone may have space, or the database be readable, when the photo is looked at again.
    if (!(await copy)) this.#copies.delete(id);
    return copy;
  }

  /** The messages with the bytes of all their attachments, for a note. Those of a lost one are empty. Never fails. */
  withBytes(messages: readonly ChatMessage[]): Promise<ChatMessage[]> {
    return Promise.all(
      messages.map(async (message) =>
        message.copyWith(await Promise.all(message.attachments.map((attachment) => this.#withBytes(attachment)))),
      ),
    );
  }

  async #search(filter: Filter, { offset = 0, limit = 20 }: MessageSearch): Promise<ChatMessage[]> {
    // A question and its answer may be of one millisecond, and pages must not mix them up.
    const page = { orderBy: 'updated DESC, rowid DESC', limit, offset };
    const rows = await (await this.ready).query(messageTable.name, { columns: messageColumns, ...filter, ...page });
    return readRows(messageTable.name, rows, readMessage);
  }

  async #count(filter: Filter): Promise<number> {
    const [row] = await (await this.ready).query(messageTable.name, { columns: ['COUNT(*) AS count'], ...filter });
    return row!.count as number;
  }

  /** Writes the attachment's file, if it has bytes, and adds the file's name to those written. */
  async #newRow(messageId: string, attachment: Attachment, written: string[]): Promise<Row> {
    const whole = await this.#withBytes(attachment);
    const own = { id: null, messageId };
    if (!(whole instanceof FileAttachment) || whole.data.length === 0) {
      return { ...whole.toJson(), ...own, fileStored: 0 };
    }
    const storedFilename = await this.#storage.saveAttachment(messageId, whole.name, whole.data);
    written.push(storedFilename);
    // A part of the same memory would take the whole photo along to the database's thread.
    const data = whole instanceof ImageFileAttachment ? whole.data.slice(0, keptOfImage) : noBytes;
    return { ...whole.copyWithStorageInfo(storedFilename).toJson(), ...own, fileStored: 1, data };
  }

  async #withBytes(attachment: Attachment): Promise<Attachment> {
    if (!(attachment instanceof FileAttachment) || attachment.data.length > 0) return attachment;
    const file = await this.fileOf(attachment);
    if (!file) return attachment;
    try {
      return Attachment.fromJson({ ...attachment.toJson(), data: await this.#files.read(file.path) });
    } catch (error) {
      log('从文件系统读取附件失败: ', error);
      return attachment;
    }
  }

  #copyFromDatabase(id: string, mimeType: string): Promise<StoredFile | null> {
    return this.attempt('从数据库读取附件失败: ', null, async (database) => {
      const filter = { where: 'id = ?', whereArgs: [Number(id)] };
      const [row] = await database.query(attachmentTable.name, { columns: ['data'], ...filter });
      const bytes = row?.data as Uint8Array | null | undefined;
      if (!bytes?.length) return null;
      const path = await this.#files.writeTemporary(bytes, mime.getExtension(mimeType) ?? 'bin');
      return { path, size: bytes.length };
    });
  }
}

function readMessage({ attachments, ...row }: Row): ChatMessage {
  const message = ChatMessage.fromJson(row);
  const rows = JSON.parse(attachments as string) as Row[];
  return rows.length === 0 ? message : message.copyWith(readRows(attachmentTable.name, rows, readAttachment));
}

const readAttachment = (row: Row): Attachment => Attachment.fromJson({ ...row, data: noBytes });

/** A message that is saved again keeps its place among those of the same moment. */
async function writeMessage(transaction: DatabaseExecutor, message: ChatMessage): Promise<void> {
  const { id, origin, text, updated } = message.toDbJson();
  await transaction.execute(
    `INSERT INTO ChatMessage (id, origin, text, updated) VALUES (?, ?, ?, ?)
     ON CONFLICT (id) DO UPDATE SET origin = excluded.origin, text = excluded.text, updated = excluded.updated`,
    [id, origin, text, updated],
  );
}

type Filter = Pick<QueryOptions, 'where' | 'whereArgs'>;

function filterOf({ startTime, endTime }: MessageSearch, keywords: readonly string[]): Filter {
  const conditions: Condition[] = [];
  if (startTime !== undefined) conditions.push({ sql: 'updated >= ?', args: [startTime] });
  if (endTime !== undefined) conditions.push({ sql: 'updated <= ?', args: [endTime] });
  if (keywords.length > 0) conditions.push(holdsReadTerm('text', keywords));
  const { sql, args } = allOf(conditions);
  return { where: sql, whereArgs: args };
}

/** One end alone is none. */
const wholeRange = ({ startTime, endTime }: MessageSearch): MessageSearch =>
  startTime === undefined || endTime === undefined ? {} : { startTime, endTime };
