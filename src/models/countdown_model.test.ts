/*
 * Tests countdowns, the calendar behind them and their reminders against a clock that the tests
 * set. Assigning `world.now` or passing time changes what the getters of an existing countdown
 * return, without building it anew. Yearly cases go through `withYearlyMetadata` first, because
 * their later dates depend on what it records. Months in `new Date(...)` count from 0, while those
 * in the expected texts count from 1.
 */
import { expect, test } from 'vitest';
import { dayKey } from '@/base/clock';
import { newCountdown } from '@/testing/records';
import { testWorld } from '@/testing/test_world';
import { CalendarService } from './calendar_service';
import { type CountdownFields, CountdownModel } from './countdown_model';
import { CalendarType } from './countdown_type';
import { ReminderModel } from './reminder_model';

const countdown = (fields: Partial<CountdownFields>) => newCountdown('期末考试', 0, fields);

/**
 * The metadata is worked out last, from the finished record, as `fields` may bring another
 * calendar or a holiday.
 */
const yearly = (targetDate: Date, fields: Partial<CountdownFields> = {}) =>
  countdown({ targetDate, isRecurring: true, ...fields }).withYearlyMetadata();

const lunar = { calendarType: CalendarType.lunar };

test('counts calendar days, through the whole day itself', async () => {
  const world = await testWorld({ now: new Date(2027, 5, 19, 23, 59) });
  const exam = countdown({ targetDate: new Date(2027, 5, 20, 9) });
  const seen = [0, 1, 24 * 60, 24 * 60 + 1].map((minutes) => {
    // `Date` carries minutes beyond 59 over: 59 + 1 is 0:00 on the 20th, 59 + 1440 is 23:59 on the
    // 20th, and one more is the 21st.
    world.now = new Date(2027, 5, 19, 23, 59 + minutes);
    return [exam.daysRemaining, exam.isExpired];
  });
  // The exam is at 9:00, yet at 23:59 that day it has not expired: the time of day doesn't count.
  expect(seen).toEqual([
    [1, false],
    [0, false],
    [0, false],
    [-1, true],
  ]);
  // The clock stands in 2027 by now, so the year is left out.
  expect(exam.formattedTargetDate).toBe('6月20日');
  world.now = new Date(2026, 5, 20);
  expect(exam.formattedTargetDate).toBe('2027年6月20日');
});

test('a yearly day counts down to 0 and comes round the next day, by its own calendar', async () => {
  const world = await testWorld({ now: new Date(2024, 0, 1) });
  const holiday = (holidayName: string) => ({ metadata: { holidayName, emoji: '🌹' } });
  // A plain 12 May keeps its date, but named as Mother's Day it moves to the second Sunday of May.
  // 29 February falls on 1 March in years that lack it.
  const cases: [CountdownModel, string[]][] = [
    [yearly(new Date(2024, 2, 10)), ['2024-03-10', '2025-03-10', '2026-03-10', '2027-03-10', '2028-03-10']],
    [yearly(new Date(2024, 1, 29)), ['2024-02-29', '2025-03-01', '2026-03-01', '2027-03-01', '2028-02-29']],
    [yearly(new Date(2024, 4, 12)), ['2024-05-12', '2025-05-12', '2026-05-12', '2027-05-12', '2028-05-12']],
    [
      yearly(new Date(2024, 4, 12), holiday('母亲节')),
      ['2024-05-12', '2025-05-11', '2026-05-10', '2027-05-09', '2028-05-14'],
    ],
    [
      yearly(new Date(2024, 5, 16), holiday('父亲节')),
      ['2024-06-16', '2025-06-15', '2026-06-21', '2027-06-20', '2028-06-18'],
    ],
    [
      yearly(new Date(2024, 3, 4), holiday('清明节')),
      ['2024-04-04', '2025-04-04', '2026-04-05', '2027-04-05', '2028-04-04'],
    ],
    [yearly(new Date(2024, 1, 10), lunar), ['2024-02-10', '2025-01-29', '2026-02-17', '2027-02-06', '2028-01-26']],
    // The twelfth month ends in the next solar year, and only some years give it a day 30.
    [yearly(new Date(2024, 1, 9), lunar), ['2024-02-09', '2025-01-28', '2026-02-16', '2027-02-05', '2028-01-25']],
    // A day of a leap month.
    [yearly(new Date(2025, 6, 26), lunar), ['2025-07-26', '2026-07-15', '2027-07-05', '2028-07-23']],
  ];
  for (const [stored, dates] of cases) {
    let countdown = stored;
    // Each case moves the clock on by years, so the next one must start from here again.
    world.now = new Date(2024, 0, 1);
    for (const date of dates) {
      expect(dayKey(countdown.actualTargetDate)).toBe(date);
      // Text without a zone is read as local time, so this is the last minute of the day. One
      // minute later it is midnight, when the next date must appear.
      world.now = new Date(`${date}T23:59`);
      expect(countdown.daysRemaining).toBe(0);
      world.passTime(60_000);
      // Every second year the new date is stored; what the day goes by must outlast that.
      const isStored = countdown.targetDate.getFullYear() % 2 === 0;
      // 29 February 2024 is stored here as 1 March 2025, and 2028 must still give 29 February. So
      // `withYearlyMetadata` has to tell a date that merely came round from one chosen anew.
      if (isStored) countdown = countdown.copyWith({ targetDate: countdown.actualTargetDate }).withYearlyMetadata();
    }
  }
});

