/*
 * Runs the chat history store against an in-memory database and in-memory files, and after each
 * step compares what the rows say with which files exist. The first four tests get a ready store
 * from `openStore`; the last one builds a version 1 database by hand and lets the store upgrade
 * it. Messages go in through the public methods, while `rowsOf` looks past them at the raw tables.
 * Sizes and times are chosen so that a length or an `updated` value tells which photo or message
 * came back.
 */
import { expect, test, vi } from 'vitest';
import {
  type Attachment,
  ChatMessage,
  FileAttachment,
  ImageFileAttachment,
  LinkAttachment,
  MessageOrigin,
} from '@/models/chat_message';
import type { DatabaseExecutor } from '@/platform/database/database';
import { createMemoryDatabaseFactory } from '@/platform/database/node_database';
import { MemoryFiles } from '@/platform/files';
import { testWorld } from '@/testing/test_world';
import { DbHistoryProvider } from './db_history_provider';

/**
 * The length serves as the photo's identity in the expectations below, and the fill of 7 tells
 * stored bytes from a fresh array of zeros.
 */
const photo = (length: number, name = '题目.jpg') =>
  new ImageFileAttachment({ name, mimeType: 'image/jpeg', data: new Uint8Array(length).fill(7) });

/**
 * Shared by all tests here, so no two messages made by `message` have the same id.
 */
let number = 0;
const message = (text: string, updated = 0, attachments: readonly Attachment[] = []) =>
  new ChatMessage({ id: `id-${++number}`, updated, origin: MessageOrigin.user, text, attachments });

/**
 * `rowsOf` waits for the store's own database, so it sees the `data` column, which pages leave
 * out.
 */
async function openStore(expectedErrors?: RegExp) {
  const world = await testWorld({ stores: true, expectedErrors });
  const files = world.find(MemoryFiles);
  const store = world.find(DbHistoryProvider);
  const rowsOf = async (table: string) => (await store.ready).query(table);
  return { files, store, rowsOf };
}

const texts = (messages: readonly ChatMessage[]) => messages.map(({ text }) => text);

test('photos go into files, pages bring none of their bytes, and a note gets them all', async () => {
  const { files, store, rowsOf } = await openStore();
  const pdf = new FileAttachment({ name: '卷子.pdf', mimeType: 'application/pdf', data: new Uint8Array(500) });
  const empty = new FileAttachment({ name: '空', mimeType: 'text/plain', data: new Uint8Array() });
  const link = new LinkAttachment({ name: '百科', url: new URL('https://example.com/a') });
  const question = message('这道题怎么做', 5, [photo(50_000), photo(4000, '../../x'), pdf, empty, link]);
  await store.saveChatMessage(question);

  // An image keeps at most 10,240 bytes in its row: the one of 50,000 is cut, the one of 4000
  // stays whole. Another file keeps none once it is on disk, an empty one gets no file at all, and
  // a link has null for its data.
  const rows = await rowsOf('Attachment');
  expect(rows.map(({ type, fileStored, data }) => [type, fileStored, (data as Uint8Array | null)?.length])).toEqual([
    ['image', 1, 10_240],
    ['image', 1, 4000],
    ['file', 1, 0],
    ['file', 0, 0],
    ['link', 0, undefined],
  ]);
  // File names are random ids with only the extension taken from the attachment's name, so
  // `../../x` adds nothing to the path. The anchored pattern also proves that the empty attachment
  // and the link wrote no file.
  const folder = `documents/attachments/messages/${question.id}`;
  const uuid = '[0-9a-f-]{36}';
  expect([...files.contents.keys()].join()).toMatch(
    new RegExp(`^${folder}/${uuid}.jpg,${folder}/${uuid},${folder}/${uuid}.pdf$`),
  );

  const page = await store.searchMessagesByDateRangeAndKeyword({});
  const attachments = page[0]!.attachments.filter((attachment) => attachment instanceof FileAttachment);
  expect(attachments.map(({ data }) => data.length)).toEqual([0, 0, 0, 0]);
  // The empty attachment has no file, so `fileOf` turns to its row, finds no bytes there and gives
  // null, hence the undefined size.
  const stored = await Promise.all(attachments.map((attachment) => store.fileOf(attachment)));
  expect(stored.map((file) => file?.size)).toEqual([50_000, 4000, 500, undefined]);
  // 50,000 here shows that the bytes come from the file and not from the shortened copy in the
  // row.
  const [whole] = await store.withBytes(page);
  const lengths = whole!.attachments.map((attachment) => (attachment as FileAttachment).data?.length);
  expect(lengths).toEqual([50_000, 4000, 500, 0, undefined]);
  expect(whole!.attachments[4]).toMatchObject({ url: link.url });
});

