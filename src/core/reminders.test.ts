/*
 * Runs the reminders against an in-memory phone and a fake clock that starts at nine. What the
 * phone has taken is read from `scheduled`, and what the open application had to show itself from
 * `shown`. A reminder should go only one of these ways, so several tests let its time pass and
 * then check that nothing was shown twice or by the wrong side.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { MemoryLifecycle, MemoryNotifications, MemoryPermissions } from '@/platform/memory_platform';
import { type TestWorld, testWorld } from '@/testing/test_world';
import { NotificationPermission } from './notification_permission';
import { registry } from './registry';
import { Reminders } from './reminders';

const second = 1000;
/**
 * Months count from 0, so this is the first of March, in local time.
 */
const nine = new Date(2027, 2, 1, 9);
const inSeconds = (seconds: number) => new Date(nine.getTime() + seconds * second);
const channel = { id: '', name: '', description: '', importance: 'high', sound: 'event_reminder' } as const;
/**
 * The body repeats the key, so the entries in `phone.shown` tell which reminder appeared.
 */
const newReminder = (key: string, seconds: number) => ({
  key,
  time: inSeconds(seconds),
  channel,
  title: '',
  body: key,
  opens: key,
});
let world: TestWorld;
let phone: MemoryNotifications;

beforeEach(async () => {
  world = await testWorld();
  vi.useFakeTimers({ now: nine });
  phone = world.find(MemoryNotifications);
});

test('the phone holds what each feature wants, and no longer what earlier runs wanted', async () => {
  phone.canSchedule = true;
  for (const [id, payload] of ['homework|1', 'reading|1'].entries()) {
    // Stands for what earlier runs left, one for each feature, due at 0 and 1 seconds; the part of
    // the payload before the bar tells whose it is.
    await phone.schedule({ id, channel, title: '', body: '', payload }, inSeconds(id));
  }
  const [homework, reading] = [registry.find(Reminders, 'homework'), registry.find(Reminders, 'reading')];
  await homework.setAll([newReminder('1', 60), newReminder('2', 70), newReminder('past', -1)]);
  await reading.set(newReminder('1', 80));
  const held = () => [...phone.scheduled.values()].map((time) => (time.getTime() - nine.getTime()) / second);
  // Only `setAll` clears leftovers, so homework's is gone while reading's, due at 1, stays after a
  // mere `set`. 'past' was not ahead and never reached the phone.
  expect(held()).toEqual([1, 60, 70, 80]);

  await homework.setAll([newReminder('2', 75)]);
  reading.takeBack('1');
  expect(held()).toEqual([1, 75]);
  await vi.advanceTimersByTimeAsync(100 * second);
  expect(phone.shown).toEqual([]);
});

test('where the device can not schedule, the open application shows each at its second, and once', async () => {
  const reminders = registry.find(Reminders, 'homework');
  await reminders.set(newReminder('soon', 5));
  // Too far for a timer, which is set only for less than a minute: when 'soon' appears, 125
  // seconds are left, and a later minute's run has to arm it.
  await reminders.set(newReminder('next', 130));
  // Not awaited, so it is taken back while the phone is still being asked; it must not turn up at
  // second 3.
  void reminders.set(newReminder('no more', 3));
  reminders.takeBack('no more');
  await vi.advanceTimersByTimeAsync(4 * second);
  expect(phone.shown).toEqual([]);
  await vi.advanceTimersByTimeAsync(second);
  expect(phone.shown).toEqual(['soon']);
  await vi.advanceTimersByTimeAsync(125 * second);
  expect(phone.shown).toEqual(['soon', 'next']);

  // The device sleeps over these, and the feature changes its list before anybody has looked.
  const textsAt = (moment: Date) => ({ title: '', body: `at ${moment.getHours()}` });
  await reminders.setAll([
    { ...newReminder('late', 200), textsAt },
    { ...newReminder('over', 300), textsAt: () => null },
  ]);
  vi.setSystemTime(new Date(2027, 2, 2, 7));
  // `setAll` shows what is due before it compares lists; otherwise the empty list would cancel
  // 'late' unseen. 'over' is due as well, but its null texts mean that nothing appears.
  await reminders.setAll([]);
  for (const isInForeground of [false, true]) world.find(MemoryLifecycle).setInForeground(isInForeground);
  expect(phone.shown.slice(2)).toEqual(['at 7']);
});

test('what the phone refuses, it takes as soon as notifications are allowed; then it alone shows it', async () => {
  const { statuses, answers } = world.find(MemoryPermissions);
  statuses.notifications = 'denied';
  const reminders = registry.find(Reminders, 'homework');
  await reminders.setAll([newReminder('1', 10)]);
  expect(phone.scheduled.size).toBe(0);
  phone.canSchedule = true;
  answers.notifications = 'granted';
  await registry.find(NotificationPermission).ask();
  // The offer starts from a reaction that nobody awaits, so the test has to wait for its result.
  await vi.waitFor(() => expect(phone.scheduled.size).toBe(1));

  // Taken and given again in the phone's settings.
  const comeBackWith = (permission: 'denied' | 'granted') => {
    statuses.notifications = permission;
    phone.canSchedule = permission === 'granted';
    // Leaving and returning matters: reminders are offered again only when being in the foreground
    // and permitted turns from false to true.
    for (const isInForeground of [false, true]) world.find(MemoryLifecycle).setInForeground(isInForeground);
  };
  comeBackWith('denied');
  await reminders.set(newReminder('2', 20));
  expect(phone.scheduled.size).toBe(1);
  comeBackWith('granted');
  await vi.waitFor(() => expect(phone.scheduled.size).toBe(2));
  await vi.advanceTimersByTimeAsync(100 * second);
  // Both times have passed, but what the phone took has left the application's own list.
  expect(phone.shown).toEqual([]);
});
