import { action, computed, makeObservable, observable, observableRef, runInAction } from 'mobx';
import type { ComponentType, ReactNode } from 'react';
import { log } from '@/base/log';
import { type BackStack, MemoryBackStack } from '@/platform/back_stack';
import { type RegistryScope, registry } from './registry';

export type Transition = 'fade' | 'slide-left' | 'slide-up';

/** What a page's module exports. The binding registers the page's controllers; they end with the page. */
export interface PageDefinition {
  view: ComponentType;
  binding?: (page: PageHandle) => void;
}

/** Answers the route to open instead, or null to let the page open. */
export type RouteGuard = (route: string) => string | null;

export interface RouteEntry {
  /** A segment such as ":roomId" is a path parameter. */
  name: string;
  load: () => Promise<PageDefinition>;
  transition?: Transition;
  duration?: number;
  guards?: readonly RouteGuard[];
}

export interface PageOptions {
  arguments?: unknown;
  /** The page that the new one takes the place of, or all of them. */
  replace?: PageHandle | 'all';
  transition?: Transition;
  duration?: number;
}

type BackGuard = () => boolean | Promise<boolean>;

/** Something open on the stack: it tells whether it still is, awaits its result, and closes exactly itself, once. */
export abstract class OpenEntry<T = unknown> {
  isOpen = true;
  readonly result: Promise<T | undefined>;
  private _resolve!: (value: T | undefined) => void;
  private _guards: BackGuard[] = [];
  private _isAsking = false;

  constructor(
    readonly id: number,
    private readonly _navigator: Navigator,
    readonly duration: number,
  ) {
    this.result = new Promise((resolve) => {
      this._resolve = resolve;
    });
    makeObservable(this, { isOpen: observable });
  }

  /** Closes this, also from beneath others. Whatever is closed already stays as it is. */
  close(result?: T): void {
    if (!this.isOpen) return;
    runInAction(() => {
      this.isOpen = false;
    });
    this._resolve(result);
    this._navigator.onClosed(this);
  }

  /**
   * The guard may refuse the way back, or close something within this instead; closing by `close` asks nobody. While
   * the last page has one, the back key does not leave the application. Gives the end of the guard.
   */
  addBackGuard(guard: BackGuard): () => void {
    this._guards.push(guard);
    this._navigator.mirror();
    return () => {
      this._guards = this._guards.filter((other) => other !== guard);
      this._navigator.mirror();
    };
  }

  /** @internal */
  get isGuarded(): boolean {
    return this._guards.length > 0;
  }

  /**
   * The way back as the student takes it: by the back key, the arrow in the bar, a tap beside a dialog. What `stays` only
   * has its guards asked.
   */
  async back({ stays = false } = {}): Promise<void> {
    if (!this.isOpen || this._isAsking) return;
    this._isAsking = true;
    try {
      for (const guard of [...this._guards].reverse()) {
        if (!(await guard())) return;
      }
      if (!stays) this.close();
    } catch (error) {
      log('❌ 返回确认失败: ', error);
    } finally {
      this._isAsking = false;
    }
  }

  /** @internal What is left to end once the closing movement is over. */
  abstract dispose(): void;
}

export class PageHandle<T = unknown> extends OpenEntry<T> {
  readonly kind = 'page';
  readonly scope: RegistryScope;
  view: ComponentType | null = null;
  failure: unknown = null;

  constructor(
    id: number,
    navigator: Navigator,
    /** The route's name, or the given name of a page opened directly. */
    readonly name: string,
    readonly parameters: Readonly<Record<string, string>>,
    readonly options: Readonly<PageOptions>,
    readonly transition: Transition,
    duration: number,
  ) {
    super(id, navigator, duration);
    this.scope = registry.openScope(name);
    makeObservable(this, { view: observableRef, failure: observableRef });
  }

  get arguments(): unknown {
    return this.options.arguments;
  }

  /** @internal */
  show(definition: PageDefinition): void {
    if (!this.isOpen) return;
    this.scope.run(() => definition.binding?.(this as PageHandle));
    runInAction(() => {
      this.view = definition.view;
    });
  }

  override dispose(): void {
    this.scope.close();
  }
}

export interface OverlayOptions {
  /** Whether the back key and a tap beside it close it. */
  dismissible?: boolean;
  /** False leaves only the back key. */
  closesByTapBeside?: boolean;
  /** Names it for screen readers. */
  label?: string;
  /** Resting heights of a sheet as parts of the screen, rising; it opens at the first and can be dragged between. */
  heights?: readonly number[];
}

