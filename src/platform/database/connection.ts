import { log } from '@/base/log';
import type { Database, DatabaseExecutor, SqlValue } from './database';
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
  private _line: Promise<void> | null = null;
  /** The name of the function on whose call stack the running transaction's callback lies. */
  private _running: string | null = null;

  constructor(
    private readonly _host: SqliteHost,
    private readonly _file: number,
    readonly path: string,
  ) {}

  async run(sql: string, args: readonly SqlValue[]): Promise<StatementResult> {
    this.refuseInside();
    if (this._line) await this._line;
    return this._host.run(this._file, sql, args, false);
  }

  async transaction<T>(work: (transaction: DatabaseExecutor) => Promise<T>): Promise<T> {
    this.refuseInside();
    const previous = this._line;
    let leave = () => {};
    const line = new Promise<void>((resolve) => {
      leave = resolve;
    });
    this._line = line;
    await previous;
    const name = `transaction_${++transactions}_`;
    const watch = setTimeout(() => log(`⏳ 数据库事务超过10秒未结束: ${this.path}`), longTransaction);
    try {
      return await this._commitOrRollBack(name, work);
    } finally {
      clearTimeout(watch);
      if (this._line === line) this._line = null;
      leave();
    }
  }

  async close(): Promise<void> {
    await this._line;
    await this._host.close(this._file);
  }

  /**
   * Whoever waits inside a transaction for the line that this very transaction holds waits for ever. Chromium and
   * Node.js know across every `await` who is waiting for whom, and tell it in the call stack.
   */
  refuseInside(): void {
    if (this._running === null) return;
    const limit = Error.stackTraceLimit;
    Error.stackTraceLimit = Number.POSITIVE_INFINITY;
    const { stack } = new Error();
    Error.stackTraceLimit = limit;
    if (stack?.includes(this._running)) {
      throw new Error(`Inside a transaction on "${this.path}" only its own executor may be used`);
    }
  }

  private async _commitOrRollBack<T>(name: string, work: (transaction: DatabaseExecutor) => Promise<T>): Promise<T> {
    const transaction = new TransactionExecutor(this._host, this._file);
    await this._host.run(this._file, 'BEGIN EXCLUSIVE', [], false);
    this._running = name;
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
      this._running = null;
    }
  }
}

class TransactionExecutor extends StatementExecutor {
  private _ended = false;

  constructor(
    private readonly _host: SqliteHost,
    private readonly _file: number,
  ) {
    super();
  }

  end(): void {
    this._ended = true;
  }

  protected override async run(sql: string, args: readonly SqlValue[]): Promise<StatementResult> {
    if (this._ended) throw new Error(`The transaction has ended: ${sql}`);
    return this._host.run(this._file, sql, args, true);
  }
}

/** One holder's share of a connection. */
export class DatabaseHandle extends StatementExecutor implements Database {
  private _open = true;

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
    return this._open;
  }

  async transaction<T>(work: (transaction: DatabaseExecutor) => Promise<T>): Promise<T> {
    this._refuseClosed();
    return this._connection.transaction(work);
  }

  async close(): Promise<void> {
    if (!this._open) return;
    this._connection.refuseInside();
    this._open = false;
    await this._release();
  }

  protected override async run(sql: string, args: readonly SqlValue[]): Promise<StatementResult> {
    this._refuseClosed();
    return this._connection.run(sql, args);
  }

  private _refuseClosed(): void {
    if (!this._open) throw new Error(`The database "${this.path}" is closed`);
  }
}
