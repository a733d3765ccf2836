/*
 * Drives the home controller and the repository together in a test world, then checks what a
 * screen would read from the lists and what the snackbars say. Countdowns go in through the
 * repository; the lists hear of the write and read again, so checks made after a write mostly poll
 * for the new state. The clock starts at 23:00, an hour before midnight. A controller comes from
 * `open`, which waits for the first load of the home list; the time wall is loaded by the tests
 * that need it.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import type { CountdownFields, CountdownModel } from '@/models/countdown_model';
import { AwesomeNotificationService } from '@/modules/countdown/reminders/awesome_notification_service';
import { MemoryLifecycle } from '@/platform/memory_platform';
import { newCountdown } from '@/testing/records';
import { type TestWorld, testWorld } from '@/testing/test_world';
import { CountdownHomeController } from './countdown_home_controller';
import { CountdownRepository } from './countdown_repository';

let world: TestWorld;
let store: CountdownRepository;

beforeEach(async () => {
  world = await testWorld({ stores: true, now: new Date(2027, 0, 10, 23) });
  registry.find(AwesomeNotificationService);
  store = registry.find(CountdownRepository);
});

/**
 * The tests use the title as the id, too, so titles within one test have to differ. The model is
 * given back because `deleteCountdown` of the controller takes a model.
 */
async function create(title: string, days: number, fields?: Partial<CountdownFields>): Promise<CountdownModel> {
  const countdown = newCountdown(title, days, fields);
  await store.createCountdown(countdown);
  return countdown;
}

async function open(): Promise<CountdownHomeController> {
  const controller = registry.find(CountdownHomeController);
  for (const list of [controller.home, controller.timeWall]) list.catchUpWhile(() => true);
  // The promise of the first load is not handed out, so its end is found by trying again.
  // `isLoading` rules out that a further read is still running.
  await vi.waitFor(() => expect(controller.home.hasLoaded && !controller.home.isLoading).toBe(true));
  return controller;
}

const titles = (countdowns: readonly CountdownModel[]) => countdowns.map(({ title }) => title);
const notices = () => navigator.snackbars.map(({ title, message }) => `${title}：${message}`);

test('old countdowns and far ones leave the nearest in view; the list ends at twenty', async () => {
  for (let i = 1; i <= 40; i++) await create(`over ${i}`, -i);
  await create('far', 400, { priority: 100 });
  for (let i = 1; i <= 30; i++) await create(`day ${i}`, i);
  const controller = await open();
  // A page holds 10 of the 31 coming ones, and 'far' is the last of them. It is in focus by its
  // priority and comes with the summary, not with a page.
  expect(titles(controller.focusCountdowns)).toEqual(['far']);
  expect(titles(controller.upcomingCountdowns)).toEqual(Array.from({ length: 10 }, (_, i) => `day ${i + 1}`));
  // What leaves the list meanwhile is no reason to skip others.
  for (const day of [1, 2, 3]) await store.deleteCountdown(`day ${day}`);
  // After the deletions 28 are still coming, so it is the limit of 20 that turns `hasMoreData`
  // false and ends the loop: day 4 to day 23.
  while (controller.hasMoreData) await controller.loadMoreCountdowns();
  expect(titles(controller.upcomingCountdowns)).toEqual(Array.from({ length: 20 }, (_, i) => `day ${i + 4}`));

  await controller.loadTimeWallData();
  await controller.loadMoreTimeWallData();
  expect([
    controller.timeWall.records.length,
    controller.timeWall.summary!.count,
    controller.hasMoreTimeWallData,
  ]).toEqual([40, 40, false]);
});

