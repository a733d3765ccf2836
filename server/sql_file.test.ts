/*
 * Puts SqlFile through what it can find beside its database: a lock in constant use, a lock that
 * nobody will remove, and a half-written change with its journal. The lock is a directory named
 * like the database with ".lock" behind it, so a plain mkdirSync can play another process.
 */
import { copyFileSync, mkdirSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Worker } from 'node:worker_threads';
import { beforeEach, expect, test } from 'vitest';
import { SqlFile } from './sql_file';

let path: string;

beforeEach(() => {
  const folder = mkdtempSync(join(tmpdir(), 'sql-'));
  path = join(folder, 'data.sqlite');
  // Vitest runs a function returned from here after the test.
  return () => rmSync(folder, { recursive: true });
});

/** Holds the lock nearly all the time, as a busy backend does, and finds out whether somebody takes it away. */
const busyBackend = `
  const { mkdirSync, rmdirSync } = require('node:fs');
  const { parentPort, workerData: lock } = require('node:worker_threads');
  const end = performance.now() + 5000;
  while (performance.now() < end) {
    try {
      mkdirSync(lock);
    } catch {
      continue;
    }
    Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 100);
    rmdirSync(lock);
  }
  parentPort.postMessage('undisturbed');`;

test('a second start in the same folder takes no lock away from a busy backend, which would destroy the file', async () => {
  // It has to be a thread of its own, because SqlFile waits synchronously and stops this one. If
  // its lock is taken away, rmdirSync throws there and the outcome rejects.
  const busy = new Worker(busyBackend, { eval: true, workerData: `${path}.lock` });
  const outcome = new Promise((resolve, reject) => busy.once('message', resolve).once('error', reject));
  await new Promise((resolve) => busy.once('online', resolve));
  new SqlFile(path).close();
  expect(await outcome).toBe('undisturbed');
});

test('a backend goes on when another one in the same folder was killed while it wrote', () => {
  const file = new SqlFile(path);
  mkdirSync(`${path}.lock`);
  file.execute('CREATE TABLE words (text TEXT)');
  file.close();
});

test('what a power cut has left half written is taken back at the next start', () => {
  const file = new SqlFile(path);
  // A hundred texts of 4,000 characters don't fit into a cache of one page, so SQLite must write
  // changed pages to the file before the commit.
  file.execute(`CREATE TABLE words (text TEXT);
    WITH RECURSIVE numbers (number) AS (SELECT 1 UNION ALL SELECT number + 1 FROM numbers WHERE number < 100)
    INSERT INTO words SELECT hex(zeroblob(2000)) FROM numbers;
    PRAGMA cache_size = 1`);
  const left = `${path}.left`;
  file.transaction(() => {
    file.execute("UPDATE words SET text = 'half'");
    // Copied in the middle of the transaction, the pair is what a power cut would leave. The
    // journal must keep the name of its database, or SQLite won't find it.
    for (const end of ['', '-journal']) copyFileSync(path + end, left + end);
  });
  file.close();
  const next = new SqlFile(left);
  expect(next.get("SELECT count(*) AS number FROM words WHERE text = 'half'")).toEqual({ number: 0 });
  next.close();
});
