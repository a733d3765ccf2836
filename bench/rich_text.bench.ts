// Opening a long rich-text note against a bare editor that shows the same note.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium } from 'playwright-core';
import { build, preview } from 'vite';
import { chromiumArguments, findChromium } from '../scripts/chromium.mjs';
import { compare } from './compare';

const outDir = mkdtempSync(join(tmpdir(), 'rich-text-bench-'));
await build({
  logLevel: 'error',
  build: {
    outDir,
    copyPublicDir: false,
    rolldownOptions: { input: 'bench/rich_text_page.tsx', output: { entryFileNames: 'page.js' } },
  },
});
const server = await preview({ logLevel: 'error', build: { outDir }, preview: { host: '127.0.0.1', port: 0 } });
const browser = await chromium.launch({ executablePath: findChromium() ?? undefined, args: chromiumArguments() });
try {
  const address = server.resolvedUrls!.local[0]!;
  const openPage = async (query: string) => {
    const page = await browser.newPage({ viewport: { width: 390, height: 844 } });
    page.on('pageerror', (error) => console.error(error));
    const body = '<!doctype html><title>bench</title><body></body><script type="module" src="/page.js"></script>';
    await page.route(`${address}bench*`, (route) => route.fulfill({ contentType: 'text/html', body }));
    await page.goto(`${address}bench${query}`);
    await page.waitForFunction(() => 'openNote' in window);
    return () => page.evaluate(() => window.openNote());
  };
  const [ours, bare] = [await openPage(''), await openPage('?bare')];
  await compare('opening a rich-text note of 100 KB with 200 formulas', 1.5, 15, ours, [bare]);
} finally {
  await browser.close();
  await server.close();
  rmSync(outDir, { recursive: true });
}
