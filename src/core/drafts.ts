import { makeObservable, observable, runInAction, when } from 'mobx';
import { changedFields } from '@/base/changed_fields';
import { clock } from '@/base/clock';
import { log } from '@/base/log';
import { AppLifecycle } from '@/platform/app_lifecycle';
import { Preferences } from '@/platform/preferences';
import { registry } from './registry';

const prefix = 'draft/';
const longestWait = 500;

const waiting = new Set<Draft<object>>();

/** The fields that differ from the stored text, and what was stored in them at the time. */
interface Unsaved<T> {
  typed: Partial<T>;
  stored: Partial<T>;
  /** Stands last; see `Draft.identify`. */
  id?: string;
}

/**
 * The unsaved text of one editor, as fields of any values that JSON can hold. It outlives the editor, the page and the
 * process, until it is saved or thrown away.
 */
export class Draft<T extends object> {
  /**
   * Observable. What was left unsaved the last time stands in the editor again, or is only offered, because the stored
   * text was changed since.
   */
  state: 'restored' | 'offered' | null = null;
  /** What the editor begins with. */
  readonly initial: T;
  readonly #preferences = registry.find(Preferences);
  readonly #key: string;
  #left: Unsaved<T> = { typed: {}, stored: {} };
  #read: (() => T) | null = null;
  #stopWaiting = () => {};

  constructor(
    readonly name: string,
    /** What the editor would show without a draft. Set it anew when that changes while the editor is open. */
    public stored: T,
  ) {
    this.#key = prefix + name;
    for (const draft of waiting) if (draft.name === name) draft.#store();
    try {
      this.#load();
    } catch (error) {
      log(`⚠️ 草稿 ${name} 无法读取: `, error);
    }
    this.initial = this.state === 'restored' ? { ...stored, ...this.#left.typed } : stored;
    makeObservable(this, { state: observable });
  }

  /** The fields that were left unsaved the last time. */
  get left(): Partial<T> {
    return this.#left.typed;
  }

  /**
   * For whoever stores what is unsaved under this name: gives it an id, which lies on the disk when this is done. What is
   * typed from now on has none.
   */
  static async identify(name: string): Promise<string | null> {
    for (const draft of [...waiting]) if (draft.name === name) draft.#store();
    const preferences = registry.find(Preferences);
    try {
      const unsaved: Unsaved<object> | null = JSON.parse(preferences.getString(prefix + name) ?? 'null');
      if (!unsaved) return null;
      const id = crypto.randomUUID();
      preferences.setString(prefix + name, JSON.stringify({ ...unsaved, id }));
      await preferences.saved();
      return id;
    } catch (error) {
      log(`⚠️ 草稿 ${name} 无法标记: `, error);
      return null;
    }
  }

  /** The names of those that have an id, by their ids. */
  static identified(): Map<string, string> {
    const preferences = registry.find(Preferences);
    return new Map(
      Draft.names('').flatMap((name) => {
        const id = /"id":"([\w-]+)"}$/.exec(preferences.getString(prefix + name)!)?.[1];
        return id ? [[id, name]] : [];
      }),
    );
  }

  /** The names of all unsaved texts that begin like this. */
  static names(beginning: string): string[] {
    for (const draft of [...waiting]) if (draft.name.startsWith(beginning)) draft.#store();
    const keys = registry.find(Preferences).keys();
    return keys.filter((key) => key.startsWith(prefix + beginning)).map((key) => key.slice(prefix.length));
  }

  /** For one of several texts: a name that begins like this, ends with the present time and is still free. */
  static newName(beginning: string): string {
    const names = Draft.names(beginning);
    let time = clock.now().getTime();
    while (names.includes(beginning + time)) time++;
    return beginning + time;
  }

  /** Whether anything is unsaved under this name. That can end elsewhere: with its note, or with the sign-out. */
  get isKept(): boolean {
    return this.#preferences.getString(this.#key) !== null;
  }

  /**
   * To be called at every change. The text is read and stored half a second later, or at once when the application is
   * hidden or closed, also when the editor has gone by then.
   */
  keep(read: () => T): void {
    const isWaiting = this.#read !== null;
    this.#read = read;
    if (isWaiting) return;
    waiting.add(this);
    const timer = setTimeout(() => this.#store(), longestWait);
    const lifecycle = registry.find(AppLifecycle);
    const stopListening = when(
      () => !lifecycle.isInForeground,
      () => this.#store(),
    );
    this.#stopWaiting = () => {
      clearTimeout(timer);
      stopListening();
    };
  }

  /** As `keep`, but at once: for what nobody types. */
  keepNow(fields: T): void {
    this.keep(() => fields);
    this.#store();
  }

  /** Puts in what was offered, or throws away what was restored. Gives what the editor shall show now. */
  switch(): T {
    if (this.state !== 'offered') {
      this.end();
      return this.stored;
    }
    this.#setState('restored');
    return { ...this.stored, ...this.#left.typed };
  }

  /** The text is saved, or the student doesn't want it. */
  end(): void {
    this.#forgetChange();
    this.#preferences.remove(this.#key);
    this.#setState(null);
  }

  #load(): void {
    const left: Unsaved<T> | null = JSON.parse(this.#preferences.getString(this.#key) ?? 'null');
    if (!left) return;
    const isChanged = Object.keys(changedFields<Partial<T>>(this.stored, left.stored)).length > 0;
    const isSaved = Object.keys(changedFields<Partial<T>>(this.stored, left.typed)).length === 0;
    if (isSaved) {
      this.end();
      return;
    }
    this.#left = left;
    this.state = isChanged ? 'offered' : 'restored';
  }

  #store(): void {
    const read = this.#read;
    if (!read) return;
    this.#forgetChange();
    try {
      const typed = changedFields(this.stored, read());
      const names = Object.keys(typed) as (keyof T)[];
      const stored = Object.fromEntries(names.map((name) => [name, this.stored[name]])) as Partial<T>;
      // Until the student takes up the offer, it stands beside what is typed into other fields.
      const offered = this.state === 'offered' ? this.#left : null;
      const unsaved: Unsaved<T> = { typed: { ...offered?.typed, ...typed }, stored: { ...offered?.stored, ...stored } };
      if (Object.keys(unsaved.typed).length === 0) this.end();
      else this.#preferences.setString(this.#key, JSON.stringify(unsaved));
    } catch (error) {
      log(`❌ 草稿 ${this.name} 未能保存: `, error);
    }
  }

  #setState(state: Draft<T>['state']): void {
    runInAction(() => {
      this.state = state;
    });
  }

  #forgetChange(): void {
    this.#read = null;
    this.#stopWaiting();
    waiting.delete(this);
  }
}

/**
 * Ends the drafts whose names begin like this, also those of open editors; without a beginning, all. All end with the
 * student's sign-out and with the sign-in of another student, never with a sign-in that merely expired.
 */
export function endDrafts(beginning = ''): void {
  for (const draft of waiting) if (draft.name.startsWith(beginning)) draft.end();
  const preferences = registry.find(Preferences);
  for (const key of preferences.keys()) if (key.startsWith(prefix + beginning)) preferences.remove(key);
}
