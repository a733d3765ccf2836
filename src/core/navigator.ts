import { action, computed, makeObservable, observableRef, runInAction } from 'mobx';
import type { ComponentType, ReactNode } from 'react';
import { log } from '@/base/log';
import { type BackStack, MemoryBackStack } from '@/platform/back_stack';
import { type ClosedEntry, OpenEntry } from './open_entry';
import { type RegistryScope, registry } from './registry';
import { type AnyPageDefinition, matchRoute, type RouteEntry, type Transition } from './route_table';
import type { ArgumentsOf, ResultOf, RouteAt, RouteName, RoutePath } from './routes';
import { type Snackbar, type SnackbarOptions, Snackbars } from './snackbars';

/** The open page of a route; without a name, of any. */
export type PageOf<Name extends RouteName = never> = [Name] extends [never]
  ? PageHandle
  : PageHandle<ResultOf<Name>, ArgumentsOf<Name>>;

/**
 * What a page's module exports. The binding registers the page's controllers; they end with the page. One that reads the
 * arguments names its route: `PageDefinition<PageOf<'/note'>>`.
 */
export interface PageDefinition<Page = PageHandle> extends AnyPageDefinition {
  binding?: (page: Page) => void;
}

export interface PageOptions<Arguments = unknown> {
  arguments?: Arguments;
  /** The page that the new one takes the place of, or all of them. */
  replace?: PageHandle | 'all';
  transition?: Transition;
  duration?: number;
  /** For a page that has to come before what the student has asked for. */
  detour?: Detour;
}

interface Detour {
  /** Tells the student why this page comes. */
  reason?: string;
  /** Opens what was asked for in the place of this page; without it, closing the page leads there. */
  goOn?: (page: PageHandle) => void;
}

/** The arguments may be left out only where the route can do without. */
type RouteOptions<Name extends RouteName> =
  undefined extends ArgumentsOf<Name>
    ? [options?: PageOptions<ArgumentsOf<Name>>]
    : [options: PageOptions<ArgumentsOf<Name>> & { arguments: ArgumentsOf<Name> }];

