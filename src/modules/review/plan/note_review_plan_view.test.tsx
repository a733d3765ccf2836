/*
 * Runs the plan page in a browser against real stores, from the student's clicks to the stored
 * record. Each test starts on the home page with one saved note that has no plan, and opens the
 * plan page itself. Snackbars are watched through a spy, so a test can check both which messages
 * came and in what order. Failures are provoked in the database or in the note provider, to see
 * what the page then says.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page as browser } from 'vitest/browser';
import { navigator } from '@/core/navigator';
import { NoteProvider } from '@/data/note/note_provider';
import { MemoryHealthProvider } from '@/data/review/memory_health_provider';
import { ReviewService } from '@/data/review/review_service';
import { MasteryLevel } from '@/models/mastery';
import { newNote } from '@/testing/records';
import { type TestScreen, testScreen } from '@/testing/test_screen';
import { ReviewController } from '../review_controller';
import { page } from './note_review_plan_view';

/**
 * Months count from zero, so this is 1 March 2027 at nine.
 */
const now = new Date(2027, 2, 1, 9);
let world: TestScreen;
let noteId: number;

// The review service is initialised and the controller registered before any page opens, because
// the page looks the controller up while it renders. The expected errors match the two failures
// that the tests provoke: the trigger's "full" and the rejected read's "磁盘".
beforeEach(async () => {
  const pages = { '/': '首页', '/note_review_plan': page, '/review_immersive': '复习页' };
  world = await testScreen({ stores: true, now, expectedErrors: /full|磁盘/, pages });
  await world.find(ReviewService).init();
  world.put(ReviewController, new ReviewController());
  noteId = await world.find(NoteProvider).saveNote(newNote({ title: '惯性' }));
  navigator.toNamed('/');
  vi.spyOn(navigator, 'snackbar');
});

const open = (id = noteId) => navigator.toNamed('/note_review_plan', { arguments: { noteId: id } });
const button = (name: string) => browser.getByRole('button', { name, exact: true });
const kind = (name: RegExp) => browser.getByRole('switch', { name });
/**
 * Only the titles, in the order of the calls. The spy starts after the page '/' was opened.
 */
const messages = () => vi.mocked(navigator.snackbar).mock.calls.map(([title]) => title);

test('a plan has the chosen reviews and is stored before the student hears of it', async () => {
  open();
  // Both switches are on at first, so these two clicks turn everything off and the start is
  // refused.
  await kind(/^短期/).click();
  await kind(/^长期/).click();
  await button('开启复习计划').click();
  await expect.poll(messages).toEqual(['无法添加']);
  expect(world.find(ReviewService).getMemoryHealth(noteId)).toBeNull();

  // With only the long-term kind on, the plan has the eight steps from one day upwards, hence 0/8.
  // The first review falls one day after the start, on 2 March at nine.
  await kind(/^长期/).click();
  await button('开启复习计划').click();
  await expect.element(browser.getByText('0/8')).toBeVisible();
  await expect.poll(messages).toEqual(['无法添加', '已添加']);
  const stored = (await world.find(MemoryHealthProvider).getMemoryHealth(noteId))!;
  expect(stored.reviewIntervals.map(({ days }) => days)).toEqual([1, 2, 4, 7, 15, 30, 90, 180]);
  expect(stored.nextReviewTime).toEqual(new Date(2027, 2, 2, 9));
});

test('a plan that is not stored is not confirmed', async () => {
  const database = await world.find(MemoryHealthProvider).ready;
  // The trigger makes the database itself refuse the insert, so the failure passes through the
  // real storing code before the page reports it.
  await database.execute(`CREATE TRIGGER full BEFORE INSERT ON MemoryHealth BEGIN SELECT RAISE(ABORT, 'full'); END`);
  open();
  await button('开启复习计划').click();
  await expect.poll(messages).toEqual(['添加失败']);
});

test('the page follows its note and its reviews, and begins a review', async () => {
  const reviews = world.find(ReviewController);
  // The note has a plan but no review yet, so the chart has nothing to draw. The review completed
  // below must change the open page without opening it again.
  await reviews.createOrUpdateMemoryHealth(noteId);
  open();
  await expect.element(browser.getByText('暂无记忆健康数据')).toBeVisible();
  await reviews.completeReview(noteId, MasteryLevel.excellent);
  await expect.element(browser.getByText('1/11')).toBeVisible();
  await expect.element(browser.getByRole('region', { name: '核心指标' })).toHaveTextContent(/100\.0%.*精通.*1次/);
  // One date of five, the others leave room.
  await expect.element(browser.getByText('03/31')).toBeVisible();

  await world.find(NoteProvider).updateNote(noteId, (note) => newNote({ ...note, title: '牛顿第一定律' }));
  await expect.element(browser.getByRole('button', { name: /牛顿第一定律/ })).toBeVisible();
  // The first click only opens a dialog; the review begins with the button of the same name inside
  // it.
  await button('开始复习').click();
  await browser.getByRole('dialog').getByRole('button', { name: '开始复习' }).click();
  await expect.element(browser.getByText('复习页')).toBeVisible();
});

test('a draft can only be planned; a note that is gone, and one that cannot be read, are told apart', async () => {
  const draftId = await world.find(NoteProvider).saveNote(newNote({ title: '草稿', isDraft: true }));
  await world.find(ReviewController).createOrUpdateMemoryHealth(draftId);
  const draft = open(draftId);
  await expect.element(browser.getByText('已成功开启复习计划')).toBeVisible();
  // The fourth step shows that the timeline is there for a draft too. Waiting for it also matters
  // for the next two checks, as query looks once and does not wait.
  await expect.element(browser.getByText('第4次复习')).toBeVisible();
  expect(button('开始复习').query()).toBeNull();
  expect(browser.getByText('核心指标').query()).toBeNull();
  draft.close();

  open(99);
  await expect.element(browser.getByText('找不到此笔记')).toBeVisible();
  await button('返回').last().click();
  // Only the first read is rejected. The retry reaches the real provider, finds the note, and
  // offers a new plan because the note has none.
  vi.spyOn(world.find(NoteProvider), 'getNotesByIds').mockRejectedValueOnce(new Error('磁盘'));
  open();
  await button('重试').click();
  await expect.element(browser.getByText('创建复习计划')).toBeVisible();
});
