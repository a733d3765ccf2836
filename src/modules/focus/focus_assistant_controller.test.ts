/*
 * Runs the focus controller against in-memory versions of the phone's services and reads the
 * results back from the log. One helper builds a world with a controller in it, another moves fake
 * time forward, and the tests compare stored rows or observable fields. The sequence of steps
 * matters, since a session counts by ticks of a second, closes one tick after reaching zero, and
 * takes larger gaps between ticks for sleep.
 */
import { expect, test, vi } from 'vitest';
import { navigator } from '@/core/navigator';
import { FocusLogProvider } from '@/data/focus/focus_log_provider';
import { FocusSettingsProvider } from '@/data/focus/focus_settings_provider';
import { FocusMode } from '@/models/focus_log_model';
import {
  MemoryLifecycle,
  MemoryLockTask,
  MemoryNotifications,
  MemoryPermissions,
  MemorySystemBars,
} from '@/platform/memory_platform';
import { type TestWorld, testWorld } from '@/testing/test_world';
import { FocusAssistantController } from './focus_assistant_controller';

const second = 1000;
const minute = 60 * second;
const nine = new Date(2027, 2, 1, 9);

async function start({ now = nine, expectedErrors = undefined as RegExp | undefined } = {}) {
  const world = await testWorld({ stores: true, expectedErrors });
  const logs = world.find(FocusLogProvider);
  await logs.ready;
  vi.useFakeTimers({ now });
  const focus = world.put(
    FocusAssistantController,
    new FocusAssistantController(logs, world.find(FocusSettingsProvider)),
  );
  return { world, logs, focus };
}

/**
 * The async form lets promises settle between timers, which the writing of rows and the answers of
 * the lock depend on.
 */
const pass = (time: number) => vi.advanceTimersByTimeAsync(time);

/** [mode, focused minutes, minutes left, "completed" or "cancelled"], the oldest first. */
async function stored(world: TestWorld) {
  const rows = await world.find(FocusLogProvider).getLogsInRange(new Date(2000, 0), new Date(2100, 0));
  return rows.reverse().map((log) => {
    const end = log.isCompleted ? 'completed' : log.isCanceled ? 'cancelled' : 'open';
    // Null passes through, so an open row has null as its focused minutes; 0 stays 0 as well.
    const minutes = (time: number | null) => time && time / minute;
    return [log.mode, minutes(log.actualDuration), minutes(log.remainingDuration), end];
  });
}

// Focused time is rounded to the nearest minute, half a minute upwards, while the time left stays
// exact: 90 seconds give 2 minutes focused and 23.5 left.
test.each([
  [29, 0],
  [30, 1],
  [89, 1],
  [90, 2],
])('a session ended after %i seconds counts as %i minutes', async (seconds, minutes) => {
  const { world, focus } = await start();
  await focus.startFocusMode(25 * minute);
  await pass(seconds * second);
  await focus.cancelDurationAndMode();
  expect(await stored(world)).toEqual([[1, minutes, 25 - seconds / 60, 'cancelled']]);
});

test('a focus session counts only on the screen, without pauses, and ends by itself with one notification', async () => {
  const { world, focus } = await start();
  const [bars, lifecycle] = [world.find(MemorySystemBars), world.find(MemoryLifecycle)];
  const { shown } = world.find(MemoryNotifications);
  await focus.initializeNotifications();
  await focus.startFocusMode(10 * minute);
  expect(bars.areHidden).toBe(true);
  await pass(2 * minute);
  lifecycle.setInForeground(false);
  await pass(10 * minute);
  expect(focus).toMatchObject({ isAutoPaused: true, remainingTime: 8 * minute });
  lifecycle.setInForeground(true);
  await pass(minute);
  focus.togglePause();
  // What the student has paused does not go on by itself.
  lifecycle.setInForeground(false);
  lifecycle.setInForeground(true);
  await pass(5 * minute);
  expect(focus).toMatchObject({ isPaused: true, remainingTime: 7 * minute });
  focus.togglePause();
  await pass(7 * minute);
  // The 2 + 1 + 7 minutes have been counted. The display is at zero, but the row is closed and the
  // end announced on the next tick, so the mode is still on.
  expect(focus).toMatchObject({ remainingTime: 0, currentMode: FocusMode.focus });
  expect(shown).toEqual([]);
  await pass(second);
  expect(focus).toMatchObject({ currentMode: FocusMode.off, focusStats: { today: 600, yesterday: 0 } });
  expect(bars.areHidden).toBe(false);
  await pass(minute);
  expect(shown).toEqual(['您的专注时间已结束']);
  expect(await stored(world)).toEqual([[1, 10, 0, 'completed']]);
});

