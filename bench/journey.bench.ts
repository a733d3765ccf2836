// 50,000 messages of more than three years: what the learning journey shows first, against its SQL statements alone.
import { compare } from './compare';
import { withPage } from './page';

await withPage('journey_page.ts', async (openPage) => {
  const page = await openPage('readWords');
  await compare("a day's first page", 1.5, 51, () => page.evaluate(() => window.showDays()), [
    () => page.evaluate(() => window.readDays()),
  ]);
  await compare('a search for two words', 1.5, 21, () => page.evaluate(() => window.showWords()), [
    () => page.evaluate(() => window.readWords('LIKE')),
    () => page.evaluate(() => window.readWords('instr')),
  ]);
});
