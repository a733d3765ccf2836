// Writing in a long Markdown note against a bare text field with the same text.
import { compare } from './compare';
import { withPage } from './page';

await withPage('editor_page.tsx', async (openPage) => {
  const [ours, bare] = [await openPage('typeKeys'), await openPage('typeKeys', '?bare')];
  const type = (page: typeof ours) => () => page.evaluate(() => window.typeKeys());
  await compare('typing 20 characters into a Markdown note of 100 KB', 1.5, 41, type(ours), [type(bare)]);
});
