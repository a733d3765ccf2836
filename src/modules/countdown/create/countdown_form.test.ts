/*
 * Drives `CountdownForm` the way its page would and checks what the repository holds afterwards. A
 * test opens a form, calls its setters, saves, and reads the countdown back by its id. Two kinds
 * of time are steered apart: fake timeouts for the pause after a date, and the clock of the test
 * world for the present day. Drafts outlive a form, so opening a second one with the same
 * arguments stands for coming back to the page.
 */
import { firstValueFrom, Subject } from 'rxjs';
import { beforeEach, expect, test, vi } from 'vitest';
import { startOfDay } from '@/base/clock';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { CalendarType, CountdownType } from '@/models/countdown_type';
import { ReminderModel } from '@/models/reminder_model';
import { MemoryLifecycle, MemoryNotifications, MemoryPermissions } from '@/platform/memory_platform';
import type { PermissionStatus } from '@/platform/permissions';
import { newCountdown } from '@/testing/records';
import { type TestWorld, testWorld } from '@/testing/test_world';
import { CountdownHomeController } from '../countdown_home_controller';
import { CountdownRepository } from '../countdown_repository';
import { AwesomeNotificationService } from '../reminders/awesome_notification_service';
import { CountdownForm, type CreateArguments } from './countdown_form';
import { getDefaultReminders } from './default_reminders';

/**
 * `inDays` counts from this day whatever `world.now` is set to later: `inDays(1)` is 1 February,
 * `inDays(-20)` is 11 January.
 */
const now = new Date(2027, 0, 31, 10, 58);
let world: TestWorld;
let store: CountdownRepository;

beforeEach(async () => {
  // `Date` is left out, so advancing the timers does not change the day; tests set `world.now` for
  // that.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  world = await testWorld({ stores: true, now });
  registry.find(AwesomeNotificationService);
  store = registry.find(CountdownRepository);
});

const open = (given: CreateArguments) => new CountdownForm(given, registry.find(CountdownHomeController));
const inDays = (days: number) => startOfDay(now, days);
/**
 * "1 09:00" is nine o'clock on the day before. Null counts as an empty list, because a countdown
 * without reminders is stored with null.
 */
const texts = (reminders: readonly ReminderModel[] | null) =>
  (reminders ?? []).map(({ daysBefore, formattedTime }) => `${daysBefore} ${formattedTime}`);
const holidayOf = (form: CountdownForm, name: string) => form.holidays.find((holiday) => holiday.name === name)!;

// On the day itself they come 3, 30 and 60 minutes from now: 10:58 gives 11:01, 11:28 and 11:58.
// At 23:45 just 23:48 is left, as the other two would fall after midnight. The rows with 30 and 31
// days hold the border where the earliest reminder changes from 3 days before to 7.
test.for([
  { days: -1, reminders: [] },
  { days: 0, reminders: ['0 11:01', '0 11:28', '0 11:58'] },
  { days: 0, time: [23, 45], reminders: ['0 23:48'] },
  { days: 1, reminders: ['0 09:00'] },
  { days: 7, reminders: ['1 09:00', '0 09:00'] },
  { days: 30, reminders: ['3 09:00', '1 09:00', '0 09:00'] },
  { days: 31, reminders: ['7 09:00', '1 09:00', '0 09:00'] },
])('$days days ahead it reminds at $reminders', ({ days, time: [hour, minute] = [10, 58], reminders }) => {
  world.now = new Date(2027, 0, 31, hour, minute);
  expect(texts(getDefaultReminders(inDays(days)))).toEqual(reminders);
});

test('the reminders follow the date after a pause, and at once when it is saved', async () => {
  const form = open({ type: CountdownType.exam });
  // A new exam begins with tomorrow, so the title is all that is missing.
  expect([form.canSave, form.targetDate]).toEqual([false, inDays(1)]);
  form.setTitle(' 期末考试 ');
  form.setDay(inDays(3));
  await vi.advanceTimersByTimeAsync(700);
  // Starts the pause of 800 ms again. 700 ms later the reminders are still those of the first
  // date; another 100 ms bring those for 100 days ahead.
  form.setDay(inDays(100));
  await vi.advanceTimersByTimeAsync(700);
  expect(texts(form.reminders)).toEqual(['0 09:00']);
  await vi.advanceTimersByTimeAsync(100);
  form.addReminder(new ReminderModel(5, { hour: 24, minute: 0 }));
  // Takes "1 09:00" out of the middle. The added one stays last, since the list is not sorted.
  form.removeReminder(1);
  expect(texts(form.reminders)).toEqual(['7 09:00', '0 09:00', '5 24:00']);

  // Saved before the pause is over, so `save` itself renews the reminders. Those of the new date
  // replace the whole list, the one added by hand included.
  form.setDay(inDays(5));
  const id = await form.save();
  const stored = (await store.getCountdown(id!))!;
  expect(stored).toMatchObject({ title: '期末考试', targetDate: inDays(5), priority: 90, isRecurring: false });
  expect(texts(stored.reminders)).toEqual(['1 09:00', '0 09:00']);
});

