import { when } from 'mobx';
import { beforeEach, expect, test, vi } from 'vitest';
import { startOfDay } from '@/base/clock';
import { DbHistoryProvider } from '@/data/chat/db_history_provider';
import { SynonymService } from '@/data/synonym/synonym_service';
import { ChatMessage, MessageOrigin } from '@/models/chat_message';
import { GenerateNoteController } from '@/modules/note/create/generate_note_controller';
import { type TestWorld, testWorld } from '@/testing/test_world';
import { addToNote } from '../add_to_note';
import { ChatConversation } from '../conversation/chat_conversation';
import { LearningJourneyController } from './learning_journey_controller';

/**
 * Months count from 0: this is 10 March 2027, 20:00, later than the messages storeDay writes for
 * that day.
 */
const now = new Date(2027, 2, 10, 20);
const minute = 60_000;

let world: TestWorld;
let store: DbHistoryProvider;
let journey: LearningJourneyController;

beforeEach(async () => {
  world = await testWorld({ stores: true, now, expectedErrors: /磁盘/ });
  store = world.find(DbHistoryProvider);
  // Only "函数" has a synonym here, so a test can tell a hit by synonym from a hit by the typed
  // word.
  world.put(SynonymService, {
    expandKeywords: async (words) => (words.includes('函数') ? [...words, '映射'] : [...words]),
    incrementWordFrequency: vi.fn(async () => {}),
  });
  world.put(ChatConversation, { endAnswerIn: () => {} });
  journey = world.put(LearningJourneyController, new LearningJourneyController());
  // No list view takes part in these tests, so the condition for catching up is given here and
  // holds throughout.
  journey.pages.catchUpWhile(() => true);
});

/** Told by its text, which is its id as well. */
const message = (text: string, updated: number, origin = MessageOrigin.user) =>
  new ChatMessage({ id: text, text, updated, origin, attachments: [] });

/**
 * The day counts backwards, 1 being yesterday. Messages lie one minute apart from noon on, so
 * later texts are newer and come first in the list. All are questions, so none is paired with
 * another.
 */
async function storeDay(texts: readonly string[], day = 0): Promise<void> {
  const noon = startOfDay(now, -day).getTime() + 12 * 60 * minute;
  for (const [index, text] of texts.entries()) await store.saveChatMessage(message(text, noon + index * minute));
}

/**
 * Both ends are included: numbers(60, 64) gives five ids.
 */
const numbers = (from: number, to: number) => Array.from({ length: to - from + 1 }, (_, index) => `${from + index}`);
const texts = () => journey.searchResults.map(({ text }) => text);
/**
 * Both conditions count: the list must belong to the search last asked for, and no reading may be
 * under way.
 */
const settled = () => when(() => journey.isCurrent && !journey.isSearching);
const loadMore = () => journey.performSearch({ loadMore: true });

test('further pages neither skip nor double what is stored or deleted meanwhile', async () => {
  await storeDay(numbers(1, 70));
  journey.showToday();
  await settled();
  // One page holds 20 messages, the newest of the 70.
  expect(texts()).toEqual(numbers(51, 70).reverse());
  await loadMore();
  // Message 70, kept as an object to be compared by identity at the end.
  const drawn = journey.searchResults[0];
  await store.saveChatMessage(message('new', now.getTime()));
  // The deletion runs while a page is being read. Five messages fewer shift what follows them, so
  // a plain offset would skip some.
  await Promise.all([store.deleteMessages(numbers(60, 64)), loadMore()]);
  // Tried again until it holds, loading further pages as long as there are any.
  await vi.waitFor(async () => {
    if (journey.hasMore) await loadMore();
    expect(texts()).toEqual(['new', ...numbers(65, 70).reverse(), ...numbers(1, 59).reverse()]);
  });
  // 70 stored, 1 added and 5 deleted leave 66.
  expect(journey).toMatchObject({ totalResultCount: 66, hasMore: false });
  // "new" now stands first and 70 second. It must still be the same object, not an equal copy read
  // again.
  expect(journey.searchResults[1]).toBe(drawn);
});

test('the days tapped last are shown, also after a second tap, and nothing stays picked', async () => {
  await storeDay(['today']);
  await storeDay(['yesterday'], 1);
  await storeDay(['before'], 2);
  journey.showToday();
  await settled();
  // Picked so that the change of days below has something to drop.
  journey.handleSearchMessageSelected('today', true);
  journey.selectDays(startOfDay(now, -2));
  journey.selectDays(startOfDay(now, -1));
  // The same day again equals the search already on its way, so no second one begins, and the
  // first must still arrive.
  journey.selectDays(startOfDay(now, -1));
  expect(journey.selectionMode).toBe(false);
  await settled();
  expect(texts()).toEqual(['yesterday']);
  // Both ends belong to the range: it runs from the start of the first day to the last millisecond
  // of the second, which leaves today out.
  journey.selectDays(startOfDay(now, -2), startOfDay(now, -1));
  await settled();
  expect(texts()).toEqual(['yesterday', 'before']);
  journey.clearDateSelection();
  await settled();
  expect(texts()).toEqual(['today', 'yesterday', 'before']);
});

