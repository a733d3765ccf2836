// A note's card page with many cards against the same page with few.
import { compare } from './compare';
import { withPage } from './page';

await withPage('flashcards_page.tsx', async (openPage) => {
  const page = await openPage('openCards');
  const [few, many] = [20, 2000].map((count) => () => page.evaluate((count) => window.openCards(count), count));
  await compare('opening a page of 2,000 flashcards', 1.5, 25, many!, [few!]);
});
