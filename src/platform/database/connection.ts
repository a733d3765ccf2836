import { log } from '@/base/log';
import { type Database, type DatabaseExecutor, damageNotice, isDamage, type SqlValue } from './database';
import type { StatementResult } from './sqlite_file';
import type { SqliteHost } from './sqlite_host';
import { StatementExecutor } from './statement_executor';

const longTransaction = 10_000;
let transactions = 0;

/**
 * One open file, shared by all who opened its path. Statements go out in the order of the calls; from the beginning of
 * a transaction to its end only its own do, and everything else waits.
 */
export class Connection {
  holders = 0;
  /** Settled when the last transaction in the line has ended. */
  #line: Promise<void> | null = null;
  /** The name of the function on whose call stack the running transaction's callback lies. */
  #running: string | null = null;

  constructor(
    private readonly _host: SqliteHost,
    private _file: number,
    readonly path: string,
    /** Opens another file in place of a damaged one. */
    private _renew: (() => Promise<number>) | null = null,
  ) {}

  async run(sql: string, args: readonly SqlValue[]): Promise<StatementResult> {
    this.refuseInside();
    if (this.#line) await this.#line;
    const file = this._file;
    try {
      return await this._host.run(file, sql, args, false);
    } catch (error) {
      if (!isDamage(error)) throw error;
      await this.#inLine(() => this.#replaceFile(file, error));
      return this._host.run(this._file, sql, args, false);
    }
  }

  /** A transaction that meets damage fails; the next one finds another file. */
  async transaction<T>(work: (transaction: DatabaseExecutor) => Promise<T>): Promise<T> {
    this.refuseInside();
    return this.#inLine(async () => {
      const name = `transaction_${++transactions}_`;
      const watch = setTimeout(() => log(`⏳ 数据库事务超过10秒未结束: ${this.path}`), longTransaction);
      try {
        return await this.#commitOrRollBack(name, work);
      } catch (error) {
        if (!isDamage(error)) throw error;
        await this.#replaceFile(this._file, error);
        throw new Error(damageNotice, { cause: error });
      } finally {
        clearTimeout(watch);
      }
    });
  }

  async close(): Promise<void> {
    await this.#line;
    await this._host.close(this._file);
  }

  /**
   * Whoever waits inside a transaction for the line that this very transaction holds waits for ever. Chromium and
   * Node.js know across every `await` who is waiting for whom, and tell it in the call stack.
   */
  refuseInside(): void {
    if (this.#running !== null && isCalledBy(this.#running)) {
      throw new Error(`Inside a transaction on "${this.path}" only its own executor may be used`);
    }
  }

  async #inLine<T>(work: () => Promise<T>): Promise<T> {
    const previous = this.#line;
    let leave = () => {};
    const line = new Promise<void>((resolve) => {
      leave = resolve;
    });
    this.#line = line;
    await previous;
    try {
      return await work();
    } finally {
      if (this.#line === line) this.#line = null;
      leave();
    }
  }

  /** Of several statements that meet the damage, the first does this for all. Fails when it can't be done. */
  async #replaceFile(damaged: number, damage: unknown): Promise<void> {
    if (this._file !== damaged) return;
    if (!this._renew) throw damage;
    log(`❌ 数据库 ${this.path} 已损坏: `, damage);
    const renew = this._renew;
    // Not again and again: what could not be replaced once must wait for the next start.
    this._renew = null;
    this._file = await renew();
    this._renew = renew;
    await this._host.close(damaged).catch((error) => log(`⚠️ 关闭损坏的数据库 ${this.path} 失败: `, error));
  }

  async #commitOrRollBack<T>(name: string, work: (transaction: DatabaseExecutor) => Promise<T>): Promise<T> {
    const transaction = new TransactionExecutor(this._host, this._file);
    await this._host.run(this._file, 'BEGIN EXCLUSIVE', [], false);
    this.#running = name;
    try {
      const callback = { [name]: async () => await work(transaction) }[name]!;
      const result = await callback();
      transaction.end();
      await this._host.run(this._file, 'COMMIT', [], true);
      return result;
    } catch (error) {
      transaction.end();
      // Fails when SQLite has rolled back by itself, which is as good.
      await this._host.run(this._file, 'ROLLBACK', [], true).catch(() => {});
      throw error;
    } finally {
      this.#running = null;
    }
  }
}

class TransactionExecutor extends StatementExecutor {
  #ended = false;

  constructor(
    private readonly _host: SqliteHost,
    private readonly _file: number,
  ) {
    super();
  }

  end(): void {
    this.#ended = true;
  }

  protected override async run(sql: string, args: readonly SqlValue[]): Promise<StatementResult> {
    if (this.#ended) throw new Error(`The transaction has ended: ${sql}`);
    return this._host.run(this._file, sql, args, true);
  }
}

/** Reads the names of the calls alone: writing the stack out as a text would look up a place in the sources for each. */
function isCalledBy(name: string): boolean {
  const { stackTraceLimit, prepareStackTrace } = Error;
  Error.stackTraceLimit = Number.POSITIVE_INFINITY;
  Error.prepareStackTrace = (_, calls) => calls.some((call) => call.getFunctionName() === name);
  try {
    return new Error().stack as unknown as boolean;
  } finally {
    Error.stackTraceLimit = stackTraceLimit;
    Error.prepareStackTrace = prepareStackTrace;
  }
}

/** One holder's share of a connection. */
export class DatabaseHandle extends StatementExecutor implements Database {
  #open = true;

  constructor(
    private readonly _connection: Connection,
    private readonly _release: () => Promise<void>,
  ) {
    super();
  }

  get path(): string {
    return this._connection.path;
  }

  get isOpen(): boolean {
    return this.#open;
  }

  async transaction<T>(work: (transaction: DatabaseExecutor) => Promise<T>): Promise<T> {
    this.#refuseClosed();
    return this._connection.transaction(work);
  }

  async close(): Promise<void> {
    if (!this.#open) return;
    this._connection.refuseInside();
    this.#open = false;
    await this._release();
  }

  protected override async run(sql: string, args: readonly SqlValue[]): Promise<StatementResult> {
    this.#refuseClosed();
    return this._connection.run(sql, args);
  }

  #refuseClosed(): void {
    if (!this.#open) throw new Error(`The database "${this.path}" is closed`);
  }
}
