import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium, type Page } from 'playwright-core';
import { build, preview } from 'vite';
import { chromiumArguments, findChromium } from '../scripts/chromium.mjs';

/** Opens the page in a tab of its own. It is ready once its script has put a function of this name into the window. */
export type OpenPage = (readyName: string, query?: string) => Promise<Page>;

/** Frames follow each other at once: waiting for the next sixtieth of a second would round all times up. */
const hurried = ['--disable-frame-rate-limit', '--disable-gpu-vsync'];

/**
 * Builds a page of this folder and shows it on a phone's screen for as long as `measure` runs. Only a page that `isPaced`
 * has the frames of a phone.
 */
export async function withPage(
  entry: string,
  measure: (openPage: OpenPage) => Promise<void>,
  { isPaced = false } = {},
): Promise<void> {
  const outDir = mkdtempSync(join(tmpdir(), 'bench-'));
  await build({
    logLevel: 'error',
    build: {
      outDir,
      copyPublicDir: false,
      rolldownOptions: {
        input: `bench/${entry}`,
        output: { entryFileNames: 'page.js', assetFileNames: '[name][extname]' },
      },
    },
  });
  const styles = readdirSync(outDir).filter((name) => name.endsWith('.css'));
  const links = styles.map((name) => `<link rel="stylesheet" href="/${name}">`).join('');
  const body = `<!doctype html><title>bench</title>${links}<body></body><script type="module" src="/page.js"></script>`;
  const server = await preview({ logLevel: 'error', build: { outDir }, preview: { host: '127.0.0.1', port: 0 } });
  // With a profile of its own: a private window keeps its files elsewhere and more slowly.
  const profile = mkdtempSync(join(tmpdir(), 'bench-profile-'));
  const browser = await chromium.launchPersistentContext(profile, {
    executablePath: findChromium() ?? undefined,
    args: isPaced ? chromiumArguments() : [...chromiumArguments(), ...hurried],
    viewport: { width: 390, height: 844 },
  });
  try {
    const address = `${server.resolvedUrls!.local[0]}bench`;
    const { origin } = new URL(address);
    await measure(async (readyName, query = '') => {
      const page = await browser.newPage();
      page.on('pageerror', (error) => console.error(error));
      // Pictures out of the web fail at once: how long they are awaited, with a moving sign, would depend on the network.
      await page.route(
        (url) => url.origin !== origin,
        (route) => route.abort(),
      );
      await page.route(`${address}*`, (route) => route.fulfill({ contentType: 'text/html', body }));
      await page.goto(`${address}${query}`);
      await page.waitForFunction((name) => name in window, readyName);
      return page;
    });
  } finally {
    await browser.close();
    await server.close();
    for (const folder of [outDir, profile]) rmSync(folder, { recursive: true });
  }
}

/** Milliseconds that the page's main thread worked. Unlike the clock, it doesn't count what other programs do meanwhile. */
export async function measureProcessor(page: Page, run: () => Promise<unknown>): Promise<number> {
  const session = await page.context().newCDPSession(page);
  await session.send('Performance.enable');
  const time = async () => {
    const { metrics } = await session.send('Performance.getMetrics');
    return metrics.find(({ name }) => name === 'ThreadTime')!.value * 1000;
  };
  const before = await time();
  await run();
  return (await time()) - before;
}

/** A page, and what measures one part of its work in milliseconds. */
export interface MeasuredPage<Part> {
  readonly page: Page;
  measure(part: Part, isLast: boolean): Promise<number>;
}

const rounds = 5;

/**
 * Measures two pages part by part in turns, as the machine may be a third slower in the next second. Of several rounds,
 * each with new pages, the one in the middle counts.
 */
export async function measureInTurns<Part>(
  parts: readonly Part[],
  open: (name: 'own' | 'other') => Promise<MeasuredPage<Part>>,
): Promise<{ own: number; other: number }> {
  const results: { own: number; other: number }[] = [];
  for (let round = 0; round < rounds; round++) {
    const pages = { own: await open('own'), other: await open('other') };
    const times = { own: 0, other: 0 };
    for (const [index, part] of parts.entries()) {
      for (const name of ['own', 'other'] as const) {
        // Only the page in front has frames. Showing it again is no part of its work.
        await pages[name].page.bringToFront();
        await pages[name].page.waitForTimeout(50);
        times[name] += await pages[name].measure(part, index === parts.length - 1);
      }
    }
    results.push(times);
    await Promise.all([pages.own.page.close(), pages.other.page.close()]);
  }
  return results.sort((a, b) => a.own / a.other - b.own / b.other)[rounds >> 1]!;
}

/** A text that grows in pieces, a third of a second at a time. */
export const inParts = <Piece>(pieces: readonly Piece[]): Piece[][] =>
  Array.from({ length: Math.ceil(pieces.length / 20) }, (_, index) => pieces.slice(index * 20, index * 20 + 20));