test('a message that is saved again replaces itself with its photos, and keeps its place', async () => {
  const { files, store, rowsOf } = await openStore();
  const question = message('问', 5, [photo(1), photo(2)]);
  await store.saveChatMessage(question);
  await store.saveChatMessage(message('答', 5));
  // The new photos have no row ids, so none of the old rows is kept: both go, and their files
  // after them. The message's row is updated in place and keeps its rowid, which decides between
  // equal times. Were it deleted and inserted anew, '问' would move ahead of '答'.
  await store.saveChatMessage(question.copyWith([photo(3), photo(4)]));
  const page = () => store.searchMessagesByDateRangeAndKeyword({});
  expect(texts(await page())).toEqual(['答', '问']);
  expect([...files.contents.values()].map(({ length }) => length)).toEqual([3, 4]);

  // Read from here, its attachments have no bytes to be written once more.
  const [, read] = await page();
  // These attachments carry their row ids, so the second one counts as kept and its row and file
  // stay untouched. The first is missing from the list and loses both.
  await store.saveChatMessage(read!.copyWith(read!.attachments.slice(1)));
  expect([...files.contents.values()].map(({ length }) => length)).toEqual([4]);
  expect(await rowsOf('Attachment')).toMatchObject([{ fileStored: 1, data: new Uint8Array(4).fill(7) }]);
});

test('half a message is neither stored nor deleted', async () => {
  const { files, store, rowsOf } = await openStore(/disk|no such table|Not the name of a file/);
  const kept = message('留', 1, [photo(9)]);
  await store.saveChatMessage(kept);
  const before = [...files.contents.keys()];
  const write = vi.spyOn(files, 'write');
  // Taken from the prototype because `files.write` is the spy by now, and calling that would end
  // in endless recursion.
  const { write: original } = MemoryFiles.prototype;
  write.mockImplementation((path, bytes) => {
    if (bytes.length > 1) throw new Error('disk');
    return original.call(files, path, bytes);
  });
  // The photo of one byte is written before the one of two bytes fails, so its file must be
  // removed again. No row has been touched yet at that point.
  await expect(store.saveChatMessage(message('丢', 2, [photo(1), photo(2)]))).rejects.toThrow('disk');

  // Without the table, saving and deleting both fail in their second statement, after the
  // message's own row was written or deleted. Only a rollback of the whole transaction leaves '留'
  // as the single message. Its photo survives because files are deleted after the rows are gone.
  await (await store.ready).execute('ALTER TABLE Attachment RENAME TO Away');
  await expect(store.saveChatMessage(message('丢', 2, [photo(1)]))).rejects.toThrow('no such table');
  await expect(store.deleteMessage(kept.id)).rejects.toThrow('no such table');
  await (await store.ready).execute('ALTER TABLE Away RENAME TO Attachment');
  expect([...files.contents.keys()]).toEqual(before);
  expect(texts(await store.searchMessagesByDateRangeAndKeyword({}))).toEqual(['留']);

  // The path check refuses `..` as a folder name. That is logged, and must not keep the other
  // message's files from being deleted.
  await store.deleteMessages([kept.id, '..']);
  expect([files.contents.size, await rowsOf('ChatMessage'), await rowsOf('Attachment')]).toEqual([0, [], []]);
});

test('searches by days and words, newest first, page by page', async () => {
  const { store } = await openStore();
  const stored = ['函数 a_c', '导数 ABC', '几何', '函数与**导数**的关系', 'ABC 50% $\\text{CO}_{2}$'];
  // The index becomes the time, so the numbers expected below are positions in `stored`.
  for (const [index, text] of stored.entries()) await store.saveChatMessage(message(text, index));
  const single = async (search: Parameters<typeof store.searchMessagesByDateRangeAndKeyword>[0]) => {
    const found = await store.searchMessagesByDateRangeAndKeyword(search);
    // Holds only while fewer than twenty-one messages match, since a search stops at its limit and
    // a count does not.
    expect(await store.getSearchResultCount(search)).toBe(found.length);
    return found.map(({ updated }) => updated);
  };
  expect(await single({})).toEqual([4, 3, 2, 1, 0]);
  expect(await single({ startTime: 1, endTime: 3 })).toEqual([3, 2, 1]);
  expect(await single({ startTime: 1, endTime: 3, keyword: '导数' })).toEqual([3, 1]);
  // A start without an end is ignored here, so message 0 is found too; with the limit in force the
  // answer would be 3 alone.
  expect(await single({ startTime: 1, keyword: '函数' })).toEqual([3, 0]);
  expect(await single({ keyword: 'a_c' })).toEqual([4, 1, 0]);
  // The same text is found by its words as they read without the bold marks, and by its source
  // with them.
  for (const keyword of ['与导数的', '**导数']) expect(await single({ keyword })).toEqual([3]);
  expect(await single({ keyword: 'co2' })).toEqual([4]);
  const several = async (search: Parameters<typeof store.searchMessagesByKeywordsAndDateRange>[0]) => {
    const found = await store.searchMessagesByKeywordsAndDateRange(search);
    expect(await store.getKeywordsSearchResultCount(search)).toBe(found.length);
    return found.map(({ updated }) => updated);
  };
  expect(await several({ keywords: ['函数', '几何'] })).toEqual([3, 2, 0]);
  // Here a single end does count: message 0 holds '函数' but lies before 1.
  expect(await several({ keywords: ['函数', 'abc'], startTime: 1 })).toEqual([4, 3, 1]);
  // With no keywords the search falls back to the one by date range, which needs both ends.
  expect(await several({ keywords: [], startTime: 1, endTime: 2 })).toEqual([2, 1]);

  // Adds 38 messages to the five, 43 in all, so the third page holds the last three, from 2 down
  // to 0.
  for (let index = 5; index < 43; index++) await store.saveChatMessage(message('更多', index));
  const pages = [0, 20, 40].map((offset) => store.searchMessagesByDateRangeAndKeyword({ offset }));
  expect((await Promise.all(pages)).map((page) => [page.length, page[0]!.updated])).toEqual([
    [20, 42],
    [20, 22],
    [3, 2],
  ]);
});

