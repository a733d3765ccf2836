/*
 * Tests which countdowns the repository puts in which list, which are in focus, how yearly days
 * move, and what becomes of rows that can't be read. Countdowns are written through the
 * repository; some tests then reach into the table itself, to spoil a column or to see what is
 * really stored. The clock is set by hand, and the next read has to draw the consequences, since
 * reading is what moves yearly days. Writes are heard through `writtenIds`, which also shows when
 * a read has written something.
 */
import { beforeEach, expect, test } from 'vitest';
import { dayKey } from '@/base/clock';
import { registry } from '@/core/registry';
import type { CountdownFields } from '@/models/countdown_model';
import { CalendarType, CountdownType } from '@/models/countdown_type';
import { ReminderModel } from '@/models/reminder_model';
import { newCountdown } from '@/testing/records';
import { type TestWorld, testWorld } from '@/testing/test_world';
import { CountdownRepository } from './countdown_repository';

/**
 * More than a test stores, so a list read with it is complete.
 */
const all = { offset: 0, limit: 100 };
const reminder = new ReminderModel(1, { hour: 9, minute: 0 });
let world: TestWorld;
let store: CountdownRepository;

beforeEach(async () => {
  world = await testWorld({ stores: true, now: new Date(2027, 0, 10, 8) });
  store = registry.find(CountdownRepository);
});

const create = (id: string, days: number, fields?: Partial<CountdownFields>) =>
  store.createCountdown(newCountdown(id, days, fields));

/**
 * The row as the table has it: nothing is parsed, and no yearly day moves first.
 */
const row = async (id: string) =>
  (await (await store.ready).query('Countdown', { where: 'id = ?', whereArgs: [id] }))[0]!;
/**
 * Goes past the repository's own methods, so that a value it can't parse gets into the table.
 */
const damage = async (id: string, values: Record<string, string>) =>
  (await store.ready).update('Countdown', values, { where: 'id = ?', whereArgs: [id] });

test('a day belongs to the coming ones until it is over, then to the time wall', async () => {
  await create('yesterday', -1);
  await create('today', 0);
  await create('pinned', 300, { isPinned: true });
  await create('tomorrow', 1, { type: CountdownType.travel });
  await create('done', 5, { isCompleted: true, completedAt: new Date(2027, 0, 9, 12) });
  await create('archived', 2, { archivedAt: world.now! });
  expect(await store.getComingIds(all)).toEqual(['today', 'tomorrow', 'pinned']);
  expect(await store.getCompletedAndExpiredIds(all, null)).toEqual(['done', 'yesterday']);
  // Six were created. The archived one is in neither list and isn't counted at all, which leaves 3
  // coming and 2 on the wall.
  expect(await store.countCountdowns()).toEqual({ all: 5, coming: 3 });
  world.passTime(2 * 86_400_000);
  expect(await store.getComingIds(all)).toEqual(['pinned']);
  // On January 12 the wall runs 'tomorrow', 'today', 'done', 'yesterday', the latest first; offset
  // 1 skips the first. 'done' stands by its completion at noon on January 9; by its target day,
  // January 15, it would be on top.
  expect(await store.getCompletedAndExpiredIds({ offset: 1, limit: 2 }, null)).toEqual(['today', 'done']);
  expect(await store.getCompletedAndExpiredCount(null)).toBe(4);
  expect(await store.getCompletedAndExpiredIds(all, CountdownType.travel)).toEqual(['tomorrow']);
  expect(await store.getCompletedAndExpiredCount(CountdownType.travel)).toBe(1);
});

