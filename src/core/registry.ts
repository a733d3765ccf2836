import { log } from '@/base/log';

/**
 * How long an object lives that nobody registers: as long as the application, or until the last page that looked it up
 * has closed, directly or through another object.
 */
type Lifetime = 'always' | 'whilePagesUseIt';

/**
 * A class, concrete or abstract, with a public or a private constructor. One that says how long it `lives` is made at its
 * first look-up: without arguments, or with the tag under which it is looked up.
 */
export interface ServiceKey<T> {
  readonly prototype: T;
  readonly name: string;
  readonly lives?: Lifetime;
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
  instance: unknown;
  /** While it is false, the object is being made. */
  isCreated: boolean;
  /** It lives as long as the application. */
  isKept: boolean;
  /** Otherwise it ends with the last of the pages that looked it up, if it lies in the root. */
  readonly holders: Set<RegistryScope>;
  /** What the object looked up while it came to life lives at least as long. */
  readonly uses: Set<Registration>;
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
 * Where none is registered, a class that says how long it lives is made.
 */
export class ServiceRegistry {
  #root = new RegistryScope('application', this);
  #tagged = new Map<Tag, Map<ServiceKey<unknown>, Registration>>();
  #scopes: RegistryScope[] = [];
  #current: RegistryScope | null = null;
  /** The objects that are coming to life, each asked for by the one before. */
  #starting: Registration[] = [];

  /**
   * Registers an object and starts it. Where the class is registered already, that registration stays, the new object
   * is dropped without being started, and the registered one is returned.
   */
  put<T>(key: ServiceKey<T>, instance: T, options: { tag?: Tag; permanent?: boolean } = {}): T {
    const { registration, isNew } = this.#register(key, options.tag, options.permanent ?? false);
    if (!isNew) return this.#instanceOf(registration) as T;
    registration.isKept = registration.home === this.#root;
    registration.instance = instance;
    registration.isCreated = true;
    this.#start(registration);
    return instance;
  }

  /** Awaits the factory, then registers its result for the life of the process. */
  async putAsync<T>(key: ServiceKey<T>, factory: () => Promise<T>): Promise<T> {
    return this.put(key, await factory(), { permanent: true });
  }

  /** Finds the object, or makes it where its class says how long it lives. */
  find<T>(key: ServiceKey<T>, tag?: Tag): T {
    // The asking page keeps what stands under the tag alive, too.
    if (tag !== undefined && key.lives === 'whilePagesUseIt') this.#current?.join(tag);
    const registration = this.#lookUp(key, tag);
    if (registration) return this.#instanceOf(registration) as T;
    if (key.lives) return this.#create(key, tag);
    const asker = this.#starting.at(-1)?.key.name ?? this.#current?.name;
    const what = tag === undefined ? key.name : `${key.name} (${tag})`;
    throw new MissingServiceError(`${what} is not registered${asker ? `, asked for by ${asker}` : ''}`);
  }