test('at midnight the lists move on by themselves', async () => {
  await create('exam', 0, { priority: 100 });
  await create('trip', 0);
  await create('birthday', 0, { isRecurring: true, priority: 10 });
  const controller = await open();
  await controller.loadTimeWallData();
  expect(titles(controller.focusCountdowns)).toEqual(['exam']);
  // From 23:00 to 1:00 on January 11. The test writes nothing from here on: the change of
  // `today.key` makes both lists read again.
  world.passTime(2 * 3_600_000);
  world.find(MemoryLifecycle).setInForeground(false);
  world.find(MemoryLifecycle).setInForeground(true);
  await expect.poll(() => titles(controller.timeWall.records)).toEqual(['exam', 'trip']);
  await expect.poll(() => titles(controller.focusCountdowns)).toEqual(['birthday']);
  // The birthday has moved to January 10, 2028, one day short of a year from January 11, 2027.
  // Even with priority 10 it is in focus, as no other day is coming.
  expect(controller.focusCountdowns[0]!.daysRemaining).toBe(364);
});

test('demonstration rows stand in until there is a countdown; editing one makes one', async () => {
  const controller = await open();
  expect(titles(controller.upcomingCountdowns)).toEqual(['左滑更多操作 ➡️', '倒计时', '暑假旅行']);
  const [swipe, exam] = controller.upcomingCountdowns;
  // Refused before the store is asked and without a snackbar, so the deletion below leaves the one
  // notice.
  expect(await controller.pinCountdown(exam!.id)).toBe(false);
  expect(await controller.deleteCountdown(swipe!)).toBe(true);
  expect(titles(controller.upcomingCountdowns)).toEqual(['倒计时', '暑假旅行']);
  expect(notices()).toEqual(['删除成功：倒数日"左滑更多操作 ➡️"已删除']);

  const made = await controller.updateCountdownWithNotifications(exam!.id, (old) => old.copyWith({ title: '高考' }));
  expect((await store.getCountdown(made!.id))!.title).toBe('高考');
  // One stored countdown ends the demonstration, so the remaining row goes, too. The new one is
  // the only one coming and therefore in focus, which leaves the upcoming list empty.
  await expect.poll(() => titles(controller.focusCountdowns)).toEqual(['高考']);
  expect(controller.upcomingCountdowns).toEqual([]);
});

test('what no list has loaded can be changed, too; what can not be stored is said', async () => {
  world.expectedErrors = /操作失败|创建失败|disk is full|倒数日失败/;
  for (let i = 1; i <= 12; i++) await create(`day ${i}`, i, { priority: 10 });
  const far = await create('far', 400);
  const controller = await open();
  expect(await controller.pinCountdown('far')).toBe(true);
  // 'far' outranks the days of priority 10 even without a pin, so its place in focus would prove
  // nothing; `isPinned` does.
  await expect.poll(() => controller.focusCountdowns[0]?.isPinned).toBe(true);
  expect(await controller.deleteCountdown(far)).toBe(true);
  // For an id that is gone the repository answers null; the controller makes an error of it, tells
  // the student and answers false.
  expect(await controller.unpinCountdown('far')).toBe(false);

  // Fails the database beneath the repository. The error is recognised as full storage, so its
  // reason replaces the general message.
  vi.spyOn(await store.ready, 'transaction').mockRejectedValue(new Error('database or disk is full'));
  expect(await controller.createCountdownWithNotifications(far)).toBeNull();
  expect(notices().slice(1)).toEqual(['操作失败：请重试', '创建失败：手机存储空间不足']);
});

test('when reading fails, the list stays and can be read again', async () => {
  world.expectedErrors = /加载倒数日数据失败/;
  await create('exam', 3, { priority: 100 });
  await create('trip', 5);
  const controller = await open();
  const reading = vi.spyOn(store, 'getComingIds').mockRejectedValue(new Error('disk'));
  await create('party', 4);
  await expect.poll(() => controller.home.hasFailed).toBe(true);
  // 'party' is stored but not shown, 'exam' is in focus, and 'trip' stays from the last good read.
  // A failed read must not pass for an empty store, which would bring up the demonstration rows.
  expect([titles(controller.upcomingCountdowns), controller.isDemoMode]).toEqual([['trip'], false]);
  reading.mockRestore();
  await controller.home.load('again');
  expect(titles(controller.upcomingCountdowns)).toEqual(['party', 'trip']);
});
