import { log } from '@/base/log';
import { isInShell } from '@/platform/browser_platform';

/** Between two attempts: a network that breaks off ends the first one. What has arrived by then stays. */
const pause = 5 * 60_000;

/**
 * Keeps the whole application on the device, so that it opens without a network; a newer version comes by itself. The
 * Android shell brings its files along.
 */
export async function keepOffline(): Promise<void> {
  if (isInShell() || !('serviceWorker' in navigator)) return;
  try {
    const { installing } = await navigator.serviceWorker.register('/offline_worker.js');
    installing?.addEventListener('statechange', () => {
      if (installing.state === 'redundant') setTimeout(keepOffline, pause);
    });
  } catch (error) {
    log('⚠️ 应用暂时无法离线打开: ', error);
  }
}
