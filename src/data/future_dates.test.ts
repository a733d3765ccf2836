/*
 * Lets the clock go wrong in the middle of ordinary use and checks what becomes of the dates on
 * notes and chat messages. Some tests write under a wrong clock, set it right and expect what was
 * written to count as done now; others expect right dates to survive a wrong clock, a restart or a
 * new time zone. Besides a direct call, a correction starts when the day changes under
 * `StoredDates` or when a store opens, so the tests either go through `setClock` or close a store
 * and use it again.
 */
import { expect, test, vi } from 'vitest';
import { registry } from '@/core/registry';
import { NoteProvider } from '@/data/note/note_provider';
import { ChatMessage } from '@/models/chat_message';
import { MemoryLifecycle } from '@/platform/memory_platform';
import { MemoryPreferences } from '@/platform/preferences';
import { newNote } from '@/testing/records';
import { type TestWorld, testWorld } from '@/testing/test_world';
import type { BaseDbService } from './base_db_service';
import { DbHistoryProvider } from './chat/db_history_provider';
import { StoredDates } from './future_dates';
import { UsedDays } from './used_days';

const day = 86_400_000;
const noon = new Date(2027, 2, 10, 12);
const inDays = (days: number) => new Date(noon.getTime() + days * day);

/** In the phone's settings. */
function setClock(world: TestWorld, now: Date): void {
  // The application is in the background while the time changes, as it is when the user goes to
  // the settings. Assigning `world.now` moves the clock without this.
  const lifecycle = world.find(MemoryLifecycle);
  lifecycle.setInForeground(false);
  world.setClock(now);
  lifecycle.setInForeground(true);
}

async function write(world: TestWorld, title: string): Promise<void> {
  const dates = { createTime: world.now!, updateTime: world.now! };
  await world.find(NoteProvider).saveNote(newNote({ title, ...dates }));
  await world.find(DbHistoryProvider).saveChatMessage(ChatMessage.user(title, []));
}

const titles = async (world: TestWorld) => (await world.find(NoteProvider).getNotes()).map(({ title }) => title);

test.each(['is open', 'was closed'])(
  'what was done while the clock was ahead stands below what came after it: the application %s',
  async (state) => {
    const world = await testWorld({ stores: true, now: noon });
    // Nothing is done with the result: finding it sets up the reaction to a new day. Without it,
    // only the opening of a store would correct anything.
    world.find(StoredDates);
    // Some hours too far is nothing to be corrected.
    setClock(world, inDays(0.2));
    await write(world, '旧');
    setClock(world, inDays(60));
    for (const title of ['甲', '乙']) {
      await write(world, title);
      world.passTime(60_000);
    }
    const stores = [world.find(NoteProvider), world.find(DbHistoryProvider)];
    if (state === 'was closed') for (const store of stores) await store.close();
    setClock(world, inDays(0.1));
    // The reaction does not wait for the corrections it starts, so there is no promise to await
    // here. Where the stores were closed, the first `getNote` opens them and thereby has them
    // corrected.
    await expect.poll(async () => (await world.find(NoteProvider).getNote(3))!.updateTime).toEqual(world.now);
    world.passTime(60_000);
    await write(world, '新');
    expect(await titles(world)).toEqual(['新', '乙', '甲', '旧']);
    const messages = await world.find(DbHistoryProvider).searchMessagesByDateRangeAndKeyword({});
    expect(messages.map(({ text }) => text)).toEqual(['新', '乙', '甲', '旧']);
    const { createTime } = (await world.find(NoteProvider).getNote(2))!;
    expect(world.now!.getTime() - createTime.getTime()).toBeLessThan(5 * 60_000);
    // The oldest note was dated 16:48, and the clock now stands at 14:24. That alone is no reason
    // to correct, but once the notes sixty days ahead are, every row later than now is taken
    // along. So this one may move too, below the others, but must stay within a day of noon.
    expect(Math.abs((await world.find(NoteProvider).getNote(1))!.createTime.getTime() - noon.getTime())).toBeLessThan(
      day,
    );
  },
);

test.each([
  ['1970', new Date(1970, 0, 1)],
  ['the day of its last update', inDays(-100)],
  ['some day among those on which the application was used', inDays(5.2)],
])('a phone without a battery starts in %s, and spoils no date until it hears the time', async (_, now) => {
  const world = await testWorld({ stores: true, now: noon });
  const notes = world.find(NoteProvider);
  for (let days = 0; days < 20; days++) {
    world.now = inDays(days);
    await write(world, String(days));
    await notes.close();
  }
  world.now = now;
  // Opening the store must change nothing here. At day 5.2 the notes of days 6 to 19 all lie ahead
  // of the clock, so a plain comparison with it would wrongly pull 14 of them back.
  expect((await notes.getNotes()).map(({ createTime }) => createTime)).toEqual(
    Array.from({ length: 20 }, (_, days) => inDays(19 - days)),
  );
});

