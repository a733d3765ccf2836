/*
 * Tests the summary page and the plain review list against real stores, with the clock held by the
 * test world. Before each test three notes with the same past are saved, made due and loaded into
 * the review service. The tests then rate through the service or the page and read the results
 * from the screen. Some break a row, a read or a write on purpose to see what remains usable.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page as browser } from 'vitest/browser';
import { navigator } from '@/core/navigator';
import { NoteProvider } from '@/data/note/note_provider';
import { MemoryHealthProvider } from '@/data/review/memory_health_provider';
import { ReviewService } from '@/data/review/review_service';
import { MasteryLevel } from '@/models/mastery';
import { MemoryHealth } from '@/models/memory_health';
import { NoteFormat } from '@/models/note_model';
import { ReviewRecord } from '@/models/review_ladder';
import { MemoryLifecycle } from '@/platform/memory_platform';
import { newNote } from '@/testing/records';
import { type TestScreen, testScreen } from '@/testing/test_screen';
import { ReviewController } from '../review_controller';
import { page as reviewPage } from './review_page';
import { page as summaryPage } from './review_summary_page';

const { good, excellent, poor } = MasteryLevel;
const now = new Date(2027, 2, 1, 9);
/**
 * A day in milliseconds, used to date past reviews and to move the clock.
 */
const day = 86_400_000;
let world: TestScreen;
let reviews: ReviewService;
let noteIds: number[];

beforeEach(async () => {
  const pages = { '/': '首页', '/review': reviewPage, '/review_summary': summaryPage };
  world = await testScreen({ stores: true, now, expectedErrors: /无法读取|full/, pages });
  reviews = world.find(ReviewService);
  await reviews.init();
  world.put(ReviewController, new ReviewController());
  noteIds = [];
  for (const title of ['浮力', '惯性', '压强']) {
    const content = JSON.stringify([{ insert: `${title}的内容\n` }]);
    const noteId = await world.find(NoteProvider).saveNote(newNote({ title, content, format: NoteFormat.richText }));
    // Oldest first: three days, two days and one day ago. Code that takes the last record as the
    // latest review relies on this order.
    const reviewHistory = [3, 2, 1].map((days) => new ReviewRecord(good, new Date(now.getTime() - days * day), 50));
    const health = new MemoryHealth(noteId, { initialScore: 80, reviewHistory, nextReviewTime: now });
    await reviews.saveMemoryHealth(health);
    noteIds.push(noteId);
  }
  // The notes were saved one by one; the list of today is brought up to date before a page reads
  // it.
  await reviews.refreshTodayReviewList();
  navigator.toNamed('/');
});

/**
 * Finds a label and reads the element right after it, which holds the value. This fits both the
 * figures and the points of the trend.
 */
const figure = (name: string) => browser.getByText(name, { exact: true }).element().nextElementSibling!.textContent;
/**
 * Looks for headings inside articles, so that the titles of the page's other sections are left
 * out.
 */
const titles = () =>
  browser
    .getByRole('article')
    .getByRole('heading')
    .elements()
    .map(({ textContent }) => textContent);

test('the summary belongs to its day, and one damaged note does not keep it away', async () => {
  navigator.toNamed('/review_summary');
  await expect.element(browser.getByText('每步都算数')).toBeVisible();
  // Nothing is reviewed yet, but the total of three is known already.
  expect(figure('完成笔记')).toBe('0/3');

  await reviews.completeReview(noteIds[0]!, poor);
  // With a single note reviewed, the mean change equals the change on its card, so 74.2% stands in
  // both places.
  await expect.element(browser.getByText('下降: 74.2%')).toBeVisible();
  expect(figure('健康度下降')).toBe('74.2%');
  // The first note is rated a second time here. It still counts as one, so four ratings give 3/3.
  for (const [index, level] of [good, excellent, good].entries()) {
    await reviews.completeReview(noteIds[index]!, level);
    // A minute between the ratings gives each its own time; without it the order of the list would
    // rest on equal times.
    world.passTime(60_000);
  }
  await expect.element(browser.getByText('专注有成')).toBeVisible();
  // The ratings were given without a duration, hence 0 seconds. All notes done and a mean of 86.7
  // reach the highest motto, which asks for 90% done and a mean of 80.
  expect(['完成笔记', '学习时长', '复习前', '当前'].map(figure)).toEqual(['3/3', '0秒', '77.4%', '86.7%']);
  await expect.poll(titles).toEqual(['压强', '惯性', '浮力']);
  await navigator.back();

  const database = await world.find(NoteProvider).ready;
  // The text x is no readable time, so this row can't become a note. The other two must still be
  // listed.
  await database.execute(`UPDATE Note SET create_time = 'x' WHERE title = '惯性'`);
  navigator.toNamed('/review_summary');
  await expect.poll(titles).toEqual(['压强', '浮力']);

  // The page stays open over the change of day. After the lifecycle signal it has to show an empty
  // new day, not yesterday's reviews.
  world.passTime(day);
  world.find(MemoryLifecycle).setInForeground(false);
  await expect.element(browser.getByText('每步都算数')).toBeVisible();
  await expect.poll(titles).toEqual([]);
});

test('reviews that cannot be read are not taken for none', async () => {
  const provider = world.find(MemoryHealthProvider);
  // Only the first read fails, which lets the retry succeed.
  vi.spyOn(provider, 'getAllMemoryHealth').mockRejectedValueOnce(new Error('full'));
  // The service from the setup has its records in memory already. A new one has to read them and
  // so meets the failure.
  world.put(ReviewService, new ReviewService(provider));
  world.put(ReviewController, new ReviewController());
  navigator.toNamed('/review');
  await expect.element(browser.getByText('复习记录没有读取成功')).toBeVisible();
  await browser.getByRole('button', { name: '重试' }).click();
  await expect.element(browser.getByText('浮力的内容')).toBeVisible();
});

test('the plain list shows texts, not code, and a rated note leaves it', async () => {
  navigator.toNamed('/review');
  await expect.element(browser.getByText('浮力的内容')).toBeVisible();
  // Each card has the same four buttons, so the card is picked by its title first.
  const rate = (title: string, level: string) =>
    browser.getByRole('article').filter({ hasText: title }).getByRole('button', { name: level }).click();
  await rate('浮力', '精通');
  await expect.poll(titles).toEqual(['惯性', '压强']);
  expect(reviews.getMemoryHealth(noteIds[0]!)!.reviewHistory.at(-1)!.masteryLevel).toBe(excellent);

  const database = await world.find(MemoryHealthProvider).ready;
  // The trigger makes SQLite abort each update of the table, so the failure comes from the
  // database itself and lasts until the trigger is dropped.
  await database.execute(`CREATE TRIGGER full BEFORE UPDATE ON MemoryHealth BEGIN SELECT RAISE(ABORT, 'full'); END`);
  await rate('惯性', '不会');
  await expect.poll(() => navigator.snackbars.map(({ title }) => title)).toEqual(['保存失败']);
  // The rating that could not be stored still holds in memory.
  expect(reviews.getMemoryHealth(noteIds[1]!)!.masteryLevel).toBe(poor);
  await database.execute('DROP TRIGGER full');
  // Rates all three notes, also those rated before, so that nothing is left due and the list gives
  // way to its closing words.
  for (const noteId of noteIds) await reviews.completeReview(noteId, excellent);
  await expect.element(browser.getByText('您已完成今日所有复习')).toBeVisible();
});
