/*
 * Checks the reminders of countdowns from the stored record to what the student sees, against an
 * in-memory phone and a clock the tests can move. The first tests change the store or the time and
 * then compare what the phone has scheduled or shown. The later ones cover taps on a notification
 * and the wording. Scheduling follows the store asynchronously, so results are polled for and not
 * read at once.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { Reminders } from '@/core/reminders';
import { CountdownType } from '@/models/countdown_type';
import { ReminderModel } from '@/models/reminder_model';
import { MemoryLifecycle, MemoryNotifications, MemoryPermissions } from '@/platform/memory_platform';
import { newCountdown } from '@/testing/records';
import { type TestWorld, testWorld } from '@/testing/test_world';
import { CountdownRepository } from '../countdown_repository';
import { AwesomeNotificationService } from './awesome_notification_service';
import { reminderTexts } from './reminder_texts';

/**
 * The hour may be 24, which means the midnight at the end of the day.
 */
const at = (daysBefore: number, hour: number) => new ReminderModel(daysBefore, { hour, minute: 0 });
let world: TestWorld;
let phone: MemoryNotifications;
let store: CountdownRepository;

beforeEach(async () => {
  // Months count from 0, so this is 1 June 2027, 8:00.
  world = await testWorld({ stores: true, now: new Date(2027, 5, 1, 8), pages: { '/countdown/detail': '' } });
  phone = world.find(MemoryNotifications);
  phone.canSchedule = true;
  store = registry.find(CountdownRepository);
  await store.ready;
});

/**
 * Sorted as text, which is enough for the two-digit days used here. The month is left out.
 */
const rings = () => [...phone.scheduled.values()].map((time) => `${time.getDate()}. ${time.getHours()}:00`).sort();

test('the phone holds exactly the reminders that lie ahead, after each change and each start', async () => {
  const targetDate = new Date(2027, 5, 20);
  // For 20 June these are 19 June 9:00 twice, 21 June 0:00, 21 May 9:00 and a disabled one. The
  // equal pair rings once, the one in May is already past, and the disabled one is left out.
  const reminders = [at(1, 9), at(1, 9), at(0, 24), at(30, 9), new ReminderModel(2, { hour: 9, minute: 0 }, false)];
  await store.createCountdown(newCountdown('高考', 0, { targetDate, reminders }));
  // Has the same reminders and yet adds no ring, since countdowns of the custom type have none on
  // the phone.
  await store.createCountdown(newCountdown('自己的', 0, { targetDate, type: CountdownType.custom, reminders }));
  registry.find(AwesomeNotificationService);
  await expect.poll(rings).toEqual(['19. 9:00', '21. 0:00']);

  await store.updateCountdown('高考', (stored) => stored.copyWith({ reminders: [at(1, 9), at(3, 7)] }));
  await expect.poll(rings).toEqual(['17. 7:00', '19. 9:00']);

  // What has rung stays on the phone's screen, whatever changes meanwhile.
  const cancel = vi.spyOn(phone, 'cancel');
  // An hour after the ring of 17 June 7:00. It has to stay in the list below, because cancelling
  // it would also take it off the screen.
  world.now = new Date(2027, 5, 17, 8);
  await store.createCountdown(newCountdown('毕业', 0, { targetDate, reminders: [at(0, 9)] }));
  await expect.poll(rings).toEqual(['17. 7:00', '19. 9:00', '20. 9:00']);
  expect(cancel).not.toHaveBeenCalled();
  await store.deleteCountdown('毕业');
  await expect.poll(rings).toEqual(['17. 7:00', '19. 9:00']);

  // Deleted while the phone could not be told, as when the process ends in between.
  registry.remove(AwesomeNotificationService);
  // With both gone, nobody hears of the deletion. The service found next starts afresh and has to
  // clear what the phone still holds, including the ring that is already past.
  registry.remove(Reminders, 'countdown_reminder');
  await store.deleteCountdown('高考');
  registry.find(AwesomeNotificationService);
  await expect.poll(rings).toEqual([]);
});

test('where the device can not ring by itself, the open application does, if the student allows it', async () => {
  // Just these timers are faked. With the world's own time unset below, the faked date decides
  // what time it is.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'], now: new Date(2027, 5, 19, 8, 59) });
  world.now = undefined;
  phone.canSchedule = false;
  const targetDate = new Date(2027, 5, 20);
  await store.createCountdown(
    newCountdown('高考', 0, { targetDate, reminders: [at(1, 9), at(1, 20), at(0, 7), at(0, 21)] }),
  );
  registry.find(AwesomeNotificationService);
  await registry.find(AwesomeNotificationService).initializeNotifications();
  // Every attempt moves the clock on by a minute, the first one to 9:00.
  await vi.waitFor(async () => {
    await vi.advanceTimersByTimeAsync(60_000);
    expect(phone.shown).toEqual(['高考\n明天就考试了，放松心情，正常发挥！💪']);
  });
  // It sleeps over two of them: one word is enough, and "tomorrow" has become today.
  vi.setSystemTime(new Date(2027, 5, 20, 8));
  // Leaving and coming back stands for waking up. At 8:00 on 20 June the rings of 20:00 and 7:00
  // have been missed.
  for (const isInForeground of [false, true]) world.find(MemoryLifecycle).setInForeground(isInForeground);
  expect(phone.shown.slice(1)).toEqual(['高考\n考试日到了，相信自己的实力！🌟']);

  world.find(MemoryPermissions).answers.notifications = 'permanentlyDenied';
  await registry.find(AwesomeNotificationService).initializeNotifications();
  expect(registry.find(AwesomeNotificationService).notificationsEnabled).toBe(false);
  // A whole day passes over the ring of 21:00, which must stay silent now that permission is
  // denied.
  await vi.advanceTimersByTimeAsync(24 * 3_600_000);
  expect(phone.shown).toHaveLength(2);
});

