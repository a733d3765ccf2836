import { log } from '@/base/log';
import { isInShell } from '@/platform/browser_platform';

/**
 * Keeps the whole application on the device, so that it opens without a network; a newer version comes by itself. The
 * Android shell brings its files along.
 */
export async function keepOffline(): Promise<void> {
  if (isInShell() || !('serviceWorker' in navigator)) return;
  try {
    await navigator.serviceWorker.register('/offline_worker.js');
  } catch (error) {
    log('⚠️ 应用暂时无法离线打开: ', error);
  }
}
