// From opening the address to the first notes, against a bare page that shows the same ones; and what it loads.
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { cpSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { gzipSync } from 'node:zlib';
import { build } from 'vite';
import { chromiumArguments, findChromium } from '../scripts/chromium.mjs';
import { createBackend } from '../server/backend';
import { lowerQuartile } from './compare';

/**
 * Five installations with three opens each give 15 times for either page with notes, but only five
 * for the first opening.
 */
const installations = 5;
const opensOfEach = 3;
const startLimit = 2;
const scriptLimit = 300;
/** Milliseconds for all pages of one installation. */
const patience = 120_000;

interface Start {
  /** Milliseconds until the button "记一记" is on the screen, and the newest note where there are any. */
  time: number;
  /** Paths of the scripts asked for by then. */
  scripts: string[];
}

const folder = mkdtempSync(join(tmpdir(), 'start-bench-'));
/**
 * Without the variable the application must have been built into dist before.
 */
const application = process.env.APPLICATION_FOLDER ?? fileURLToPath(new URL('../dist', import.meta.url));

// No tool is attached to the browser: it would slow the pages down, those with large scripts most. So each page takes
// its own time, hands it to the stopwatch, and is sent on from there.
let nextAddress: (start: Start | null) => string;
/**
 * Stands between any two pages. The browser's first request has no start and gets the first
 * address; later each page comes back with its own time, which is noted before the next address is
 * given out.
 */
const stopwatch = createServer((request, response) => {
  const { pathname, searchParams } = new URL(request.url!, 'http://localhost');
  // Browsers also ask for an icon by themselves. Such a request must not reach nextAddress, which
  // would take it for a page.
  if (pathname !== '/') return response.writeHead(404).end();
  const start = searchParams.get('start');
  // The new browser comes to rest, or the page just left lets go of its database files.
  const pause = start ? 300 : 1500;
  const next = nextAddress(start && JSON.parse(start));
  response.writeHead(200, { 'content-type': 'text/html' });
  response.end(`<!doctype html><script>setTimeout(() => location.replace('${next}'), ${pause})</script>`);
});
// The system picks a free port, so the address can be read only after the server listens, and the
// script below needs it as text.
stopwatch.listen(0, '127.0.0.1');
await once(stopwatch, 'listening');
const stopwatchAddress = `http://127.0.0.1:${(stopwatch.address() as AddressInfo).port}/`;

/**
 * Runs inside both pages. The time counts from the start of the page's own navigation, as
 * performance.now() does. Session storage belongs to a tab and an origin: before the seed page has
 * set newestNote, the empty text is found in any body, and afterwards the openings from the same
 * server must show that note too.
 */
const watch = `<script>
  new MutationObserver((changes, observer) => {
    const buttons = [...document.querySelectorAll('button')].filter((button) => button.textContent === '记一记');
    if (!buttons.some((button) => button.checkVisibility() && !button.closest('[inert]'))) return;
    if (!document.body.textContent.includes(sessionStorage.newestNote ?? '')) return;
    observer.disconnect();
    const loaded = performance.getEntriesByType('resource').map(({ name }) => new URL(name).pathname);
    const scripts = loaded.filter((path) => path.endsWith('.js'));
    // The frame that shows it has been drawn.
    requestAnimationFrame(() => setTimeout(() => {
      const start = JSON.stringify({ time: performance.now(), scripts });
      location.replace('${stopwatchAddress}?' + new URLSearchParams({ start }));
    }));
  }).observe(document, { childList: true, subtree: true });
</script>`;

/** Beside it lies the page that fills the databases. */
function copyApplication(bare: string): string {
  const copy = join(folder, 'application');
  cpSync(bare, copy, { recursive: true });
  // The later copy wins: index.html is now the application's own, while seed.html and its script
  // remain from the bare page.
  cpSync(application, copy, { recursive: true });
  const html = readFileSync(join(copy, 'index.html'), 'utf8');
  // First in the head, so that the observer is at work before any script of the application runs.
  writeFileSync(join(copy, 'index.html'), html.replace('<head>', `<head>${watch}`));
  return copy;
}

async function buildBarePage(): Promise<string> {
  const outDir = join(folder, 'bare');
  const input = { index: 'bench/start_yardstick.tsx', seed: 'bench/start_seed.ts' };
  // Names without a hash, because the HTML written below refers to /index.js and /seed.js.
  const rolldownOptions = { input, output: { entryFileNames: '[name].js' } };
  await build({ logLevel: 'error', build: { outDir, copyPublicDir: false, rolldownOptions } });
  for (const name of Object.keys(input)) {
    const head = `<head>${watch}<script type="module" src="/${name}.js"></script></head>`;
    writeFileSync(join(outDir, `${name}.html`), `<!doctype html>${head}<body><div id="root"></div></body>`);
  }
  return outDir;
}

/** Opens the addresses in turn, in a browser with a new profile on the disk. */
async function openAll(profile: string, addresses: string[]): Promise<Start[]> {
  // The number of starts so far is also the index of the next address: none gives the first, and
  // after the last one the browser is sent to about:blank and the promise resolves.
  const starts: Start[] = [];
  const done = new Promise<void>((resolve, reject) => {
    // Does not keep the process alive, and a rejection after the promise has resolved has no
    // effect.
    setTimeout(reject, patience, new Error('A page did not become usable')).unref();
    // Replaced for each browser, so only one may run at a time.
    nextAddress = (start) => {
      if (start) starts.push(start);
      if (starts.length === addresses.length) resolve();
      return addresses[starts.length] ?? 'about:blank';
    };
  });
  const options = ['--headless=new', '--window-size=390,844', `--user-data-dir=${join(folder, profile)}`];
  const browser = spawn(findChromium()!, [...chromiumArguments(), ...options, stopwatchAddress], { stdio: 'ignore' });
  // Listened for from the beginning, so that an exit before the kill is not missed. Awaiting it
  // lets the next browser start only when this one is gone.
  const ended = once(browser, 'exit');
  try {
    await done;
  } finally {
    browser.kill();
    await ended;
  }
  return starts;
}

/**
 * Prints the ratio of the two lower quartiles: 900 ms against 500 ms is 1.80 and passes a limit of
 * 2. Without a limit the line is marked with a dot and judges nothing. A missed limit is only
 * printed, not thrown.
 */
function report(name: string, ours: Start[], bare: Start[], limit?: number) {
  const [own, yardstick] = [ours, bare].map((starts) => lowerQuartile(starts.map(({ time }) => time))) as [
    number,
    number,
  ];
  const times = `${own.toFixed(0)} ms, bare page ${yardstick.toFixed(0)} ms`;
  const ratio = own / yardstick;
  const sign = limit === undefined ? '·' : ratio <= limit ? '✓' : '✗';
  const allowed = limit === undefined ? '' : ` (at most ${limit})`;
  console.log(`${sign} first usable page, ${name}: ${ratio.toFixed(2)}${allowed}; ${times}`);
}

function reportScripts(paths: string[]) {
  // The paths come from the page's addresses and are read in the built folder, so each must exist
  // there. Every file is compressed by itself before the sizes are added.
  const size = (wanted: string[]) =>
    wanted.reduce((sum, path) => sum + gzipSync(readFileSync(join(application, path))).length, 0) / 1024;
  const isSqlite = (path: string) => /database_worker|sqlite/.test(path);
  const own = size(paths.filter((path) => !isSqlite(path)));
  const sqlite = size(paths.filter(isSqlite));
  console.log(
    `${own <= scriptLimit ? '✓' : '✗'} scripts of the first page: ${own.toFixed(0)} KiB compressed ` +
      `(at most ${scriptLimit}), besides SQLite's worker with ${sqlite.toFixed(0)} KiB`,
  );
}

const bareFolder = await buildBarePage();
/**
 * The bare page comes first. The addresses keep this order, and startsOf relies on it.
 */
const folders = [bareFolder, copyApplication(bareFolder)];
const servers = await Promise.all(folders.map((staticFolder) => createBackend({ staticFolder })));
try {
  const pair = await Promise.all(servers.map((server) => server.listen()));
  const rounds: Start[][] = [];
  for (let installation = 0; installation < installations; installation++) {
    const seeds = pair.map((address) => new URL('/seed.html', address).href);
    const later = Array(opensOfEach).fill(pair).flat();
    // Ten addresses for each profile: places 0 and 1 open the empty pages, 2 and 3 fill their
    // databases, and 4 to 9 open both pages three times in turn.
    rounds.push(await openAll(`profile-${installation}`, [...pair, ...seeds, ...later]));
  }
  // Even places belong to the bare page and odd ones to the application. The index is counted
  // within the slice, so a slice must begin at an even place.
  const startsOf = (place: number, from: number, to?: number) =>
    rounds.flatMap((starts) => starts.slice(from, to).filter((_, index) => index % 2 === place));
  report('right after the installation', startsOf(1, 0, 2), startsOf(0, 0, 2));
  report('with 500 notes', startsOf(1, 4), startsOf(0, 4), startLimit);
  // Place 1 of the first round is the application's first opening, with an empty profile.
  reportScripts(rounds[0]![1]!.scripts);
} finally {
  stopwatch.close();
  await Promise.all(servers.map((server) => server.close()));
  rmSync(folder, { recursive: true });
}
