import { randomBytes } from 'node:crypto';
import { accessSync, appendFileSync, constants, rmSync, statfsSync, statSync, truncateSync } from 'node:fs';
import { dirname } from 'node:path';
import { log } from '@/base/log';

const size = 4 * 1024 * 1024;
/** Enough for a lock and a change. Whoever has filled the disk takes what is left of it. */
const portion = size / 16;

/**
 * A file that keeps some room on the disk. Without any, SQLite can't even read, since each time it makes a lock beside its
 * own file.
 */
export class Reserve {
  readonly #path: string;

  constructor(dataFile: string) {
    this.#path = `${dataFile}.reserve`;
    try {
      accessSync(this.#path, constants.W_OK);
    } catch {
      // There is none, or it belongs to another user, as after a start with "sudo".
      rmSync(this.#path, { force: true });
    }
  }

  isDiskFull(): boolean {
    const left = this.#size();
    const isFull = !this.#grow(portion);
    if (!isFull) truncateSync(this.#path, left);
    return isFull;
  }

  /** Gives a portion back to the disk, if one is left. */
  release(): boolean {
    const left = this.#size();
    if (left > 0) truncateSync(this.#path, Math.max(0, left - portion));
    return left > 0;
  }

  /** Makes it whole, if the disk has room for that and more. */
  fill(): boolean {
    const missing = size - this.#size();
    if (missing > 0 && !this.#grow(missing + size)) return false;
    truncateSync(this.#path, size);
    return true;
  }

  /** All or nothing. */
  #grow(bytes: number): boolean {
    const before = this.#size();
    const { bavail, bsize } = statfsSync(dirname(this.#path));
    if (bavail * bsize < bytes) return false;
    try {
      // Some disks make next to nothing of a million equal bytes.
      appendFileSync(this.#path, randomBytes(bytes), { mode: 0o600 });
      return true;
    } catch (error) {
      // What one user may store can be less than what the disk holds.
      log('⚠️ 磁盘空间不足: ', error);
      if (this.#size() > before) truncateSync(this.#path, before);
      return false;
    }
  }

  #size(): number {
    return statSync(this.#path, { throwIfNoEntry: false })?.size ?? 0;
  }
}
