/*
 * Follows five notes through two rounds of reviews within one day, on a page whose clock the test
 * moves. The bulb is the thread: absent while nothing is due, it shows 5 when a round begins and
 * is gone when all are rated. The times build on each other and can only go forward, from the
 * evening of the preparation to 09:00 and then 11:00.
 */
import { beforeAll, expect, test } from 'vitest';
import {
  button,
  openPhone,
  openReviewMenu,
  page,
  planReviews,
  rateNote,
  reload,
  reviewedNote,
  startApplication,
  writeNote,
} from './roads';

startApplication();
beforeAll(async () => {
  await openPhone({ time: '2027-03-01T20:00+08:00' });
  const titles = ['浮力', '惯性', '压强', '功率', '密度'];
  for (const title of titles) await writeNote(title);
  for (const title of titles) await planReviews(title);
});

const bulb = () => page.getByRole('button', { name: /^今日复习/ });
const popup = () => page.getByRole('dialog', { name: '今日复习' });

/** The application stays open meanwhile. */
async function waitUntil(time: string): Promise<void> {
  // The distance is measured from the page's own clock, not the machine's. From 20:00 on the first
  // of March to 09:00 on the second it is 13 hours.
  const now = await page.evaluate(() => Date.now());
  await page.clock.fastForward(new Date(`2027-${time}+08:00`).getTime() - now);
}

async function beginReview(): Promise<void> {
  await bulb().click();
  await popup().getByRole('button', { name: '开始复习' }).click();
  await openReviewMenu();
}

async function rateNotes(count: number): Promise<void> {
  for (let turn = 0; turn < count; turn++) {
    const title = await rateNote(/完全掌握/);
    // Until the rated note has left, the next turn could read its title again and rate the wrong
    // one.
    await reviewedNote().filter({ hasText: title }).waitFor({ state: 'detached' });
  }
}

test('two rounds of reviews in one day, from the bulb to the summary', async () => {
  await expect.poll(() => bulb().count()).toBe(0);

  // Midnight passes.
  await waitUntil('03-02T09:00');
  await bulb().getByText('5').waitFor();
  const menu = (await button('更多操作').boundingBox())!;
  for (const floating of [bulb(), button('免打扰')]) {
    const { x, width } = (await floating.boundingBox())!;
    // Neither floating button may cover the menu button: their right edges end before its left
    // one.
    expect(x + width).toBeLessThan(menu.x);
  }
  await bulb().click();
  await popup().getByText('物理 5').waitFor();
  await page.goBack();
  await popup().waitFor({ state: 'detached' });

  await beginReview();
  await rateNotes(2);
  await page.goBack();
  await reload();
  await bulb().click();
  // Two of five notes were rated before the reload, and 2 / 5 is 40%.
  await popup().getByText('40%').waitFor();
  await popup().getByRole('button', { name: '稍后复习' }).click();
  await beginReview();
  await rateNotes(3);
  await button('复习总结').click();
  await page.getByText('5/5').waitFor();
  await button('关闭').click();
  await button('记一记').waitFor();
  await expect.poll(() => bulb().count()).toBe(0);

  // After their first review the notes are due again today.
  await waitUntil('03-02T11:00');
  await bulb().getByText('5').waitFor();
  await beginReview();
  // Opened before anything of this round is rated; the review goes on once the summary is closed.
  await button('复习总结').click();
  await page.getByText('专注有成').waitFor();
  await page.getByText('5/5').waitFor();
  await button('关闭').click();
  await rateNotes(5);
  await button('记一记').waitFor();
  await expect.poll(() => bulb().count()).toBe(0);
});
