import { beforeEach, expect, test, vi } from 'vitest';
import { page as screen } from 'vitest/browser';
import { NavigationController } from '@/core/navigation_controller';
import { navigator } from '@/core/navigator';
import { DbHistoryProvider } from '@/data/chat/db_history_provider';
import { SynonymService } from '@/data/synonym/synonym_service';
import { ChatMessage, FileAttachment, ImageFileAttachment, MessageOrigin } from '@/models/chat_message';
import { type TestScreen, testScreen } from '@/testing/test_screen';
import { ChatConversation } from '../../conversation/chat_conversation';
import { LearningJourneyController } from '../learning_journey_controller';
import { SearchResultsList } from './search_results_list';

/**
 * Both are set anew before each test. The mocks below are shared by all tests, which is why their
 * calls are cleared first.
 */
let world: TestScreen;
let journey: LearningJourneyController;
const actions = { onCopyText: vi.fn(), onDeleteMessage: vi.fn(), onAddToNote: vi.fn() };

beforeEach(async () => {
  vi.clearAllMocks();
  // These errors are provoked on purpose; the second word stands in the message with which the
  // last test lets the reading fail.
  world = await testScreen({ stores: true, expectedErrors: /附件文件不存在|磁盘/ });
  await world.find(DbHistoryProvider).ready;
  // Gives the words back unchanged, so only what a test searches for gets marked.
  world.put(SynonymService, { expandKeywords: async (words) => [...words], incrementWordFrequency: async () => {} });
  world.put(ChatConversation, { endAnswerIn: () => {} });
  journey = world.put(LearningJourneyController, new LearningJourneyController());
});

/**
 * The id is also the minute, so '5' is stored at 09:05 and higher ids are later. Months count from
 * 0, which makes month 1 February.
 */
const store = (id: string, origin: MessageOrigin, text: string | null, attachments: FileAttachment[] = []) =>
  world
    .find(DbHistoryProvider)
    .saveChatMessage(
      new ChatMessage({ id, origin, text, attachments, updated: new Date(2027, 1, 3, 9, Number(id)).getTime() }),
    );

/**
 * Goes straight to the controller, without the typing pause of the search page, and waits for the
 * search before the list is shown.
 */
async function search(text: string) {
  journey.searchKeyword = text;
  await journey.performSearch();
  world.show(<SearchResultsList journey={journey} actions={actions} />);
}

const bubble = (text: string | RegExp) => screen.getByRole('article').filter({ hasText: text });
const choice = (name: string) => screen.getByRole('menuitem', { name });

test('the words of a search are marked in questions and answers, and formulas stay formulas', async () => {
  await store('5', MessageOrigin.user, '# x 是什么~~$y^2$~~');
  await store('6', MessageOrigin.llm, '函数 $f(x)=x^2$ 中 X 是自变量');
  await search('x');
  // Matches a single mark: the question holds one x, and the formula beside it has none.
  await expect.element(bubble('是什么').getByRole('mark')).toHaveTextContent('x');
  await expect.element(bubble('自变量').getByRole('img', { name: 'f(x)=x^2' })).toBeVisible();
  // The exact match needs an element that holds nothing but X, as a mark does. The search was for
  // a small x, so case must not matter.
  await expect.element(bubble('自变量').getByText('X', { exact: true })).toBeVisible();
  await expect.element(bubble('# x 是什么~~').getByRole('img', { name: 'y^2' })).toBeVisible();
  // The ISO form 2027-02-03T09:05 loses its year, and the T becomes a space.
  await expect.element(bubble('是什么').getByText('02-03 09:05')).toBeVisible();
});

