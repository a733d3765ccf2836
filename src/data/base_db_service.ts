import { catchError, concatMap, defer, EMPTY, map, merge, type Observable, of, Subject } from 'rxjs';
import { log } from '@/base/log';
import { tellOfFullStorage } from '@/core/full_storage';
import { registry } from '@/core/registry';
import { type Database, type DatabaseExecutor, DatabaseFactory } from '@/platform/database/database';
import { correctTable, type DatedTable, datedStores, daysOf, rememberFirstDates } from './future_dates';
import { UsedDays } from './used_days';

/** Which stored records may have changed, by their ids; null for all. New ones may be left out. */
export type WrittenIds = readonly (number | string)[] | null;

/**
 * The base of every store: opens its file once, on first use, and tells open views about its writes. A store names its
 * file, its version and the steps that lead there; those of the main database have them from `MainDbService`.
 *
 * When the database fails, an operation either passes the failure on (`ready`, `write`) or gives an answer that stands
 * for it (`attempt`, `tryWrite`), and says which.
 */
export abstract class BaseDbService {
  static readonly lives = 'always';
  abstract readonly dbName: string;
  abstract readonly version: number;
  #database: Database | null = null;
  #opened: Promise<Database> | null = null;
  readonly #writes: Subject<WrittenIds>;

  /**
   * Stores whose lists show each other's records announce their changes as one: the others name the first, and tell only
   * the ids of its records. What a store needs, it finds by itself unless it is given.
   */
  constructor(
    private readonly _factory: DatabaseFactory = registry.find(DatabaseFactory),
    private readonly _partner: BaseDbService | null = null,
  ) {
    this.#writes = _partner ? _partner.#writes : new Subject();
  }

  /** Those whose rows say when something was done. */
  protected readonly datedTables: readonly DatedTable[] = [];

  /**
   * The open database. After a failure, or after `close`, the next call opens anew. All wait for the same promise, so that
   * whoever asked first, perhaps while the file was still being opened, also has the first turn.
   */
  get ready(): Promise<Database> {
    this.#opened ??= this.#openOnce().catch((error) => {
      this.#opened = null;
      throw error;
    });
    return this.#opened;
  }

  async open(): Promise<void> {
    await this.openPath(await this.fixPath(`${this.dbName}.db`));
  }

  async fixPath(path: string): Promise<string> {
    return path;
  }

  async openPath(path: string): Promise<void> {
    this.#database = await this._factory.open(path, {
      version: this.version,
      onConfigure: async (database) => {
        const settings = ['cache_size = 10000', 'temp_store = MEMORY', 'synchronous = NORMAL', 'page_size = 8192'];
        await Promise.all(settings.map((setting) => database.execute(`PRAGMA ${setting}`)));
      },
      onCreate: async (database, version) => {
        await this.createTables(database);
        await this.upgradeTables(database, 0, version);
      },
      onUpgrade: async (database, oldVersion, newVersion) => {
        log(`🔄 数据库 ${path} 从版本 ${oldVersion} 升级到 ${newVersion}`);
        await this.upgradeTables(database, oldVersion, newVersion);
      },
      onOpen: (database) => this.completeOpened(database),
    });
  }

  /** Makes the tables of a new file. Runs again after a repair, so it leaves alone what exists. */
  abstract createTables(database: DatabaseExecutor): Promise<void>;

  /** Brings an older file to today's version. A new one passes all steps too, from version 0. */
  abstract upgradeTables(database: DatabaseExecutor, oldVersion: number, newVersion: number): Promise<void>;

  /**
   * Adds to a file of today's version what its version does not promise, before anybody reads or writes. When it fails, the
   * file doesn't open.
   */
  protected async completeOpened(_database: Database): Promise<void> {}

  /** Tells of every write of this store and its partners, before the writer hears that it is done. */
  get writtenIds(): Observable<WrittenIds> {
    return this.#writes.asObservable();
  }

  /** Tells all who follow the store of a write, when the current step is done. `write` calls it by itself. */
  triggerUpdate(ids: WrittenIds = null): void {
    queueMicrotask(() => this.#writes.next(ids));
  }

  /**
   * What `fetch` gives now and again after the writes of this store and its partners; of those that come during a fetch,
   * only the last brings another. A failing fetch is logged and adds nothing; whoever has nothing to show yet says so in
   * `onFailure`.
   */
  createUpdateStream<T>(fetch: () => Promise<T>, onFailure = () => {}): Observable<T> {
    const read = defer(fetch).pipe(
      catchError((error) => {
        log(`❌ 读取数据库 ${this.dbName} 的更新失败: `, error);
        onFailure();
        return EMPTY;
      }),
    );
    return defer(() => {
      let newest = 0;
      return merge(this.#writes, of(null)).pipe(
        map(() => ++newest),
        concatMap((update) => (update === newest ? read : EMPTY)),
      );
    });
  }

  /** Gives `otherwise` when the work fails; the reason is logged. */
  protected async attempt<T>(failure: string, otherwise: T, work: (database: Database) => Promise<T>): Promise<T> {
    try {
      return await work(await this.ready);
    } catch (error) {
      log(failure, error);
      return otherwise;
    }
  }

  /**
   * Writes all or nothing, and then tells all who follow the store which records may have changed. A failure is logged
   * and passed on.
   */
  protected async write<T>(
    failure: string,
    run: (transaction: DatabaseExecutor) => Promise<T>,
    ids?: WrittenIds,
  ): Promise<T> {
    try {
      const result = await (await this.ready).transaction(run);
      this.triggerUpdate(ids);
      return result;
    } catch (error) {
      log(failure, error);
      throw error;
    }
  }

  /** As `write`, but gives `otherwise` after a failure. */
  protected tryWrite<T>(
    failure: string,
    otherwise: T,
    run: (transaction: DatabaseExecutor) => Promise<T>,
    ids?: WrittenIds,
  ): Promise<T> {
    return this.write(failure, run, ids).catch((error) => {
      tellOfFullStorage(error);
      return otherwise;
    });
  }

  /** To be called when the clock may have been set right. Never fails: the next day tries again. */
  async correctDates(): Promise<void> {
    const database = this.#database;
    if (!database || this.datedTables.length === 0) return;
    datedStores.add(this);
    try {
      const usedDays = registry.find(UsedDays);
      const areDaysWanted = usedDays.areWantedFrom(this);
      if (areDaysWanted) usedDays.add(await daysOf(database, this.datedTables));
      if (areDaysWanted || usedDays.isClockBehind()) return await rememberFirstDates(database, this.datedTables);
      const corrected: boolean[] = [];
      for (const table of this.datedTables) corrected.push(await correctTable(database, table));
      if (corrected.includes(true)) this.triggerUpdate();
    } catch (error) {
      log(`❌ 更正数据库 ${this.dbName} 的时间失败: `, error);
    }
  }

  /** Gives up this store's share; the file closes with the last store that uses it. */
  async close(): Promise<void> {
    datedStores.delete(this);
    const database = this.#database;
    if (!database) return;
    this.#database = null;
    this.#opened = null;
    await database.close();
  }

  onClose(): void {
    if (!this._partner) this.#writes.complete();
    const opened = this.#opened?.catch(() => {}) ?? Promise.resolve();
    opened.then(() => this.close()).catch((error) => log(`❌ 关闭数据库 ${this.dbName} 失败: `, error));
  }

  async #openOnce(): Promise<Database> {
    await this.open();
    if (!this.#database) throw new Error(`The store opened no database: ${this.dbName}`);
    await this.correctDates();
    return this.#database;
  }
}
