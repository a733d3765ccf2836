// Opens the same pool of files with nothing but SQLite's own interface, and reads the first page of the notes.
import sqlite3InitModule from '@sqlite.org/sqlite-wasm';

const sqlite = await sqlite3InitModule();
const options = {
  name: 'databases',
  initialCapacity: 18,
  forceReinitIfPreviouslyFailed: true,
  // Without this a start that fails deletes every database.
  preserveOnInitFailure: true,
};
const install = (): ReturnType<typeof sqlite.installOpfsSAHPoolVfs> =>
  // The page that has just been left may hold the files a moment longer.
  sqlite.installOpfsSAHPoolVfs(options).catch(() => new Promise((resolve) => setTimeout(resolve, 50)).then(install));
const pool = await install();
const isUsed = pool.getFileNames().includes('/notes.db');
const database = new pool.OpfsSAHPoolDb(isUsed ? '/notes.db' : '/unused.db');
if (!isUsed) database.exec('CREATE TABLE IF NOT EXISTS Note (title, content, is_draft, is_pinned, update_time)');
postMessage(
  database.selectObjects('SELECT * FROM Note WHERE is_draft = 0 ORDER BY is_pinned DESC, update_time DESC LIMIT 20'),
);
