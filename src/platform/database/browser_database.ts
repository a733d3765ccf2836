import { log, workerFailure } from '@/base/log';
import { DatabaseError, type SqlValue } from './database';
import { SharedDatabaseFactory } from './shared_factory';
import type { StatementResult } from './sqlite_file';
import type { SqliteHost } from './sqlite_host';
import type { WorkerAnswer, WorkerRequest } from './worker_protocol';

const lockName = 'databases';
/** A page that is loaded anew finds the lock of its former self still held for a moment. */
const reloadGrace = 500;
/** Under this name a page tells the one that takes its place to have the databases again. */
const returning = 'returns-to-databases';

export class DatabasesInUseError extends Error {
  override readonly name = 'DatabasesInUseError';
  constructor() {
    super('The databases are open in another tab');
  }
}

/** The databases of the application. One tab at a time owns them, from its claim until it is closed. */
export class BrowserDatabaseFactory extends SharedDatabaseFactory {
  /** Runs before the page is loaded anew. A failure keeps it as it is. */
  beforeReload: () => Promise<void> = async () => {};
  readonly #otherTabs = new BroadcastChannel(lockName);
  readonly #returns = isReturning();
  #claim: Promise<boolean> | null = null;

  constructor() {
    const host = new WorkerHost(async () => {
      if (!(await this.claim())) throw new DatabasesInUseError();
    });
    super(host);
    this.#otherTabs.onmessage = () => this.reload().catch((error) => log('❌ 无法让其他标签页继续: ', error));
  }

  /** False when another tab has them. Opening claims by itself, and fails with `DatabasesInUseError`. */
  claim(): Promise<boolean> {
    this.#claim ??= takeLock(AbortSignal.timeout(reloadGrace)).then((taken) => {
      if (!taken) this.#claim = null;
      return taken;
    });
    return this.#claim;
  }

  /** Resolves as soon as the other tab is closed and this one owns the databases. */
  async claimWhenFree(): Promise<void> {
    if (await this.claim()) return;
    this.#claim = takeLock();
    // Another tab has waited longer, but the student is here.
    if (this.#returns) this.askOwner();
    await this.#claim;
  }

  /** Has the tab that owns the databases give way to this one, which waits for them. */
  askOwner(): void {
    this.#otherTabs.postMessage(null);
  }

  /**
   * Loads the page anew as soon as all that has begun is stored. Whether this tab owns the databases or only waits for them:
   * afterwards it waits behind the one that asks, unless it `returns`.
   */
  async reload({ returns = false } = {}): Promise<void> {
    await this.beforeReload();
    if (returns) sessionStorage.setItem(returning, '');
    await this.closeAll().finally(() => location.reload());
  }
}

/** Whether the former page of this tab has said so; it holds for one page only. */
function isReturning(): boolean {
  try {
    const returns = sessionStorage.getItem(returning) !== null;
    sessionStorage.removeItem(returning);
    return returns;
  } catch {
    // Where sites may keep nothing, not even a look is allowed. The first page says so.
    return false;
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
  readonly #worker = this.#startWorker();
  #failure: Error | null = null;
  readonly #pending = new Map<number, Pending>();
  #last = 0;

  constructor(private readonly _beforeStart: () => Promise<void>) {}

  async open(path: string): Promise<number> {
    await this._beforeStart();
    return this.#call('open', [path]);
  }

  run(file: number, sql: string, args: readonly SqlValue[], inTransaction: boolean): Promise<StatementResult> {
    return this.#call('run', [file, sql, args, inTransaction]);
  }

  close(file: number): Promise<void> {
    return this.#call('close', [file]);
  }

  setAside(path: string): Promise<void> {
    return this.#call('setAside', [path]);
  }

  restore(file: number): Promise<boolean> {
    return this.#call('restore', [file]);
  }

  async exists(path: string): Promise<boolean> {
    await this._beforeStart();
    return this.#call('exists', [path]);
  }

  async importBytes(path: string, bytes: Uint8Array): Promise<void> {
    await this._beforeStart();
    return this.#call('importBytes', [path, bytes]);
  }

  async delete(path: string): Promise<void> {
    await this._beforeStart();
    return this.#call('delete', [path]);
  }

  #call<T>(method: keyof SqliteHost, args: unknown[]): Promise<T> {
    return new Promise<T>((resolve, reject) => {
      if (this.#failure) throw this.#failure;
      const number = ++this.#last;
      this.#worker.postMessage([number, method, args] as WorkerRequest);
      this.#pending.set(number, { resolve, reject });
    });
  }

  #startWorker(): Worker {
    const worker = new Worker(new URL('./database_worker.ts', import.meta.url), { type: 'module' });
    worker.addEventListener('message', ({ data: [number, result, failure] }: MessageEvent<WorkerAnswer>) => {
      const { resolve, reject } = this.#pending.get(number)!;
      this.#pending.delete(number);
      if (!failure) resolve(result as never);
      else
        reject(failure.code === null ? new Error(failure.message) : new DatabaseError(failure.message, failure.code));
    });
    worker.addEventListener('error', (event) => {
      this.#failure = new Error(`The database worker failed: ${workerFailure(event).message}`);
      for (const { reject } of this.#pending.values()) reject(this.#failure);
      this.#pending.clear();
    });
    return worker;
  }
}