test('who was away over a day isn’t congratulated later, also on what comes every year', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'], now: new Date(2027, 5, 19, 8) });
  world.now = undefined;
  phone.canSchedule = false;
  const day = { targetDate: new Date(2027, 5, 20), reminders: [at(0, 9)] };
  await store.createCountdown(newCountdown('高考', 0, day));
  await store.createCountdown(newCountdown('生日', 0, { ...day, isRecurring: true, type: CountdownType.birthday }));
  await registry.find(AwesomeNotificationService).initializeNotifications();
  await vi.advanceTimersByTimeAsync(60_000);
  const wakeUp = (date: Date) => {
    vi.setSystemTime(date);
    for (const isInForeground of [false, true]) world.find(MemoryLifecycle).setInForeground(isInForeground);
  };
  // Three days after the date, so the ring of 20 June 9:00 is no longer worth showing for either
  // countdown.
  wakeUp(new Date(2027, 5, 23, 8));
  await vi.advanceTimersByTimeAsync(60_000);
  expect(phone.shown).toEqual([]);
  // Eleven hours late but still on the birthday itself, so it is shown. The exam doesn't come
  // again and stays silent.
  wakeUp(new Date(2028, 5, 20, 20));
  expect(phone.shown).toEqual([expect.stringMatching(/^生日\n生日快乐/)]);
});

test('the last reminder of a day comes after its midnight, also when the application starts in between', async () => {
  // 24:30 on 20 June is 0:30 on the 21st, and the clock below stands at 0:05 in between.
  const late = { targetDate: new Date(2027, 5, 20), reminders: [new ReminderModel(0, { hour: 24, minute: 30 })] };
  await store.createCountdown(newCountdown('高考', 0, late));
  await store.createCountdown(newCountdown('生日', 0, { ...late, isRecurring: true, type: CountdownType.birthday }));
  world.now = new Date(2027, 5, 21, 0, 5);
  registry.find(AwesomeNotificationService);
  const [tonight, nextYear] = [new Date(2027, 5, 21, 0, 30), new Date(2028, 5, 21, 0, 30)];
  // One ring tonight for each of the two, and the birthday's next one. Moving the birthday on to
  // 2028 at midnight must not lose tonight's.
  await expect.poll(() => [...phone.scheduled.values()]).toEqual([tonight, tonight, nextYear]);
});

test('a tap opens the countdown, also one that has started the application; several leave one page of each', () => {
  // The payload is split by bars, and the second part is the id that the page is opened with.
  const tap = (id: string) => phone.reportTap({ payload: `countdown_reminder|${id}|高考|加油` });
  const open = () => navigator.openPages('/countdown/detail').map((page) => page.arguments);
  // Tapped before the service exists, so the tap has to wait until the service is found.
  tap('7');
  registry.find(AwesomeNotificationService);
  expect(open()).toEqual(['7']);
  for (const id of ['7', '8', '8']) tap(id);
  expect(open()).toEqual(['7', '8']);
  // The page for 7 is already open underneath; it moves to the end instead of being opened twice.
  tap('7');
  expect(open()).toEqual(['8', '7']);
});

// From 30 days on the time is told in months of 30 days: 45 gives one month and 15 days, 60
// exactly two months with no days named.
test.each([
  [0, '今天', '重要的日子到了！🌟'],
  [7, '还有7天', '期待的日子快到了！✨'],
  [29, '还有29天', '美好的日子值得期待！🌈'],
  [45, '还有1个月15天', '美好的日子值得期待！🌈'],
  [60, '还有2个月', '美好的日子值得期待！🌈'],
])('%i days before, the student reads how long it still is', (days, time, encouragement) => {
  const holiday = newCountdown('春节', 0, { type: CountdownType.holiday });
  expect(reminderTexts(holiday, days, null)).toEqual({
    title: `🎊 节日倒计时 ${time}`,
    body: `春节\n${encouragement}`,
  });
  // A template of the student's own replaces the usual title. Its days are the plain number, so 45
  // stays 45 here and isn't split into months.
  expect(reminderTexts(holiday, days, '{emoji}{title}还剩{days}天').title).toBe(`🎊春节还剩${days}天`);
});
