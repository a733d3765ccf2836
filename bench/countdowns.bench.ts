// The countdowns of a student who has many against those of one who has few.
import { compare } from './compare';
import { withPage } from './page';

await withPage('countdowns_page.tsx', async (openPage) => {
  const page = await openPage('openCountdowns');
  const fill = (count: number) => page.evaluate((count) => window.fillCountdowns(count), count);
  const open = (next: number) => async () => {
    await page.evaluate(() => window.openCountdowns());
    return () => fill(next);
  };
  await fill(1000);
  await compare('opening the tab with 1,000 countdowns', 1.5, 25, open(20), [open(1000)]);
});
