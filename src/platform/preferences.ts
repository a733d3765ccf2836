import { log } from '@/base/log';
import { handOver, smallDatabase, writeDurably } from './small_database';

/** Small values under fixed keys that outlive the process. Reading is immediate. */
export abstract class Preferences {
  abstract getString(key: string): string | null;
  /** Holds for every reader at once, and lies on the disk a moment later. */
  abstract setString(key: string, value: string): void;
  abstract remove(key: string): void;
  abstract keys(): string[];
  /** Done when every change made so far lies on the disk; fails when the last of them could not be written. */
  abstract saved(): Promise<void>;

  getBool(key: string): boolean | null {
    const text = this.getString(key);
    return text === 'true' ? true : text === 'false' ? false : null;
  }

  setBool(key: string, value: boolean): void {
    this.setString(key, String(value));
  }

  getNumber(key: string): number | null {
    const text = this.getString(key);
    if (text === null || text.trim() === '') return null;
    const value = Number(text);
    return Number.isFinite(value) ? value : null;
  }

  setNumber(key: string, value: number): void {
    this.setString(key, String(value));
  }
}

export class MemoryPreferences extends Preferences {
  readonly values = new Map<string, string>();

  constructor(initial: Record<string, string> = {}) {
    super();
    for (const [key, value] of Object.entries(initial)) this.values.set(key, value);
  }
  override getString(key: string): string | null {
    return this.values.get(key) ?? null;
  }
  override setString(key: string, value: string): void {
    this.values.set(key, value);
  }
  override remove(key: string): void {
    this.values.delete(key);
  }
  override keys(): string[] {
    return [...this.values.keys()];
  }
  override async saved(): Promise<void> {}
}

/** Under this name each write leaves a mark of its own. */
const markName = 'last_write';

/** What a page that closes leaves for the next one, of whichever tab: it may not have reached the database. */
interface HandOver {
  changes: [string, string | null][];
  /** Those that the page knew. Where the database holds another one, these changes are out of date. */
  marks: (string | null)[];
}

/** Reads from memory. What changes together, without a wait between, is stored together or not at all. */
export class BrowserPreferences extends MemoryPreferences {
  readonly #changed = new Set<string>();
  readonly #unwritten = new Map<string, string | null>();
  #lastWrite: Promise<void> = Promise.resolve();
  /** The one that the database holds, and those that may have taken its place. */
  #marks: (string | null)[] = [null];

  /** Never fails: where nothing can be stored, the application runs with what is set anew. */
  static async open(): Promise<BrowserPreferences> {
    const preferences = new BrowserPreferences();
    try {
      // Browsers now and then fail to open it once. The student would be signed out, and find nothing unsaved.
      const { store } = (await smallDatabase().catch(smallDatabase)).transaction('preferences');
      const [keys, values] = await Promise.all([store.getAllKeys(), store.getAll()]);
      for (const [index, key] of keys.entries()) preferences.values.set(key, values[index]!);
      preferences.#takeOver();
    } catch (error) {
      log('❌ 读取设置失败: ', error);
    }
    // A server may preset some in its page, as the local backend does with the environment.
    for (const { name, content } of document.querySelectorAll<HTMLMetaElement>('meta[name^="preference:"]')) {
      preferences.values.set(name.slice('preference:'.length), content);
    }
    return preferences;
  }

  #takeOver(): void {
    const mark = this.getString(markName);
    this.values.delete(markName);
    this.#marks = [mark];
    const left: HandOver | null = JSON.parse(localStorage.getItem(handOver) ?? 'null') ?? leftByEarlierVersion();
    if (!left?.marks.includes(mark)) {
      localStorage.removeItem(handOver);
      return;
    }
    for (const [key, value] of left.changes) {
      if (value === null) this.remove(key);
      else this.setString(key, value);
    }
  }

  override setString(key: string, value: string): void {
    super.setString(key, value);
    this.#change(key);
  }

  override remove(key: string): void {
    super.remove(key);
    this.#change(key);
  }

  override saved(): Promise<void> {
    return this.#lastWrite;
  }

  #change(key: string): void {
    if (this.#changed.size === 0) {
      this.#lastWrite = Promise.resolve().then(() => this.#writeChanges());
      this.#lastWrite.catch((error) => log('❌ 保存设置失败: ', error));
    }
    this.#changed.add(key);
  }

  async #writeChanges(): Promise<void> {
    for (const key of this.#changed) this.#unwritten.set(key, this.getString(key));
    this.#changed.clear();
    // With what an earlier attempt could not write.
    const changes = new Map(this.#unwritten);
    const mark = crypto.randomUUID();
    this.#marks.push(mark);
    if (document.visibilityState === 'hidden') this.#handOver();
    try {
      await writeDurably('preferences', new Map([...changes, [markName, mark]]));
    } catch (error) {
      this.#handOver();
      throw error;
    }
    this.#marks.splice(0, this.#marks.indexOf(mark));
    for (const [key, value] of changes) if (this.#unwritten.get(key) === value) this.#unwritten.delete(key);
    if (this.#unwritten.size === 0) localStorage.removeItem(handOver);
  }

  #handOver(): void {
    try {
      const left: HandOver = { changes: [...this.#unwritten], marks: this.#marks };
      localStorage.setItem(handOver, JSON.stringify(left));
    } catch (error) {
      log('⚠️ 设置未能移交给下一页: ', error);
    }
  }
}

/** Earlier versions knew no marks, and left their last changes only to the next page of the same tab. */
function leftByEarlierVersion(): HandOver | null {
  const changes = sessionStorage.getItem(handOver);
  sessionStorage.removeItem(handOver);
  return changes ? { changes: JSON.parse(changes), marks: [null] } : null;
}
