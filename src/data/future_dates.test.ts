import { expect, test } from 'vitest';
import { NoteProvider } from '@/data/note/note_provider';
import { ChatMessage } from '@/models/chat_message';
import { MemoryLifecycle } from '@/platform/memory_platform';
import { newNote } from '@/testing/records';
import { type TestWorld, testWorld } from '@/testing/test_world';
import { DbHistoryProvider } from './chat/db_history_provider';
import { StoredDates } from './future_dates';

const day = 86_400_000;
const noon = new Date(2027, 2, 10, 12);
const inDays = (days: number) => new Date(noon.getTime() + days * day);

/** In the phone's settings. */
function setClock(world: TestWorld, now: Date): void {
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
    await expect.poll(async () => (await world.find(NoteProvider).getNote(3))!.updateTime).toEqual(world.now);
    world.passTime(60_000);
    await write(world, '新');
    expect(await titles(world)).toEqual(['新', '乙', '甲', '旧']);
    const messages = await world.find(DbHistoryProvider).searchMessagesByDateRangeAndKeyword({});
    expect(messages.map(({ text }) => text)).toEqual(['新', '乙', '甲', '旧']);
    const { createTime } = (await world.find(NoteProvider).getNote(2))!;
    expect(world.now!.getTime() - createTime.getTime()).toBeLessThan(5 * 60_000);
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
  expect((await notes.getNotes()).map(({ createTime }) => createTime)).toEqual(
    Array.from({ length: 20 }, (_, days) => inDays(19 - days)),
  );
});
