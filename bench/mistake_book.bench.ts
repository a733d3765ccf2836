// 20,000 flashcards: the mistake book with 2,000 of them, until its first cards can be read, against one with 20.
import { compare } from './compare';
import { withPage } from './page';

await withPage('mistake_book_page.tsx', async (openPage) => {
  const page = await openPage('openBook');
  const open = (count: number, next: number) => async () => {
    await page.evaluate(() => window.openBook());
    return () => page.evaluate(([count, next]) => window.closeBook(count!, next!), [count, next]);
  };
  await compare('opening a mistake book of 2,000 cards', 2, 25, open(2000, 20), [open(20, 2000)]);
});
