/*
 * Checks the memory health store against a database: what a save keeps or replaces, where today's
 * list ends, how damaged rows are read, and whether records outlive a reopening. The clock stands
 * at a fixed noon unless a test moves it. Broken rows are inserted with plain SQL, past the
 * store's own writing.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { MasteryLevel } from '@/models/mastery';
import { MemoryHealth, ReviewStatus } from '@/models/memory_health';
import { defaultReviewIntervals, ReviewRecord } from '@/models/review_ladder';
import { DatabaseFactory } from '@/platform/database/database';
import { type TestWorld, testWorld } from '@/testing/test_world';
import { MemoryHealthProvider } from './memory_health_provider';

const noon = new Date(2027, 2, 1, 12);
let world: TestWorld;
let store: MemoryHealthProvider;

beforeEach(async () => {
  world = await testWorld({ stores: true, now: noon, expectedErrors: /must be/ });
  store = world.find(MemoryHealthProvider);
});

test('a record is stored whole, and a missing score from before the first review leaves the stored one', async () => {
  const health = new MemoryHealth(7, { initialScore: 40.5 });
  health.completeReview(MasteryLevel.moderate, 130);
  expect(await store.saveMemoryHealth(health)).toBe(true);
  expect((await store.getMemoryHealth(7))?.toJson()).toEqual(health.toJson());

  await store.saveAllMemoryHealth(new Map([7, 8].map((id) => [id, new MemoryHealth(id)])));
  // The new record for note 7 has no earlier score, and COALESCE keeps the stored 40.5 in place of
  // a null. Its empty history is the text '[]', not null, and so replaces the old one.
  expect(await store.getMemoryHealth(7)).toMatchObject({ preReviewScore: 40.5, reviewHistory: [] });
  expect([...(await store.getAllMemoryHealth()).keys()]).toEqual([7, 8]);
  await store.deleteMemoryHealth([7]);
  expect(await store.getMemoryHealth(7)).toBeNull();
});

test("today's list ends with the calendar day, also one of 25 hours", async () => {
  vi.stubEnv('TZ', 'America/New_York');
  // Clocks go back on this day, so 24 hours after its midnight it is only 23:00. A list that ended
  // there would miss note 1 at 23:59.
  world.now = new Date(2027, 10, 7, 0, 30);
  const due = async (noteId: number, time: Date, priority = 0) => {
    const health = new MemoryHealth(noteId, { nextReviewTime: time, initialStatus: ReviewStatus.completed });
    health.reviewPriority = priority;
    await store.saveMemoryHealth(health);
  };
  await due(1, new Date(2027, 10, 7, 23, 59));
  await due(2, new Date(2027, 10, 8));
  await due(3, new Date(2027, 10, 1));
  await due(4, new Date(2027, 10, 7, 8), 2);
  // Note 4 leads by its priority of 2, then 3 and 1 follow by time. Note 2 is due exactly at the
  // next midnight, which the strict comparison shuts out.
  expect(await store.getTodayReviewList()).toEqual([4, 3, 1]);
});

test('what cannot be read of a row is replaced, and a row without its score is left out', async () => {
  const good = new ReviewRecord(MasteryLevel.good, noon, 60).toJson();
  const database = await store.ready;
  const times = { first_learned_at: noon.getTime(), next_review_time: noon.getTime() };
  await database.insert('MemoryHealth', {
    note_id: 1,
    score: 50,
    ...times,
    review_intervals: '[5, 30]',
    review_history: JSON.stringify([good, { ...good, masteryLevel: 'perfect' }, good]),
    review_status: 7,
    review_duration: 'long',
  });
  const health = (await store.getAllMemoryHealth()).get(1)!;
  // Reading stops at the unknown level in second place, so the good record behind it is lost too.
  expect(health.reviewHistory).toHaveLength(1);
  // In turn: a first entry that is no object, no entry at all, a null entry, and no array. The
  // check is for identity, as the shared default list itself has to come back.
  for (const intervals of ['[5, 30]', '[]', '[null]', '{}']) {
    await database.update('MemoryHealth', { review_intervals: intervals });
    expect((await store.getMemoryHealth(1))!.reviewIntervals).toBe(defaultReviewIntervals);
  }
  // Earlier versions lowered the score itself; the last review tells what it was.
  expect(health).toMatchObject({ reviewStatus: ReviewStatus.pending, reviewDuration: 0, score: 80 });

  const row = { note_id: 2, score: '?', ...times, review_intervals: '[]', review_history: '[]', review_status: 0 };
  await database.insert('MemoryHealth', row);
  expect([...(await store.getAllMemoryHealth()).keys()]).toEqual([1]);
});

test('a file keeps its records when it is opened again, at whatever version', async () => {
  await store.saveMemoryHealth(new MemoryHealth(1));
  await store.close();
  // The first statement leaves a file of the current version without its index, the second one
  // whose version reads as unset. Both have to open again with note 1 still inside.
  for (const statement of ['DROP INDEX idx_memory_health_due', 'PRAGMA user_version = 0']) {
    const file = await world.find(DatabaseFactory).open('memory_health.db');
    await file.execute(statement);
    await file.close();
    // The query must work on the reopened file. It finds nothing because a new record is first due
    // after today.
    expect(await store.getTodayReviewList()).toEqual([]);
    expect(await store.getMemoryHealth(1)).not.toBeNull();
    await store.close();
  }
});
