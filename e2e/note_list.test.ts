/*
 * Walks one phone through the note list in a single long test: writing three notes, filtering by
 * subject, keyword and favourites, sorting, and moving the subjects by mouse and by keyboard. Each
 * stage builds on the state the one before has left, so the steps cannot be reordered or run
 * alone. The reload at the end shows that sorting and subject order were stored.
 */
import { beforeAll, expect, test } from 'vitest';
import { button, openPhone, page, reload, startApplication, writeNote } from './roads';

startApplication();
beforeAll(() => openPhone());

const subjects = () => page.getByRole('navigation', { name: '学科' }).locator('[aria-pressed]');
/** Waits for the list to show exactly these notes. */
const expectNotes = (titles: string[]) =>
  expect
    .poll(() => page.getByRole('article').getByRole('heading').allTextContents(), { timeout: 15_000 })
    .toEqual(titles);

test('from the first start to a library in the order of its owner', async () => {
  await page.getByText('开始创建你的第一条笔记吧').waitFor();
  await writeNote('b 圆的面积', '数学', ['圆', '公式']);
  await writeNote('c 浮力', '物理', ['公式']);
  await writeNote('a 古诗三首', '语文', ['唐诗']);
  await expectNotes(['a 古诗三首', 'c 浮力', 'b 圆的面积']);

  await subjects().filter({ hasText: '数学' }).click();
  await expectNotes(['b 圆的面积']);
  // Matches only while the subject is pressed, and takes that filter off again. Otherwise the
  // physics note could not appear under the keyword below.
  await page.getByRole('button', { name: '数学', pressed: true }).click();

  await button('更多').click();
  await page.getByRole('menuitem', { name: '关键词筛选' }).click();
  await page.getByRole('dialog').getByText('公式').click();
  await button('应用').click();
  await expectNotes(['c 浮力', 'b 圆的面积']);

  await button('筛选').click();
  await page.getByRole('button', { name: '收藏笔记' }).click();
  await page.getByText('没有收藏的笔记').waitFor();
  await button('关闭').click();
  await button('重置').click();
  await expectNotes(['a 古诗三首', 'c 浮力', 'b 圆的面积']);

  await button('更多').click();
  await page.getByRole('menuitem', { name: '排序' }).click();
  await button('标题').click();
  await button('降序').click();
  await button('应用').click();
  await expectNotes(['a 古诗三首', 'b 圆的面积', 'c 浮力']);

  await expect.poll(() => subjects().allTextContents()).toEqual(['语文1', '数学1', '物理1']);
  const { x, y } = (await subjects().last().boundingBox())!;
  // Grips the last subject 35 pixels from its left edge; the check after the drag counts on this
  // number.
  await page.mouse.move(x + 35, y + 40);
  await page.mouse.down();
  await page.waitForTimeout(400);
  await page.mouse.move(20, y + 40, { steps: 10 });
  // Held at the edge, it must not draw the drawer open beneath itself.
  await page.waitForTimeout(500);
  // The pointer is at 20 and grips 35 from the left edge, so that edge is at 20 - 35 = -15, and x
  // + 15 is about 0.
  expect(Math.abs((await subjects().last().boundingBox())!.x + 15)).toBeLessThan(2);
  await page.mouse.up();
  await expect.poll(() => subjects().allTextContents()).toEqual(['物理1', '语文1', '数学1']);
  // Space lifts 数学, the third of three; one step left and a second Space put it down between the
  // others.
  await subjects().last().press('Space');
  await page.getByText('移到第3位，共3个').waitFor({ state: 'attached' });
  // Just after it was lifted, an arrow key may still move nothing; no student is that fast.
  await page.waitForTimeout(300);
  await page.keyboard.press('ArrowLeft');
  await page.getByText('移到第2位，共3个').waitFor({ state: 'attached' });
  await page.keyboard.press('Space');
  const order = ['物理1', '数学1', '语文1'];
  await expect.poll(() => subjects().allTextContents()).toEqual(order);

  await reload();
  await expectNotes(['a 古诗三首', 'b 圆的面积', 'c 浮力']);
  await expect.poll(() => subjects().allTextContents()).toEqual(order);
  expect(await page.getByText('晴窗手帐欢迎你！').count()).toBe(0);
});
