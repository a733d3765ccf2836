// 10,000 notes with 8,000 keywords: the search page and the page of a large group.
import { compare } from './compare';
import { withPage } from './page';

await withPage('search_page.tsx', async (openPage) => {
  const page = await openPage('closePage');
  const close = () => page.evaluate(() => window.closePage());
  // The first search gives back no `close`, so its page stays open for the later search, which
  // does.
  await compare(
    'the first search of a page, with the page, against the next one',
    1.5,
    21,
    () => page.evaluate(() => window.searchFirst()),
    [
      async () => {
        await page.evaluate(() => window.searchLater());
        return close;
      },
    ],
  );
  // Opening gives back `close`, as it leaves a page behind; reading the group has nothing to
  // close.
  await compare(
    'opening a group of 500 notes against reading them',
    2,
    21,
    async () => {
      await page.evaluate(() => window.openGroup());
      return close;
    },
    [() => page.evaluate(() => window.readGroup())],
  );
});
