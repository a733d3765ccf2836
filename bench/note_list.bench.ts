// The cards of the note list against the same markup without anything behind it.
import { compare } from './compare';
import { withPage } from './page';

await withPage('note_list_page.tsx', async (openPage) => {
  const ours = await openPage('drawCards');
  const plain = await openPage('drawCards', '?plain');
  const draw = (page: typeof ours) => () => page.evaluate(() => window.drawCards());
  await compare('drawing 200 note cards', 1.5, 41, draw(ours), [draw(plain)]);
});
