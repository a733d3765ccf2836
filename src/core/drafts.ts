import { computed, makeObservable, observable, runInAction, when } from 'mobx';
import { changedFields } from '@/base/changed_fields';
import { clock } from '@/base/clock';
import { log } from '@/base/log';
import { AppLifecycle } from '@/platform/app_lifecycle';
import { endWord, wordIsWhole } from '@/platform/composed_word';
import { Preferences } from '@/platform/preferences';
import { type DraftName, isStudentsOwn } from './draft_kinds';
import { navigator, type StackEntry } from './navigator';
import { registry } from './registry';

const prefix = 'draft/';
const longestWait = 500;

const waiting = new Set<Draft<object>>();
/** What lies on the disk under this name. Throws where it can't be read. */
const readUnsaved = <T>(name: string): Unsaved<T> | null =>
  JSON.parse(registry.find(Preferences).getString(prefix + name) ?? 'null');

/** How often a draft was written or ended, by its name. */
const changes = new Map<string, number>();

interface Storing {
  /** What marks the text that was handed over; see `Draft.identify`. */
  id: Promise<string | null>;
  ended: Promise<void>;
  /** The thing was deleted meanwhile, or its student has left. */
  isOver: boolean;
}

/** What is being stored, by the names of the drafts. */
const beingStored = observable.map<string, Storing>([], { deep: false });

/** The fields that differ from the stored text, and what was stored in them at the time. */
interface Unsaved<T> {
  typed: Partial<T>;
  stored: Partial<T>;
  /** What the id stands for, where more has been typed since; and where the rest belongs once that is stored. */
  given?: Partial<T>;
  next?: DraftName;
  /** Stands last; see `Draft.identify`. */
  id?: string;
}

/** What is just being stored. */
type HandedOver<T> = Pick<Unsaved<T>, 'given' | 'next' | 'id'>;

/** How the student's own version of a field is joined with what is stored now. Both have come from `before`. */
export type Joins<T> = { readonly [Name in keyof T]?: (own: T[Name], before: T[Name], now: T[Name]) => T[Name] };

/**
 * The one rule for unsaved text whose stored text has changed: when an editor opens, while it is open and within the
 * transaction that saves, what was typed into `before` is carried over to what is stored now. In each field the student's
 * own words stand, joined with what has come in since where `joins` knows how; all other fields are as they are stored.
 */
export function carryOver<T extends object>(typed: Partial<T>, before: Partial<T>, now: T, joins: Joins<T> = {}): T {
  const carried = { ...now };
  for (const name of Object.keys(changedFields(before, typed)) as (keyof T)[]) {
    const own = typed[name]!;
    carried[name] = joins[name]?.(own, before[name]!, now[name]) ?? own;
  }
  return carried;
}

/**
 * The unsaved text of one editor, as fields of any values that JSON can hold. It outlives the editor, the page and the
 * process, until it is saved or thrown away.
 */
export class Draft<T extends object> {
  /** Observable. The editor holds what was left unsaved the last time. */
  isRestored = false;
  /** Observable. That was given up a moment ago; until the student types again it can be taken back. */
  isGivenUp = false;
  /** What the editor begins with. */
  readonly initial: T;
  readonly #preferences = registry.find(Preferences);
  /** The last change that this editor knows. */
  #known = 0;
  readonly #load: () => T;
  #stored: T;
  #givenUp = '';
  #read: (() => T) | null = null;
  #stopWaiting = () => {};
  #saving: Promise<boolean> | null = null;
  #handedOver: HandedOver<T> = {};

  /** `stored` is what the editor would show without a draft. */
  constructor(
    public name: DraftName,
    stored: T,
    joins: Joins<T> = {},
  ) {
    this.#stored = stored;
    this.#load = () => this.#carryLeft(joins);
    makeObservable(this, { isRestored: observable, isGivenUp: observable, isSaving: computed });
    Draft.#storeWaiting((other) => other === name);
    this.initial = this.#load();
    this.#known = changes.get(name) ?? 0;
  }

  /** What the editor would show without the draft. */
  get stored(): T {
    return this.#stored;
  }

  /**
   * Until this is done, the text of this name is being stored, and no editor of it may open: it would offer as unsaved what
   * is not. Undefined when nothing is. `useDraft` waits for it in views.
   */
  static stored(name: DraftName): Promise<void> | undefined {
    return beingStored.get(name)?.ended;
  }

  /**
   * The id of what is being stored under this name, which lies on the disk when this is done. What was typed since it was
   * handed over has none.
   */
  static identify(name: DraftName): Promise<string | null> {
    return beingStored.get(name)?.id ?? Draft.#identify(name);
  }

