// From "开始复习" to the first note that can be read: 300 notes of 10 KB against three.
import { compare } from './compare';
import { withPage } from './page';

await withPage('review_page.tsx', async (openPage) => {
  const page = await openPage('openReview');
  const open = (count: number) => async () => {
    await page.evaluate((notes) => window.openReview(notes), count);
    return () => page.evaluate(() => window.closeReview());
  };
  await compare('beginning a review of 300 notes', 1.5, 21, open(300), [open(3)]);
});
