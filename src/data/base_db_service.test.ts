/*
 * Exercises opening, sharing, closing and following a store through a small subclass on an
 * in-memory database. Stores given the same factory work on the same file, which is how the tests
 * let two of them meet.
 */
import { expect, test, vi } from 'vitest';
import type { DatabaseExecutor } from '@/platform/database/database';
import { createMemoryDatabaseFactory } from '@/platform/database/node_database';
import { BaseDbService } from './base_db_service';

/**
 * Records which of its setup steps run, so that a test can tell a new file from one that already
 * exists.
 */
class WordStore extends BaseDbService {
  readonly dbName = 'words';
  readonly version = 2;
  steps: string[] = [];

  override async createTables(database: DatabaseExecutor): Promise<void> {
    this.steps.push('create');
    await database.execute('CREATE TABLE Word (word TEXT)');
  }
  override async upgradeTables(_database: DatabaseExecutor, from: number, to: number): Promise<void> {
    this.steps.push(`${from} to ${to}`);
  }
  async add(word: string): Promise<void> {
    await (await this.ready).insert('Word', { word });
    // The insert goes straight to the database instead of through `write`, so the store has to
    // announce it itself.
    this.triggerUpdate();
  }
  async count(): Promise<number> {
    return (await (await this.ready).query('Word')).length;
  }
}

test('stores of one file share it until the last one closes', async () => {
  const factory = createMemoryDatabaseFactory();
  const [one, two] = [new WordStore(factory), new WordStore(factory)];
  const [first, again] = await Promise.all([one.ready, one.ready, two.ready]);
  expect(first).toBe(again);
  // Only the store that creates the file runs the steps, and a new file also passes the upgrade
  // from version 0.
  expect([...one.steps, ...two.steps]).toEqual(['create', '0 to 2']);
  await one.add('力');
  one.onClose();
  await vi.waitFor(() => expect(first.isOpen).toBe(false));
  expect(await two.count()).toBe(1);
  await two.close();
  // After `close`, `ready` opens anew and finds the file with its record, so no step runs again.
  expect(await two.count()).toBe(1);
  expect(two.steps).toEqual([]);
});

test('a failed open is tried anew', async () => {
  const store = new WordStore(createMemoryDatabaseFactory());
  // An own property hides the method of the class; deleting it below brings the working one back
  // for the second try.
  store.createTables = async () => {
    throw new Error('disk full');
  };
  await expect(store.ready).rejects.toThrow('disk full');
  Reflect.deleteProperty(store, 'createTables');
  expect(await store.count()).toBe(0);
});

test('a watch stream reads once on listening and once for the writes that come during a reading', async () => {
  const factory = createMemoryDatabaseFactory();
  const store = new WordStore(factory);
  const received: number[] = [];
  let fetches = 0;
  const subscription = store
    .createUpdateStream(async () => {
      const count = await store.count();
      const turn = ++fetches;
      // Keeps each reading open long enough for further writes to arrive during it.
      await new Promise((resolve) => setTimeout(resolve, 10));
      if (turn === 3) throw new Error('unreadable');
      return count;
    })
    .subscribe((count) => received.push(count));
  await Promise.all([store.add('a'), store.add('b'), store.add('c')]);
  // The first reading races with the inserts, so its count is left open. Of the three writes that
  // came meanwhile, only the last causes a reading, which finds all 3 records.
  await vi.waitFor(() => expect(received).toEqual([expect.any(Number), 3]));
  await store.add('d');
  await vi.waitFor(() => expect(fetches).toBe(3));
  // The third reading failed and added nothing, yet the stream goes on: the fourth counts all five
  // words.
  await store.add('e');
  await vi.waitFor(() => expect(received.slice(2)).toEqual([5]));
  // Without a partner, a store announces its writes only to its own followers, even when the file
  // is shared.
  await new WordStore(factory).add('by another store');
  subscription.unsubscribe();
  await store.add('unheard');
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(fetches).toBe(4);
});
