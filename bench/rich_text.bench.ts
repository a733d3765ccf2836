// Opening a long rich-text note against a bare editor that shows the same note.
import { compare } from './compare';
import { withPage } from './page';

await withPage('rich_text_page.tsx', async (openPage) => {
  const [ours, bare] = [await openPage('openNote'), await openPage('openNote', '?bare')];
  const open = (page: typeof ours) => () => page.evaluate(() => window.openNote());
  await compare('opening a rich-text note of 100 KB with 200 formulas', 1.5, 15, open(ours), [open(bare)]);
});
