/* global files, size, version */
// Runs in the browser beside the page and lets the application open without a network. The build writes three constants
// before this text: `files`, the paths of all that the application needs, their `size` in bytes, and `version`, a digest.
//
// Each version lies whole in a cache of its own. The next start takes the newest complete one, whichever worker runs; the
// former one stays until the next, because an open page goes on with its own scripts, also with those that it has not
// loaded yet. No worker takes over by `skipWaiting`: when a page is just loading something, Chromium loses its next start.

const own = `version-${version}`;
/** Lies in a cache when everything else does, with a number above all former ones: clocks may be set back. */
const complete = '/complete';
/** Files that are kept as they are used. Their names change with their content. */
const used = 'used-files';
/** Begins the name of an empty cache, which ends with the time when the device had no room. */
const full = 'full-since-';
/** The version of the last start. */
let current = own;

self.addEventListener('install', (event) => event.waitUntil(fill().then(dropOthers)));

self.addEventListener('activate', (event) => event.waitUntil(self.clients.claim()));

self.addEventListener('fetch', (event) => {
  const { request } = event;
  const { origin, pathname } = new URL(request.url);
  if (request.method !== 'GET' || origin !== location.origin || isOfServer(pathname)) return;
  // The address names the page that is open within the application.
  const isPage = request.mode === 'navigate' && !/\.\w+$/.test(pathname);
  event.respondWith(answer(isPage ? '/' : pathname, event));
  if (isPage) event.waitUntil(refillLater());
});

self.addEventListener('notificationclick', (event) => {
  event.notification.close();
  event.waitUntil(handOver(event.notification.data));
});

/** What the application has no part in. */
function isOfServer(pathname) {
  return /^\/(api|documents|shares|socket\.io)\//.test(pathname);
}

async function answer(path, event) {
  const kept = await find(path);
  if (kept) return wantedPart(kept, event.request.headers.get('range'));
  const response = await fetch(event.request);
  // On a full device this fails, and nobody waits for it.
  if (response.ok && path.endsWith('.woff2')) event.waitUntil(keepUsed(path, response.clone()));
  return response;
}

/** Safari asks for sounds in parts, and plays none that comes whole. */
async function wantedPart(response, range) {
  const [, first, last] = range?.match(/^bytes=(\d+)-(\d*)$/) ?? [];
  if (first === undefined) return response;
  const whole = await response.blob();
  const part = whole.slice(Number(first), last ? Number(last) + 1 : whole.size, whole.type);
  const end = Number(first) + part.size - 1;
  return new Response(part, { status: 206, headers: { 'content-range': `bytes ${first}-${end}/${whole.size}` } });
}

/** Where the browser can't read what it has kept, the network still answers. */
async function find(path) {
  try {
    if (path === '/') [current = own] = await completeVersions();
    return (await caches.match(path, { cacheName: current })) ?? (await caches.match(path));
  } catch {
    return undefined;
  }
}

async function keepUsed(path, response) {
  const cache = await caches.open(used);
  await cache.put(path, response);
}

/**
 * Browsers may empty the caches, or lose a part of them, and leave the worker. The page starts first: on a full device it
 * could not.
 */
async function refillLater() {
  await new Promise((resolve) => setTimeout(resolve, 10_000));
  // A newer version that is on its way brings everything, too.
  if (self.registration.installing) return;
  const [newest] = await completeVersions();
  if (!newest) await fill();
  // Whatever comes of it, the other files stay.
  else if (newest === own && !(await isWhole())) await fetchAll(await caches.open(own));
}

async function isWhole() {
  const requests = await (await caches.open(own)).keys();
  const kept = new Set(requests.map(({ url }) => new URL(url).pathname));
  return ['/', ...files].every((path) => kept.has(path));
}

