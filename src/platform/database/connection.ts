import { log } from '@/base/log';
import { type Database, type DatabaseExecutor, damageNotice, isDamage, mayBeDamage, type SqlValue } from './database';
import type { StatementResult } from './sqlite_file';
import type { SqliteHost } from './sqlite_host';
import { StatementExecutor } from './statement_executor';

/** So many seconds a transaction may do nothing while others wait for it. */
const longestPause = 10;

/**
 * One open file, shared by all who opened its path. Statements go out in the order of the calls; from the beginning of
 * a transaction to its end only its own do, and everything else waits.
 */
export class Connection {
  holders = 0;
  /** Settled when the last transaction in the line has ended. */
  #line: Promise<void> | null = null;
  /** How many statements and transactions wait for it. */
  #waiting = 0;

  constructor(
    private readonly _host: SqliteHost,
    private _file: number,
    readonly path: string,
    /** Opens another file in place of a damaged one. */
    private _renew: (() => Promise<number>) | null = null,
  ) {}

  async run(sql: string, args: readonly SqlValue[]): Promise<StatementResult> {
    if (this.#line) await this.#wait(this.#line);
    const file = this._file;
    try {
      return await this._host.run(file, sql, args, false);
    } catch (error) {
      if (!isDamage(error) && !mayBeDamage(error)) throw error;
      return this.#inLine(async () => {
        await this.#replaceFile(file, error);
        return this._host.run(this._file, sql, args, false);
      });
    }
  }

  /** A transaction that meets damage fails; the next one finds another file. */
  async transaction<T>(work: (transaction: DatabaseExecutor) => Promise<T>): Promise<T> {
    return this.#inLine(async () => {
      try {
        return await this.#commitOrRollBack(work);
      } catch (error) {
        if (!isDamage(error) && !mayBeDamage(error)) throw error;
        await this.#replaceFile(this._file, error);
        throw new Error(damageNotice, { cause: error });
      }
    });
  }

  async close(): Promise<void> {
    if (this.#line) await this.#wait(this.#line);
    await this._host.close(this._file);
  }

  #wait(line: Promise<void>): Promise<void> {
    this.#waiting++;
    line.then(() => this.#waiting--);
    return line;
  }

  async #inLine<T>(work: () => Promise<T>): Promise<T> {
    const previous = this.#line;
    let leave = () => {};
    const line = new Promise<void>((resolve) => {
      leave = resolve;
    });
    this.#line = line;
    await (previous && this.#wait(previous));
    try {
      return await work();
    } finally {
      if (this.#line === line) this.#line = null;
      leave();
    }
  }

  async #isSound(): Promise<boolean> {
    try {
      const { values } = await this._host.run(this._file, 'PRAGMA quick_check(1)', [], false);
      return values[0] === 'ok';
    } catch (error) {
      return !isDamage(error);
    }
  }

  /** Of several statements that meet the damage, the first does this for all. Fails when it can't or needn't be done. */
  async #replaceFile(damaged: number, damage: unknown): Promise<void> {
    if (this._file !== damaged) return;
    if (!this._renew || (mayBeDamage(damage) && (await this.#isSound()))) throw damage;
    log(`❌ 数据库 ${this.path} 已损坏: `, damage);
    const renew = this._renew;
    // Not again and again: what could not be replaced once must wait for the next start.
    this._renew = null;
    this._file = await renew();
    this._renew = renew;
    await this._host.close(damaged).catch((error) => log(`⚠️ 关闭损坏的数据库 ${this.path} 失败: `, error));
  }

  async #commitOrRollBack<T>(work: (transaction: DatabaseExecutor) => Promise<T>): Promise<T> {
    const transaction = new TransactionExecutor(this._host, this._file);
    await this._host.run(this._file, 'BEGIN EXCLUSIVE', [], false);
    try {
      const result = await this.#unlessStuck(transaction, work(transaction));
      transaction.end();
      await this._host.run(this._file, 'COMMIT', [], true);
      return result;
    } catch (error) {
      transaction.end();
      // Fails when SQLite has rolled back by itself, which is as good.
      await this._host.run(this._file, 'ROLLBACK', [], true).catch(() => {});
      throw error;
    }
  }

  /**
   * A callback that calls the database object waits for the line that its own transaction holds, and would hold up
   * everybody for ever.
   */
  async #unlessStuck<T>(transaction: TransactionExecutor, work: Promise<T>): Promise<T> {
    let second: ReturnType<typeof setTimeout> | undefined;
    const findStuck = async () => {
      let pause = 0;
      while (pause < longestPause) {
        await new Promise((resolve) => {
          second = setTimeout(resolve, 1000);
        });
        pause = transaction.isBusy || this.#waiting === 0 ? 0 : pause + 1;
      }
      throw new Error(`A transaction on "${this.path}" waits for something else than its own executor`);
    };
    try {
      return await Promise.race([work, findStuck()]);
    } finally {
      clearTimeout(second);
    }
  }
}

class TransactionExecutor extends StatementExecutor {
  #ended = false;
  #running = 0;

  constructor(
    private readonly _host: SqliteHost,
    private readonly _file: number,
  ) {
    super();
  }

  get isBusy(): boolean {
    return this.#running > 0;
  }

  end(): void {
    this.#ended = true;
  }

  protected override async run(sql: string, args: readonly SqlValue[]): Promise<StatementResult> {
    if (this.#ended) throw new Error(`The transaction has ended: ${sql}`);
    this.#running++;
    try {
      return await this._host.run(this._file, sql, args, true);
    } finally {
      this.#running--;
    }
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
