/* global files, version */
// Runs in the browser beside the page and lets the application open without a network. The build writes two constants
// before this text: `files`, the paths of all that the application needs, and `version`, a digest of them.
//
// Each version lies whole in a cache of its own. A new one takes over as soon as it is complete; the former one stays
// until the next, because an open page goes on with its own scripts, also with those that it has not loaded yet.

const own = `version-${version}`;
/** Lies in a cache when everything else does. */
const complete = '/complete';
/** Files that are kept as they are used. Their names change with their content. */
const used = 'used-files';

self.addEventListener('install', (event) => event.waitUntil(fill().then(() => self.skipWaiting())));

self.addEventListener('activate', (event) => event.waitUntil(dropOthers().then(() => self.clients.claim())));

self.addEventListener('fetch', (event) => {
  const { request } = event;
  const { origin, pathname } = new URL(request.url);
  if (request.method !== 'GET' || origin !== location.origin) return;
  if (/^\/(api|documents|shares|socket\.io)\//.test(pathname)) return;
  // The address names the page that is open within the application.
  const isPage = request.mode === 'navigate' && !/\.\w+$/.test(pathname);
  if (isPage || files.includes(pathname) || pathname.startsWith('/assets/')) {
    event.respondWith(answer(isPage ? '/' : pathname, request));
  }
});

self.addEventListener('notificationclick', (event) => {
  event.notification.close();
  event.waitUntil(handOver(event.notification.data));
});

async function answer(path, request) {
  const cache = await caches.open(own);
  const kept = (await cache.match(path)) ?? (await caches.match(path));
  if (kept) return kept;
  const response = await fetch(request);
  if (response.ok && path.endsWith('.woff2')) await (await caches.open(used)).put(path, response.clone());
  return response;
}

/** One file after the other, so that the student's own requests need not wait. Goes on where an earlier attempt ended. */
async function fill() {
  const cache = await caches.open(own);
  for (const path of files) {
    if (await cache.match(path)) continue;
    // The others keep their names when their content changes.
    const isNamedByContent = path.startsWith('/assets/');
    const kept = isNamedByContent && (await caches.match(path));
    const response = kept || (await fetch(path, { priority: 'low', cache: isNamedByContent ? 'default' : 'no-cache' }));
    if (!response.ok) throw new Error(`${path}: ${response.status}`);
    await cache.put(path, response);
  }
  const page = await fetch('/', { cache: 'no-cache' });
  // A deployment that is only half done sends a page that names files of another version.
  const named = [...(await page.clone().text()).matchAll(/"(\/assets\/[^"]+)"/g)].map(([, path]) => path);
  if (!page.ok || !named.every((path) => files.includes(path))) throw new Error('The page is not of this version');
  await cache.put('/', page);
  await cache.put(complete, new Response());
}

/** Caches are listed in the order in which they were made. */
async function dropOthers() {
  const others = (await caches.keys()).filter((name) => name !== own && name !== used).reverse();
  let isFormerFound = false;
  for (const name of others) {
    if (!isFormerFound && (await (await caches.open(name)).match(complete))) isFormerFound = true;
    else await caches.delete(name);
  }
}

/** The open page gets what the notification carries; without one, the application opens with it. */
async function handOver(payload) {
  const [page] = await self.clients.matchAll({ type: 'window' });
  if (!page) return self.clients.openWindow(`/?tap=${encodeURIComponent(payload ?? '')}`);
  page.postMessage({ tap: payload });
  return page.focus();
}
