/*
 * Runs the whole statistics page in a browser, on a test screen whose clock stands still until a
 * test moves it. Most figures come either from records written through the real providers or from
 * spies on their counting methods. The tests then read the cards as the student would, by role and
 * text. They cover the layout for many, one and no subjects, late answers, picking periods,
 * midnight, failures and running sessions.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page as browser } from 'vitest/browser';
import { daysBetween } from '@/base/clock';
import { navigator } from '@/core/navigator';
import { FocusLogProvider } from '@/data/focus/focus_log_provider';
import { NoteProvider } from '@/data/note/note_provider';
import { FlashcardProvider } from '@/data/supplement/flashcard_provider';
import { MistakeBookProvider } from '@/data/supplement/mistake_book_provider';
import { FocusLogModel, FocusMode } from '@/models/focus_log_model';
import { AuthController } from '@/modules/account/auth_controller';
import { FocusAssistantController } from '@/modules/focus/focus_assistant_controller';
import { newNote } from '@/testing/records';
import { swipe } from '@/testing/swipe';
import { type TestScreen, testScreen } from '@/testing/test_screen';
import { page } from './statistics_view';

/**
 * The last day of a week that runs from Monday, 1 March. The 8th is thus tomorrow, and today, this
 * week and this month all end or stand on the same day.
 */
const sunday = new Date(2027, 2, 7, 20);
let world: TestScreen;

beforeEach(async () => {
  world = await testScreen({ stores: true, now: sunday });
  // The page opens without a signed-in student here, so the tests rest on local records alone.
  world.put(AuthController, { isLoggedIn: false, currentUser: null });
});

const enter = () => navigator.to(page);

const button = (name: string) => browser.getByRole('button', { name, exact: true });
const card = (name: string) => browser.getByRole('region', { name });
/**
 * Returns the promise of a retrying assertion; a caller has to await it, or the test goes on
 * without the check.
 */
const period = (text: string) => expect.element(browser.getByText(`数据时间: ${text}`, { exact: true })).toBeVisible();

/** So many of each subject, whatever the period. */
function have(counts: Record<'notes' | 'cards' | 'mistakes', Record<string, number>>): void {
  // Each call builds a new Map in the order in which the subjects were written, and that order
  // decides between equal counts.
  const answer = (subjects: Record<string, number>) => async () => new Map(Object.entries(subjects));
  vi.spyOn(world.find(NoteProvider), 'countNotesBySubject').mockImplementation(answer(counts.notes));
  vi.spyOn(world.find(FlashcardProvider), 'countFlashcardsBySubject').mockImplementation(answer(counts.cards));
  vi.spyOn(world.find(MistakeBookProvider), 'countMistakesBySubject').mockImplementation(answer(counts.mistakes));
}

test('shows the subjects by their counts, and says where there is one or none', async () => {
  have({
    notes: { 语文: 1, 数学: 2, 英语: 1, 物理: 4, 化学: 1, 生物: 1, 历史: 2 },
    cards: { 数学: 1, 物理: 24 },
    mistakes: { 语文: 1, 数学: 1, 英语: 2, 物理: 1 },
  });
  // 物理 has 4 of 12 notes, hence 33.3%. Four subjects have one note each; sorting keeps their
  // order, so 语文 and 英语 take the last two of five places, and 7 - 5 leaves 2 subjects for the line
  // below.
  enter();
  await expect
    .element(card('笔记分布'))
    .toHaveTextContent(
      '笔记较多的学科物理33.3%(4条)数学16.7%(2条)历史16.7%(2条)语文8.3%(1条)英语8.3%(1条)还有 2 个学科有笔记总笔记数: 12',
    );
  // Three places here: 英语 has 2 of 5, then come the first two of the three subjects with one
  // mistake, and 4 - 3 leaves 1.
  await expect
    .element(card('错题分布'))
    .toHaveTextContent('错题较多的学科英语40.0%(2题)语文20.0%(1题)数学20.0%(1题)还有 1 个学科有错题总错题数: 5');
  // A small part has no room for its name.
  await expect.element(card('题卡分布')).toHaveTextContent('96.0%物理4.0%数学: 1物理: 24总题卡数: 25');

  // New answers alone change nothing on the screen; the tap on another period makes the page count
  // again.
  have({ notes: { 数学: 3 }, cards: {}, mistakes: { 物理: 2 } });
  await button('昨天').click();
  // Anchored at both ends: with a single subject there is neither a percentage nor a total.
  await expect.element(card('笔记分布')).toHaveTextContent(/^笔记分布数学3$/);
  await expect.element(card('题卡分布')).toHaveTextContent(/^题卡分布暂无题卡数据$/);
  await expect.element(card('错题分布')).toHaveTextContent('错题集中在物理2建议加强此科目的巩固和复习');
  await expect.element(card('专注模式详情')).toHaveTextContent('完成率: 0.0%暂无专注记录');
});

test('the figures belong to the period above them, however fast the student taps and however late answers come', async () => {
  // One note for each day; longer periods are counted faster.
  vi.spyOn(world.find(NoteProvider), 'countNotesBySubject').mockImplementation(async (start, end) => {
    // Both ends of the period count, hence the 1. A single day answers after 400 ms and the 28
    // days of February after about 14, so the answer for the first tap comes in long after that
    // for the last.
    const days = daysBetween(start, end) + 1;
    await new Promise((resolve) => setTimeout(resolve, 400 / days));
    return new Map([['数学', days]]);
  });
  enter();
  for (const name of ['昨天', '按周', '上周', '按月', '上月']) await button(name).click();
  await period('上月 (2027年02月)');
  await expect.element(card('笔记分布')).toHaveTextContent('数学28');
  // Longer than the slowest answer of 400 ms. If a late one were let through, the 28 would have
  // been overwritten by now.
  await new Promise((resolve) => setTimeout(resolve, 500));
  await expect.element(card('笔记分布')).toHaveTextContent('数学28');
});

