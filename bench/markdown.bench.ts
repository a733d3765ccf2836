// The Markdown views against react-markdown with its table and formula plug-ins, on the same texts.
import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium } from 'playwright-core';
import { build, preview } from 'vite';
import { chromiumArguments, findChromium } from '../scripts/chromium.mjs';

const folder = new URL('../src/markdown/gallery/notes/', import.meta.url);
const notes = readdirSync(folder).map((name) => readFileSync(new URL(name, folder), 'utf8'));

/** School notes of all subjects, one after the other. */
function schoolText(length: number): string {
  const once = notes.join('\n\n');
  return `${once}\n\n`.repeat(Math.ceil(length / once.length)).slice(0, length);
}

/** A text as it stands on the screen after each of its pieces has arrived. */
const arriving = (text: string, pieces: number) =>
  Array.from({ length: pieces }, (_, index) => text.slice(0, Math.ceil((text.length * (index + 1)) / pieces)));

/** Openings that never end. Read carelessly, each of them searches the rest of the text. */
const hostileParts = [
  '[',
  '![',
  '[a](',
  '**a ',
  '_',
  '==a ',
  '$',
  '\\(',
  '\\\\$ ',
  '> ',
  '- ',
  '|a',
  '|a|\n',
  '【[1',
  '**~~a',
  '$x^{$ ',
];

const outDir = mkdtempSync(join(tmpdir(), 'markdown-bench-'));
await build({
  logLevel: 'error',
  build: {
    outDir,
    copyPublicDir: false,
    rolldownOptions: { input: 'bench/markdown_page.tsx', output: { entryFileNames: 'page.js' } },
  },
});
const server = await preview({ logLevel: 'error', build: { outDir }, preview: { host: '127.0.0.1', port: 0 } });
const browser = await chromium.launch({ executablePath: findChromium() ?? undefined, args: chromiumArguments() });

async function openPage(query: string) {
  const page = await browser.newPage({ viewport: { width: 390, height: 844 } });
  page.on('pageerror', (error) => console.error(error));
  const address = server.resolvedUrls!.local[0]!;
  const body = '<!doctype html><title>bench</title><body></body><script type="module" src="/page.js"></script>';
  await page.route(`${address}bench*`, (route) => route.fulfill({ contentType: 'text/html', body }));
  await page.goto(`${address}bench${query}`);
  await page.waitForFunction(() => 'showTexts' in window);
  return page;
}

/** Each measurement has a page of its own, so that it finds no formula in a cache. */
async function measure(query: string, texts: string[]) {
  const page = await openPage(query);
  const times = await page.evaluate((texts) => window.showTexts(texts), texts);
  await page.close();
  return times;
}

const median = (values: number[]) => values.sort((a, b) => a - b)[values.length >> 1]!;

function report(name: string, limit: number, own: number, other: number, otherName: string) {
  const ratio = own / other;
  const times = `${own.toFixed(0)} ms, ${otherName} ${other.toFixed(0)} ms`;
  console.log(`${ratio <= limit ? '✓' : '✗'} ${name}: ${ratio.toFixed(2)} (at most ${limit}); ${times}`);
}

async function compare(name: string, limit: number, figure: 'scripting' | 'total', texts: string[], rounds: number) {
  const own: number[] = [];
  const yardstick: number[] = [];
  for (let round = 0; round < rounds; round++) {
    own.push((await measure('', texts))[figure]);
    yardstick.push((await measure('?yardstick', texts))[figure]);
  }
  report(name, limit, median(own), median(yardstick), 'yardstick');
}

async function compareLengths() {
  const page = await openPage('');
  const fastest = async (text: string) => {
    const times: number[] = [];
    for (let round = 0; round < 3; round++) {
      times.push((await page.evaluate((texts) => window.showTexts(texts), [text, ''])).total);
    }
    return Math.min(...times);
  };
  const results: { part: string; half: number; whole: number }[] = [];
  for (const part of hostileParts) {
    const [half, whole] = [50_000, 100_000].map((length) => part.repeat(length / part.length));
    results.push({ part, half: await fastest(half!), whole: await fastest(whole!) });
  }
  await page.close();
  const worst = results.reduce((a, b) => (b.whole / b.half > a.whole / a.half ? b : a));
  const name = `a hostile text of 100 KB, the worst of ${results.length} (${JSON.stringify(worst.part)})`;
  report(name, 2.8, worst.whole, worst.half, 'half of it');
  console.log(results);
}

try {
  const answer = arriving(schoolText(10_000), 500);
  await compare('scripting while an answer of 10 KB arrives in 500 pieces', 0.25, 'scripting', answer, 1);
  await compare('showing a note of 100 KB', 1, 'total', [schoolText(100_000)], 5);
  await compareLengths();
} finally {
  await browser.close();
  await server.close();
  rmSync(outDir, { recursive: true });
}
