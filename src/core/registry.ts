import { log } from '@/base/log';

/** A class, concrete or abstract, with a public or a private constructor. */
export interface ServiceKey<T> {
  readonly prototype: T;
  readonly name: string;
}

interface Lifecycle {
  /** Runs at once when the object is registered; an asynchronous one is not waited for. */
  onInit?(): void | Promise<void>;
  /** Runs after the next frame. */
  onReady?(): void;
  onClose?(): void;
}

type Tag = string | number;

interface Registration {
  readonly key: ServiceKey<unknown>;
  readonly tag: Tag | undefined;
  readonly home: RegistryScope;
  factory: (() => unknown) | null;
  recreatable: boolean;
  instance: unknown;
  isCreated: boolean;
  isCreating: boolean;
  /** Scopes that looked up an instance living in the root; it ends with the last of them. */
  holders: Set<RegistryScope> | null;
}

class MissingServiceError extends Error {
  override readonly name = 'MissingServiceError';
}

/** Several open pages hold the class, and nothing tells which of them is meant. */
export class AmbiguousServiceError extends Error {
  override readonly name = 'AmbiguousServiceError';
}

/**
 * The registrations of one page. Everything registered while the page is built ends with the page. Registrations
 * under a tag, for example a note's id, are shared by all scopes that joined the tag and end with the last of them.
 */
export class RegistryScope {
  /** @internal */
  readonly registrations = new Map<ServiceKey<unknown>, Registration>();
  /** @internal */
  readonly tags = new Set<Tag>();
  isClosed = false;

  constructor(
    readonly name: string,
    private readonly _registry: ServiceRegistry,
  ) {}

  /** Runs the function so that its look-ups and registrations, until it returns, belong to this scope. */
  run<T>(action: () => T): T {
    return this._registry.runIn(this, action);
  }

  find<T>(key: ServiceKey<T>, tag?: Tag): T {
    return this.run(() => this._registry.find(key, tag));
  }

  /** Keeps everything registered under the tag alive at least as long as this scope. */
  join(tag: Tag): void {
    if (!this.isClosed) this.tags.add(tag);
  }

  close(): void {
    this._registry.closeScope(this);
  }
}

/**
 * Finds long-lived objects by their class. A look-up made while a page is built, or through the page's scope, meets
 * the page's own registrations first, then the permanent ones, then that of the only other page that holds the class.
 */
export class ServiceRegistry {
  private _root = new RegistryScope('application', this);
  private _tagged = new Map<Tag, Map<ServiceKey<unknown>, Registration>>();
  private _scopes: RegistryScope[] = [];
  private _current: RegistryScope | null = null;
  private _creating: Registration[] = [];

  /**
   * Registers an object and starts it. Where the class is registered already, that registration stays, the new object
   * is dropped without being started, and the registered one is returned.
   */
  put<T>(key: ServiceKey<T>, instance: T, options: { tag?: Tag; permanent?: boolean } = {}): T {
    const { registration, isNew } = this._register(key, options.tag, options.permanent ?? false);
    if (!isNew) return this._instanceOf(registration) as T;
    registration.instance = instance;
    registration.isCreated = true;
    this._start(registration);
    return instance;
  }

  /** Awaits the factory, then registers its result for the life of the process. */
  async putAsync<T>(key: ServiceKey<T>, factory: () => Promise<T>): Promise<T> {
    return this.put(key, await factory(), { permanent: true });
  }

  /** Registers a factory that runs at the first look-up; a re-creatable one runs again after its object has ended. */
  lazyPut<T>(key: ServiceKey<T>, factory: () => T, options: { tag?: Tag; recreatable?: boolean } = {}): void {
    const { registration, isNew } = this._register(key, options.tag, options.recreatable ?? false);
    if (!isNew) return;
    registration.factory = factory;
    registration.recreatable = options.recreatable ?? false;
  }

  /** Finds the object or makes and registers it; under a tag, the asking page then keeps the tag alive too. */
  ensure<T>(key: ServiceKey<T>, factory: () => T, options: { tag?: Tag; permanent?: boolean } = {}): T {
    if (options.tag !== undefined) this._current?.join(options.tag);
    return this.findOrNull(key, options.tag) ?? this.put(key, factory(), options);
  }

  find<T>(key: ServiceKey<T>, tag?: Tag): T {
    const registration = this._lookUp(key, tag);
    if (!registration) {
      const asker = this._creating.at(-1)?.key.name ?? this._current?.name;
      const what = tag === undefined ? key.name : `${key.name} (${tag})`;
      throw new MissingServiceError(`${what} is not registered${asker ? `, asked for by ${asker}` : ''}`);
    }
    return this._instanceOf(registration) as T;
  }

  findOrNull<T>(key: ServiceKey<T>, tag?: Tag): T | null {
    const registration = this._lookUp(key, tag);
    return registration ? (this._instanceOf(registration) as T) : null;
  }

  isRegistered(key: ServiceKey<unknown>, tag?: Tag): boolean {
    return this._candidates(key, tag).length > 0;
  }

  /** Ends the object and forgets its registration. */
  remove(key: ServiceKey<unknown>, tag?: Tag): void {
    const registration = this._lookUp(key, tag);
    if (!registration) return;
    this._forget(registration);
    this._end(registration);
  }

  openScope(name: string): RegistryScope {
    const scope = new RegistryScope(name, this);
    this._scopes.push(scope);
    return scope;
  }

