// Another period on the statistics screen: 10,000 notes, 20,000 flashcards and 2,000 sessions against ten of each.
import { compare } from './compare';
import { withPage } from './page';

await withPage('statistics_page.tsx', async (openPage) => {
  const page = await openPage('openWeek');
  const openWeek = (notes: number) => page.evaluate((notes) => window.openWeek(notes), notes);
  const showMonth = (next: number) => async () => {
    await page.evaluate(() => window.showMonth());
    return () => openWeek(next);
  };
  await openWeek(10_000);
  await compare('the figures of a month out of 10,000 notes', 1.5, 41, showMonth(10), [showMonth(10_000)]);
});
