/*
 * Lets all who open one path share a single connection, and puts a fresh file in place of a
 * damaged one. Opening, release, import and deletion pass through a queue per path, so for one
 * path they never see each other half done. A file is first prepared with the caller's hooks and
 * version steps, and only then does its connection enter the shared map. If the preparation fails
 * through damage and a version was given, the file is set aside and a new one goes through the
 * same preparation.
 */
import { log } from '@/base/log';
import { Connection, DatabaseHandle } from './connection';
import { type Database, DatabaseFactory, isDamage, mayBeDamage, type OpenOptions } from './database';
import type { SqliteHost } from './sqlite_host';

/**
 * What opens one path, closes it or replaces its file happens one after the other. Where SQLite can't read a file that
 * has a version, a new one takes its place, with all that can still be read; the damaged one is kept.
 */
export class SharedDatabaseFactory extends DatabaseFactory {
  /** Hears of each file that was damaged. */
  onRestored: (path: string) => void = () => {};
  readonly #connections = new Map<string, Connection>();
  readonly #lines = new Map<string, Promise<unknown>>();

  constructor(private readonly _host: SqliteHost) {
    super();
  }

  override open(path: string, options: OpenOptions = {}): Promise<Database> {
    return this.#inLine(path, async () => {
      // A connection that is already there is shared as it is: the hooks and the version of a
      // later open are not looked at.
      let connection = this.#connections.get(path);
      if (!connection) {
        const file = await this.#openFile(path, options);
        // Without a version `onCreate` never runs, so nothing could build the tables of a
        // replacement.
        const renew = options.version === undefined ? null : () => this.#replaceFile(path, options);
        connection = new Connection(this._host, file, path, renew);
        this.#connections.set(path, connection);
      }
      connection.holders++;
      const shared = connection;
      return new DatabaseHandle(shared, () => this.#release(shared));
    });
  }

  override exists(path: string): Promise<boolean> {
    return this.#inLine(path, () => this._host.exists(path));
  }

  override importBytes(path: string, bytes: Uint8Array): Promise<void> {
    return this.#inLine(path, async () => {
      this.#refuseOpen(path);
      await this._host.importBytes(path, bytes);
    });
  }

  override delete(path: string): Promise<void> {
    return this.#inLine(path, async () => {
      this.#refuseOpen(path);
      await this._host.delete(path);
    });
  }

  /** For the end of the page: what has begun is finished first. */
  async closeAll(): Promise<void> {
    await Promise.all([...this.#connections.values()].map((connection) => connection.close()));
  }

  #release(connection: Connection): Promise<void> {
    // An open queued earlier raises the count first: 1 becomes 2, then 1 again, and the connection
    // stays.
    return this.#inLine(connection.path, async () => {
      if (--connection.holders > 0) return;
      // Removed before closing, so that a failing close leaves no dead connection for the next
      // open.
      this.#connections.delete(connection.path);
      await connection.close();
    });
  }

  async #openFile(path: string, options: OpenOptions, isSecondTry = false): Promise<number> {
    try {
      return await this.#prepareFile(path, options);
    } catch (error) {
      // An error that only may mean damage earns one more try with the file opened anew.
      if (mayBeDamage(error) && !isSecondTry) return this.#openFile(path, options, true);
      if (options.version === undefined || !(isDamage(error) || mayBeDamage(error))) throw error;
      log(`❌ 数据库 ${path} 已损坏: `, error);
      return this.#replaceFile(path, options);
    }
  }

  async #replaceFile(path: string, options: OpenOptions): Promise<number> {
    await this._host.setAside(path);
    const file = await this.#prepareFile(path, options);
    this.onRestored(path);
    return file;
  }

  async #prepareFile(path: string, options: OpenOptions): Promise<number> {
    const file = await this._host.open(path);
    const database = new DatabaseHandle(new Connection(this._host, file, path), async () => {});
    try {
      await options.onConfigure?.(database);
      if (options.version !== undefined) await this.#bringToVersion(database, file, options.version, options);
      await options.onOpen?.(database);
      return file;
    } catch (error) {
      // The caller never gets the number when this fails, so nobody else could close the file.
      await this._host.close(file);
      throw error;
    }
  }

  async #bringToVersion(database: Database, file: number, version: number, options: OpenOptions) {
    const [row] = await database.rawQuery('PRAGMA user_version');
    const stored = row!.user_version as number;
    if (stored === version) return;
    await database.transaction(async (transaction) => {
      // With version 5, a stored 0 creates, a stored 2 upgrades from 2 to 5, and a stored 7 runs
      // no hook but is set to 5.
      if (stored === 0) {
        // Runs a second time after a restore, so it must cope with tables that it has already
        // made.
        await options.onCreate?.(transaction, version);
        // In the same transaction: should the application end in the middle, the next start begins anew.
        if (await this._host.restore(file)) await options.onCreate?.(transaction, version);
      } else if (stored < version) {
        await options.onUpgrade?.(transaction, stored, version);
      }
      await transaction.execute(`PRAGMA user_version = ${Math.trunc(version)}`);
    });
  }

  #refuseOpen(path: string): void {
    if (this.#connections.has(path)) throw new Error(`The database "${path}" is open`);
  }

  #inLine<T>(path: string, work: () => Promise<T>): Promise<T> {
    // Work must not wait for another call in the same line, a hook that opens its own path
    // included: it would wait for itself.
    const result = (this.#lines.get(path) ?? Promise.resolve()).then(work);
    // Fulfils even when the work fails, so the next in line still starts; the caller gets the
    // error through `result`.
    const settled = result.then(
      () => {},
      () => {},
    );
    this.#lines.set(path, settled);
    return result;
  }
}
