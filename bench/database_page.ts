/*
 * Times the same SQL statements through the app's database layer and through a worker that talks
 * to SQLite directly. `compareStatements` copies the schema of the `Note` table to the worker's
 * database and fills both with the same rows. Then it measures small groups on each side in turn
 * and returns the medians. Reading comes before the single inserts, which make both tables longer.
 */
import { MainDbService } from '@/data/main_db_service';
import { BrowserDatabaseFactory } from '@/platform/database/browser_database';

export interface Comparison {
  name: string;
  /** Both the median of one statement in milliseconds. */
  ours: number;
  yardstick: number;
}

declare global {
  interface Window {
    compareStatements: typeof compareStatements;
  }
}

class NoteStore extends MainDbService {}

const rows = 10_000;
const insert = 'INSERT INTO Note (title, content, create_time, update_time, format) VALUES (?, ?, ?, ?, ?)';
const page = 'SELECT * FROM Note WHERE is_draft = 0 ORDER BY is_pinned DESC, update_time DESC LIMIT 20 OFFSET ?';
/**
 * Each note is a minute younger than the one before, so sorting by time has one clear order. The
 * content grows with the digits of the index: 800 characters for note 0, 1,100 for note 9999.
 */
const note = (index: number) => {
  const time = new Date(1_700_000_000_000 + index * 60_000).toISOString();
  return [`第${index}篇笔记`, `${index} 牛顿第一定律`.repeat(100), time, time, 'markdown'];
};

/** The clock ticks in tenths of a millisecond, so a time is the mean of a small group. */
const groupSize = 10;

async function compareStatements(): Promise<Comparison[]> {
  const database = await new NoteStore(new BrowserDatabaseFactory()).ready;
  const worker = new Worker(new URL('./database_yardstick.ts', import.meta.url), { type: 'module' });
  // Resolves to the mean time of one run in milliseconds. Replies carry no number and each call
  // replaces the handlers, so a call must be awaited before the next.
  const inWorker = (sql: string, runs: unknown[][]) =>
    new Promise<number>((resolve, reject) => {
      worker.onmessage = ({ data }) => resolve(data);
      worker.onerror = ({ message }) => reject(new Error(message));
      worker.postMessage([sql, runs]);
    });
  // Indexes that SQLite makes by itself for a constraint have no SQL text; they come into being
  // again with the table.
  const schema = await database.rawQuery("SELECT sql FROM sqlite_master WHERE tbl_name = 'Note' AND sql IS NOT NULL");
  // `[[]]` means one run without values. An empty list would run nothing.
  for (const { sql } of schema) await inWorker(sql as string, [[]]);

  // The transaction spans three messages, which works because the worker keeps one connection.
  // Without it each row would be committed singly.
  await inWorker('BEGIN', [[]]);
  await inWorker(
    insert,
    Array.from({ length: rows }, (_, index) => note(index)),
  );
  await inWorker('COMMIT', [[]]);
  await database.transaction(async (transaction) => {
    for (let index = 0; index < rows; index++) await transaction.execute(insert, note(index) as string[]);
  });

  const measure = async (name: string, sql: string, count: number, args: (index: number) => unknown[]) => {
    const ours: number[] = [];
    const yardstick: number[] = [];
    // A count of 1,000 gives 100 groups. Both sides get the same values; the worker's figure is
    // already a mean, while ours is divided here.
    for (let start = 0; start < count; start += groupSize) {
      const group = Array.from({ length: groupSize }, (_, index) => args(start + index));
      yardstick.push(await inWorker(sql, group));
      const begin = performance.now();
      for (const values of group) await database.rawQuery(sql, values as string[]);
      ours.push((performance.now() - begin) / groupSize);
    }
    return { name, ours: median(ours), yardstick: median(yardstick) };
  };
  // The offsets run through 0, 20, up to 980 and start again, so 50 different pages are read. The
  // inserts go on numbering where the filling stopped.
  return [
    await measure('a page of 20 out of 10,000 rows', page, 1000, (index) => [(index * 20) % 1000]),
    await measure('1,000 single inserts', insert, 1000, (index) => note(rows + index)),
  ];
}

/**
 * Sorts the given array itself. Of an even number of values it takes the upper middle one: index
 * 50 of 100.
 */
const median = (values: number[]) => values.sort((a, b) => a - b)[Math.floor(values.length / 2)]!;

window.compareStatements = compareStatements;