test('a gap of three seconds was a sleeping phone, a shorter one a busy moment', async () => {
  const { world, focus } = await start();
  await focus.startDoNotDisturbMode(25 * minute);
  // Its screen is dark.
  world.find(MemoryLifecycle).setInForeground(false);
  // The clock jumps ahead without running timers, then one second passes, so the tick sees the
  // whole gap: 2.9 seconds take off 1, 3 take off 3, and 2000 are more than is left, which stops
  // at 0.
  for (const [gap, left] of [
    [2.9, 25 * minute - second],
    [3, 25 * minute - 4 * second],
    [2000, 0],
  ] as const) {
    vi.setSystemTime(Date.now() + gap * second - second);
    await pass(second);
    expect(focus.remainingTime).toBe(left);
  }
});

test.each([-60, 45])('a clock that is set by %i minutes changes neither the session nor its end', async (change) => {
  const { world, focus } = await start();
  const notifications = world.find(MemoryNotifications);
  notifications.canSchedule = true;
  await focus.initializeNotifications();
  await focus.startDoNotDisturbMode(50 * minute);
  await pass(10 * minute);
  vi.setSystemTime(Date.now() + change * minute);
  await pass(10 * minute);
  expect(focus.remainingTime).toBe(30 * minute);
  // The notification follows the new clock, one second after zero because the session ends on the
  // tick after it.
  expect(notifications.scheduled.get(0)).toEqual(new Date(Date.now() + 30 * minute + second));
  await focus.completeSession();
  await focus.startDoNotDisturbMode(50 * minute);
  await pass(10 * minute);
  vi.setSystemTime(Date.now() + change * minute);
  await focus.cancelDurationAndMode();
  const rows = await stored(world);
  // The first session lasted 20 minutes and the second 10. With the clock set back an hour the
  // second starts at 8:20, before the first at 9:00, so the order of the rows depends on the case
  // and is sorted away.
  expect(rows.map(([, minutes]) => minutes).sort()).toEqual([10, 20]);
});

test('a study room knows how long its session was, whatever a dark phone has made of a clock that was set', async () => {
  const { world, focus } = await start();
  for (const end of [focus.cancelDurationAndMode, focus.completeSession]) {
    await focus.startDoNotDisturbMode(120 * minute, '/study-room');
    await pass(10 * minute);
    world.find(MemoryLifecycle).setInForeground(false);
    vi.setSystemTime(Date.now() + 30 * minute);
    world.find(MemoryLifecycle).setInForeground(true);
    await pass(10 * minute);
    // However much the jump of 30 minutes has taken off, the limit raises the time left to at
    // least 120 - 20 = 100 minutes.
    focus.limitSession(20 * minute);
    await end();
  }
  expect((await stored(world)).map(([, minutes]) => minutes)).toEqual([20, 20]);
});

test('a start ends the session before it; between two that hold the phone it stays held', async () => {
  const { world, focus } = await start();
  const lock = world.find(MemoryLockTask);
  const leave = vi.spyOn(lock, 'leave');
  await focus.startFocusMode(25 * minute);
  await pass(5 * minute);
  await focus.startDoNotDisturbMode(60 * minute);
  // Changing from focus to do not disturb leaves the old mode and brings the bars back; a start in
  // the same mode skips that step, which keeps the lock on below.
  expect(world.find(MemorySystemBars).areHidden).toBe(false);
  await pass(10 * minute);
  await focus.startDoNotDisturbMode(30 * minute);
  expect(leave).not.toHaveBeenCalled();
  await pass(minute);
  expect(focus.remainingTime).toBe(29 * minute);
  await focus.cancelDurationAndMode();
  expect(lock.isOn).toBe(false);
  expect(await stored(world)).toEqual([
    [1, 5, 20, 'cancelled'],
    [2, 10, 50, 'cancelled'],
    [2, 1, 29, 'cancelled'],
  ]);
});

