/*
 * Runs the focus log and the focus settings on an in-memory database, with sessions placed by
 * minutes after nine on a fixed morning. The database factory stands for the disk and a provider
 * for one run of the application, so a restart is a second provider on the same factory. Sessions
 * are given in milliseconds, while the statistics answer in seconds.
 */
import { expect, test, vi } from 'vitest';
import { FocusLogModel, FocusMode } from '@/models/focus_log_model';
import type { DatabaseFactory } from '@/platform/database/database';
import { createMemoryDatabaseFactory } from '@/platform/database/node_database';
import { testWorld } from '@/testing/test_world';
import { FocusLogProvider } from './focus_log_provider';
import { FocusSettingsProvider } from './focus_settings_provider';

const minute = 60_000;
const nine = new Date(2027, 2, 1, 9);
const after = (minutes: number) => new Date(nine.getTime() + minutes * minute);
const session = (startTime = nine, mode = FocusMode.focus) =>
  new FocusLogModel({ mode, startTime, setDuration: 25 * minute });

async function openLogs(factory: DatabaseFactory): Promise<FocusLogProvider> {
  const logs = new FocusLogProvider(factory);
  await logs.ready;
  return logs;
}

test('adds up the sessions that began in a period, and announces each when it begins and ends', async () => {
  const logs = await openLogs(createMemoryDatabaseFactory());
  const heard: unknown[] = [];
  logs.onFocusLogsIncremental().subscribe(([log]) => heard.push([log!.id, log!.isCompleted, log!.isCanceled]));
  const empty = await logs.getFocusStats(nine, after(60));
  expect(empty).toMatchObject({ totalSessions: 0, completionRate: 0, totalDuration: null, avgCompletedDuration: null });

  const first = session().copyWith({ id: await logs.insert(session()) });
  await logs.saveRemaining(1, 10 * minute);
  // An update that leaves the session running is stored without being announced, and so is
  // `saveRemaining`: `heard` gets no entry for either.
  await logs.update(first);
  await logs.update(first.completed(after(25)));
  // Too late to count: it would open the row again.
  await logs.saveRemaining(1, 5 * minute);
  const second = session(after(30), FocusMode.doNotDisturb);
  // With 20.4 of 25 minutes left, 4.6 were focused. The statistics below count them as five whole
  // minutes, 300 seconds.
  await logs.update(second.copyWith({ id: await logs.insert(second) }).canceled(after(35), 20.4 * minute));
  // Begins exactly at the end of the period and still counts, while the next one, a minute later,
  // does not. Hence three sessions below and not four.
  await logs.insert(session(after(60)));
  await logs.insert(session(after(61)));
  expect(heard).toEqual([
    [1, false, false],
    [1, true, false],
    [2, false, false],
    [2, false, true],
    [3, false, false],
    [4, false, false],
  ]);
  // The rate is one completed session out of two; out of all three it would be 33. The total is
  // 1500 seconds completed plus 300 cancelled, and the session in progress adds nothing.
  expect(await logs.getFocusStats(nine, after(60))).toEqual({
    totalSessions: 3,
    focusSetSessions: 2,
    disturbSetSessions: 1,
    completedSessions: 1,
    canceledSessions: 1,
    inProgressSessions: 1,
    focusCompletedSessions: 1,
    disturbCompletedSessions: 0,
    totalDuration: 1800,
    focusDuration: 1500,
    disturbDuration: 300,
    completionRate: 50,
    avgCompletedDuration: 1500,
  });
  // The newest comes first, so the earliest session is the third. It equals the completed copy in
  // full: the late `saveRemaining` left no trace.
  const [, , stored] = await logs.getLogsInRange(nine, after(60));
  expect(stored).toEqual(first.completed(after(25)));
});

