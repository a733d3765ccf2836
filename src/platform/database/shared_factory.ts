import { Connection, DatabaseHandle } from './connection';
import { type Database, type DatabaseExecutor, DatabaseFactory, type OpenOptions } from './database';
import type { SqliteHost } from './sqlite_host';

/** What opens one path, closes it or replaces its file happens one after the other. */
export class SharedDatabaseFactory extends DatabaseFactory {
  private readonly _connections = new Map<string, Connection>();
  private readonly _lines = new Map<string, Promise<unknown>>();

  constructor(private readonly _host: SqliteHost) {
    super();
  }

  override open(path: string, options: OpenOptions = {}): Promise<Database> {
    return this._inLine(path, async () => {
      let connection = this._connections.get(path);
      if (!connection) {
        connection = await this._openFile(path, options);
        this._connections.set(path, connection);
      }
      connection.holders++;
      const shared = connection;
      return new DatabaseHandle(shared, () => this._release(shared));
    });
  }

  override exists(path: string): Promise<boolean> {
    return this._inLine(path, () => this._host.exists(path));
  }

  override importBytes(path: string, bytes: Uint8Array): Promise<void> {
    return this._inLine(path, async () => {
      this._refuseOpen(path);
      await this._host.importBytes(path, bytes);
    });
  }

  override delete(path: string): Promise<void> {
    return this._inLine(path, async () => {
      this._refuseOpen(path);
      await this._host.delete(path);
    });
  }

  private _release(connection: Connection): Promise<void> {
    return this._inLine(connection.path, async () => {
      if (--connection.holders > 0) return;
      this._connections.delete(connection.path);
      await connection.close();
    });
  }

  private async _openFile(path: string, options: OpenOptions): Promise<Connection> {
    const connection = new Connection(this._host, await this._host.open(path), path);
    const database = new DatabaseHandle(connection, async () => {});
    try {
      await options.onConfigure?.(database);
      if (options.version !== undefined) await bringToVersion(database, options.version, options);
      await options.onOpen?.(database);
      return connection;
    } catch (error) {
      await connection.close();
      throw error;
    }
  }

  private _refuseOpen(path: string): void {
    if (this._connections.has(path)) throw new Error(`The database "${path}" is open`);
  }

  private _inLine<T>(path: string, work: () => Promise<T>): Promise<T> {
    const result = (this._lines.get(path) ?? Promise.resolve()).then(work);
    const settled = result.then(
      () => {},
      () => {},
    );
    this._lines.set(path, settled);
    return result;
  }
}

async function bringToVersion(database: Database, version: number, options: OpenOptions): Promise<void> {
  const [row] = await database.rawQuery('PRAGMA user_version');
  const stored = row!.user_version as number;
  if (stored === version) return;
  await database.transaction(async (transaction: DatabaseExecutor) => {
    if (stored === 0) await options.onCreate?.(transaction, version);
    else if (stored < version) await options.onUpgrade?.(transaction, stored, version);
    await transaction.execute(`PRAGMA user_version = ${Math.trunc(version)}`);
  });
}
