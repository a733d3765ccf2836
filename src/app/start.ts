import { log } from '@/base/log';
import { BrowserDatabaseFactory } from '@/platform/database/browser_database';
import { isInShell } from '@/platform/in_shell';
import { smallDatabase } from '@/platform/small_database';

/** Whether this script came over the network, as on a first visit. */
function isFirstVisit(): boolean {
  const [script] = performance.getEntriesByName(import.meta.url) as PerformanceResourceTiming[];
  return !isInShell() && !!script?.transferSize;
}

async function start(): Promise<void> {
  void smallDatabase();
  // Over a slow line SQLite would hold up the first page, which has no notes to show yet, by most of a second.
  if (isFirstVisit()) await import('./main');
  // The first notes wait longest for the databases, so these get ready while this thread still reads the rest of the
  // application in.
  const databases = new BrowserDatabaseFactory();
  const { main } = await import('./main');
  await main(databases);
}

/**
 * A network that wants a login sends its own page in place of any file, and a style sheet counts as loaded with it. Whoever
 * waits for one hears of a failure instead, so that the next try asks for it again. Those of the browser's extensions don't
 * matter, and nobody may look into them.
 */
function refuseEmptyStyles(event: Event): void {
  const link = event.target;
  if (!(link instanceof HTMLLinkElement) || link.rel !== 'stylesheet' || !link.href.startsWith(location.origin)) return;
  if (link.sheet?.cssRules.length) return;
  event.stopImmediatePropagation();
  link.dispatchEvent(new Event('error'));
}

document.addEventListener('load', refuseEmptyStyles, { capture: true });
start().catch((error) => {
  log('❌ 应用没有加载完成: ', error);
  // The page would say so only after a while.
  document.querySelector('.late')?.classList.remove('late');
});
