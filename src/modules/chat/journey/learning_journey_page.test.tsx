/*
 * Drives the journey's page and the search page in a browser as a student would, with taps, long
 * presses, typing and the back key. Each test starts on the journey with one question on each of
 * four days, and checks the messages on the screen against the chosen days, words or picks.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page as browser, userEvent } from 'vitest/browser';
import { startOfDay } from '@/base/clock';
import { NavigationController } from '@/core/navigation_controller';
import { navigator } from '@/core/navigator';
import { DbHistoryProvider } from '@/data/chat/db_history_provider';
import { SynonymService } from '@/data/synonym/synonym_service';
import { ChatMessage, MessageOrigin } from '@/models/chat_message';
import { GenerateNoteController } from '@/modules/note/create/generate_note_controller';
import { type TestScreen, testScreen } from '@/testing/test_screen';
import { ChatConversation } from '../conversation/chat_conversation';
import { page } from './learning_journey_page';
import { page as searchPage } from './search_page';

/**
 * 20 March 2027, so the days named in the texts fall on the 20th, 19th, 18th and 17th.
 */
const now = new Date(2027, 2, 20, 20);
let world: TestScreen;
let store: DbHistoryProvider;

beforeEach(async () => {
  // The search button navigates by this name, so the search page has to be registered under it.
  world = await testScreen({ stores: true, now, pages: { '/history/search': searchPage }, expectedErrors: /磁盘/ });
  store = world.find(DbHistoryProvider);
  world.put(ChatConversation, {});
  world.put(NavigationController, {});
  world.put(SynonymService, {
    expandKeywords: async (words) => [...words],
    incrementWordFrequency: async () => {},
  });
  // The index is the number of days back. Each message lies one hour after its midnight, well
  // inside its own day.
  for (const [day, text] of ['今天的问题', '昨天的导数', '前天的问题', '大前天的问题'].entries()) {
    const updated = startOfDay(now, -day).getTime() + 3_600_000;
    await store.saveChatMessage(
      new ChatMessage({ id: text, text, updated, origin: MessageOrigin.user, attachments: [] }),
    );
  }
  navigator.to(page);
});

const button = (name: string | RegExp) => browser.getByRole('button', { name, exact: true });
// Other pages lie beneath.
const content = () => browser.getByRole('main');
/**
 * Reduces an article to its known text, whatever else is drawn in it. The optional 大 keeps
 * "大前天的问题" whole instead of cutting it to "前天的问题".
 */
const shown = () =>
  content()
    .getByRole('article')
    .elements()
    .map((message) => /(大?前|昨|今)天的../.exec(message.textContent)?.[0]);

async function pick(text: string): Promise<void> {
  // Held for 600 ms, as a long press opens the menu; a short click would not do.
  await content().getByText(text).click({ delay: 600 });
  await browser.getByRole('menuitem', { name: '多选模式' }).click();
}

test('a range is chosen by its two ends, in whichever order, or left as it was', async () => {
  await expect.poll(shown).toEqual(['今天的问题']);
  await button('日历').click();
  const day = (date: string) => browser.getByRole('gridcell', { name: date, exact: true });
  // The later end is tapped first, so the dialog has to swap the two.
  await day('19').click();
  await day('17').click();
  await button('确定').click();
  await expect.poll(shown).toEqual(['昨天的导数', '前天的问题', '大前天的问题']);
  await expect.element(content().getByText('2027-03-17 - 2027-03-19 ，共计 3 条')).toBeVisible();
  // The range covers days that have buttons in the bar, yet none of them may look chosen.
  expect(document.querySelector('[aria-pressed=true]')).toBeNull();

  await button('日历').click();
  // A new range is begun and then dropped by cancelling: the three messages of the old one must
  // remain.
  await day('1').click();
  await button('取消').click();
  await expect.poll(shown).toHaveLength(3);
  await button(/^前天/).click();
  await expect.poll(shown).toEqual(['前天的问题']);
});

test('a search begins in the chosen day, reaches the whole history, and leaves the journey at today', async () => {
  await button(/^前天/).click();
  await button('搜索').click();
  const field = browser.getByRole('searchbox');
  await expect.element(field).toHaveFocus();
  await userEvent.keyboard('问题{Enter}');
  await expect.element(content().getByText('没有更多结果了')).toBeVisible();
  // The word occurs on three days, but the search took over the day chosen on the journey.
  expect(shown()).toEqual(['前天的问题']);
  await button('清除日期筛选').click();
  // Without the days the same word reaches the whole history; yesterday's text lacks it.
  await expect.poll(shown).toEqual(['今天的问题', '前天的问题', '大前天的问题']);
  await expect.element(button('清除日期筛选')).not.toBeInTheDocument();
  await button('清空').click();
  // With neither word nor days, all four messages are found.
  await expect.poll(shown).toHaveLength(4);
  await expect.element(field).toHaveFocus();
  await userEvent.keyboard('导数');
  // Typing alone is enough here, without Enter.
  await expect.poll(shown).toEqual(['昨天的导数']);

  await navigator.back();
  await expect.element(browser.getByRole('heading', { name: '历史消息' })).toBeVisible();
  // The journey stood on the 18th when the search began; after coming back, both its list and its
  // pressed button are at today.
  await expect.poll(shown).toEqual(['今天的问题']);
  await expect.element(button(/^今天/)).toHaveAttribute('aria-pressed', 'true');
});

test('messages stay picked until their note is stored; the back key only ends the picking', async () => {
  // The first attempt at a note answers false, later ones true.
  const makeNote = vi.fn<GenerateNoteController['createNoteFromChatMessages']>().mockResolvedValueOnce(false);
  world.put(GenerateNoteController, { createNoteFromChatMessages: makeNote.mockResolvedValue(true) });
  await pick('今天的问题');
  await expect.element(browser.getByText('已选择 1 项')).toBeVisible();
  // The back key is used up by the picking: the page stays, and the next pick happens on it.
  await navigator.back();
  await expect.element(browser.getByText('已选择 1 项')).not.toBeInTheDocument();

  await pick('今天的问题');
  await button('添加到笔记').click();
  await vi.waitFor(() => expect(makeNote).toHaveBeenCalledOnce());
  // The note was not made, so the message stays picked and the same button can be tapped again.
  await expect.element(browser.getByText('已选择 1 项')).toBeVisible();
  await button('添加到笔记').click();
  await expect.element(browser.getByText('已选择 1 项')).not.toBeInTheDocument();
  expect(makeNote.mock.lastCall).toMatchObject([[{ id: '今天的问题' }], { initialTitle: '' }]);
});
