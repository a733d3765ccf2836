/*
 * Overlapping starts and ends of a room's session have to stay in order, and each may touch only
 * its own session. Calls left without await make the overlap, since a start waits for the end
 * before it. The first test puts in an assistant that refuses, the second uses the test world's.
 */
import { expect, test } from 'vitest';
import { navigator } from '@/core/navigator';
import { FocusMode } from '@/models/focus_log_model';
import { FocusAssistantController } from '@/modules/focus/focus_assistant_controller';
import { testWorld } from '@/testing/test_world';
import { DoNotDisturb } from './do_not_disturb';

test('on a full phone the student hears once that the time does not count, and may try again', async () => {
  const world = await testWorld({ expectedErrors: /disk is full/ });
  const assistant = world.put(FocusAssistantController, {
    startDoNotDisturbMode: (): Promise<boolean> => Promise.reject(new Error('database or disk is full')),
  });
  const doNotDisturb = new DoNotDisturb();
  // A refusal clears the stored start, so the second round asks the assistant again instead of
  // getting the first promise back.
  for (let i = 1; i <= 2; i++) expect(await doNotDisturb.start(1)).toBe(false);
  expect(navigator.snackbars.map(({ message }) => message)).toEqual(['无法启动勿扰模式，但可以继续学习']);
  expect(doNotDisturb.hasBegun).toBe(false);
  // The next room's session begins before the disk has refused the last one's.
  const refused = doNotDisturb.start(1);
  void doNotDisturb.end({ isCompleted: false });
  const next = doNotDisturb.start(1);
  await refused;
  // Still in time for the next start, which waits for the refused one's end before it calls the
  // assistant.
  assistant.startDoNotDisturbMode = async () => true;
  expect(await next).toBe(true);
  expect(doNotDisturb.hasBegun).toBe(true);
});

test('a room that ends takes neither the session of the next room along nor one that the student has begun since', async () => {
  const world = await testWorld({ stores: true });
  const focus = world.find(FocusAssistantController);
  const doNotDisturb = new DoNotDisturb();
  await doNotDisturb.start(50_000);
  void doNotDisturb.end({ isCompleted: false });
  await doNotDisturb.start(25_000);
  expect([focus.currentMode, focus.remainingTime]).toEqual([FocusMode.doNotDisturb, 25_000]);

  await focus.startFocusMode(10_000);
  // The student's focus session has replaced the room's, so the end finds one that isn't its own
  // and leaves it running.
  await doNotDisturb.end({ isCompleted: true });
  expect([focus.currentMode, focus.remainingTime]).toEqual([FocusMode.focus, 10_000]);
  await focus.cancelDurationAndMode();
});
