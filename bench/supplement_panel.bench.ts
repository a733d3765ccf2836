// A note with many supplements against the same note with few.
import { compare } from './compare';
import { withPage } from './page';

await withPage('supplement_panel_page.tsx', async (openPage) => {
  const page = await openPage('openNoteWith');
  const [few, many] = [10, 300].map((count) => () => page.evaluate((count) => window.openNoteWith(count), count));
  await compare('opening a note with 300 supplements instead of 10', 1.2, 41, many!, [few!]);
});
