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
  if (lacksStyles()) throw new Error('The style sheet has no rules');
  await main(databases);
}

/**
 * A network that wants a login sends its own page in place of any file, and for a style sheet that is no error. Those of
 * the browser's extensions don't matter, and nobody may look into them.
 */
function lacksStyles(): boolean {
  const links = [...document.querySelectorAll<HTMLLinkElement>('link[rel=stylesheet]')];
  return links.some(({ href, sheet }) => href.startsWith(location.origin) && !sheet?.cssRules.length);
}

start().catch((error) => {
  log('❌ 应用没有加载完成: ', error);
  // The page would say so only after a while.
  document.querySelector('.late')?.classList.remove('late');
});
