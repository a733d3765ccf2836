import { log } from '@/base/log';
import { DatabaseError, type SqlValue } from './database';
import { SharedDatabaseFactory } from './shared_factory';
import type { StatementResult } from './sqlite_file';
import type { SqliteHost } from './sqlite_host';
import type { WorkerAnswer, WorkerRequest } from './worker_protocol';

const lockName = 'databases';
/** A page that is loaded anew finds the lock of its former self still held for a moment. */
const reloadGrace = 500;

export class DatabasesInUseError extends Error {
  override readonly name = 'DatabasesInUseError';
  constructor() {
    super('The databases are open in another tab');
  }
}

/** The databases of the application. One tab at a time owns them, from its claim until it is closed. */
export class BrowserDatabaseFactory extends SharedDatabaseFactory {
  private _claim: Promise<boolean> | null = null;

  constructor() {
    const host = new WorkerHost(async () => {
      if (!(await this.claim())) throw new DatabasesInUseError();
    });
    super(host);
  }

  /** False when another tab has them. Opening claims by itself, and fails with `DatabasesInUseError`. */
  claim(): Promise<boolean> {
    this._claim ??= takeLock(AbortSignal.timeout(reloadGrace)).then((taken) => {
      if (!taken) this._claim = null;
      return taken;
    });
    return this._claim;
  }

  /** Resolves as soon as the other tab is closed and this one owns the databases. */
  async claimWhenFree(): Promise<void> {
    if (await this.claim()) return;
    this._claim = takeLock();
    await this._claim;
  }
}

/** Holds the lock for as long as the page lives. */
function takeLock(signal?: AbortSignal): Promise<boolean> {
  return new Promise((resolve, reject) => {
    const held = () => {
      resolve(true);
      navigator.storage.persist().then((kept) => kept || log('⚠️ 浏览器未承诺长期保存数据'));
      return new Promise<void>(() => {});
    };
    navigator.locks.request(lockName, { signal }, held).catch((error) => {
      if (signal?.aborted) resolve(false);
      else reject(error);
    });
  });
}

type Pending = { resolve(result: never): void; reject(error: Error): void };

/** Passes the calls on to the worker that owns the files. */
class WorkerHost implements SqliteHost {
  /** Starts at once: it reads SQLite in while the application prepares itself, but touches no file before the claim. */
  private readonly _worker = this._startWorker();
  private _failure: Error | null = null;
  private readonly _pending = new Map<number, Pending>();
  private _last = 0;

  constructor(private readonly _beforeStart: () => Promise<void>) {}

  async open(path: string): Promise<number> {
    await this._beforeStart();
    return this._call('open', [path]);
  }

  run(file: number, sql: string, args: readonly SqlValue[], inTransaction: boolean): Promise<StatementResult> {
    return this._call('run', [file, sql, args, inTransaction]);
  }

  close(file: number): Promise<void> {
    return this._call('close', [file]);
  }

  setAside(path: string): Promise<void> {
    return this._call('setAside', [path]);
  }

  restore(file: number): Promise<boolean> {
    return this._call('restore', [file]);
  }

  async exists(path: string): Promise<boolean> {
    await this._beforeStart();
    return this._call('exists', [path]);
  }

  async importBytes(path: string, bytes: Uint8Array): Promise<void> {
    await this._beforeStart();
    return this._call('importBytes', [path, bytes]);
  }

  async delete(path: string): Promise<void> {
    await this._beforeStart();
    return this._call('delete', [path]);
  }

  private _call<T>(method: keyof SqliteHost, args: unknown[]): Promise<T> {
    return new Promise<T>((resolve, reject) => {
      if (this._failure) throw this._failure;
      const number = ++this._last;
      this._worker.postMessage([number, method, args] as WorkerRequest);
      this._pending.set(number, { resolve, reject });
    });
  }

  private _startWorker(): Worker {
    const worker = new Worker(new URL('./database_worker.ts', import.meta.url), { type: 'module' });
    worker.addEventListener('message', ({ data: [number, result, failure] }: MessageEvent<WorkerAnswer>) => {
      const { resolve, reject } = this._pending.get(number)!;
      this._pending.delete(number);
      if (!failure) resolve(result as never);
      else
        reject(failure.code === null ? new Error(failure.message) : new DatabaseError(failure.message, failure.code));
    });
    worker.addEventListener('error', (event) => {
      this._failure = new Error(`The database worker failed: ${event.message}`);
      for (const { reject } of this._pending.values()) reject(this._failure);
      this._pending.clear();
    });
    return worker;
  }
}
