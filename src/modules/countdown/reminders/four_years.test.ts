/*
 * Drives the repository and the reminder service through simulated years. Three yearly countdowns
 * are stored first; then the clock jumps to each of their dates in calendar order and on by a day,
 * and after each step the test looks at the stored target date and at the scheduled notifications.
 * The service is never called directly: it follows the writes and the change of day by itself.
 */
import { expect, test } from 'vitest';
import { dayKey } from '@/base/clock';
import { registry } from '@/core/registry';
import { CalendarType } from '@/models/countdown_type';
import { ReminderModel } from '@/models/reminder_model';
import { AwesomeNotificationService } from '@/modules/countdown/reminders/awesome_notification_service';
import { MemoryNotifications } from '@/platform/memory_platform';
import { newCountdown } from '@/testing/records';
import { testWorld } from '@/testing/test_world';
import { CountdownRepository } from '../countdown_repository';

test('yearly days count down to 0 for four years, come round the next day and remind again', async () => {
  const world = await testWorld({ stores: true, now: new Date(2027, 0, 1, 8) });
  const notifications = world.find(MemoryNotifications);
  notifications.canSchedule = true;
  // The result is not needed: the lookup brings the service in before the first write, so that it
  // follows all of them.
  registry.find(AwesomeNotificationService);
  const store = registry.find(CountdownRepository);
  const yearly = { isRecurring: true, reminders: [new ReminderModel(1, { hour: 9, minute: 0 })] };
  const lunar = { calendarType: CalendarType.lunar, metadata: { holidayName: '春节' } };
  // Five dates each, the first being the next one after the start. A birthday on 29 February falls
  // on 1 March in common years.
  const days: [title: string, first: Date, more: object, dates: string[]][] = [
    ['生日', new Date(2024, 1, 29), {}, ['2027-03-01', '2028-02-29', '2029-03-01', '2030-03-01', '2031-03-01']],
    ['春节', new Date(2027, 1, 6), lunar, ['2027-02-06', '2028-01-26', '2029-02-13', '2030-02-03', '2031-01-23']],
    [
      '母亲节',
      new Date(2027, 4, 9),
      { metadata: { holidayName: '母亲节' } },
      ['2027-05-09', '2028-05-14', '2029-05-13', '2030-05-12', '2031-05-11'],
    ],
  ];
  for (const [title, targetDate, more] of days) {
    await store.createCountdown(newCountdown(title, 0, { targetDate, ...yearly, ...more }));
  }
  // Pairs each of the first four dates with its successor, which makes twelve rounds: 2027-02-06
  // goes with 2028-01-26.
  const next = days.flatMap(([title, , , dates]) =>
    dates.slice(0, 4).map((date, year) => [date, title, dates[year + 1]!]),
  );
  // The default sort compares the rows as text, and ISO dates at their front put them in calendar
  // order, so the clock only moves forward.
  for (const [date, title, following] of next.sort() as [string, string, string][]) {
    world.now = new Date(`${date}T08:00`);
    expect([title, (await store.getCountdown(title))!.daysRemaining]).toEqual([title, 0]);
    world.passTime(86_400_000);
    expect(dayKey((await store.getCountdown(title))!.targetDate)).toBe(following);
    const dayBefore = new Date(`${following}T09:00`);
    dayBefore.setDate(dayBefore.getDate() - 1);
    // The service schedules asynchronously, so the moment, 9:00 on the day before, is polled for.
    await expect.poll(() => [...notifications.scheduled.values()]).toContainEqual(dayBefore);
  }
});
