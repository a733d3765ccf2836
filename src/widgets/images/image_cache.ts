import { useEffect, useState } from 'react';
import { log } from '@/base/log';
import { registry } from '@/core/registry';
import { AppFiles } from '@/platform/files';
import { ImageCodec } from '@/platform/image_codec';

interface Entry {
  url: Promise<string>;
  size: number;
  users: number;
}

/** In pixels, enough for a picture in a list on any phone. */
const smallSide = 1024;

const smallKey = (path: string) => `small ${path}`;

/**
 * Addresses under which views show the application's picture files. What nobody shows is given up, the longest unused
 * first, when all together grow beyond the limit; an address on the screen never is.
 */
export class ImageCache {
  /** The last used stands last. */
  readonly #entries = new Map<string, Entry>();
  #lastCopy: Promise<unknown> = Promise.resolve();

  constructor(private readonly _limit: number) {}

  /** The address stays valid until it is released. Once drawn, a photo takes several times the memory of its small copy. */
  use(path: string, isSmall = false): { url: Promise<string>; release: () => void } {
    const key = isSmall ? smallKey(path) : path;
    const entry =
      this.#entries.get(key) ??
      this.#open(key, isSmall ? (entry) => this.#copyInTurn(path, entry) : () => fileOf(path));
    this.#entries.delete(key);
    this.#entries.set(key, entry);
    entry.users += 1;
    let isReleased = false;
    const release = () => {
      if (isReleased) return;
      isReleased = true;
      entry.users -= 1;
      if (this.#entries.get(key) !== entry) this.#revoke(entry);
      this.#trim(this._limit);
    };
    return { url: entry.url, release };
  }

  /** Reads the file anew at the next use. */
  forget(path: string): void {
    this.#drop(path);
    this.#drop(smallKey(path));
  }

  /** Gives up everything that is not on the screen. */
  clear(): void {
    this.#trim(-1);
  }

  #open(key: string, read: (entry: Entry) => Promise<Blob>): Entry {
    const entry: Entry = { url: Promise.resolve(''), size: 0, users: 0 };
    entry.url = read(entry).then((blob) => {
      entry.size = blob.size;
      return URL.createObjectURL(blob);
    });
    entry.url.catch(() => {
      if (this.#entries.get(key) === entry) this.#entries.delete(key);
    });
    return entry;
  }

  /**
   * Several large photos at once can exhaust a phone's memory. A fast fling passes dozens: of those that are gone when
   * their turn comes, none is copied.
   */
  #copyInTurn(path: string, entry: Entry): Promise<Blob> {
    return new Promise((resolve, reject) => {
      this.#lastCopy = this.#lastCopy.then(() => {
        if (entry.users > 0) return smallCopyOf(path).then(resolve, reject);
        if (this.#entries.get(smallKey(path)) === entry) this.#entries.delete(smallKey(path));
      });
    });
  }

  #drop(key: string): void {
    const entry = this.#entries.get(key);
    this.#entries.delete(key);
    if (entry) this.#revoke(entry);
  }

  #trim(limit: number): void {
    let total = 0;
    for (const entry of this.#entries.values()) total += entry.size;
    for (const [key, entry] of this.#entries) {
      if (total <= limit) return;
      if (entry.users > 0) continue;
      total -= entry.size;
      this.#drop(key);
    }
  }

  #revoke(entry: Entry): void {
    if (entry.users === 0) entry.url.then(URL.revokeObjectURL, () => {});
  }
}

const fileOf = (path: string) => registry.find(AppFiles).blob(path);

async function smallCopyOf(path: string): Promise<Blob> {
  const bytes = await registry.find(ImageCodec).encode(await fileOf(path), { longestSide: smallSide, quality: 80 });
  return new Blob([bytes as Uint8Array<ArrayBuffer>], { type: 'image/jpeg' });
}

export const imageCache = new ImageCache(52_428_800);

export interface ImageAddress {
  url: string | null;
  isMissing: boolean;
}

const nothing = { path: null, url: null, isMissing: false };

/** The address of a picture file, or of its small copy, for as long as the view shows it; without a path it waits. */
export function useImageAddress(path: string | null, isSmall = false): ImageAddress {
  const [found, setFound] = useState<ImageAddress & { path: string | null }>(nothing);
  useEffect(() => {
    if (!path) return;
    const use = imageCache.use(path, isSmall);
    let isCurrent = true;
    use.url.then(
      (url) => isCurrent && setFound({ path, url, isMissing: false }),
      (error) => {
        log('❌ 图片加载失败: ', error);
        if (isCurrent) setFound({ path, url: null, isMissing: true });
      },
    );
    return () => {
      isCurrent = false;
      use.release();
      setFound(nothing);
    };
  }, [path, isSmall]);
  return found.path === path ? found : nothing;
}