  static async #identify(name: DraftName, id: string = crypto.randomUUID()): Promise<string | null> {
    Draft.#storeWaiting((other) => other === name);
    const preferences = registry.find(Preferences);
    try {
      const unsaved = readUnsaved(name);
      if (!unsaved) return null;
      preferences.setString(prefix + name, JSON.stringify({ ...unsaved, given: undefined, next: undefined, id }));
      await preferences.saved();
      return id;
    } catch (error) {
      log(`⚠️ 草稿 ${name} 无法标记: `, error);
      return null;
    }
  }

  /** The names of those that have an id, by their ids. */
  static identified(): Map<string, DraftName> {
    const preferences = registry.find(Preferences);
    return new Map(
      Draft.names('').flatMap((name) => {
        const id = /"id":"([\w-]+)"}$/.exec(preferences.getString(prefix + name)!)?.[1];
        return id ? [[id, name]] : [];
      }),
    );
  }

  /** What has this draft's id lies on the disk. What was typed since is a change of that. */
  static endIdentified(name: DraftName): void {
    const preferences = registry.find(Preferences);
    const { typed, stored, given, next = name } = readUnsaved<object>(name)!;
    preferences.remove(prefix + name);
    if (!given) return;
    const left: Unsaved<object> = { typed, stored: { ...stored, ...changedFields(typed, given) } };
    preferences.setString(prefix + next, JSON.stringify(left));
  }

  /** The names of all unsaved texts that begin like this. */
  static names(beginning: string): DraftName[] {
    Draft.#storeWaiting((name) => name.startsWith(beginning));
    const keys = registry.find(Preferences).keys();
    return keys.filter((key) => key.startsWith(prefix + beginning)).map((key) => key.slice(prefix.length) as DraftName);
  }

  /** The same without what is just being stored: what a student may be offered to go on with. */
  static offered(beginning: string): DraftName[] {
    return Draft.names(beginning).filter((name) => !beingStored.has(name));
  }

  /** The fields that are unsaved under this name, for whoever opens no editor. */
  static left<T extends object>(name: DraftName): Partial<T> {
    Draft.#storeWaiting((other) => other === name);
    try {
      return readUnsaved<T>(name)?.typed ?? {};
    } catch (error) {
      log(`⚠️ 草稿 ${name} 无法读取: `, error);
      return {};
    }
  }

  /** For one of several texts: a name that begins like this, ends with the present time and is still free. */
  static newName(beginning: string): DraftName {
    const names: readonly string[] = Draft.names(beginning);
    let time = clock.now().getTime();
    while (names.includes(beginning + time)) time++;
    return (beginning + time) as DraftName;
  }

  get #key(): string {
    return prefix + this.name;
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
    if (this.isGivenUp) this.#tell({ isGivenUp: false });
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

  /** The stored text has changed while the editor is open, which shows these fields now. */
  follow(stored: T, shown: T): void {
    this.#stored = stored;
    if (this.#read) this.#read = () => shown;
  }

  /** Observable. The text is being stored, by this editor or another one. */
  get isSaving(): boolean {
    return beingStored.has(this.name);
  }

  /**
   * Has `store` store what the editor shows, as `read` gives it, then what was typed meanwhile, and ends the draft. Answers
   * whether all is stored; until then everything typed stays. Another tap joins in. Of something new, the second text
   * that `store` gets belongs to what it made of the first.
   */
  save(read: () => T, store: (text: T) => Promise<boolean>): Promise<boolean> {
    this.#saving ??= this.#save(read, store);
    return this.#saving;
  }

  async #save(read: () => T, store: (text: T) => Promise<boolean>): Promise<boolean> {
    endWord();
    const { top: editor } = navigator;
    // By another editor of the same text.
    while (this.isSaving) await Draft.stored(this.name);
    let end!: () => void;
    const ended = new Promise<void>((resolve) => {
      end = resolve;
    });
    let storing: Storing;
    try {
      do {
        const [text, before] = [read(), this.#stored];
        const id = crypto.randomUUID();
        storing = { id: Draft.#identify(this.name, id), ended, isOver: false };
        this.#handedOver = { given: Draft.left<T>(this.name), id };
        runInAction(() => beingStored.set(this.name, storing));
        if (!(await store(text))) return false;
        const { next } = this.#handedOver;
        this.#handedOver = {};
        if (next) this.#moveTo(next);
        if (storing.isOver) return true;
        // The editor may have followed what is stored by itself.
        if (this.#stored === before) this.#stored = text;
        // Only what was typed since is unsaved now.
        this.keepNow(read());
        await isUncovered(editor);
        await wordIsWhole();
      } while (!storing.isOver && Object.keys(changedFields(this.#stored, read())).length > 0);
      this.end();
      return true;
    } finally {
      this.#saving = null;
      this.#handedOver = {};
      runInAction(() => beingStored.delete(this.name));
      end();
    }
  }

  /**
   * For `store`, when it makes something that has an editor of its own: what is left of the text is then a change of that, and
   * found there under this name.
   */
  moveTo(next: DraftName): void {
    this.#handedOver = { ...this.#handedOver, next };
  }

  #moveTo(name: DraftName): void {
    this.end();
    runInAction(() => {
      beingStored.set(name, beingStored.get(this.name)!);
      beingStored.delete(this.name);
      this.name = name;
    });
  }

  /** Another editor of the same text has written or ended the draft since. */
  get isOvertaken(): boolean {
    Draft.#storeWaiting((name) => name === this.name);
    return (changes.get(this.name) ?? 0) !== this.#known;
  }

  /** The student doesn't want what was restored. Gives what the editor shall show now, as `takeBack` does. */
  giveUp(): T {
    this.#store();
    this.#givenUp = this.#preferences.getString(this.#key) ?? '';
    this.end();
    this.#tell({ isGivenUp: this.#givenUp !== '' });
    return this.#stored;
  }

  /** That was a mistake. */
  takeBack(): T {
    this.#preferences.setString(this.#key, this.#givenUp);
    this.#tell({ isGivenUp: false });
    return this.#load();
  }

  /** The text is saved, or the student doesn't want it. */
  end(): void {
    this.#forgetChange();
    this.#count();
    this.#preferences.remove(this.#key);
    this.#tell({ isRestored: false });
  }

  /** What was left unsaved, carried over to what is stored now; without it just that. */
  #carryLeft(joins: Joins<T>): T {
    try {
      const left = readUnsaved<T>(this.name);
      if (!left) return this.#stored;
      const carried = carryOver(left.typed, left.stored, this.#stored, joins);
      this.#tell({ isRestored: Object.keys(changedFields(this.#stored, carried)).length > 0 });
      // What was saved of it is no longer the student's own, but the note's.
      this.#write(() => carried, left);
      return carried;
    } catch (error) {
      log(`⚠️ 草稿 ${this.name} 无法读取: `, error);
      return this.#stored;
    }
  }

  static #storeWaiting(isMeant: (name: string) => boolean): void {
    for (const draft of [...waiting]) if (isMeant(draft.name)) draft.#store();
  }

  #store(): void {
    const read = this.#read;
    if (!read) return;
    this.#forgetChange();
    this.#count();
    this.#write(read, this.#handedOver);
  }

  #write(read: () => T, { given, next, id }: HandedOver<T>): void {
    try {
      const typed = changedFields(this.#stored, read());
      const names = Object.keys(typed) as (keyof T)[];
      const stored = Object.fromEntries(names.map((name) => [name, this.#stored[name]])) as Partial<T>;
      const unsaved: Unsaved<T> = { typed, stored, given, next, id };
      const text = JSON.stringify(unsaved);
      if (names.length === 0) this.end();
      else if (text !== this.#preferences.getString(this.#key)) this.#preferences.setString(this.#key, text);
    } catch (error) {
      log(`❌ 草稿 ${this.name} 未能保存: `, error);
    }
  }

  #tell(state: Partial<Pick<Draft<T>, 'isRestored' | 'isGivenUp'>>): void {
    runInAction(() => Object.assign(this, state));
  }

  #count(): void {
    this.#known = (changes.get(this.name) ?? 0) + 1;
    changes.set(this.name, this.#known);
  }

  #forgetChange(): void {
    this.#read = null;
    this.#stopWaiting();
    waiting.delete(this);
  }
}

/**
 * Done once nothing lies above the editor of which the student may bring something for the text, such as a keyword. What lies
 * above another page may wait for this text.
 */
async function isUncovered(editor: StackEntry | undefined): Promise<void> {
  const page = editor?.kind === 'page' ? editor : editor?.page;
  const isCovered = () => {
    const { top } = navigator;
    return editor?.isOpen && top && top !== editor && top.kind !== 'page' && top.page === page;
  };
  while (isCovered()) {
    await when(() => !isCovered());
    // By then it has reached the text, or the next dialog is there.
    await new Promise((resolve) => setTimeout(resolve));
  }
}

/** Ends all drafts of a stored thing, given by how their names begin, also those of open editors. */
export const endDrafts = (beginning: string): void => endThose((name) => name.startsWith(beginning));

/**
 * Ends what nobody but this student shall find. That comes with their sign-out and with the sign-in of another one, never
 * when a sign-in merely expired.
 */
export const endStudentsDrafts = (): void => endThose(isStudentsOwn);

function endThose(isMeant: (name: string) => boolean): void {
  for (const draft of waiting) if (isMeant(draft.name)) draft.end();
  for (const [name, storing] of beingStored) if (isMeant(name)) storing.isOver = true;
  const preferences = registry.find(Preferences);
  for (const key of preferences.keys()) {
    if (key.startsWith(prefix) && isMeant(key.slice(prefix.length))) preferences.remove(key);
  }
}
