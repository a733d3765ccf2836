// 300 notes of 10 KB due against three: from "开始复习" to the first note that can be read, and the popup before it.
import { compare } from './compare';
import { withPage } from './page';

await withPage('review_page.tsx', async (openPage) => {
  const page = await openPage('openReview');
  const open = (count: number) => async () => {
    await page.evaluate((notes) => window.openReview(notes), count);
    return () => page.evaluate(() => window.closeReview());
  };
  await compare('beginning a review of 300 notes', 1.5, 21, open(300), [open(3)]);

  const openStats = (count: number) => async () => {
    await page.evaluate((notes) => window.openStats(notes), count);
    return () => page.evaluate(() => window.closeStats());
  };
  await compare('the popup about 300 notes due', 1.5, 21, openStats(300), [openStats(3)]);
});
