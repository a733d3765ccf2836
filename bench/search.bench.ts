// 10,000 notes with 8,000 keywords: the search page and the page of a large group.
import { compare } from './compare';
import { withPage } from './page';

await withPage('search_page.tsx', async (openPage) => {
  const page = await openPage('searchLater');
  await compare(
    'the first search, page included, against the same search later on',
    1.5,
    21,
    () => page.evaluate(() => window.searchFirst()),
    [() => page.evaluate(() => window.searchLater())],
  );
  await compare(
    'opening a group of 500 notes, against reading them',
    2,
    21,
    () => page.evaluate(() => window.openGroup()),
    [() => page.evaluate(() => window.readGroup())],
  );
});
