/*
 * Checks how an interrupted focus session is announced at the next start, when the offer to
 * continue appears, and when the kept session is forgotten. Each test begins with a logged session
 * that has been kept and then cut off by closing the log. The tests read the snackbars that the
 * navigator holds, close them as a student would, and await the promise of
 * `offerInterruptedSession`, which settles only when the offer is over.
 */
import { beforeEach, expect, test } from 'vitest';
import { endStudentsDrafts } from '@/core/drafts';
import { EventService, StudentLeftEvent } from '@/core/event_service';
import { navigator } from '@/core/navigator';
import { FocusLogProvider } from '@/data/focus/focus_log_provider';
import { FocusLogModel, FocusMode } from '@/models/focus_log_model';
import { type TestWorld, testWorld } from '@/testing/test_world';
import { FocusAssistantController } from './focus_assistant_controller';
import { offerInterruptedSession } from './interrupted_session';
import { keptSession } from './kept_session';

const minute = 60_000;
let world: TestWorld;

/** The application has ended ten minutes into a session of 25. */
beforeEach(async () => {
  world = await testWorld({ stores: true, now: new Date(2027, 2, 1, 9) });
  const logs = world.find(FocusLogProvider);
  const id = await logs.insert(
    new FocusLogModel({ mode: FocusMode.focus, startTime: world.now!, setDuration: 25 * minute }),
  );
  // 15 of the 25 minutes remain, so the message has to speak of 10 recorded ones.
  await logs.saveRemaining(id, 15 * minute);
  keptSession().keepNow({ id, path: '' });
  await logs.close();
  // The offer waits until exactly one entry is open, so the tests need a main page.
  navigator.to({ view: () => null });
});

const offered = () => navigator.snackbars.map(({ message, action }) => [message, action?.label]);
const text = '上次专注被中断，已记录10分钟';
const isKept = () => keptSession().initial.id !== 0;

test.each([
  ['on the next day the start only says what was recorded', new Date(2027, 2, 2, 0, 5), undefined],
  ['by a clock that was put back, it was a moment ago', new Date(2027, 1, 28, 9), '继续'],
])('%s, once', async (_, now, offer) => {
  // Only the clock moves; the session still ended on 1 March, and the offer depends on that day
  // being today's.
  world.now = now;
  const told = offerInterruptedSession();
  await expect.poll(offered).toEqual([[text, offer]]);
  navigator.snackbars[0]!.close();
  await told;
  expect(isKept()).toBe(false);
});

test('other messages of the start come first, and one that comes later only interrupts the offer', async () => {
  const first = navigator.snackbar('', '手机存储空间不足');
  const offer = offerInterruptedSession();
  // A poll would pass at once here; only waiting shows that the offer holds back.
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(offered()).toEqual([['手机存储空间不足', undefined]]);
  first.close();
  await expect.poll(offered).toEqual([[text, '继续']]);
  const later = navigator.snackbar('', '已保存');
  navigator.snackbars[0]!.close();
  await expect.poll(offered).toEqual([['已保存', undefined]]);
  later.close();
  await expect.poll(offered).toEqual([[text, '继续']]);
  expect(isKept()).toBe(true);
  navigator.snackbars[0]!.close();
  await offer;
  expect(isKept()).toBe(false);
});

test('the offer ends with the sign-out, and with a session that the student begins', async () => {
  const first = offerInterruptedSession();
  await expect.poll(offered).toHaveLength(1);
  const focus = world.find(FocusAssistantController);
  await focus.startFocusMode(25 * minute);
  await first;
  expect(offered()).toEqual([]);
  // The new session has taken over the kept entry, which therefore must not be ended with the old
  // offer.
  await expect.poll(() => keptSession().initial.id).toBe(2);
  await focus.cancelDurationAndMode();
  expect(isKept()).toBe(false);

  keptSession().keepNow({ id: 1, path: '' });
  const second = offerInterruptedSession();
  await expect.poll(offered).toHaveLength(1);
  endStudentsDrafts();
  world.find(EventService).emit(new StudentLeftEvent());
  await second;
  expect(offered()).toEqual([]);
});
