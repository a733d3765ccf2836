import { log } from '@/base/log';
import { isInShell } from './in_shell';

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
    setTimeout(keepOffline, pause);
  }
}

/** A script's name changes with all that it loads, so this stands in each page of this version, and in its list of files. */
const ownScript = () => `"${new URL(document.querySelector<HTMLScriptElement>('script[type=module]')!.src).pathname}"`;

/** Whether the page would be another version if it were opened anew: the worker gives the newest one that it has whole. */
export async function isOutdated(): Promise<boolean> {
  const text = await (await fetch('/', { cache: 'no-cache' })).text();
  // A server that is at work says so in a page without scripts.
  return text.includes('"/assets/') && !text.includes(ownScript());
}

/** The listener hears when a newer version may have arrived while this page is open. */
export async function followVersions(listener: () => void): Promise<void> {
  if (isInShell() || !('serviceWorker' in navigator)) return;
  const registration = await navigator.serviceWorker.ready;
  const follow = () => registration.installing?.addEventListener('statechange', listener);
  registration.addEventListener('updatefound', follow);
  // What came before this page could listen.
  follow();
  listener();
}

/**
 * Whether the server has a newer version of the page, which is then fetched for the next start, unless network or device
 * don't allow it. Fails when the server can't be asked.
 */
export async function findNewerPage(onNotFetched: () => void = () => {}): Promise<boolean> {
  const response = await fetch('/offline_worker.js', { cache: 'no-cache' });
  if (!response.ok) throw new Error(`The server gave no list of files, but ${response.status}`);
  if ((await response.text()).includes(ownScript())) return false;
  const registration = await navigator.serviceWorker?.getRegistration();
  registration
    ?.update()
    .then(() => {
      const { installing } = registration;
      installing?.addEventListener('statechange', () => installing.state === 'redundant' && onNotFetched());
    })
    .catch((error) => log('⚠️ 新版本暂时无法下载: ', error));
  return true;
}