test('a session that ended with the application is closed at the next start, with what was focused', async () => {
  await testWorld({ now: after(60) });
  const factory = createMemoryDatabaseFactory();
  const logs = await openLogs(factory);
  for (const start of [0, 30]) await logs.insert(session(after(start)));
  await logs.saveRemaining(1, 14.4 * minute);
  await logs.close();
  const closed = await (await openLogs(factory)).getLogsInRange(nine, after(60));
  const ended = closed.map(({ endTime, actualDuration, isCanceled }) => [endTime, actualDuration, isCanceled]);
  // The session of 9:30 had nothing saved, so it ends where it began. The other had 14.4 of 25
  // minutes left: 10.6 were focused, counted as 11, and its end is set to minute 11 rather than to
  // the time of the restart.
  expect(ended).toEqual([
    [after(30), 0, true],
    [after(11), 11 * minute, true],
  ]);
});

test('a session that begins while the file is still being opened is neither closed nor takes its turn early', async () => {
  // Each round lets the opening advance by a different number of microtasks, from 0 to 148, before
  // the insert arrives. `getLastId` was asked first, so it must answer 0 even when both calls wait
  // for the same opening.
  for (let steps = 0; steps < 150; steps += 2) {
    const logs = new FocusLogProvider(createMemoryDatabaseFactory());
    const last = logs.getLastId();
    for (let step = 0; step < steps; step++) await null;
    const id = await logs.insert(session());
    expect([await last, (await logs.getLog(id))!.isCanceled]).toEqual([0, false]);
  }
});

test('an older file learns which sessions were cancelled; an upgrade that fails is tried anew', async () => {
  await testWorld({ now: after(60), expectedErrors: /disk/ });
  const factory = createMemoryDatabaseFactory();
  // Version 1 has no column for cancellation, so the upgrade must derive it: the second row has an
  // end but was not completed.
  const old = await factory.open('focus_logs.db', {
    version: 1,
    onCreate: async (database) => {
      await database.execute(`CREATE TABLE focus_logs (id INTEGER PRIMARY KEY AUTOINCREMENT, mode INTEGER NOT NULL,
        startTime TEXT NOT NULL, setDuration INTEGER NOT NULL, endTime TEXT, actualDuration INTEGER,
        remainingDuration INTEGER, isCompleted INTEGER NOT NULL DEFAULT 0)`);
      for (const [isCompleted, endTime] of [
        [1, '2027-03-01T09:25:00.000'],
        [0, '2027-03-01T09:05:00.000'],
      ] as const) {
        const row = { mode: 1, startTime: '2027-03-01T09:00:00.000', setDuration: 1500, endTime, isCompleted };
        await database.insert('focus_logs', row);
      }
    },
  });
  await old.close();
  const logs = new FocusLogProvider(factory);
  const upgrade = vi.spyOn(logs, 'upgradeTables').mockRejectedValueOnce(new Error('disk'));
  await expect(logs.ready).rejects.toThrow('disk');
  upgrade.mockRestore();
  // The same provider is asked again. It must not hold on to its failed opening, or every later
  // query would fail too.
  const rows = await logs.getLogsInRange(nine, after(60));
  expect(rows.map(({ isCompleted, isCanceled }) => [isCompleted, isCanceled])).toEqual([
    [true, false],
    [false, true],
  ]);
});

test('the daily target stays, and is two hours until it is set or where it can not be read', async () => {
  await testWorld({ expectedErrors: /no such table/ });
  const factory = createMemoryDatabaseFactory();
  const settings = new FocusSettingsProvider(factory);
  expect(await settings.getDailyTarget()).toBe(120);
  await settings.setDailyTarget(0);
  // Zero is a target like any other and must not be taken for one that was never set.
  expect(await new FocusSettingsProvider(factory).getDailyTarget()).toBe(0);
  await (await settings.ready).execute('DROP TABLE focus_settings');
  expect(await settings.getDailyTarget()).toBe(120);
  await expect(settings.setDailyTarget(60)).rejects.toThrow('no such table');
});