test('an older file has its photos copied out; one that can not be stays readable in the database', async () => {
  await testWorld({ expectedErrors: /disk|Not the name of a file|"name" must be a text/ });
  // Factory and files are made by hand so that the test can prepare the database file before the
  // store opens it.
  const factory = createMemoryDatabaseFactory();
  const files = new MemoryFiles();
  const store = new DbHistoryProvider(factory, files);
  const createMessages = async (database: DatabaseExecutor) => {
    await database.execute('CREATE TABLE ChatMessage (id TEXT PRIMARY KEY, origin TEXT, text TEXT, updated INTEGER)');
    // `../b` is a valid key for a row but no valid folder name, so its photo can never be copied
    // into the message's folder.
    for (const id of ['a', '../b']) await database.insert('ChatMessage', { id, origin: 'user', text: id, updated: 1 });
  };
  await (await factory.open('chat_messages.db', { version: 1, onCreate: createMessages })).close();
  // Nothing could be saved without the new columns, so the file must not pass as a new one.
  await expect(store.ready).rejects.toThrow('no such table');

  // The failed upgrade left the file at version 1, so the table can be added now and the next
  // `store.ready` tries the upgrade again.
  const old = await factory.open('chat_messages.db');
  await old.execute(`CREATE TABLE Attachment
    (id INTEGER PRIMARY KEY AUTOINCREMENT, messageId TEXT, type TEXT, name TEXT, mimeType TEXT, data BLOB)`);
  const row = { messageId: 'a', type: 'image', name: 'photo.jpg', mimeType: 'image/jpeg', data: new Uint8Array(3) };
  // A fixed id makes the file's name predictable, as copied photos are named after their rows: 17
  // gives `17.jpg`.
  await old.insert('Attachment', { ...row, id: 17 });
  // Each row stops at another point: a folder name that is refused, a write that fails for more
  // than three bytes, a missing name, and no bytes at all.
  const others = [{ messageId: '../b' }, { data: new Uint8Array(5) }, { name: null }, { data: new Uint8Array() }];
  for (const other of others) await old.insert('Attachment', { ...row, ...other });
  await old.close();
  const write = vi.spyOn(files, 'write');
  write.mockImplementation(async (path, bytes) => {
    if (bytes.length > 3) throw new Error('disk');
    await MemoryFiles.prototype.write.call(files, path, bytes);
  });
  const database = await store.ready;
  expect([...files.contents.keys()]).toEqual(['documents/attachments/messages/a/17.jpg']);
  // The copied row keeps its bytes as well, so the copying loses nothing; the other four still
  // have 0 and are read from the database.
  const rows = await database.query('Attachment', { columns: ['length(data) AS length', 'fileStored'] });
  expect(rows.map(({ length, fileStored }) => [length, fileStored])).toEqual([
    [3, 1],
    [3, 0],
    [5, 0],
    [3, 0],
    [0, 0],
  ]);
  // Photos that fail one by one are only counted, so the migration as a whole is still recorded as
  // a success.
  const history = await database.query('DbMigrationHistory');
  expect(history.map(({ description }) => description)).toEqual(['添加附件存储列成功', '迁移现有附件到文件系统成功']);

  write.mockRestore();
  const [message] = await store.searchMessagesByDateRangeAndKeyword({ keyword: '../b' });
  const photo = message!.attachments[0] as FileAttachment;
  // Both calls start before the copy is done and must share it, which the equal paths show.
  const copies = await Promise.all([store.fileOf(photo), store.fileOf(photo)]);
  expect(copies).toEqual([{ path: expect.stringMatching(/^temporary\/.*\.jpg$/), size: 3 }, copies[0]]);
  await store.deleteMessage('../b');
  expect(await store.searchMessagesByDateRangeAndKeyword({})).toMatchObject([{ id: 'a' }]);
});
