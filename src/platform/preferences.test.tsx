/*
 * Plays each page of the application as a fresh `open()`, which gets nothing from the instance
 * before but what lies in IndexedDB, localStorage and sessionStorage. The tests let a write fail,
 * or put back a note that was already cleared, and then read through another instance. They share
 * these stores, so each one cleans up through a page of its own.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { BrowserPreferences } from './preferences';
import { smallDatabase } from './small_database';

/** A page of some tab. It finds what the pages before it have left. */
const openPage = () => BrowserPreferences.open();
const fillDisk = () =>
  vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError');
  });

afterEach(async () => {
  // Comes first, since with `put` still failing the removals could not be written.
  vi.restoreAllMocks();
  const preferences = await openPage();
  // The mark of the last write is not among these keys and stays in the database.
  for (const key of preferences.keys()) preferences.remove(key);
  await preferences.saved();
});

test('what could not be written is handed to the next page, and written with the next change', async () => {
  const preferences = await openPage();
  preferences.setString('draft', 'old');
  await preferences.saved();

  const disk = fillDisk();
  preferences.setString('draft', 'new');
  await expect(preferences.saved()).rejects.toThrow('full');
  disk.mockRestore();
  // The note lists the mark of "old" beside that of the failed write. The database still holds the
  // former, so the note is accepted.
  const next = await openPage();
  expect(next.getString('draft')).toBe('new');

  next.setString('other', '1');
  await next.saved();
  expect(localStorage).toHaveLength(0);
  expect((await openPage()).getString('draft')).toBe('new');
});

test.each([
  { reached: 'the disk', later: 'newer', expected: 'newer' },
  { reached: 'the disk', later: null, expected: null },
  { reached: 'nothing', later: 'newer', expected: 'newer' },
  { reached: 'nothing', later: null, expected: null },
])('what a page left that closed, having reached $reached, spoils no later value: $later', async (given) => {
  const closing = await openPage();
  vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
  if (given.reached === 'nothing') fillDisk();
  closing.setString('draft', 'typed');
  const saved = closing.saved().catch(() => {});
  // The write starts in a microtask, so one turn is enough for the note but not for the database.
  await Promise.resolve();
  const left = { ...localStorage };
  expect(JSON.stringify(left)).toContain('typed');
  await saved;
  vi.restoreAllMocks();
  // A write that succeeded has cleared the note. It names the marks before and after that write,
  // so it fits in both cases.
  Object.assign(localStorage, left);

  const another = await openPage();
  expect(another.getString('draft')).toBe('typed');
  if (given.later === null) another.remove('draft');
  else another.setString('draft', given.later);
  await another.saved();
  // After a sudden end the browser knows again what it held before.
  Object.assign(localStorage, left);
  // `another` has stored a mark that the note doesn't list, so "typed" is dropped.
  expect((await openPage()).getString('draft')).toBe(given.expected);
});

test('words that the version before an update has left to its tab come back, once', async () => {
  const left = JSON.stringify([['draft', 'typed']]);
  sessionStorage.setItem('preferences', left);
  // Words without marks are accepted only where the database holds none either.
  await (await smallDatabase()).delete('preferences', 'last_write');
  const updated = await openPage();
  expect(updated.getString('draft')).toBe('typed');
  updated.remove('draft');
  await updated.saved();
  // The tab may have been asleep all the time.
  sessionStorage.setItem('preferences', left);
  expect((await openPage()).getString('draft')).toBeNull();
  expect(sessionStorage).toHaveLength(0);
});

test('a database that opens only at the second attempt costs nothing', async () => {
  const preferences = await openPage();
  preferences.setString('draft', 'typed');
  await preferences.saved();
  // The page lets go of the database for a later version, which doesn't come.
  const later = indexedDB.open('secrets', 99);
  later.onupgradeneeded = () => later.transaction!.abort();
  await new Promise((resolve) => {
    later.onerror = resolve;
  });
  const { open } = IDBFactory.prototype;
  const opening = vi.spyOn(IDBFactory.prototype, 'open');
  // An older version than the stored one is refused.
  opening.mockImplementationOnce((name) => open.call(indexedDB, name, 1));
  expect((await openPage()).getString('draft')).toBe('typed');
  // The refused attempt and its repetition, which the spy passes on.
  expect(opening).toHaveBeenCalledTimes(2);
});