/** An open dialog, bottom sheet or cover. It finds objects as the page does on which it was opened. */
export class OverlayHandle<T = unknown> extends OpenEntry<T> {
  constructor(
    id: number,
    navigator: Navigator,
    duration: number,
    readonly kind: 'dialog' | 'sheet' | 'cover',
    readonly page: PageHandle | null,
    readonly render: (handle: OverlayHandle<T>) => ReactNode,
    readonly options: Readonly<OverlayOptions>,
  ) {
    super(id, navigator, duration);
    if (options.dismissible === false) this.addBackGuard(() => false);
  }
  override dispose(): void {}
}

export interface SnackbarOptions {
  position?: 'top' | 'bottom';
  duration?: number;
  tone?: 'plain' | 'success' | 'warning' | 'error';
  action?: { label: string; onTap: () => void };
}

export interface Snackbar extends Required<Omit<SnackbarOptions, 'action'>> {
  readonly id: number;
  readonly title: string;
  readonly message: string;
  readonly action: SnackbarOptions['action'];
  close(): void;
}

export interface FloatingEntry {
  readonly id: number;
  readonly render: () => ReactNode;
  close(): void;
}

export type StackEntry = PageHandle | OverlayHandle;

const defaultDuration = 200;

/** The stack of pages, dialogs and sheets, with the snackbars and floating controls above it. */
export class Navigator {
  /** From the bottom up, including what is still moving out. */
  entries: StackEntry[] = [];
  snackbars: Snackbar[] = [];
  floating: FloatingEntry[] = [];
  /** For students who switched movement off: what closes is gone at once. */
  isStill = false;
  private _routes: readonly RouteEntry[] = [];
  private _nextId = 1;
  private _backStack: BackStack = new MemoryBackStack();

  constructor() {
    makeObservable(this, {
      entries: observableRef,
      snackbars: observableRef,
      floating: observableRef,
      topPage: computed,
      addFloating: action,
    });
  }

  attach(routes: readonly RouteEntry[], backStack: BackStack): void {
    this._routes = routes;
    this._backStack = backStack;
    backStack.onBack = () => void this.back();
  }

  get topPage(): PageHandle | null {
    return this.entries.findLast((entry): entry is PageHandle => entry.kind === 'page' && entry.isOpen) ?? null;
  }

  /** The topmost open page of this name. */
  findPage(name: string): PageHandle | null {
    return (
      this.entries.findLast(
        (entry): entry is PageHandle => entry.kind === 'page' && entry.isOpen && entry.name === name,
      ) ?? null
    );
  }

  /** Opens a page of the route table, or the one its guards name instead. */
  toNamed<T = unknown>(name: string, options: PageOptions = {}): PageHandle<T> {
    let wanted = name;
    // Guards that send a page round in a circle would never end.
    for (let turn = 0; turn < 5; turn++) {
      const match = this._match(wanted);
      if (!match) throw new Error(`No route "${wanted}"`);
      const { route, parameters } = match;
      const instead = route.guards?.map((guard) => guard(route.name)).find((answer) => answer !== null) ?? null;
      if (instead !== null && instead !== wanted) {
        wanted = instead;
        continue;
      }
      const page = this._openPage<T>(route.name, parameters, {
        ...options,
        transition: options.transition ?? route.transition,
        duration: options.duration ?? route.duration,
      });
      void this._load(page as PageHandle, route);
      return page;
    }
    throw new Error(`The guards of "${name}" lead in a circle`);
  }

  /** Opens a page that is not in the route table. */
  to<T = unknown>(definition: PageDefinition, options: PageOptions & { name?: string } = {}): PageHandle<T> {
    const page = this._openPage<T>(options.name ?? definition.view.displayName ?? definition.view.name, {}, options);
    page.show(definition);
    return page;
  }

  dialog<T = unknown>(render: (dialog: OverlayHandle<T>) => ReactNode, options: OverlayOptions = {}): OverlayHandle<T> {
    return this._openOverlay('dialog', render, options, 150);
  }

  sheet<T = unknown>(render: (sheet: OverlayHandle<T>) => ReactNode, options: OverlayOptions = {}): OverlayHandle<T> {
    return this._openOverlay('sheet', render, options, 250);
  }

  /** Fills the screen above everything, also above what opens later, and outlasts a change of all pages. */
  cover<T = unknown>(render: (cover: OverlayHandle<T>) => ReactNode, options: OverlayOptions = {}): OverlayHandle<T> {
    return this._openOverlay('cover', render, options, defaultDuration);
  }

