import { useEffect, useState } from 'react';
import { log } from '@/base/log';
import { registry } from '@/core/registry';
import { AppFiles } from '@/platform/files';

interface Entry {
  url: Promise<string>;
  size: number;
  users: number;
}

/**
 * Addresses under which views show the application's picture files. What nobody shows is given up, the longest unused
 * first, when all together grow beyond the limit; an address on the screen never is.
 */
export class ImageCache {
  /** The last used stands last. */
  private readonly _entries = new Map<string, Entry>();

  constructor(private readonly _limit: number) {}

  /** The address stays valid until it is released. */
  use(path: string): { url: Promise<string>; release: () => void } {
    const entry = this._entries.get(path) ?? this._open(path);
    this._entries.delete(path);
    this._entries.set(path, entry);
    entry.users += 1;
    let isReleased = false;
    const release = () => {
      if (isReleased) return;
      isReleased = true;
      entry.users -= 1;
      if (this._entries.get(path) !== entry) this._revoke(entry);
      this._trim(this._limit);
    };
    return { url: entry.url, release };
  }

  /** Reads the file anew at the next use. */
  forget(path: string): void {
    const entry = this._entries.get(path);
    this._entries.delete(path);
    if (entry) this._revoke(entry);
  }

  /** Gives up everything that is not on the screen. */
  clear(): void {
    this._trim(-1);
  }

  private _open(path: string): Entry {
    const entry: Entry = { url: Promise.resolve(''), size: 0, users: 0 };
    entry.url = registry
      .find(AppFiles)
      .blob(path)
      .then((blob) => {
        entry.size = blob.size;
        return URL.createObjectURL(blob);
      });
    entry.url.catch(() => {
      if (this._entries.get(path) === entry) this._entries.delete(path);
    });
    return entry;
  }

  private _trim(limit: number): void {
    let total = 0;
    for (const entry of this._entries.values()) total += entry.size;
    for (const [path, entry] of this._entries) {
      if (total <= limit) return;
      if (entry.users > 0) continue;
      total -= entry.size;
      this.forget(path);
    }
  }

  private _revoke(entry: Entry): void {
    if (entry.users === 0) entry.url.then(URL.revokeObjectURL, () => {});
  }
}

export const imageCache = new ImageCache(52_428_800);

export interface ImageAddress {
  url: string | null;
  isMissing: boolean;
}

const nothing = { path: null, url: null, isMissing: false };

/** The address of a picture file for as long as the view shows it; without a path it waits. */
export function useImageAddress(path: string | null): ImageAddress {
  const [found, setFound] = useState<ImageAddress & { path: string | null }>(nothing);
  useEffect(() => {
    if (!path) return;
    const use = imageCache.use(path);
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
  }, [path]);
  return found.path === path ? found : nothing;
}