test('do not disturb waits for the lock, ends with it, and only counts where there is none', async () => {
  const { world, focus } = await start();
  const lock = world.find(MemoryLockTask);
  lock.answer = 'asks';
  expect(await focus.startDoNotDisturbMode(25 * minute)).toBe(true);
  await pass(minute);
  // The session exists and its time is set, but no timer runs until the lock is on.
  expect(focus.remainingTime).toBe(25 * minute);
  lock.setOn(true);
  await pass(2 * minute);
  expect(focus.remainingTime).toBe(23 * minute);
  lock.setOn(false);
  await pass(second);
  expect(focus).toMatchObject({ currentMode: FocusMode.off, remainingTime: 0 });

  // The time of a study room waits for nobody.
  await focus.startDoNotDisturbMode(25 * minute, '/study-room');
  await pass(minute);
  expect(focus.remainingTime).toBe(24 * minute);
  expect(navigator.entries).toEqual([]);
  await focus.cancelDurationAndMode();

  // Pinned by hand before: the system has no change to tell of.
  lock.setOn(true);
  await focus.startDoNotDisturbMode(25 * minute);
  await pass(minute);
  expect(focus.remainingTime).toBe(24 * minute);
  await focus.cancelDurationAndMode();

  lock.answer = 'impossible';
  expect(await focus.startDoNotDisturbMode(25 * minute)).toBe(false);
  expect(navigator.snackbars.map(({ message }) => message)).toEqual(['当前设备无法锁定屏幕，仅计时']);
  await pass(3 * minute);
  expect(focus.remainingTime).toBe(22 * minute);
});

test('nobody is held by a row that can not be written, and no session begins without one', async () => {
  const { world, logs, focus } = await start({ expectedErrors: /磁盘/ });
  vi.spyOn(logs, 'insert').mockRejectedValueOnce(new Error('磁盘'));
  // The error reaches the caller after the mode and the time were put back, so a failed start
  // leaves nothing running.
  await expect(focus.startDoNotDisturbMode(25 * minute)).rejects.toThrow('磁盘');
  expect(focus).toMatchObject({ currentMode: FocusMode.off, hasTimeLeft: false });

  await focus.startDoNotDisturbMode(25 * minute);
  vi.spyOn(logs, 'update').mockRejectedValueOnce(new Error('磁盘'));
  // A failed write must not reject here; the lock is released beside the write, not after it.
  await focus.cancelDurationAndMode();
  expect(focus).toMatchObject({ currentMode: FocusMode.off, hasTimeLeft: false });
  expect(world.find(MemoryLockTask).isOn).toBe(false);
});

test('a session at its end is completed, whatever else ends it at that moment, and closed once', async () => {
  const { world, logs, focus } = await start();
  const update = vi.spyOn(logs, 'update');
  await focus.startDoNotDisturbMode(minute);
  await pass(minute);
  // Moves time synchronously, so the last tick has taken the session away but its write is still
  // unsettled when both calls arrive; they find no session and wait for that write.
  vi.advanceTimersByTime(second);
  await Promise.all([focus.cancelDurationAndMode(), focus.completeSession()]);
  world.find(MemoryLockTask).setOn(false);
  // The ball is there again one tick before the end.
  await focus.startDoNotDisturbMode(minute);
  await pass(minute);
  // The second session stands at zero and is closed by this start. It counts as completed because
  // its row is closed before the time left is replaced with the new duration.
  await focus.startFocusMode(minute);
  expect(update).toHaveBeenCalledTimes(2);
  expect(await stored(world)).toEqual([
    [2, 1, 0, 'completed'],
    [2, 1, 0, 'completed'],
    [1, null, null, 'open'],
  ]);
});