test('a holiday has no date until it is chosen, and comes round by its own calendar', async () => {
  const form = open({ type: CountdownType.holiday });
  form.setTitle('放假');
  expect([form.targetDate, form.canSave]).toEqual([null, false]);
  // Does not last: choosing a holiday of the lunar calendar turns the repetition on again, and its
  // name replaces the typed title.
  form.setRecurring(false);
  form.chooseHoliday(holidayOf(form, '中秋节'));
  const id = (await form.save())!;
  expect(await store.getCountdown(id)).toMatchObject({
    title: '中秋节',
    targetDate: new Date(2027, 8, 15),
    isRecurring: true,
    calendarType: CalendarType.lunar,
    reminders: [{ daysBefore: 7 }, { daysBefore: 1 }, { daysBefore: 0 }],
    metadata: { holidayName: '中秋节', emoji: '🥮', lunarMonth: 8, lunarDay: 15 },
  });

  // The form does not take the holiday from the stored metadata, so none is chosen. It can be
  // saved all the same, because the date comes from the countdown.
  const edited = open({ type: CountdownType.holiday, countdown: (await store.getCountdown(id))! });
  expect([edited.chosenHoliday, edited.canSave]).toEqual([null, true]);
  edited.chooseHoliday(holidayOf(edited, '母亲节'));
  await edited.save();
  const changed = (await store.getCountdown(id))!;
  expect([changed.targetDate, changed.calendarType]).toEqual([new Date(2027, 4, 9), CalendarType.gregorian]);
  expect(changed.metadata).toMatchObject({ holidayName: '母亲节' });
});

test('a lunar birthday stays one when it is edited; a date that was not touched is not stored again', async () => {
  const type = CountdownType.birthday;
  const lunar = { type, isRecurring: true, calendarType: CalendarType.lunar };
  await store.createCountdown(newCountdown('奶奶', 6, lunar));
  const form = open({ type, countdown: (await store.getCountdown('奶奶'))! });
  form.setTitle('奶奶生日');
  // It moves on while the page stands open.
  world.now = new Date(2027, 1, 7);
  await form.save();
  const moved = (await store.getCountdown('奶奶'))!;
  // The repository had moved the birthday on to 2028 before the change was applied. The form
  // leaves out a date that was not chosen, so it does not put the old one back.
  expect([moved.title, moved.targetDate]).toEqual(['奶奶生日', new Date(2028, 0, 26)]);

  const again = open({ type, countdown: moved });
  // A chosen day clears the old metadata, and storing works out the lunar day anew: 6 February is
  // the first of the first month, so the 20th is the fifteenth.
  again.setDay(new Date(2027, 1, 20));
  await again.save();
  expect((await store.getCountdown('奶奶'))!.metadata).toMatchObject({ lunarMonth: 1, lunarDay: 15 });
});

