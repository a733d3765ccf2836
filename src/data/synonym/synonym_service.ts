/*
 * Finds words of the same meaning in a SQLite file that is fetched and imported on first use.
 * Every lookup goes through one shared opening, which copies the file if it is absent, replaces it
 * once if it is damaged and fills the caches from the core words with the highest counts. A word
 * is first resolved to its core, then the core to its synonyms, and both answers are cached.
 * Lookups and counting log their errors and fall back to an empty answer, so a search works
 * without the list; `init` does throw.
 */
import { log } from '@/base/log';
import { registry } from '@/core/registry';
import { type Database, DatabaseFactory, isDamage } from '@/platform/database/database';

/**
 * Names both the database in storage and the file that is fetched from `data/`.
 */
const path = 'synonyms.db';
/**
 * Holds for the query and for the preloading alike, so a cached list is never longer than a fresh
 * one.
 */
const maxSynonyms = 7;
const preloadedCores = 300;

/**
 * Widens search words with words of the same meaning, the most used first. Each word belongs to one core word. The
 * word list comes with the application and is copied once; the counts of use that searches add to it stay.
 */
export class SynonymService {
  static readonly lives = 'always';
  /** The word list is not there yet. */
  isMissing = true;
  /**
   * Null before the first use, after a failure and after closing; the next call then opens anew.
   */
  #opening: Promise<Database> | null = null;
  /**
   * From a word to its core, a core to itself. Unknown words are not kept and are queried again.
   */
  readonly #coreCache = new Map<string, string>();
  /** By core word. */
  readonly #synonyms = new Map<string, string[]>();

  constructor(
    private readonly _factory = registry.find(DatabaseFactory),
    private readonly _readWordList: () => Promise<Uint8Array> = fetchWordList,
  ) {}

  async init(): Promise<this> {
    await this.#open();
    return this;
  }

  onClose(): void {
    const opened = this.#opening;
    // Cleared before the closing begins, so that a later call does not get the database that is
    // being closed.
    this.#opening = null;
    opened?.then((database) => database.close()).catch((error) => log('关闭同义词数据库错误: ', error));
  }

  /**
   * Null stands for an unknown word and for a failed lookup alike; the callers treat both as a
   * word without relatives.
   */
  async findCoreWord(word: string): Promise<string | null> {
    const known = this.#coreCache.get(word);
    if (known !== undefined) return known;
    try {
      // A word that is itself a core wins over its entry as a synonym. The outer SELECT has no
      // table and gives one row even when both inner ones find nothing, so `row` is there and
      // `core` is null.
      const [row] = await (await this.#open()).rawQuery(
        `SELECT coalesce(
           (SELECT word FROM synonym_core WHERE word = ?1),
           (SELECT core.word FROM synonym_mapping mapping JOIN synonym_core core ON core_id = core.id
             WHERE mapping.word = ?1)) AS core`,
        [word],
      );
      const core = row!.core as string | null;
      if (core !== null) this.#coreCache.set(word, core);
      return core;
    } catch (error) {
      log('查找核心词错误: ', error);
      return null;
    }
  }

  async getSynonyms(word: string): Promise<string[]> {
    const core = await this.findCoreWord(word);
    if (core === null) return [];
    try {
      return this.#synonyms.get(core) ?? (await this.#readSynonyms(core));
    } catch (error) {
      log('获取同义词错误: ', error);
      return [];
    }
  }

  /** The word itself first, where it is among them; alone, when nothing is known of it. */
  async getAllRelatedWords(word: string): Promise<string[]> {
    const core = await this.findCoreWord(word);
    if (core === null) return [word];
    const words = [core, ...(await this.getSynonyms(word))];
    // A synonym beyond the limit is missing from `words` and is then not put in front. The set
    // removes the second occurrence that putting it in front creates.
    return [...new Set(words.includes(word) ? [word, ...words] : words)];
  }

  /**
   * The keywords as they are, then their related words. Beside a single Chinese character other single characters are
   * not widened.
   */
  async expandKeywords(keywords: readonly string[]): Promise<string[]> {
    const hasIdeograph = keywords.some((keyword) => /^[\u4e00-\u9fff]$/.test(keyword));
    // With 数 and 质数 only 质数 is widened; with 酶 and x neither is. Without a Chinese character
    // standing alone, x would be looked up as well.
    const widened = hasIdeograph ? keywords.filter((keyword) => keyword.length > 1) : keywords;
    const related = await Promise.all(widened.map((keyword) => this.getAllRelatedWords(keyword)));
    const added = new Set(related.flat());
    // Related words include the keyword itself, which would otherwise appear twice.
    for (const keyword of keywords) added.delete(keyword);
    return [...keywords, ...added];
  }

