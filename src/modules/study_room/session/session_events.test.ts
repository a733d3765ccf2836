/*
 * Runs SessionEvents against a test world with stores, to see which notes and focus minutes it
 * assigns to a room visit. Work is done before the entry, during the stay and long after it, while
 * the phone's clock is set back and new SessionEvents objects stand for restarts. The order of the
 * steps is the test itself: each event counts by its place after the recorded entry.
 */
import { expect, test } from 'vitest';
import { ApiClient } from '@/core/network/api_client';
import { FocusLogProvider } from '@/data/focus/focus_log_provider';
import { NoteProvider } from '@/data/note/note_provider';
import { UserProvider } from '@/data/user_provider';
import { FocusLogModel, FocusMode } from '@/models/focus_log_model';
import { UserModel } from '@/models/user_model';
import { StatisticsStreamCollector } from '@/modules/statistics/statistics_stream_collector';
import { newNote } from '@/testing/records';
import { testWorld } from '@/testing/test_world';
import { SessionEvents } from './session_events';

const minute = 60_000;
const eight = new Date(2027, 2, 1, 8);

test('a session counts what was done in it, also when the clock was set or the application ended meanwhile', async () => {
  const world = await testWorld({ stores: true, now: eight });
  world.put(ApiClient, {});
  await world.find(UserProvider).saveUser(new UserModel({ id: 'ming', phone: '13800138000' }));
  world.find(StatisticsStreamCollector);
  const write = () => world.find(NoteProvider).saveNote(newNote({ createTime: world.now, updateTime: world.now }));
  const logs = world.find(FocusLogProvider);
  const begin = async () => {
    const log = new FocusLogModel({ mode: FocusMode.doNotDisturb, startTime: world.now!, setDuration: 50 * minute });
    return log.copyWith({ id: await logs.insert(log) });
  };
  await write();
  const own = await begin();
  world.passTime(20 * minute);

  // By the backend's clock, which is right.
  const enteredAt = new Date(2027, 2, 1, 7, 30);
  const visit = { roomId: 'K7', userId: 'ming', enteredAt: enteredAt.getTime() };
  new SessionEvents().begin(visit);
  // Its log was inserted before the entry, so its id isn't above lastFocusLog, and its 30 minutes
  // stay out even if the event is recorded later.
  await logs.update(own.canceled(world.now!, 30 * minute));
  const session = await begin();
  await write();
  world.setClock(enteredAt);
  world.passTime(10.6 * minute);
  // A new object has only the entry kept in the preferences. A null user matches any, and one
  // second is within the tolerance of a minute.
  const afterRestart = new SessionEvents();
  // Who is signed in is still being read.
  afterRestart.begin({ ...visit, userId: null, enteredAt: visit.enteredAt + 1000 });
  await write();
  await logs.update(session.completed(world.now!, 10.6 * minute));
  // As the statistics tell it.
  const counts = { focusMinutes: 11, noteCount: 2, flashcardCount: 0 };
  // The stay caps the focus minutes: 10.7 minutes round up to 11, so the 11 counted remain.
  const lasting = (minutes: number) => ({ start: enteredAt, end: new Date(enteredAt.getTime() + minutes * minute) });
  expect(await afterRestart.count(lasting(10.7))).toEqual(counts);

  const next = new SessionEvents();
  // At 90 minutes' distance the kept entry doesn't match, so a new one is taken behind everything
  // recorded so far.
  next.begin({ ...visit, enteredAt: visit.enteredAt + 90 * minute });
  expect(await next.count(lasting(25))).toEqual({ ...counts, focusMinutes: 0, noteCount: 0 });

  // In the evening, whoever lost the application in the room looks at the report for the first time.
  world.passTime(600 * minute);
  // Recorded after the entry, but hours past the end plus one minute, so looking back drops it.
  await write();
  const lookingBack = new SessionEvents();
  lookingBack.begin(visit, true);
  expect(await lookingBack.count(lasting(10.7))).toEqual(counts);
});