// "函数" reaches the second text through its synonym. " 图像  定义 " is split at its spaces into two
// words, either of which is enough. Blanks alone leave no word and so find all three texts, as no
// days are set.
test.each([
  ['函数', ['函数的图像', '映射的定义']],
  [' 图像  定义 ', ['映射的定义', '函数的图像']],
  ['图像', ['函数的图像']],
  ['   ', ['别的', '映射的定义', '函数的图像']],
])('"%s" finds what holds any of its words or their synonyms', async (text, found) => {
  await storeDay(['函数的图像', '映射的定义', '别的']);
  journey.searchFor(text);
  await settled();
  // Sorted on both sides: this test is about what is found, not its order.
  expect(texts().sort()).toEqual([...found].sort());
  expect(journey.totalResultCount).toBe(found.length);
});

// The limit is 4000 ms and excludes that value. At 3999 the two form one turn, with the answer
// below its question; at 4000 they are separate, and the newer answer comes first.
test.each([
  [3999, ['question', 'answer']],
  [4000, ['answer', 'question']],
])('an answer %i ms after its question', async (delay, order) => {
  await store.saveChatMessage(message('question', now.getTime()));
  await store.saveChatMessage(message('answer', now.getTime() + delay, MessageOrigin.llm));
  journey.showToday();
  await settled();
  expect(texts()).toEqual(order);
});

// Question and answer share one time and the pairs are 1000 ms apart, so all lie within the answer
// limit. What separates them is that a turn takes one answer at most.
test('of three questions asked within seconds each has its own answer below it', async () => {
  for (const [index, name] of ['1', '2', '3'].entries()) {
    const time = now.getTime() + index * 1000;
    await store.saveChatMessage(message(`question ${name}`, time));
    await store.saveChatMessage(message(`answer ${name}`, time, MessageOrigin.llm));
  }
  journey.showToday();
  await settled();
  expect(texts()).toEqual(['3', '2', '1'].flatMap((name) => [`question ${name}`, `answer ${name}`]));

  // A note of them is read from the first one on.
  const createNoteFromChatMessages = vi.fn(async (_messages: readonly ChatMessage[]) => true);
  world.put(GenerateNoteController, { createNoteFromChatMessages });
  // Picked from the top of the screen, newest turn first, while the note below must get them
  // oldest first: the order comes from the messages, not from the taps.
  for (const id of texts()) journey.handleSearchMessageSelected(id!, true);
  await addToNote(journey.selectedMessages);
  const written = createNoteFromChatMessages.mock.lastCall![0].map(({ id }) => id);
  expect(written).toEqual(['1', '2', '3'].flatMap((name) => [`question ${name}`, `answer ${name}`]));
});

test('what can not be deleted stays picked, and a second tap deletes nothing', async () => {
  await storeDay(numbers(1, 3));
  journey.showToday();
  await settled();
  for (const id of ['1', '3']) journey.handleSearchMessageSelected(id, true);
  vi.spyOn(store, 'deleteMessages').mockRejectedValueOnce(new Error('磁盘'));
  await expect(journey.batchDeleteSearchedMessages()).rejects.toThrow('磁盘');
  // The selection is ended only after the store has deleted, so a failure leaves both messages
  // picked.
  expect(journey.selectedMessages).toHaveLength(2);
  // The second call comes while the first is still deleting and the messages are still picked; it
  // answers false without deleting.
  const taps = [journey.batchDeleteSearchedMessages(), journey.batchDeleteSearchedMessages()];
  expect(await Promise.all(taps)).toEqual([true, false]);
  expect(journey.selectionMode).toBe(false);
  // The list follows the store, so the change arrives a little after the deletion.
  await vi.waitFor(() => expect(texts()).toEqual(['2']));
});

test('a day that could not be read does not show another one, and is read when tried again', async () => {
  await storeDay(['today']);
  await storeDay(['yesterday'], 1);
  journey.showToday();
  await settled();
  vi.spyOn(store, 'searchMessagesByDateRangeAndKeyword').mockRejectedValueOnce(new Error('磁盘'));
  journey.selectDays(startOfDay(now, -1));
  await when(() => journey.failure !== null);
  // The search asked for is yesterday's, but the last summary read is still today's, so the list
  // does not count as current.
  expect(journey).toMatchObject({ failure: '磁盘', isCurrent: false });
  // Reads the same search again; the chosen day need not be tapped anew.
  await journey.retry();
  expect(journey).toMatchObject({ failure: null, isCurrent: true });
  expect(texts()).toEqual(['yesterday']);
});