export class PageHandle<T = unknown, Arguments = unknown> extends OpenEntry<T> {
  readonly kind = 'page';
  readonly scope: RegistryScope;
  view: ComponentType | null = null;
  isNight = false;
  /** What kept the page from opening; see `retry`. */
  failure: unknown = null;
  /** Where the floating controls stand on a page of keys, which they must not cover. */
  floatingSeat: HTMLElement | null = null;
  #load!: () => PageDefinition<never> | Promise<PageDefinition<never>>;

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
    makeObservable(this, { view: observableRef, failure: observableRef, floatingSeat: observableRef });
  }

  get arguments(): Arguments {
    return this.options.arguments as Arguments;
  }

  /** @internal */
  start(load: () => PageDefinition<never> | Promise<PageDefinition<never>>): void {
    this.#load = load;
    this.retry();
  }

  /** Loads and builds a page anew that could not be opened. */
  retry(): void {
    runInAction(() => {
      this.failure = null;
    });
    try {
      const definition = this.#load();
      if (definition instanceof Promise) definition.then((loaded) => this.#show(loaded)).catch((e) => this.#fail(e));
      else this.#show(definition);
    } catch (error) {
      this.#fail(error);
    }
  }

  #show(definition: PageDefinition<never>): void {
    if (!this.isOpen) return;
    this.isNight = definition.isNight ?? false;
    this.scope.run(() => definition.binding?.(this as never));
    runInAction(() => {
      this.view = definition.view;
    });
  }

  #fail(error: unknown): void {
    log(`❌ 页面 ${this.name} 打开失败: `, error);
    runInAction(() => {
      this.failure = error;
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
  label: string;
  /** Resting heights of a sheet as parts of the screen, rising; it opens at the first and can be dragged between. */
  heights?: readonly number[];
}

/** An open dialog, bottom sheet or cover. It finds objects as the page does on which it was opened. */
export class OverlayHandle<T = unknown> extends OpenEntry<T> {
  constructor(
    id: number,
    navigator: Navigator,
    duration: number,
    readonly kind: 'dialog' | 'sheet' | 'drawer' | 'cover',
    readonly page: PageHandle | null,
    readonly render: (handle: OverlayHandle<T>) => ReactNode,
    readonly options: Readonly<OverlayOptions>,
  ) {
    super(id, navigator, duration);
    if (options.dismissible === false) this.addBackGuard(() => false);
  }
  override dispose(): void {}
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
  floating: FloatingEntry[] = [];
  /** For students who switched movement off: what closes is gone at once. */
  isStill = false;
  /** When something was closed last, in the time of events. */
  closedAt = Number.NEGATIVE_INFINITY;
  #routes: readonly RouteEntry[] = [];
  #nextId = 1;
  readonly #snackbars = new Snackbars();
  #backStack: BackStack = new MemoryBackStack();

  constructor() {
    makeObservable(this, {
      entries: observableRef,
      floating: observableRef,
      topPage: computed,
      addFloating: action,
    });
  }

  attach(routes: readonly RouteEntry[], backStack: BackStack): void {
    this.#routes = routes;
    this.#backStack = backStack;
    backStack.onBack = () => void this.back();
  }

  /** Whatever lies above all else: a page, a dialog or a sheet. */
  get top(): StackEntry | undefined {
    return this.entries.findLast(({ isOpen }) => isOpen);
  }

  get topPage(): PageHandle | null {
    return this.#openPages.at(-1) ?? null;
  }

  /** The open pages of this route, from the bottom up. */
  openPages<Name extends RouteName>(name: Name): PageOf<Name>[] {
    return this.#openPages.filter((page) => page.name === name) as PageOf<Name>[];
  }

  /** Opens a page of the route table, or the one its guards name instead. */
  toNamed<Path extends RoutePath>(path: Path, ...[options]: RouteOptions<RouteAt<Path>>): PageOf<RouteAt<Path>> {
    return this.toPath(path, options) as PageOf<RouteAt<Path>>;
  }

  /** As `toNamed`, for a path that is only known while running. */
  toPath(path: string, options: PageOptions = {}): PageHandle {
    let wanted = path;
    let detour = options.detour;
    // Guards that send a page round in a circle would never end.
    for (let turn = 0; turn < 5; turn++) {
      const match = matchRoute(this.#routes, wanted);
      if (!match) throw new Error(`No route "${wanted}"`);
      const { route, parameters } = match;
      const instead = route.guards?.map((guard) => guard(route.name)).find((answer) => answer !== null) ?? null;
      if (instead !== null && instead !== wanted) {
        detour = { reason: route.purpose, goOn: (page) => this.toPath(path, { ...options, replace: page }) };
        wanted = instead;
        continue;
      }
      const page = this.#openPage(route.name, parameters, {
        ...options,
        detour,
        transition: options.transition ?? route.transition,
        duration: options.duration ?? route.duration,
      });
      page.start(route.load);
      return page;
    }
    throw new Error(`The guards of "${path}" lead in a circle`);
  }

  /** Opens a page that is not in the route table; a function loads it on demand. */
  to<T = unknown, Arguments = unknown>(
    definition: PageDefinition<PageHandle<T, Arguments>> | (() => Promise<PageDefinition<PageHandle<T, Arguments>>>),
    options: PageOptions<Arguments> & { name?: string } = {},
  ): PageHandle<T, Arguments> {
    const isLoaded = typeof definition !== 'function';
    const name = options.name ?? (isLoaded ? (definition.view.displayName ?? definition.view.name) : definition.name);
    const page = this.#openPage<T, Arguments>(name, {}, options);
    page.start(isLoaded ? () => definition : definition);
    return page;
  }

  dialog<T = unknown>(render: (dialog: OverlayHandle<T>) => ReactNode, options: OverlayOptions): OverlayHandle<T> {
    return this.#openOverlay('dialog', render, options, 150);
  }

  sheet<T = unknown>(render: (sheet: OverlayHandle<T>) => ReactNode, options: OverlayOptions): OverlayHandle<T> {
    return this.#openOverlay('sheet', render, options, 250);
  }

  /** Comes in from the right side, as high as the screen. */
  drawer<T = unknown>(render: (drawer: OverlayHandle<T>) => ReactNode, options: OverlayOptions): OverlayHandle<T> {
    return this.#openOverlay('drawer', render, options, 250);
  }

  /** Fills the screen above everything, also above what opens later, and outlasts a change of all pages. */
  cover<T = unknown>(render: (cover: OverlayHandle<T>) => ReactNode, options: OverlayOptions): OverlayHandle<T> {
    return this.#openOverlay('cover', render, options, defaultDuration);
  }

  /** Shows a short text; several are shown one after the other. */
  snackbar(title: string, message: string, options?: SnackbarOptions): Snackbar {
    return this.#snackbars.show(title, message, options);
  }

  get snackbars(): readonly Snackbar[] {
    return this.#snackbars.waiting;
  }

  /** Adds a control that floats above all pages until it is closed. */
  addFloating(render: () => ReactNode): FloatingEntry {
    const id = this.#nextId++;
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
    const { top } = this;
    await top?.back({ stays: top.kind === 'page' && this.#openPages.length === 1, isKey: true });
    this.mirror();
  }

  /** @internal Tells the back key how many times it has something to do. */
  mirror(): void {
    const open = this.entries.filter((entry) => entry.isOpen).length;
    const [page, ...others] = this.#openPages;
    const isLastGuarded = page?.isGuarded && others.length === 0;
    this.#backStack.setDepth(Math.max(0, isLastGuarded ? open : open - 1));
  }

  /** @internal */
  onClosed(entry: ClosedEntry): void {
    this.closedAt = performance.now();
    // Whatever the last page was, its end leads to the library and never to an empty screen.
    const isOnStack = this.entries.some((other) => other.id === entry.id);
    if (isOnStack && entry instanceof PageHandle && !this.topPage && matchRoute(this.#routes, '/')) this.toNamed('/');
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
    const entries = [...this.entries].reverse();
    runInAction(() => {
      this.entries = [];
      this.floating = [];
    });
    this.#snackbars.clear();
    for (const entry of entries) {
      entry.close();
      entry.dispose();
    }
  }

  get #openPages(): PageHandle[] {
    return this.entries.filter((entry): entry is PageHandle => entry.kind === 'page' && entry.isOpen);
  }

  #openPage<T, Arguments>(
    name: string,
    parameters: Record<string, string>,
    options: PageOptions<Arguments>,
  ): PageHandle<T, Arguments> {
    const page = new PageHandle<T, Arguments>(
      this.#nextId++,
      this,
      name,
      parameters,
      options,
      options.transition ?? 'fade',
      this.isStill ? 0 : (options.duration ?? defaultDuration),
    );
    this.#push(page, options.replace);
    return page;
  }

  #openOverlay<T>(
    kind: OverlayHandle['kind'],
    render: (handle: OverlayHandle<T>) => ReactNode,
    options: OverlayOptions,
    duration: number,
  ): OverlayHandle<T> {
    const overlay = new OverlayHandle<T>(
      this.#nextId++,
      this,
      this.isStill ? 0 : duration,
      kind,
      this.topPage,
      render,
      options,
    );
    this.#push(overlay as unknown as OverlayHandle);
    return overlay;
  }

  #push(entry: StackEntry, replace?: PageHandle | 'all'): void {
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
}

export const navigator = new Navigator();
