/*
 * Starts reviews of three notes, rates one, reloads the application and finishes the other two. It
 * shows that a rating outlasts the reload, while a review that was merely opened counts for
 * nothing. The steps depend on each other, and the figures follow from the three notes written at
 * the start.
 */
import { beforeAll, expect, test } from 'vitest';
import {
  button,
  openPhone,
  openReviewMenu,
  page,
  rateNote,
  reload,
  reviewedNote,
  startApplication,
  writeNote,
} from './roads';

startApplication();
beforeAll(() => openPhone());

async function reviewNow(title: string, { isNew = false } = {}): Promise<void> {
  // Finds the card by its heading, since all cards have a button of the same name.
  const card = page.getByRole('article').filter({ has: page.getByRole('heading', { name: title }) });
  await card.getByRole('button', { name: '更多操作' }).click();
  if (isNew) await page.getByRole('menuitem', { name: '开启复习' }).click();
  await page.getByRole('menuitem', { name: '立即复习' }).click();
  await button('开始复习').click();
  await reviewedNote().getByRole('heading', { name: title }).waitFor();
}

test('a review is left in the middle and taken up again after a new start', async () => {
  const titles = ['浮力', '惯性', '压强'];
  for (const title of titles) await writeNote(title);
  for (const title of titles) {
    await reviewNow(title, { isNew: true });
    await page.goBack();
  }
  // The note chosen here leads the list, although it was written second.
  await reviewNow('惯性');
  await openReviewMenu();
  await page.getByText('1 / 3').waitFor();
  expect(await rateNote(/完全掌握/)).toBe('惯性');
  await page.getByText('2 / 3').waitFor();
  await page.goBack();
  await reload();

  // Three notes less the one rated before the reload.
  await page.getByRole('button', { name: '今日复习，2篇待复习笔记' }).click();
  await button('开始复习').click();
  await openReviewMenu();
  for (const place of [1, 2]) {
    await page.getByText(`${place} / 2`).waitFor();
    await rateNote(/基本掌握/);
  }
  await page.getByText('已完成复习').waitFor();
  await page.getByRole('button', { name: '记一记' }).waitFor();
});
