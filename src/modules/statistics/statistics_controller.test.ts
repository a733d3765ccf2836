/*
 * Runs StatisticsController against a test world whose clock stands at a chosen moment. Setting a
 * range or option changes the period at once, while the figures arrive later, so the tests read
 * dates directly but wait for isLoading to fall before they read sums. Records go in through the
 * providers that the controller itself reads from. The cases cover period borders, sums by day and
 * subject, days to come, and reads that finish late or fail.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { registry } from '@/core/registry';
import { FocusLogProvider } from '@/data/focus/focus_log_provider';
import { NoteProvider } from '@/data/note/note_provider';
import { FocusLogModel, FocusMode } from '@/models/focus_log_model';
import { newNote } from '@/testing/records';
import { storedTags } from '@/testing/test_stores';
import { type TestWorld, testWorld } from '@/testing/test_world';
import { DayOption, MonthOption, TimeRange, WeekOption } from './period';
import { StatisticsController } from './statistics_controller';

const minute = 60_000;
/**
 * Months count from zero, so this is 7 March 2027, the last day of a week that began on Monday the
 * 1st. At 20:00 every session stored below has already begun.
 */
const sunday = new Date(2027, 2, 7, 20);
let world: TestWorld;
let statistics: StatisticsController;

beforeEach(async () => {
  world = await testWorld({ stores: true, now: sunday, expectedErrors: /磁盘/ });
  statistics = registry.find(StatisticsController);
});

/**
 * The Swedish locale writes "2027-03-01 00:00:00", so cutting five characters leaves month, day
 * and time.
 */
const days = () => [statistics.startDate, statistics.endDate].map((date) => date.toLocaleString('sv'));

test.each([
  ['a Sunday', sunday, TimeRange.week, WeekOption.thisWeek, '03-01', '03-07', '本周 (03月01日 - 03月07日)'],
  [
    'a Monday',
    new Date(2027, 2, 8),
    TimeRange.week,
    WeekOption.lastWeek,
    '03-01',
    '03-07',
    '上周 (03月01日 - 03月07日)',
  ],
  ['1 January', new Date(2027, 0, 1), TimeRange.month, MonthOption.lastMonth, '12-01', '12-31', '上月 (2026年12月)'],
  ['1 January', new Date(2027, 0, 1), TimeRange.day, DayOption.yesterday, '12-31', '12-31', '昨天 (12月31日)'],
  ['a leap year', new Date(2028, 1, 9), TimeRange.month, MonthOption.thisMonth, '02-01', '02-29', '本月 (2028年02月)'],
  ['1 March', new Date(2027, 2, 1), TimeRange.day, DayOption.dayBeforeYesterday, '02-27', '02-27', '前天 (02月27日)'],
])('on %s the options mean the right days', (_, now, range, option, first, last, text) => {
  world.now = now;
  // The range goes first, because setting it also selects that range's first option and would undo
  // an earlier choice.
  statistics.setTimeRange(range);
  statistics.selectOption(option);
  expect(days().map((day) => day.slice(5))).toEqual([`${first} 00:00:00`, `${last} 23:59:59`]);
  expect(statistics.getDateRangeText()).toBe(text);
});

