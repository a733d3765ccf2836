// The cards of the note list against the same markup without anything behind it.
import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium } from 'playwright-core';
import { build, preview } from 'vite';
import { chromiumArguments, findChromium } from '../scripts/chromium.mjs';
import { compare } from './compare';

const outDir = mkdtempSync(join(tmpdir(), 'note-list-bench-'));
await build({
  logLevel: 'error',
  build: {
    outDir,
    copyPublicDir: false,
    rolldownOptions: {
      input: 'bench/note_list_page.tsx',
      output: { entryFileNames: 'page.js', assetFileNames: '[name][extname]' },
    },
  },
});
const styles = readdirSync(outDir).filter((name) => name.endsWith('.css'));
const server = await preview({ logLevel: 'error', build: { outDir }, preview: { host: '127.0.0.1', port: 0 } });
const browser = await chromium.launch({ executablePath: findChromium() ?? undefined, args: chromiumArguments() });
try {
  const address = server.resolvedUrls!.local[0]!;
  const openPage = async (query: string) => {
    const page = await browser.newPage({ viewport: { width: 390, height: 844 } });
    page.on('pageerror', (error) => console.error(error));
    const links = styles.map((name) => `<link rel="stylesheet" href="/${name}">`).join('');
    const body = `<!doctype html><title>bench</title>${links}<script type="module" src="/page.js"></script>`;
    await page.route(`${address}bench*`, (route) => route.fulfill({ contentType: 'text/html', body }));
    await page.goto(`${address}bench${query}`);
    await page.waitForFunction(() => 'drawCards' in window);
    return () => page.evaluate(() => window.drawCards());
  };
  const [ours, plain] = [await openPage(''), await openPage('?plain')];
  await compare('drawing 200 note cards', 1.5, 41, ours, [plain]);
} finally {
  await browser.close();
  await server.close();
  rmSync(outDir, { recursive: true });
}
