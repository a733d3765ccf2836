/*
 * Checks when ImageCache shares, rereads and gives up picture addresses, and what
 * ImageProcessingUtils does on top of it. URL.revokeObjectURL is replaced by a recorder, so the
 * list of revoked addresses shows what was given up and in which order. Revoking waits for the
 * entry's promise, which is why the tests wait for it with vi.waitFor. The test on tracking works
 * on the shared imageCache, those before it on caches of their own.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { registry } from '@/core/registry';
import { MemoryFiles } from '@/platform/files';
import { ImageCodec } from '@/platform/image_codec';
import { testWorld } from '@/testing/test_world';
import { ImageCache, imageCache } from './image_cache';
import { ImageProcessingUtils } from './image_processing_utils';

let files: MemoryFiles;
let revoked: string[];

beforeEach(async () => {
  files = (await testWorld({ expectedErrors: /File not found/ })).find(MemoryFiles);
  // At 40 bytes each, two files fit into a limit of 100, and three, with 120, do not.
  for (const name of ['a', 'b', 'c']) await files.write(`documents/${name}`, new Uint8Array(40));
  revoked = [];
  vi.spyOn(URL, 'revokeObjectURL').mockImplementation((url) => void revoked.push(url));
});

test('beyond the limit the longest unused goes first, and never what is on the screen', async () => {
  const cache = new ImageCache(100);
  const a = cache.use('documents/a');
  const b = cache.use('documents/b');
  const c = cache.use('documents/c');
  const [urlA, urlB, urlC] = await Promise.all([a.url, b.url, c.url]);
  // This second use is never released, so c still has a user after c.release() and outlasts
  // clear().
  expect(await cache.use('documents/c').url).toBe(urlC);
  // a has gone unused longer but is still shown, so b goes, and the remaining 80 bytes fit.
  b.release();
  await vi.waitFor(() => expect(revoked).toEqual([urlB]));
  a.release();
  c.release();
  cache.clear();
  await vi.waitFor(() => expect(revoked).toEqual([urlB, urlA]));
});

test('a forgotten picture keeps its address until it leaves the screen, and a missing one can appear later', async () => {
  const cache = new ImageCache(100);
  const old = cache.use('documents/a');
  const url = await old.url;
  cache.forget('documents/a');
  expect(await cache.use('documents/a').url).not.toBe(url);
  expect(revoked).toEqual([]);
  old.release();
  await vi.waitFor(() => expect(revoked).toEqual([url]));

  // A failed read removes its own entry, so the next use reads the file again instead of repeating
  // the failure.
  await expect(cache.use('documents/later').url).rejects.toThrow('File not found');
  await files.write('documents/later', new Uint8Array(1));
  await cache.use('documents/later').url;
});

test('small copies are made one by one, and none of what is gone when its turn comes', async () => {
  const cache = new ImageCache(100);
  const copied: number[] = [];
  // Each call of encode puts its own resolve here, so finish() ends the copy that is under way.
  let finish = () => {};
  vi.spyOn(registry.find(ImageCodec), 'encode').mockImplementation(async (image) => {
    copied.push(image.size);
    await new Promise<void>((resolve) => {
      finish = resolve;
    });
    return new Uint8Array(1);
  });
  for (const [name, size] of Object.entries({ a: 1, b: 2, c: 3 })) {
    await files.write(`documents/${name}`, new Uint8Array(size));
  }
  const [a, b, c] = ['a', 'b', 'c'].map((name) => cache.use(`documents/${name}`, true));
  await vi.waitFor(() => expect(copied).toEqual([1]));
  // b is released while a is still being copied. At its turn it has no users, and its url never
  // settles, so nothing here may await it.
  b!.release();
  finish();
  await a!.url;
  await vi.waitFor(() => expect(copied).toEqual([1, 3]));
  finish();
  await c!.url;
  const again = cache.use('documents/b', true);
  await vi.waitFor(() => expect(copied).toEqual([1, 3, 2]));
  finish();
  expect(await again.url).not.toBe(await cache.use('documents/b').url);
});

test('one tracked picture too many gives up all that are not shown', async () => {
  await ImageProcessingUtils.preloadImage('documents/a');
  await ImageProcessingUtils.preloadImage('documents/missing');
  const shown = imageCache.use('documents/b');
  await shown.url;
  // With a tracked by the preload, 29 more make 30, which is still allowed. Tracking a again adds
  // nothing to the set, and b is the 31st; the missing file was never tracked.
  for (let index = 0; index < 29; index++) ImageProcessingUtils.trackLoadedImage(`documents/${index}`);
  ImageProcessingUtils.trackLoadedImage('documents/a');
  expect(revoked).toHaveLength(0);
  ImageProcessingUtils.trackLoadedImage('documents/b');
  await vi.waitFor(() => expect(revoked).toHaveLength(1));
  shown.release();
});

test('a large photo becomes Base64', async () => {
  // One byte more than a multiple of three, so the padding is covered as well, and index % 256
  // brings in every byte value.
  const photo = Uint8Array.from({ length: 300_001 }, (_, index) => index % 256);
  await files.write('documents/photo', photo);
  expect(await ImageProcessingUtils.imageToBase64('documents/photo')).toBe(Buffer.from(photo).toString('base64'));
  await expect(ImageProcessingUtils.imageToBase64('documents/missing')).rejects.toThrow('File not found');
});
