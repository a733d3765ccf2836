import { expect, test } from 'vitest';
import { ApiClient } from '@/core/network/api_client';
import { FocusLogProvider } from '@/data/focus/focus_log_provider';
import { NoteProvider } from '@/data/note/note_provider';
import { FocusLogModel, FocusMode } from '@/models/focus_log_model';
import { StatisticsStreamCollector } from '@/modules/statistics/statistics_stream_collector';
import { newNote } from '@/testing/records';
import { testWorld } from '@/testing/test_world';
import { SessionEvents } from './session_events';

const minute = 60_000;
const eight = new Date(2027, 2, 1, 8);

test('a session counts what was done in it, also when the clock was set or the application ended meanwhile', async () => {
  const world = await testWorld({ stores: true, now: eight });
  world.put(ApiClient, {});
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
  new SessionEvents().begin('K7', enteredAt);
  await logs.update(own.canceled(world.now!, 30 * minute));
  const session = await begin();
  await write();
  world.setClock(enteredAt);
  world.passTime(10.6 * minute);
  const afterRestart = new SessionEvents();
  afterRestart.begin('K7', new Date(enteredAt.getTime() + 1000));
  await write();
  await logs.update(session.completed(world.now!, 10.6 * minute));
  const counts = { focusMinutes: 10, noteCount: 2, flashcardCount: 0 };
  expect(await afterRestart.count(null, 10.7 * minute)).toEqual(counts);

  const next = new SessionEvents();
  next.begin('K7', new Date(2027, 2, 1, 9));
  expect(await next.count(null, 25 * minute)).toEqual({ ...counts, focusMinutes: 0, noteCount: 0 });
});