test('in focus are the three most important pinned ones, else the most important that is coming', async () => {
  const focus = async () => (await store.getFocusCountdowns()).map(({ id }) => id);
  await create('over', -1, { priority: 100 });
  await create('later', 9);
  await create('soon', 2);
  await create('trip', 1, { priority: 50 });
  // 'over' has the highest priority but isn't coming, and 'trip' is nearer but less important at
  // 50. Of the two left the nearer wins.
  expect(await focus()).toEqual(['soon']);
  await create('pinned over', -3, { isPinned: true });
  await create('pinned later', 8, { isPinned: true });
  await create('pinned soon', 7, { isPinned: true });
  await create('pinned trip', 1, { isPinned: true, priority: 50 });
  // Four are pinned and three fit. Priority comes first, so the trip drops out although it is the
  // nearest coming one. Among equals the coming ones go by nearness, and the one that is over
  // stays in focus but comes last.
  expect(await focus()).toEqual(['pinned soon', 'pinned later', 'pinned over']);
  // One that can't be read takes nobody's place.
  world.expectedErrors = /跳过无法读取的一行/;
  await damage('pinned soon', { metadata: '[]' });
  expect(await focus()).toEqual(['pinned later', 'pinned over', 'pinned trip']);
  for (const id of ['pinned later', 'pinned over', 'pinned trip']) await store.deleteCountdown(id);
  // 'pinned soon' is still pinned but can't be read, and must not keep the unpinned ones from
  // their turn. With 'soon' spoilt, too, 'later' is next, ahead of 'trip' with its 50.
  await damage('soon', { metadata: '[]' });
  expect(await focus()).toEqual(['later']);
});

test('yearly days move on before anything is read, and nothing else of them changes', async () => {
  const yearly = { isRecurring: true, reminders: [reminder], type: CountdownType.birthday };
  await create('leap day', 0, { ...yearly, targetDate: new Date(2024, 1, 29) });
  await create('spring festival', 0, {
    ...yearly,
    targetDate: new Date(2024, 1, 10),
    calendarType: CalendarType.lunar,
  });
  // Completed, so it stays in 2024 and on the time wall, though it is recurring.
  await create('done', 0, { ...yearly, targetDate: new Date(2024, 1, 10), isCompleted: true });
  await damage('leap day', { reminders: 'damaged' });
  // As another version stored it.
  await damage('spring festival', { metadata: '{"emoji":"🧧"}' });
  const heard: unknown[] = [];
  store.writtenIds.subscribe((ids) => heard.push(ids));
  world.expectedErrors = /解析提醒数据失败/;

  expect(await store.getComingIds(all)).toEqual(['spring festival', 'leap day']);
  // Both days move in one go, and listeners are told once.
  expect(heard).toEqual([['leap day', 'spring festival']]);
  // 2027 has no February 29, so the day falls on March 1. Its reminders can't be parsed, and the
  // move has to leave that column as it was.
  expect(await row('leap day')).toMatchObject({ target_date: '2027-03-01T00:00:00.000', reminders: 'damaged' });
  expect(await store.getCompletedAndExpiredIds(all, null)).toEqual(['done']);

  // The lunar year began the day before, on January 26, so the festival goes on to 2029. The leap
  // day returns to February 29: it follows the original day, not the March 1 stored meanwhile.
  world.now = new Date(2028, 0, 27);
  const [festival, leapDay] = await store.getCountdowns(['spring festival', 'leap day']);
  expect([dayKey(festival!.targetDate), dayKey(leapDay!.targetDate)]).toEqual(['2029-02-13', '2028-02-29']);
  // The lunar month and day were not in the metadata and have been added; the emoji beside them
  // has to survive that.
  expect(festival!.metadata).toMatchObject({ emoji: '🧧', lunarMonth: 1, lunarDay: 1 });
});

test('a yearly day that only a wrong clock has moved comes back; one that is wished for a later year stays', async () => {
  const yearly = { isRecurring: true, type: CountdownType.birthday };
  const lunar = { ...yearly, calendarType: CalendarType.lunar };
  await create('birthday', 0, { ...yearly, targetDate: new Date(2027, 5, 21) });
  await create('spring festival', 0, { ...lunar, targetDate: new Date(2027, 1, 6) });
  const dates = async () => {
    const countdowns = await store.getCountdowns(['birthday', 'spring festival', 'wedding']);
    return countdowns.map(({ targetDate }) => dayKey(targetDate));
  };
  world.now = new Date(2030, 7, 1);
  // By August 2030 both days of that year are over, so both go to 2031. 'wedding' isn't stored yet
  // and is left out without an error.
  expect(await dates()).toEqual(['2031-06-21', '2031-01-23']);
  // Stored while the clock is some minutes ahead.
  world.now = new Date(2027, 0, 10, 8, 5);
  await create('wedding', 0, { ...yearly, targetDate: new Date(2029, 2, 1) });
  world.now = new Date(2027, 0, 10, 8);
  const heard: unknown[] = [];
  store.writtenIds.subscribe((ids) => heard.push(ids));
  // The first two return to 2027. The wedding does not go to March 1, 2027, though that day is
  // still to come: its 2029 was chosen, not reached by moving.
  expect(await dates()).toEqual(['2027-06-21', '2027-02-06', '2029-03-01']);
  expect(await dates()).toEqual(['2027-06-21', '2027-02-06', '2029-03-01']);
  // The first read brings both days back with one write, and the second finds nothing to change. A
  // write at each read would keep the lists busy, as they read again after a write.
  expect(heard).toHaveLength(1);
});

