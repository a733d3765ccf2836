// 10,000 notes in the review plan: each operation against the fastest plain SQL for the same result.
import { startOfDay } from '@/base/clock';
import { replacePrint } from '@/base/log';
import { MemoryHealthProvider } from '@/data/review/memory_health_provider';
import { MasteryLevel } from '@/models/mastery';
import { MemoryHealth } from '@/models/memory_health';
import { ReviewRecord } from '@/models/review_ladder';
import { createMemoryDatabaseFactory } from '@/platform/database/node_database';
import { compare } from './compare';

const notes = 10_000;
const tomorrow = startOfDay(new Date(), 1).getTime();
/**
 * Days may be fractions: -0.5 is twelve hours before tomorrow begins, and so still counts as
 * today.
 */
const daysFromTomorrow = (days: number) => new Date(tomorrow + days * 86_400_000);

/**
 * A note has none to seven reviews by its id, one a day from twenty days before tomorrow on: note
 * 3 has them at -20, -19 and -18.
 */
function newRecord(noteId: number): MemoryHealth {
  const reviews = Array.from(
    { length: noteId % 8 },
    (_, index) => new ReviewRecord(MasteryLevel.good, daysFromTomorrow(index - 20), 150),
  );
  // 7919 and 100 share no factor, so any hundred ids in a row give each remainder from 0 to 99
  // once. 0 to 9 become -9.5 to -0.5 days and are due; 10 becomes 0.5 and isn't. The half day
  // keeps the times off the limit itself.
  const health = new MemoryHealth(noteId, {
    reviewHistory: reviews,
    // One note in ten is due.
    nextReviewTime: daysFromTomorrow(((noteId * 7919) % 100) - 9.5),
  });
  health.reviewPriority = noteId % 3;
  return health;
}

replacePrint(() => {});
const store = new MemoryHealthProvider(createMemoryDatabaseFactory());
const database = await store.ready;
const records = Array.from({ length: notes }, (_, index) => newRecord(index + 1));
await store.saveAllMemoryHealth(new Map(records.map((health) => [health.noteId, health])));

const list = 'SELECT note_id FROM MemoryHealth WHERE next_review_time < ? ORDER BY review_priority DESC';
const readList = () => database.rawQuery(list, [tomorrow]);
await compare("the day's review list", 1.5, 501, () => store.getTodayReviewList(), [readList]);

await compare('reading all records at the start', 3, 15, () => store.getAllMemoryHealth(), [
  async () => {
    // Parses both JSON columns, but builds no records from them.
    const rows = await database.rawQuery('SELECT * FROM MemoryHealth');
    return rows.map((row) => [JSON.parse(row.review_history as string), JSON.parse(row.review_intervals as string)]);
  },
]);
