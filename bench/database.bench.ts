// The database layer against the same statements run inside a worker. Prints ratios; both sides run in turn in one page.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium } from 'playwright-core';
import { createServer } from 'vite';
import { chromiumArguments, findChromium } from '../scripts/chromium.mjs';
import type { Comparison } from './database_page';

const server = await createServer({ logLevel: 'warn', server: { port: 0, hmr: false, watch: null } });
await server.listen();
// Private windows keep their files elsewhere and more slowly, so the browser gets a profile of its own.
const profile = mkdtempSync(join(tmpdir(), 'database-bench-'));
const browser = await chromium.launchPersistentContext(profile, {
  executablePath: findChromium() ?? undefined,
  args: chromiumArguments(),
  headless: true,
});
try {
  const page = await browser.newPage();
  page.on('pageerror', (error) => console.error(error));
  const address = server.resolvedUrls!.local[0]!;
  await page.route(`${address}bench`, (route) =>
    route.fulfill({ contentType: 'text/html', body: '<title>bench</title>' }),
  );
  await page.goto(`${address}bench`);
  const comparisons: Comparison[] = await page.evaluate(
    async (module) => (await import(module)).compare(),
    `${address}bench/database_page.ts`,
  );
  for (const { name, layer, yardstick } of comparisons) {
    const ratio = (layer / yardstick).toFixed(2);
    const surplus = (layer - yardstick).toFixed(2);
    console.log(`${name}: ${ratio} x the statement itself (median, ${surplus} ms more)`);
  }
} finally {
  await browser.close();
  await server.close();
  rmSync(profile, { recursive: true, force: true });
}