test('changes made at the same time do not undo each other, and keep what could not be read', async () => {
  world.expectedErrors = /解析提醒数据失败/;
  await create('exam', 5, { reminders: [reminder] });
  // Each change gets the countdown as it is stored when its turn comes. With a copy read earlier,
  // the last write would bring back old values of the other fields.
  await Promise.all([
    store.updateCountdown('exam', (countdown) => countdown.copyWith({ isPinned: true })),
    store.updateCountdown('exam', (countdown) =>
      countdown.copyWith({ reminders: [...countdown.reminders!, reminder] }),
    ),
    store.updateCountdown('exam', (countdown) => countdown.copyWith({ title: '高考' })),
  ]);
  const stored = await store.getCountdown('exam');
  expect([stored!.isPinned, stored!.title, stored!.reminders]).toEqual([true, '高考', [reminder, reminder]]);
  await damage('exam', { reminders: 'damaged' });
  // Changes another field while the reminders can't be read; writing back an empty list would lose
  // the stored text.
  await store.updateCountdown('exam', (countdown) => countdown.copyWith({ isPinned: false }));
  expect(await row('exam')).toMatchObject({ is_pinned: 0, reminders: 'damaged' });
  // Null, not an error: the home controller relies on this to tell the student that the countdown
  // is gone.
  expect(await store.updateCountdown('gone', (countdown) => countdown)).toBeNull();
});

test('a damaged row hides no other one, and is not tried again and again', async () => {
  world.expectedErrors = /跳过无法读取的一行/;
  // Recurring and 3 days past, so it is due to move on, which the unreadable metadata prevents.
  await create('broken', -3, { isRecurring: true });
  await create('exam', 5, { isPinned: true });
  await damage('broken', { metadata: '[]' });
  const seen: unknown[] = [];
  store.onCountdown('exam').subscribe((countdown) => seen.push(countdown?.title));
  await expect.poll(() => seen).toEqual(['exam']);
  expect((await store.getCountdowns(['broken', 'exam'])).map(({ id }) => id)).toEqual(['exam']);
  await store.deleteCountdown('exam');
  // Two values in all: the reads in between sent nothing more. The deletion sends null, which `?.`
  // turns into undefined.
  await expect.poll(() => seen).toEqual(['exam', undefined]);
});

test('what refers to a countdown goes with it', async () => {
  await create('exam', 5);
  await create('trip', 5);
  const database = await store.ready;
  const time = '2027-01-01T00:00:00.000';
  // 'trip' has the same rows as 'exam', so a deletion that reaches too far would show. One table
  // refers by `countdown_id`, the other by `target_id`.
  for (const id of ['exam', 'trip']) {
    const advice = { id, countdown_id: id, advice_content: '', advice_type: '', emotional_tone: '', created_at: time };
    await database.insert('AIAdvice', advice);
    await database.insert('UserBehavior', { action_type: 'open', target_id: id, timestamp: time });
  }
  await store.deleteCountdown('exam');
  expect(await store.getCountdown('exam')).toBeNull();
  expect(await database.query('AIAdvice', { columns: ['id'] })).toEqual([{ id: 'trip' }]);
  expect(await database.query('UserBehavior', { columns: ['target_id'] })).toEqual([{ target_id: 'trip' }]);
});