  /** Shows a short text; several are shown one after the other. */
  snackbar(title: string, message: string, options: SnackbarOptions = {}): Snackbar {
    const id = this._nextId++;
    const snackbar: Snackbar = {
      id,
      title,
      message,
      position: options.position ?? 'top',
      duration: options.duration ?? 3000,
      tone: options.tone ?? 'plain',
      action: options.action,
      close: () =>
        runInAction(() => {
          this.snackbars = this.snackbars.filter((other) => other.id !== id);
        }),
    };
    runInAction(() => {
      this.snackbars = [...this.snackbars, snackbar];
    });
    return snackbar;
  }

  /** Adds a control that floats above all pages until it is closed. */
  addFloating(render: () => ReactNode): FloatingEntry {
    const id = this._nextId++;
    const entry: FloatingEntry = {
      id,
      render,
      close: () =>
        runInAction(() => {
          this.floating = this.floating.filter((other) => other.id !== id);
        }),
    };
    this.floating = [...this.floating, entry];
    return entry;
  }

  /** What the phone's back key does: it closes the topmost thing, but never the last page. */
  async back(): Promise<void> {
    const top = this.entries.findLast((entry) => entry.isOpen);
    await top?.back({ stays: top.kind === 'page' && this._openPages.length === 1 });
    this.mirror();
  }

  /** @internal Tells the back key how many times it has something to do. */
  mirror(): void {
    const open = this.entries.filter((entry) => entry.isOpen).length;
    const [page, ...others] = this._openPages;
    const isLastGuarded = page?.isGuarded && others.length === 0;
    this._backStack.setDepth(Math.max(0, isLastGuarded ? open : open - 1));
  }

  /** @internal */
  onClosed(entry: Pick<OpenEntry, 'id' | 'duration' | 'dispose'>): void {
    this.mirror();
    const remove = () => {
      runInAction(() => {
        this.entries = this.entries.filter((other) => other.id !== entry.id);
      });
      entry.dispose();
    };
    if (entry.duration > 0) setTimeout(remove, entry.duration);
    else remove();
  }

  /** Closes everything at once, for the end of a test. */
  reset(): void {
    for (const entry of [...this.entries].reverse()) {
      entry.close();
      entry.dispose();
    }
    runInAction(() => {
      this.entries = [];
      this.snackbars = [];
      this.floating = [];
    });
  }

  private get _openPages(): StackEntry[] {
    return this.entries.filter((entry) => entry.kind === 'page' && entry.isOpen);
  }

  private _openPage<T>(name: string, parameters: Record<string, string>, options: PageOptions): PageHandle<T> {
    const page = new PageHandle<T>(
      this._nextId++,
      this,
      name,
      parameters,
      options,
      options.transition ?? 'fade',
      this.isStill ? 0 : (options.duration ?? defaultDuration),
    );
    this._push(page as unknown as PageHandle, options.replace);
    return page;
  }

  private _openOverlay<T>(
    kind: OverlayHandle['kind'],
    render: (handle: OverlayHandle<T>) => ReactNode,
    options: OverlayOptions,
    duration: number,
  ): OverlayHandle<T> {
    const overlay = new OverlayHandle<T>(
      this._nextId++,
      this,
      this.isStill ? 0 : duration,
      kind,
      this.topPage,
      render,
      options,
    );
    this._push(overlay as unknown as OverlayHandle);
    return overlay;
  }

  private _push(entry: StackEntry, replace?: PageHandle | 'all'): void {
    const replaced = this.entries.filter((other) =>
      replace === 'all' ? other.isOpen && other.kind !== 'cover' : other === replace,
    );
    const covers = entry.kind === 'cover' ? 0 : this.entries.filter((other) => other.kind === 'cover').length;
    // A page takes the place of the one it replaces, also beneath others.
    const place = replace && replace !== 'all' ? this.entries.indexOf(replace) + 1 : 0;
    const at = place || this.entries.length - covers;
    runInAction(() => {
      this.entries = this.entries.toSpliced(at, 0, entry);
    });
    for (const other of replaced) other.close();
    this.mirror();
  }

  private async _load(page: PageHandle, route: RouteEntry): Promise<void> {
    try {
      page.show(await route.load());
    } catch (error) {
      log(`❌ 页面 ${route.name} 打开失败: `, error);
      runInAction(() => {
        page.failure = error;
      });
    }
  }

  private _match(path: string): { route: RouteEntry; parameters: Record<string, string> } | null {
    const segments = path.split('/');
    for (const route of this._routes) {
      const pattern = route.name.split('/');
      if (pattern.length !== segments.length) continue;
      const parameters: Record<string, string> = {};
      const isMatch = pattern.every((part, index) => {
        const segment = segments[index]!;
        if (!part.startsWith(':')) return part === segment;
        parameters[part.slice(1)] = decodeURIComponent(segment);
        return segment !== '';
      });
      if (isMatch) return { route, parameters };
    }
    return null;
  }
}

export const navigator = new Navigator();