test('adds up what the student did, day by day and by subject', async () => {
  const tags = await storedTags();
  const notes = world.find(NoteProvider);
  const at = (day: number, hour = 9) => new Date(2027, 2, day, hour);
  await notes.saveNote(newNote({ createTime: at(7), tags: [tags.数学!] }));
  await notes.saveNote(newNote({ createTime: at(6), tags: [tags.数学!] }));
  const logs = world.find(FocusLogProvider);
  const session = (mode: FocusMode, startTime: Date) =>
    new FocusLogModel({ mode, startTime, setDuration: 25 * minute });
  await logs.insert(session(FocusMode.focus, at(1)).completed(at(1, 10)));
  // The second argument is the time left: 25 minutes set less 20 left adds 5.
  await logs.insert(session(FocusMode.focus, at(7)).canceled(at(7, 10), 20 * minute));
  await logs.insert(session(FocusMode.doNotDisturb, at(7, 11)).completed(at(7, 12)));
  // These still run: one for 13 minutes, the other for some seconds.
  const running = await logs.insert(session(FocusMode.focus, at(7, 19)));
  await logs.saveRemaining(running, 12 * minute);
  await logs.insert(session(FocusMode.focus, at(7, 19)));
  // In the first instant.
  await logs.insert(session(FocusMode.focus, at(1, 0)).completed(at(1, 1)));

  // Stored records don't reach the figures by themselves here, so a read has to follow the
  // inserts. The day adds up to 5 + 25 + 13 + 0 = 43 minutes. One completed and one canceled
  // session make 50 per cent, as running ones don't count.
  await statistics.refreshPage();
  expect(statistics).toMatchObject({
    isLoading: false,
    totalFocusMinutes: 43,
    focusCount: 4,
    focusMode: { count: 3, completed: 0, canceled: 1 },
    completionRate: 50,
    focusTrendData: [{ date: '03-07', minutes: 43 }],
    notesBySubject: new Map([['数学', 1]]),
  });
  statistics.setTimeRange(TimeRange.week);
  // setTimeRange returns no promise, but isLoading is already true when it returns, so this can't
  // pass on the old figures.
  await vi.waitFor(() => expect(statistics.isLoading).toBe(false));
  expect(statistics).toMatchObject({ focusCount: 6, totalFocusMinutes: 93, totalNotes: 2, interruptedSessions: 1 });
  expect(statistics.getFormattedFocusTime()).toBe('1小时 33分钟');
  expect(statistics.focusTrendData.map(({ date, minutes }) => `${date} ${minutes}`)).toEqual([
    '03-01 50',
    '03-02 0',
    '03-03 0',
    '03-04 0',
    '03-05 0',
    '03-06 0',
    '03-07 43',
  ]);
});

test('days still to come have their place in the trend, and nothing on it', async () => {
  // A Wednesday: Monday to Wednesday give 0, the four days after it null.
  world.now = new Date(2027, 2, 10, 20);
  statistics.setTimeRange(TimeRange.week);
  await vi.waitFor(() => expect(statistics.isLoading).toBe(false));
  expect(statistics.focusTrendData.map(({ minutes }) => minutes)).toEqual([0, 0, 0, null, null, null, null]);
});

test('the figures belong to the newest choice, whatever comes first, and never to another period', async () => {
  await world.find(NoteProvider).saveNote(newNote({ createTime: sunday }));
  const counts = vi.spyOn(world.find(NoteProvider), 'countNotesBySubject');
  let answer!: (counts: Map<string, number>) => void;
  // Holds back the first count, the one for yesterday, until the test calls answer.
  counts.mockReturnValueOnce(
    new Promise((resolve) => {
      answer = resolve;
    }),
  );
  statistics.selectOption(DayOption.yesterday);
  statistics.selectOption(DayOption.today);
  await vi.waitFor(() => expect(statistics.isLoading).toBe(false));
  answer(new Map([['昨天的', 7]]));
  // Lets the late read run to its end; otherwise the check below would pass before the 7 could do
  // harm.
  await new Promise((resolve) => setTimeout(resolve));
  expect(statistics.totalNotes).toBe(1);

  // The period stays the same, so the failed read keeps the old 1. With the custom range below,
  // the figures are emptied before the read, and its failure leaves 0.
  counts.mockRejectedValueOnce(new Error('磁盘'));
  await statistics.refreshPage();
  expect(statistics.totalNotes).toBe(1);
  counts.mockRejectedValueOnce(new Error('磁盘'));
  statistics.setCustomDateRange(new Date(2027, 2, 1), new Date(2027, 2, 2));
  await vi.waitFor(() => expect(statistics.isLoading).toBe(false));
  expect(statistics.totalNotes).toBe(0);
  expect(statistics.hasFailed).toBe(true);
});