  async incrementWordFrequency(word: string): Promise<void> {
    try {
      const database = await this.#open();
      const core = await this.findCoreWord(word);
      if (core === null) return;
      // The count of the core rises with searches for any of its words and decides what is
      // preloaded at the next start. The count of the mapping, raised below, orders the synonyms
      // within the core.
      await database.rawUpdate('UPDATE synonym_core SET frequency = frequency + 1 WHERE word = ?', [core]);
      if (word !== core) {
        await database.rawUpdate('UPDATE synonym_mapping SET frequency = frequency + 1 WHERE word = ?', [word]);
      }
      // Replaces the cached list, which would otherwise keep the order from before this search.
      await this.#readSynonyms(core);
    } catch (error) {
      log('增加词频错误: ', error);
    }
  }

  #open(): Promise<Database> {
    // Assigned without an await in between, so calls that come together share one opening and one
    // copy.
    this.#opening ??= this.#openFile().then(
      (database) => {
        this.isMissing = false;
        return database;
      },
      (error) => {
        // Without this the rejected promise would stay, and no later call could try again.
        this.#opening = null;
        log('初始化同义词数据库错误: ', error);
        throw error;
      },
    );
    return this.#opening;
  }

  async #openFile(): Promise<Database> {
    if (!(await this._factory.exists(path))) await this.#copyWordList();
    try {
      return await this.#openReadable();
    } catch (error) {
      // Other errors must not lead to a new copy, since that replaces the counts collected so far.
      // After a new copy a second failure goes to the caller.
      if (!isDamage(error)) throw error;
      log('同义词数据库已损坏，重新复制: ', error);
      await this.#copyWordList();
      return this.#openReadable();
    }
  }

  async #copyWordList(): Promise<void> {
    // The bytes are complete before the import begins, so a failed download leaves no file that
    // the next start would take for the list.
    await this._factory.importBytes(path, await this._readWordList());
  }

  async #openReadable(): Promise<Database> {
    const database = await this._factory.open(path);
    try {
      await this.#preload(database);
    } catch (error) {
      log('预加载高频词错误: ', error);
      // Preloading is also the first real read, where damage can show. Any other error merely
      // leaves the caches less full, and the database stays usable. A damaged one is closed before
      // the file is replaced.
      if (!isDamage(error)) return database;
      await database.close();
      throw error;
    }
    return database;
  }

  async #readSynonyms(core: string): Promise<string[]> {
    const rows = await (await this.#open()).rawQuery(
      `SELECT mapping.word FROM synonym_mapping mapping JOIN synonym_core core ON core_id = core.id
       WHERE core.word = ? ORDER BY mapping.frequency DESC LIMIT ${maxSynonyms}`,
      [core],
    );
    const synonyms = rows.map((row) => row.word as string);
    this.#synonyms.set(core, synonyms);
    return synonyms;
  }

  /** Common searches then need no query. */
  async #preload(database: Database): Promise<void> {
    const rows = await database.rawQuery(
      `SELECT core.word AS core, mapping.word FROM synonym_core core JOIN synonym_mapping mapping ON core_id = core.id
       WHERE core.id IN (SELECT id FROM synonym_core ORDER BY frequency DESC LIMIT ${preloadedCores})
       ORDER BY core.frequency DESC, core.id, mapping.rowid`,
    );
    for (const row of rows) {
      const [core, word] = [row.core as string, row.word as string];
      const synonyms = this.#synonyms.get(core) ?? [];
      // Words past the limit enter neither cache; `findCoreWord` queries them when they are asked
      // for.
      if (synonyms.length === maxSynonyms) continue;
      this.#synonyms.set(core, [...synonyms, word]);
      this.#coreCache.set(core, core).set(word, core);
    }
    log(`已预加载 ${this.#coreCache.size} 个高频词`);
  }
}

async function fetchWordList(): Promise<Uint8Array> {
  const response = await fetch(`${import.meta.env.BASE_URL}data/${path}`);
  const bytes = new Uint8Array(await response.arrayBuffer());
  // Some servers answer with a page where a file is missing, and what is copied once stays for good.
  const isDatabase = new TextDecoder().decode(bytes.subarray(0, 15)) === 'SQLite format 3';
  // A page sent with status 200 passes `ok` and is caught by the signature. Throwing here comes
  // before the import, so nothing is stored.
  if (!response.ok || !isDatabase) throw new Error(`The word list is missing (status ${response.status})`);
  return bytes;
}