  /** Ends and forgets everything, for the end of a test. */
  reset(): void {
    for (const scope of [...this._scopes].reverse()) this.closeScope(scope);
    const left = [...this._tagged.values()].flatMap((entries) => [...entries.values()]);
    const permanent = [...this._root.registrations.values()].reverse();
    this._tagged = new Map();
    this._root = new RegistryScope('application', this);
    for (const registration of [...left, ...permanent]) this._end(registration);
  }

  /** @internal */
  runIn<T>(scope: RegistryScope, action: () => T): T {
    const previous = this._current;
    this._current = scope;
    try {
      return action();
    } finally {
      this._current = previous;
    }
  }

  /** @internal */
  closeScope(scope: RegistryScope): void {
    if (scope.isClosed || scope === this._root) return;
    scope.isClosed = true;
    this._scopes = this._scopes.filter((other) => other !== scope);
    const ended = [...scope.registrations.values()].reverse();
    scope.registrations.clear();
    for (const tag of scope.tags) {
      if (this._scopes.some((other) => other.tags.has(tag))) continue;
      const shared = [...(this._tagged.get(tag)?.values() ?? [])].filter((entry) => entry.home !== this._root);
      for (const registration of shared) this._forget(registration);
      ended.push(...shared.reverse());
    }
    for (const registration of [...this._root.registrations.values()]) {
      if (!registration.holders?.delete(scope) || registration.holders.size > 0) continue;
      ended.push(registration);
      if (!registration.recreatable) this._forget(registration);
    }
    for (const registration of ended) this._end(registration);
  }

  private _lookUp(key: ServiceKey<unknown>, tag: Tag | undefined): Registration | undefined {
    const [found, ...others] = this._candidates(key, tag);
    if (others.length === 0) return found;
    const pages = [found!, ...others].map(({ home }) => home.name).join(', ');
    throw new AmbiguousServiceError(`${key.name} is held by several pages (${pages}): ask through the scope of one`);
  }

  private _candidates(key: ServiceKey<unknown>, tag: Tag | undefined): readonly Registration[] {
    if (tag !== undefined) {
      const shared = this._tagged.get(tag)?.get(key);
      return shared ? [shared] : [];
    }
    const own = this._current?.registrations.get(key) ?? this._root.registrations.get(key);
    return own ? [own] : this._scopes.flatMap((scope) => scope.registrations.get(key) ?? []);
  }

  private _register(key: ServiceKey<unknown>, tag: Tag | undefined, isPermanent: boolean) {
    const home = isPermanent || !this._current || this._current.isClosed ? this._root : this._current;
    let entries = home.registrations;
    if (tag !== undefined) {
      if (home !== this._root) home.join(tag);
      entries = this._tagged.get(tag) ?? new Map();
      this._tagged.set(tag, entries);
    }
    const existing = entries.get(key) ?? (tag === undefined ? this._root.registrations.get(key) : undefined);
    if (existing) return { registration: existing, isNew: false };
    const registration: Registration = {
      key,
      tag,
      home,
      factory: null,
      recreatable: false,
      instance: undefined,
      isCreated: false,
      isCreating: false,
      holders: null,
    };
    entries.set(key, registration);
    return { registration, isNew: true };
  }

  private _instanceOf(registration: Registration): unknown {
    const asker = this._current && this._current !== this._root && !this._current.isClosed ? this._current : null;
    if (registration.isCreated) {
      if (asker) registration.holders?.add(asker);
      return registration.instance;
    }
    if (registration.isCreating || !registration.factory) {
      const circle = [...this._creating, registration].map((entry) => entry.key.name).join(' → ');
      throw new Error(`Circular look-up: ${circle}`);
    }
    registration.isCreating = true;
    this._creating.push(registration);
    try {
      registration.instance = registration.factory();
      registration.isCreated = true;
    } finally {
      this._creating.pop();
      registration.isCreating = false;
    }
    // What a page brought to life ends with the last page that used it; what was asked for outside pages stays.
    registration.holders = asker && registration.home === this._root ? new Set([asker]) : null;
    this._start(registration);
    return registration.instance;
  }

  private _start(registration: Registration): void {
    const instance = registration.instance as Lifecycle;
    try {
      const started = typeof instance?.onInit === 'function' ? instance.onInit() : undefined;
      started?.catch?.((error: unknown) => log(`❌ ${registration.key.name} 初始化失败: `, error));
    } catch (error) {
      // The next look-up may have more luck with a factory; without one nothing is left to find.
      if (!registration.factory) this._forget(registration);
      registration.isCreated = false;
      registration.instance = undefined;
      throw error;
    }
    if (typeof instance?.onReady !== 'function') return;
    afterNextFrame(() => {
      if (registration.isCreated && registration.instance === instance) instance.onReady?.();
    });
  }

  private _end(registration: Registration): void {
    if (!registration.isCreated) return;
    const instance = registration.instance as Lifecycle;
    registration.isCreated = false;
    registration.instance = undefined;
    registration.holders = null;
    try {
      if (typeof instance?.onClose === 'function') instance.onClose();
    } catch (error) {
      log(`❌ ${registration.key.name} 关闭失败: `, error);
    }
  }

  private _forget(registration: Registration): void {
    const entries =
      registration.tag === undefined ? registration.home.registrations : this._tagged.get(registration.tag);
    if (entries?.get(registration.key) !== registration) return;
    entries.delete(registration.key);
    if (registration.tag !== undefined && entries.size === 0) this._tagged.delete(registration.tag);
  }
}

function afterNextFrame(action: () => void): void {
  if (typeof requestAnimationFrame === 'function' && document.visibilityState === 'visible') {
    requestAnimationFrame(() => setTimeout(action));
  } else {
    setTimeout(action);
  }
}

export const registry = new ServiceRegistry();