test('reminders are stored whether or not they are allowed, hold nothing up, and ring once they are', async () => {
  const phone = world.find(MemoryNotifications);
  phone.canSchedule = true;
  const permissions = world.find(MemoryPermissions);
  permissions.statuses.notifications = 'denied';
  await registry.find(AwesomeNotificationService).initializeNotifications();
  // The system's question stands there for long.
  const answers = new Subject<PermissionStatus>();
  // Stays open until `answers` gives a value, so a save that waited for the permission would hang
  // here.
  vi.spyOn(permissions, 'request').mockImplementation(() => firstValueFrom(answers));
  const refuse = vi.spyOn(phone, 'schedule').mockResolvedValue(false);
  const exam = open({ type: CountdownType.exam });
  exam.setTitle('月考');
  exam.addReminder(new ReminderModel(0, { hour: 20, minute: 0 }));
  const festival = open({ type: CountdownType.holiday });
  festival.chooseHoliday(holidayOf(festival, '元宵节'));
  const ids = [await exam.save()];
  // The id of a new countdown is the time in milliseconds. With the same time the second would
  // take the place of the first.
  world.passTime(60_000);
  ids.push(await festival.save());
  const stored = async () => (await store.getCountdowns(ids as string[])).map(({ reminders }) => texts(reminders));
  expect(await stored()).toEqual([
    ['0 09:00', '0 20:00'],
    ['3 09:00', '1 09:00', '0 09:00'],
  ]);
  answers.next('denied');
  const silent = '在设置中开启通知权限后，手机才会提醒';
  // One message for two saves. `waitFor` moves the fake timers on while it polls.
  await vi.waitFor(() => expect(navigator.snackbars.map(({ message }) => message)).toEqual([silent]));

  refuse.mockRestore();
  permissions.statuses.notifications = 'granted';
  for (const isInForeground of [false, true]) world.find(MemoryLifecycle).setInForeground(isInForeground);
  // Two of the exam and three of the festival, all still ahead.
  await vi.waitFor(() => expect(phone.scheduled.size).toBe(5));
});

test('the date of an exam that is over is the one shown and the one stored, until the student turns to another', async () => {
  await store.createCountdown(newCountdown('期中', -20, { type: CountdownType.exam }));
  const countdown = (await store.getCountdown('期中'))!;
  const form = open({ type: CountdownType.exam, countdown });
  form.setTitle('期中考试');
  // The day of a countdown that is over counts as the earliest one allowed, so it is neither
  // refused nor moved to today.
  expect(form.targetDate).toEqual(inDays(-20));
  await form.save();
  expect((await store.getCountdown('期中'))!.targetDate).toEqual(inDays(-20));
  form.setDay(inDays(0));
  expect(form.targetDate).toEqual(inDays(0));
});

test('what was typed comes back until it is saved or thrown away', async () => {
  const given = { type: CountdownType.exam };
  const left = open(given);
  left.setDay(inDays(20));
  left.setTitle('期末');
  // Closing renews the reminders without waiting for the pause; for 20 days ahead there are three,
  // which is what comes back.
  left.onClose();
  world.now = inDays(10);
  const back = open(given);
  expect([back.typed.title, back.targetDate, back.reminders.length]).toEqual(['期末', inDays(20), 3]);
  world.now = inDays(21);
  // The kept day 20 is over by day 21, so the form falls back to the day after the present one.
  expect(open(given).targetDate).toEqual(inDays(22));
  expect(open({ type: CountdownType.travel }).typed.title).toBe('');

  await back.save();
  // A wheel comes to rest while the page closes.
  back.setDay(inDays(30));
  // After a save, changes no longer reach the draft. Otherwise this late date would bring the
  // saved title back in the next new form.
  back.onClose();
  expect(open(given).typed.title).toBe('');
});

test('a reminder that was added elsewhere while a changed form was left unsaved stays', async () => {
  const reminder = (daysBefore: number) => new ReminderModel(daysBefore, { hour: 9, minute: 0 });
  const countdown = newCountdown('期中', 40, { reminders: [reminder(1), reminder(2)] });
  await store.createCountdown(countdown);
  const left = open({ type: countdown.type, countdown });
  left.addReminder(reminder(3));
  left.removeReminder(0);
  vi.advanceTimersByTime(500);
  const changed = countdown.copyWith({ reminders: [...countdown.reminders!, reminder(7)] });
  const form = open({ type: countdown.type, countdown: changed });
  // The draft turned 1, 2 into 2, 3 while the countdown became 1, 2, 7. Joined, the removal of 1
  // and both additions hold.
  expect(texts(form.reminders)).toEqual(['2 09:00', '3 09:00', '7 09:00']);

  // The one that the sheet still stores while the form opens.
  await store.updateCountdown(countdown.id, () =>
    changed.copyWith({ reminders: [...changed.reminders!, reminder(9)] }),
  );
  // Joins once more, against the row as it is read while storing, which is how 9 gets in although
  // this form never showed it.
  await form.save();
  expect(texts((await store.getCountdown(countdown.id))!.reminders)).toEqual([
    '2 09:00',
    '3 09:00',
    '7 09:00',
    '9 09:00',
  ]);
});