  /** Finds the object only where it exists already. */
  findOrNull<T>(key: ServiceKey<T>, tag?: Tag): T | null {
    const registration = this.#lookUp(key, tag);
    return registration ? (this.#instanceOf(registration) as T) : null;
  }

  isRegistered(key: ServiceKey<unknown>, tag?: Tag): boolean {
    return this.#candidates(key, tag).length > 0;
  }

  /** Ends the object and forgets its registration. */
  remove(key: ServiceKey<unknown>, tag?: Tag): void {
    const registration = this.#lookUp(key, tag);
    if (registration) this.#end(registration);
  }

  openScope(name: string): RegistryScope {
    const scope = new RegistryScope(name, this);
    this.#scopes.push(scope);
    return scope;
  }

  /** Ends and forgets everything, for the end of a test. */
  reset(): void {
    for (const scope of [...this.#scopes].reverse()) this.closeScope(scope);
    const left = [...this.#tagged.values()].flatMap((entries) => [...entries.values()]);
    const permanent = [...this.#root.registrations.values()].reverse();
    this.#tagged = new Map();
    this.#root = new RegistryScope('application', this);
    for (const registration of [...left, ...permanent]) this.#end(registration);
  }

  /** @internal */
  runIn<T>(scope: RegistryScope, action: () => T): T {
    const previous = this.#current;
    this.#current = scope;
    try {
      return action();
    } finally {
      this.#current = previous;
    }
  }

  /** @internal */
  closeScope(scope: RegistryScope): void {
    if (scope.isClosed || scope === this.#root) return;
    scope.isClosed = true;
    this.#scopes = this.#scopes.filter((other) => other !== scope);
    const ended = [...scope.registrations.values()].reverse();
    for (const tag of scope.tags) {
      if (this.#scopes.some((other) => other.tags.has(tag))) continue;
      const shared = [...(this.#tagged.get(tag)?.values() ?? [])].filter((entry) => entry.home !== this.#root);
      ended.push(...shared.reverse());
    }
    for (const registration of this.#root.registrations.values()) {
      const hasLeft = registration.holders.delete(scope) && registration.holders.size === 0;
      if (hasLeft && !registration.isKept) ended.push(registration);
    }
    for (const registration of ended) this.#forget(registration);
    for (const registration of ended) this.#end(registration);
  }

  #lookUp(key: ServiceKey<unknown>, tag: Tag | undefined): Registration | undefined {
    const [found, ...others] = this.#candidates(key, tag);
    if (others.length === 0) return found;
    const pages = [found!, ...others].map(({ home }) => home.name).join(', ');
    throw new AmbiguousServiceError(`${key.name} is held by several pages (${pages}): ask through the scope of one`);
  }

  #candidates(key: ServiceKey<unknown>, tag: Tag | undefined): readonly Registration[] {
    if (tag !== undefined) {
      const shared = this.#tagged.get(tag)?.get(key);
      return shared ? [shared] : [];
    }
    const own = this.#current?.registrations.get(key) ?? this.#root.registrations.get(key);
    return own ? [own] : this.#scopes.flatMap((scope) => scope.registrations.get(key) ?? []);
  }

  #register(key: ServiceKey<unknown>, tag: Tag | undefined, isPermanent: boolean) {
    const home = isPermanent || !this.#current || this.#current.isClosed ? this.#root : this.#current;
    let entries = home.registrations;
    if (tag !== undefined) {
      if (home !== this.#root) home.join(tag);
      entries = this.#tagged.get(tag) ?? new Map();
      this.#tagged.set(tag, entries);
    }
    const existing = entries.get(key) ?? (tag === undefined ? this.#root.registrations.get(key) : undefined);
    if (existing) return { registration: existing, isNew: false };
    const registration: Registration = {
      key,
      tag,
      home,
      instance: undefined,
      isCreated: false,
      isKept: false,
      holders: new Set(),
      uses: new Set(),
    };
    entries.set(key, registration);
    return { registration, isNew: true };
  }

  #create<T>(key: ServiceKey<T>, tag: Tag | undefined): T {
    // Untagged, it is the application's: each page that asks for it meets the same.
    const { registration } = this.#register(key, tag, key.lives === 'always' || tag === undefined);
    const given = tag === undefined ? [] : [tag];
    const make = key as unknown as (new (...given: Tag[]) => T) & { readonly length: number };
    this.#starting.push(registration);
    try {
      if (make.length > given.length) throw new Error(`${key.name} can't be made without its arguments`);
      // What belongs to one page must not get into an object that outlives it.
      registration.instance = this.runIn(this.#root, () => new make(...given));
      registration.isCreated = true;
      this.runIn(this.#root, () => this.#start(registration));
    } catch (error) {
      // The next look-up may have more luck.
      this.#forget(registration);
      throw error;
    } finally {
      this.#starting.pop();
    }
    this.#hold(registration, true);
    return registration.instance as T;
  }

  #instanceOf(registration: Registration): unknown {
    if (!registration.isCreated) {
      const circle = [...this.#starting, registration].map((entry) => entry.key.name).join(' → ');
      throw new Error(`Circular look-up: ${circle}`);
    }
    this.#hold(registration, false);
    return registration.instance;
  }

  /** Whoever has just looked the object up keeps it alive. */
  #hold(registration: Registration, isNew: boolean): void {
    const user = this.#starting.at(-1);
    const page = this.#current && this.#current !== this.#root && !this.#current.isClosed ? this.#current : null;
    if (registration.key.lives === 'always') keepAlive(registration, null);
    else if (user) user.uses.add(registration);
    // What was first asked for outside pages stays.
    else if (page || isNew) keepAlive(registration, page);
  }

  #start(registration: Registration): void {
    const instance = registration.instance as Lifecycle;
    try {
      const started = typeof instance?.onInit === 'function' ? instance.onInit() : undefined;
      started?.catch?.((error: unknown) => log(`❌ ${registration.key.name} 初始化失败: `, error));
    } catch (error) {
      this.#forget(registration);
      registration.isCreated = false;
      throw error;
    }
    if (typeof instance?.onReady !== 'function') return;
    afterNextFrame(() => {
      if (registration.isCreated) instance.onReady?.();
    });
  }

  #end(registration: Registration): void {
    this.#forget(registration);
    if (!registration.isCreated) return;
    const instance = registration.instance as Lifecycle;
    registration.isCreated = false;
    registration.instance = undefined;
    try {
      if (typeof instance?.onClose === 'function') instance.onClose();
    } catch (error) {
      log(`❌ ${registration.key.name} 关闭失败: `, error);
    }
  }

  #forget(registration: Registration): void {
    const entries =
      registration.tag === undefined ? registration.home.registrations : this.#tagged.get(registration.tag);
    if (entries?.get(registration.key) !== registration) return;
    entries.delete(registration.key);
    if (registration.tag !== undefined && entries.size === 0) this.#tagged.delete(registration.tag);
  }
}

/** With what it uses: until the page closes, or without a page for good. */
function keepAlive(registration: Registration, page: RegistryScope | null): void {
  if (registration.isKept || (page && registration.holders.has(page))) return;
  if (page) registration.holders.add(page);
  else registration.isKept = true;
  for (const used of registration.uses) keepAlive(used, page);
}

function afterNextFrame(action: () => void): void {
  if (typeof requestAnimationFrame === 'function' && document.visibilityState === 'visible') {
    requestAnimationFrame(() => setTimeout(action));
  } else {
    setTimeout(action);
  }
}

export const registry = new ServiceRegistry();