/** Goes on where an earlier attempt ended. Where the device has no room for all of it, nothing stays. */
async function fill() {
  if (await wasFullToday()) throw new Error('The device had no room');
  try {
    const cache = await caches.open(own);
    await makeRoom(cache);
    await fetchAll(cache);
  } catch (error) {
    // Only the storage fails in this way. What can be fetched again gives its room to the notes.
    if (error instanceof DOMException) {
      // First of all: on a device without any room Chromium loses each cache that is opened.
      await caches.delete(own);
      await Promise.all([dropOthers(), caches.delete(used)]);
      await caches.open(full + Date.now());
    }
    throw error;
  }
}

/** What has failed for lack of room left the notes without any for a moment. */
async function wasFullToday() {
  const since = (await caches.keys()).find((name) => name.startsWith(full))?.slice(full.length);
  return since !== undefined && Math.abs(Date.now() - Number(since)) < 24 * 60 * 60_000;
}

/**
 * Nobody tells how much the device has left, and once that is nothing, Chromium may lose all, the notes too. So the first
 * version holds room for a second one, and each later one takes that of the last but one.
 */
async function makeRoom(cache) {
  // A version that comes back after a faulty one is still here, and is being filled anew.
  const [newest] = (await completeVersions()).filter((name) => name !== own);
  // Among the others may be one that never became complete.
  await dropAllBut([own, newest, used]);
  if (newest) await (await caches.open(newest)).delete('/room');
  else await cache.put('/room', new Response(new Uint8Array(size)));
}

/** One file after the other, so that the student's own requests need not wait. */
async function fetchAll(cache) {
  for (const path of files) {
    if (await cache.match(path)) continue;
    // The others keep their names when their content changes.
    const isNamedByContent = path.startsWith('/assets/');
    const kept = isNamedByContent && (await caches.match(path));
    const response = kept || (await fetch(path, { priority: 'low', cache: isNamedByContent ? 'default' : 'no-cache' }));
    // Some servers send their first page in place of a file that they don't have.
    const isPage = response.headers.get('content-type')?.startsWith('text/html');
    if (!response.ok || isPage) throw new Error(`${path} is missing: ${response.status}`);
    // Whole, so that a network that breaks off is none of the storage's failures.
    await cache.put(path, new Response(await response.arrayBuffer(), response));
  }
  const page = await fetch('/', { cache: 'no-cache' });
  const text = await page.text();
  // A deployment that is only half done sends a page that names files of another version, or says that it is at work.
  const named = [...text.matchAll(/"(\/assets\/[^"]+)"/g)].map(([, path]) => path);
  const isOwn = named.length > 0 && named.every((path) => files.includes(path));
  if (!page.ok || !isOwn) throw new Error('The page is not of this version');
  await cache.put('/', new Response(text, page));
  const [newest] = await numberedVersions();
  await cache.put(complete, new Response(String(newest ? newest.number + 1 : 1)));
}

async function completeVersions() {
  return (await numberedVersions()).map(({ name }) => name);
}

/** The newest first. */
async function numberedVersions() {
  const found = [];
  for (const name of await caches.keys()) {
    const mark = await caches.match(complete, { cacheName: name });
    if (mark) found.push({ name, number: Number(await mark.text()) });
  }
  return found.sort((a, b) => b.number - a.number);
}

async function dropOthers() {
  await dropAllBut([used, ...(await completeVersions()).slice(0, 2)]);
}

async function dropAllBut(kept) {
  for (const name of await caches.keys()) if (!kept.includes(name)) await caches.delete(name);
}

/** The open page gets what the notification carries; without one, the application opens with it. */
async function handOver(payload) {
  const windows = await self.clients.matchAll({ type: 'window', includeUncontrolled: true });
  const pages = windows.filter(({ url }) => !isOfServer(new URL(url).pathname));
  if (pages.length === 0) return self.clients.openWindow(`/?tap=${encodeURIComponent(payload ?? '')}`);
  // Of several tabs only one runs the application, and only it listens.
  for (const page of pages) page.postMessage({ tap: payload });
  return pages[0].focus();
}
