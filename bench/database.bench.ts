// The database layer against the same statements run inside a worker, beside the file.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium } from 'playwright-core';
import { build, preview } from 'vite';
import { chromiumArguments, findChromium } from '../scripts/chromium.mjs';
import type { Comparison } from './database_page';

/**
 * Holds both the built page and the browser's profile, so removing this one folder at the end
 * clears away everything.
 */
const folder = mkdtempSync(join(tmpdir(), 'database-bench-'));
const outDir = join(folder, 'page');
// The entry is a script without an HTML page. Its file name is fixed, since the markup below asks
// for `/page.js`.
await build({
  logLevel: 'error',
  build: {
    outDir,
    copyPublicDir: false,
    rolldownOptions: { input: 'bench/database_page.ts', output: { entryFileNames: 'page.js' } },
  },
});
/**
 * Port 0 lets the system pick a free one, so the address has to be read from the running server.
 */
const server = await preview({ logLevel: 'error', build: { outDir }, preview: { host: '127.0.0.1', port: 0 } });
// With a profile of its own: a private window keeps its files elsewhere and more slowly.
const browser = await chromium.launchPersistentContext(join(folder, 'profile'), {
  executablePath: findChromium() ?? undefined,
  args: chromiumArguments(),
});
try {
  const page = await browser.newPage();
  page.on('pageerror', (error) => console.error(error));
  const address = `${server.resolvedUrls!.local[0]}bench`;
  const body = '<!doctype html><title>bench</title><script type="module" src="/page.js"></script>';
  // The server has no page at this address, so the markup is supplied here. Being on the server's
  // origin, it can load the script from there.
  await page.route(address, (route) => route.fulfill({ contentType: 'text/html', body }));
  await page.goto(address);
  await page.waitForFunction(() => 'compareStatements' in window);
  const comparisons: Comparison[] = await page.evaluate(() => window.compareStatements());
  for (const { name, ours, yardstick } of comparisons) {
    // The mark depends on the difference, not on the ratio: 0.30 ms against 0.10 ms prints 3.00
    // and still passes, being only 0.20 ms more.
    const more = ours - yardstick;
    const ratio = (ours / yardstick).toFixed(2);
    console.log(`${more <= 1 ? '✓' : '✗'} ${name}: ${ratio}; ${more.toFixed(2)} ms more (at most 1 ms)`);
  }
} finally {
  // The browser goes first, as its profile lies in the folder that is removed last.
  await browser.close();
  await server.close();
  rmSync(folder, { recursive: true });
}