test.each([
  ['one day ahead', inDays(1)],
  ['at 1970, without a battery', new Date(1970, 0, 1, 0, 3)],
  ["at the day of the phone's last update, without a battery", new Date(2026, 7, 1)],
])('what was written while the clock was %s counts for the day on which it is set right', async (_, wrong) => {
  // Both clocks that are behind, 1970 and August 2026, lie before this day.
  vi.stubGlobal('BUILD_DAY', '2027-03-01');
  const world = await testWorld({ stores: true, now: inDays(-3) });
  world.find(StoredDates);
  for (const days of [-3, -2, -1]) {
    setClock(world, inDays(days));
    await write(world, String(days));
  }
  setClock(world, wrong);
  await write(world, '甲');
  world.passTime(60_000);
  await write(world, '乙');
  setClock(world, noon);
  await expect.poll(async () => (await world.find(NoteProvider).getNote(5))!.updateTime).toEqual(noon);
  expect(await titles(world)).toEqual(['乙', '甲', '-1', '-2', '-3']);
  const { createTime, updateTime } = (await world.find(NoteProvider).getNote(4))!;
  // The last note gets the present time and the one before it keeps its distance of a minute. Both
  // columns move by the same amount, since the same clock dated them.
  expect([createTime, updateTime]).toEqual(Array(2).fill(new Date(noon.getTime() - 60_000)));
  const messages = await world.find(DbHistoryProvider).searchMessagesByDateRangeAndKeyword({});
  expect(messages.map(({ text }) => text)).toEqual(['乙', '甲', '-1', '-2', '-3']);
});

test.each([
  ['months behind', [new Date(2026, 7, 1)]],
  ['months ahead, and then at 1970', [inDays(60), new Date(1970, 0, 1)]],
  ['at 1970, and then months behind', [new Date(1970, 0, 1), new Date(2026, 7, 1)]],
])('what a student writes on the very first day stays there, though the clock was %s', async (_, wrong) => {
  vi.stubGlobal('BUILD_DAY', '2027-03-01');
  const world = await testWorld({ stores: true, now: wrong[0]! });
  world.find(StoredDates);
  for (const now of wrong) {
    setClock(world, now);
    await write(world, '甲');
  }
  const dates = async () => (await world.find(NoteProvider).getNotes()).map(({ updateTime }) => updateTime);
  setClock(world, noon);
  // Where there were two notes, their clocks were months or decades apart. Such a distance means
  // nothing, so both count for noon.
  await expect.poll(dates).toEqual(wrong.map(() => noon));
  setClock(world, inDays(1));
  // A second correction a day later must find nothing to do, or the notes would wander along with
  // the clock. Calling it directly gives a promise to wait for.
  await world.find(NoteProvider).correctDates();
  expect(await dates()).toEqual(wrong.map(() => noon));
});

test('a note that is changed while the clock is wrong keeps the day on which it was written', async () => {
  const world = await testWorld({ stores: true, now: inDays(-3) });
  world.find(StoredDates);
  const notes = world.find(NoteProvider);
  const id = await notes.saveNote(newNote({ createTime: inDays(-3), updateTime: inDays(-3) }));
  const change = (content: string) =>
    notes.updateNote(id, (note) => note.copyWith({ content, updateTime: world.now! }));
  setClock(world, inDays(-1));
  await change('对');
  for (const wrong of [new Date(1970, 0, 1), inDays(60)]) {
    setClock(world, wrong);
    await change(String(wrong));
    setClock(world, noon);
    await expect.poll(async () => (await notes.getNote(id))!.updateTime).toEqual(noon);
    // A column is moved only if it lies beyond the bound itself, after now or before the first
    // date. The creation three days ago does neither, so only the update time follows the clock.
    expect((await notes.getNote(id))!.createTime).toEqual(inDays(-3));
  }
});

test('a version that remembers no used days yet learns them from what is stored before it corrects anything', async () => {
  const world = await testWorld({ stores: true, now: noon });
  for (let days = 0; days < 20; days++) {
    world.now = inDays(days);
    // Most days are known only by the notes.
    if (days % 9 === 0) await write(world, String(days));
    else await world.find(NoteProvider).saveNote(newNote({ title: '', createTime: world.now, updateTime: world.now }));
  }
  const stored = async () => [
    (await world.find(NoteProvider).getNotes()).map(({ updateTime }) => updateTime),
    (await world.find(DbHistoryProvider).searchMessagesByDateRangeAndKeyword({})).map(({ updated }) => updated),
  ];
  const before = await stored();
  const restart = async () => {
    for (const store of [NoteProvider, DbHistoryProvider]) {
      await world.find<BaseDbService>(store).close();
      registry.remove(store);
    }
    registry.remove(UsedDays);
  };
  // Comes before the preference is removed, so that no `UsedDays` is left that still has the days
  // in memory.
  await restart();
  world.find(MemoryPreferences).remove('used_days');
  world.now = inDays(4.2);
  for (let starts = 0; starts < 2; starts++) {
    // The messages are opened first, and they know only days 0, 9 and 18. At day 4.2 the later
    // ones would look wrong unless the days of the notes were learned as well.
    await world.find(DbHistoryProvider).ready;
    expect(await stored()).toEqual(before);
    await restart();
  }
});

test('the very first note keeps its date on a journey to the east', async () => {
  vi.stubEnv('TZ', 'Asia/Shanghai');
  vi.stubGlobal('BUILD_DAY', '2027-03-11');
  // A function, because the same local noon is another moment in each zone. Noon in Shanghai is
  // 13:00 in Tokyo: had the first date been remembered as a moment, the note, read as 12:00 in
  // Tokyo, would lie before it and be moved.
  const written = () => new Date(2027, 2, 10, 12);
  const world = await testWorld({ stores: true, now: written() });
  await write(world, '甲');
  const notes = world.find(NoteProvider);
  // An update: the version before remembered nothing of dates.
  world.find(MemoryPreferences).values.clear();
  for (const zone of ['Asia/Shanghai', 'Asia/Tokyo']) {
    await notes.close();
    registry.remove(UsedDays);
    vi.stubEnv('TZ', zone);
    world.now = new Date(2027, 2, 12, 12);
    expect((await notes.getNotes())[0]!.createTime).toEqual(written());
  }
});
