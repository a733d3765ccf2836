// A note's card page with many cards against the same page with few.
import { compare } from './compare';
import { withPage } from './page';

await withPage('flashcards_page.tsx', async (openPage) => {
  const many = await openPage('openCards', '?2000');
  const few = await openPage('openCards', '?20');
  const open = (page: typeof many) => () => page.evaluate(() => window.openCards());
  await compare('opening a page of 2,000 flashcards', 1.5, 25, open(many), [open(few)]);
});