test('another date or holiday leaves nothing of the one before', async () => {
  await testWorld({ now: new Date(2027, 0, 1) });
  const mothersDay = yearly(new Date(2027, 4, 9), { metadata: { holidayName: '母亲节', emoji: '🌹' } });
  // 1 October is no Mother's Day, so name and emoji go, and a plain month and day take their
  // place.
  const nationalDay = mothersDay.copyWith({ targetDate: new Date(2027, 9, 1) }).withYearlyMetadata();
  expect(nationalDay.metadata).toEqual({ month: 10, day: 1 });
  // 6 February 2027 is the first day of the first lunar month. The change of calendar drops the
  // holiday, too.
  const festival = mothersDay.copyWith({ targetDate: new Date(2027, 1, 6), ...lunar }).withYearlyMetadata();
  expect(festival.metadata).toEqual({ lunarMonth: 1, lunarDay: 1, lunarYear: 2027 });
});

test('the holidays come with their next dates; today’s has been', async () => {
  const world = await testWorld({ now: new Date(2027, 1, 6, 8) });
  // A function, because the dates depend on the clock at the moment of the call.
  const dates = () => Object.fromEntries(CalendarService.getHolidays().map(({ name, date }) => [name, dayKey(date)]));
  expect(dates()).toMatchObject({
    春节: '2028-01-26',
    元宵节: '2027-02-20',
    重阳节: '2027-10-08',
    清明节: '2027-04-05',
    母亲节: '2027-05-09',
    圣诞节: '2027-12-25',
  });
  // One minute into Christmas the list already gives 2028, whereas a yearly countdown stays at 0
  // until the day is over.
  world.now = new Date(2027, 11, 25, 0, 1);
  expect(dates()).toMatchObject({ 春节: '2028-01-26', 圣诞节: '2028-12-25' });
  expect(CalendarService.formatLunarDay(new Date(2027, 1, 6))).toBe('农历正月初一');
});

test('a row gives the record back, whatever another version wrote into it', async () => {
  // The reminder without a time further down logs this message.
  await testWorld({ expectedErrors: /解析提醒数据失败/ });
  const reminders = [new ReminderModel(1, { hour: 9, minute: 0 })];
  const stored = countdown({
    reminders,
    metadata: { emoji: '🌹' },
    customColor: '#10B981',
    completedAt: new Date(2027, 6, 1),
  });
  const row = stored.toMap();
  // Rows hold exactly this text, so other key names would leave stored reminders unreadable.
  expect(row.reminders).toBe('[{"daysBefore":1,"time":{"hour":9,"minute":0},"enabled":true}]');
  expect(CountdownModel.fromMap(row)).toEqual(stored);

  // Unknown kinds fall back instead of throwing. "#red" is no six-digit colour, so the colour of
  // the type is used.
  const odd = { countdown_type: 'graduation', emotional_category: 'joy', calendar_type: null, custom_color: '#red' };
  const read = CountdownModel.fromMap({ ...row, ...odd, reminders: '[{"daysBefore":1}]' });
  expect([read.type, read.emotionalCategory, read.calendarType]).toEqual(['custom', 'planning', 'gregorian']);
  expect([read.reminders, read.getCategoryColor(), stored.getCategoryColor()]).toEqual([null, '#6B7280', '#10B981']);
  // These have no fallback: a date that can't be read, metadata that is a list, or a title of null
  // makes the whole row fail.
  for (const broken of [{ target_date: 'soon' }, { metadata: '[]' }, { title: null }]) {
    expect(() => CountdownModel.fromMap({ ...row, ...broken })).toThrow(/must be/);
  }
});

test('a reminder rings so many calendar days before; 24 o’clock is the midnight that ends its day', () => {
  // The 18:00 of the date plays no part; the reminder's own hour and minute replace it.
  const moment = (daysBefore: number, hour: number) =>
    new ReminderModel(daysBefore, { hour, minute: 5 }).momentFor(new Date(2027, 2, 2, 18));
  // Three days before 2 March is 27 February, as February 2027 has 28 days.
  expect(moment(3, 9)).toEqual(new Date(2027, 1, 27, 9, 5));
  expect(moment(0, 24)).toEqual(new Date(2027, 2, 3, 0, 5));
  // A fraction of a day doesn't stop the reading, and 24 must not become 0, which would ring a
  // whole day earlier.
  const { hour, minute } = ReminderModel.fromJson({ daysBefore: 2.7, time: { hour: 24, minute: 0 } }).time;
  expect([hour, minute]).toEqual([24, 0]);
  expect(new ReminderModel(0, { hour: 9, minute: 5 }).formattedTime).toBe('09:05');
});