test('a day, a week and a month can be picked, and the picked one is in view again', async () => {
  enter();
  await button('选择日期').click();
  // Nothing is picked yet, so there is nothing to confirm; the 8th lies in the future.
  await expect.element(button('确定')).toBeDisabled();
  await expect.element(browser.getByRole('gridcell', { name: '8', exact: true })).toBeDisabled();
  await browser.getByRole('gridcell', { name: '5', exact: true }).click();
  // Cancelling drops the picked day, and the period stays at today.
  await button('取消').click();
  await period('今天 (03月07日)');
  await button('选择日期').click();
  await browser.getByRole('gridcell', { name: '5', exact: true }).click();
  await button('确定').click();
  await period('03月05日 - 03月05日');
  // A picked day is a range of its own, even if it is one day long, and no preset stays pressed.
  await expect.element(button('今天')).toHaveAttribute('aria-pressed', 'false');

  // Swiping up folds the calendar to two weeks and to one, through which the arrows lead.
  await button('选择日期').click();
  const day = (name: string) => browser.getByRole('gridcell', { name, exact: true });
  // The 5th stays in view while first the 14th and then the 7th are folded away. The 5th and 7th
  // are thus in different rows, unlike in the week list below, where 3/1 ~ 3/7 is one week.
  for (const hidden of ['14', '7']) {
    const days = browser.getByRole('grid').element();
    swipe(days, 300, 200);
    await expect.element(day('5')).toBeInViewport();
    await expect.element(day(hidden)).not.toBeInViewport();
  }
  await button('往前').click();
  // More than one cell can be named 28, for February and for March; the period below proves that
  // the first was February's.
  await day('28').first().click();
  await button('确定').click();
  await period('02月28日 - 02月28日');

  await button('按周').click();
  await button('选择周').click();
  await expect.element(button('3/1 ~ 3/7 当前')).toHaveAttribute('aria-pressed', 'true');
  // Matched by a part of the class name, since CSS modules may add to it.
  const list = button('3/1 ~ 3/7 当前').element().closest('[class*=scroller]')!;
  list.scrollTop = 1800;
  // This week is thirty weeks before the current one and so belongs to 2026, which its label
  // doesn't tell.
  await button('8/3 ~ 8/9').click();
  await period('08月03日 - 08月09日');
  await button('选择周').click();
  await expect.element(button('8/3 ~ 8/9')).toBeInViewport();
  await button('关闭').click();
  // Clearing the pick leads back to the current week, not to the day the page began with.
  await button('清除').click();
  await period('本周 (03月01日 - 03月07日)');

  await button('按月').click();
  await button('选择月份').click();
  await button('2024/2').click();
  // 2024 is a leap year, hence the 29th.
  await period('02月01日 - 02月29日');
  await button('选择月份').click();
  await expect.element(button('2024/2')).toBeInViewport();
});

test('tells of the new day after midnight, and of the newest notes when it is pulled down', async () => {
  // Half a second before midnight; one second more leads into the new year.
  world.now = new Date(2027, 11, 31, 23, 59, 59, 500);
  enter();
  await period('今天 (12月31日)');
  world.passTime(1000);
  await period('今天 (01月01日)');

  world.passTime(1000);
  // Written behind the page's back, after its figures were loaded; the pull then has to fetch it.
  // No subject is given, and it is counted under 其它.
  await world.find(NoteProvider).saveNote(newNote({ createTime: world.now }));
  swipe(browser.getByText('数据时间').element(), 100, 300);
  await expect.element(card('笔记分布')).toHaveTextContent('其它1');
});

test('as long as figures could not be read, the page says so', async () => {
  world.expectedErrors = /加载笔记数据失败/;
  await world.find(NoteProvider).saveNote(newNote({ createTime: sunday }));
  // One call fails; those after it reach the real provider, which has the note saved above.
  vi.spyOn(world.find(NoteProvider), 'countNotesBySubject').mockRejectedValueOnce(new Error('busy'));
  enter();
  const failure = browser.getByRole('alert').getByText(/部分数据加载失败/);
  await expect.element(failure).toBeVisible();
  await button('重试').click();
  await expect.element(card('笔记分布')).toHaveTextContent('其它1');
  await expect.element(failure).not.toBeInTheDocument();
});

test('follows a session that runs and ends while the page is open', async () => {
  const logs = world.find(FocusLogProvider);
  const session = new FocusLogModel({ mode: FocusMode.focus, startTime: sunday, setDuration: 25 * 60_000 });
  enter();
  await expect.element(card('关键数据')).toHaveTextContent('专注时长0分钟专注次数0');
  const id = await logs.insert(session);
  // 20 of 25 minutes remain, so 5 have been spent, and the unfinished session already counts as
  // one.
  await logs.saveRemaining(id, 20 * 60_000);
  await expect.element(card('关键数据')).toHaveTextContent('专注时长5分钟专注次数1');
  await logs.update(session.copyWith({ id }).completed(sunday));
  // Start and end are the same instant here, so the 25 minutes come from the set duration and not
  // from the clock.
  await expect.element(card('关键数据')).toHaveTextContent('专注时长25分钟专注次数1');
  await expect.element(card('专注模式详情')).toHaveTextContent('完成率: 100.0%');
});

test('the trend knows the goal that the student has set', async () => {
  // Set before the page opens, and through the focus controller, which is where the trend looks
  // for it.
  await world.find(FocusAssistantController).setDailyTarget(45);
  enter();
  await expect.element(card('专注时长趋势')).toHaveTextContent('目标: 45');
});