test('a study room completes its session by the time since the start without pauses', async () => {
  const { world, focus } = await start();
  await focus.completeSession();
  world.find(MemoryLockTask).answer = 'asks';
  await focus.startDoNotDisturbMode(50 * minute);
  await pass(10 * minute);
  focus.pauseTimer();
  await pass(15 * minute);
  focus.resumeTimer();
  await pass(2 * minute);
  focus.pauseTimer();
  await pass(minute);
  // The lock was not answered, so the display did not count; the 10 + 2 minutes come from the
  // start and the pauses.
  await focus.completeSession();
  await focus.startDoNotDisturbMode(5 * minute);
  await pass(6 * minute);
  // Six minutes went by, but the session counts for no more than the 5 it was set to.
  await focus.completeSession();
  expect(await stored(world)).toEqual([
    [2, 12, 0, 'completed'],
    [2, 5, 0, 'completed'],
  ]);
  expect(focus.currentMode).toBe(FocusMode.off);
});

test('while a session runs, its row tells what is left', async () => {
  const { world, focus } = await start();
  await focus.startFocusMode(25 * minute);
  await pass(3.5 * minute);
  // While it runs, the row is saved when another minute has passed, last at 3 minutes, so it still
  // says 22; a pause saves the exact 21.5.
  expect(await stored(world)).toEqual([[1, null, 22, 'open']]);
  focus.pauseTimer();
  await pass(0);
  expect(await stored(world)).toEqual([[1, null, 21.5, 'open']]);
});

test('at midnight the minutes of today become those of yesterday; a session belongs to the day it began', async () => {
  const { focus } = await start({ now: new Date(2027, 2, 1, 23, 30) });
  await focus.startDoNotDisturbMode(10 * minute);
  await pass(11 * minute);
  await focus.startDoNotDisturbMode(25 * minute);
  expect(focus.focusStats).toEqual({ today: 600, yesterday: 0 });
  await pass(20 * minute);
  expect(focus.focusStats).toEqual({ today: 0, yesterday: 600 });
  await pass(10 * minute);
  // The second session ended at 0:06 but began before midnight, so its 1500 seconds join the 600
  // of yesterday.
  expect(focus.focusStats).toEqual({ today: 0, yesterday: 2100 });
});

test('the phone itself tells of the end where it can; a question without an answer holds up no session', async () => {
  const { world, focus } = await start();
  const notifications = world.find(MemoryNotifications);
  notifications.canSchedule = true;
  vi.spyOn(world.find(MemoryPermissions), 'request').mockReturnValue(new Promise(() => {}));
  const asked = focus.initializeNotifications();
  // Awaiting the question first would hang, since no answer comes and the wait of 3 seconds ends
  // only when fake time moves.
  await pass(3 * second);
  await asked;
  await focus.startDoNotDisturbMode(25 * minute);
  const inMinutes = (minutes: number) => new Date(Date.now() + minutes * minute + second);
  expect(notifications.scheduled.get(0)).toEqual(inMinutes(25));
  await pass(5 * minute);
  focus.pauseTimer();
  expect(notifications.scheduled.size).toBe(0);
  focus.resumeTimer();
  expect(notifications.scheduled.get(0)).toEqual(inMinutes(20));
  await pass(21 * minute);
  expect(notifications.shown).toEqual([]);
  await focus.startDoNotDisturbMode(25 * minute);
  await focus.cancelDurationAndMode();
  expect(notifications.scheduled.size).toBe(0);

  await focus.startDoNotDisturbMode(25 * minute);
  // The next run of the application, after this one was killed.
  const next = new FocusAssistantController(world.find(FocusLogProvider), world.find(FocusSettingsProvider));
  // The old controller is left with its session open; starting up the new one takes back the
  // notification that session had set.
  next.onInit();
  expect(notifications.scheduled.size).toBe(0);
  next.onClose();
});