test('a photo without a text is shown from its file, a lost one says so, and other files tell what they are', async () => {
  const canvas = new OffscreenCanvas(40, 30);
  canvas.getContext('2d')!.fillRect(0, 0, 40, 30);
  const photo = new Uint8Array(await (await canvas.convertToBlob()).arrayBuffer());
  await store('1', MessageOrigin.user, null, [FileAttachment.fileOrImage(photo, 'image/png', '题目.png')]);
  const sheet = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet';
  await store('2', MessageOrigin.user, '表格', [FileAttachment.fileOrImage(new Uint8Array(1536), sheet, '成绩.xlsx')]);
  const lost = new ImageFileAttachment({ name: '丢失.png', mimeType: 'image/png', data: new Uint8Array() });
  await store('3', MessageOrigin.user, '丢失', [lost]);
  await search('');
  await screen.getByRole('button', { name: '查看题目.png' }).click();
  await expect.element(screen.getByAltText('图片')).toBeVisible();
  // The full-screen picture is a page above the list and has to go before the bubbles beneath are
  // looked at.
  navigator.topPage!.close();
  await expect.element(bubble('丢失').getByText('加载失败')).toBeVisible();
  // 1536 bytes: log2 is about 10.58, a tenth of it rounds down to 1, so the unit is KB and 1536 /
  // 1024 gives 1.5.
  await expect.element(bubble('表格').getByText('1.5 KB • application/vnd', { exact: false })).toBeVisible();
});

test('a long press opens the menu wherever the bubble is touched, and a deletion is asked about', async () => {
  await store('1', MessageOrigin.llm, '设 $x$ 为自变量');
  await store('2', MessageOrigin.user, '好');
  await search('');
  // The press is held for 600 ms on the formula inside the bubble, to prove that it counts on
  // inner elements too.
  const openMenu = () => bubble('自变量').getByRole('img', { name: 'x' }).click({ delay: 600 });
  await openMenu();
  await choice('复制文字').click();
  expect(actions.onCopyText).toHaveBeenCalledWith(expect.objectContaining({ text: '设 $x$ 为自变量' }));
  // The check at the top runs again in the second round, and so proves that the first answer, to
  // cancel, deleted nothing.
  for (const answer of ['取消', '删除']) {
    expect(actions.onDeleteMessage).not.toHaveBeenCalled();
    await openMenu();
    await choice('删除消息').click();
    await screen.getByRole('dialog').getByRole('button', { name: answer }).click();
  }
  // One call in all, with the message that was pressed.
  expect(actions.onDeleteMessage.mock.calls).toMatchObject([[{ id: '1' }]]);

  await openMenu();
  await choice('多选模式').click();
  const boxes = screen.getByRole('checkbox');
  await expect.element(boxes.last()).toBeChecked();
  // The bubble is inert while messages are picked, so force skips the checks that would wait for
  // it to take clicks. The click has to tick the row's box instead.
  await bubble('好').click({ force: true });
  expect([...journey.selectedMessageIds]).toEqual(['1', '2']);
  // Unticking the last message ends the selection mode, and the boxes go with it.
  for (const text of ['自变量', '好']) await bubble(text).click({ force: true });
  await expect.element(boxes).not.toBeInTheDocument();
});

test('a list that cannot be read is not called empty', async () => {
  const read = vi.spyOn(world.find(DbHistoryProvider), 'searchMessagesByDateRangeAndKeyword');
  read.mockRejectedValue(new Error('磁盘 I/O error'));
  await search('');
  await expect.element(screen.getByText('加载消息时发生错误')).toBeVisible();
  // From here on the real store answers again, so the retry finds an empty history instead of an
  // error.
  read.mockRestore();
  await screen.getByRole('button', { name: '重试' }).click();
  await expect.element(screen.getByText('这天空空如也~')).toBeVisible();
  const { changeIndex } = world.put(NavigationController, { changeIndex: vi.fn() });
  await screen.getByRole('button', { name: '去学习' }).click();
  expect(changeIndex).toHaveBeenCalledWith('HOME');
  await expect.element(screen.getByText('这天空空如也~')).not.toBeInTheDocument();
});
