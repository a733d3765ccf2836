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
  /** The pages that looked the object up. The root stands for the application: its objects stay. */
  readonly holders: Set<RegistryScope>;
  /** What the object looked up while it came to life: it lives at least as long, and ends later. */
  readonly uses: Set<Registration>;
}

class MissingServiceError extends Error {
  override readonly name = 'MissingServiceError';
}

/** Several open pages hold the class, and nothing tells which of them is meant. */
export class AmbiguousServiceError extends Error {
  override readonly name = 'AmbiguousServiceError';
}

/** The registrations of one page. Everything registered while the page is built ends with the page. */
export class RegistryScope {
  readonly #registrations = new Map<ServiceKey<unknown>, Map<Tag | undefined, Registration>>();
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

  close(): void {
    this._registry.closeScope(this);
  }

  /** @internal */
  get registrations(): Registration[] {
    return [...this.#registrations.values()].flatMap((entries) => [...entries.values()]);
  }

  /** @internal */
  registrationOf(key: ServiceKey<unknown>, tag?: Tag): Registration | undefined {
    return this.#registrations.get(key)?.get(tag);
  }

  /** @internal */
  register(key: ServiceKey<unknown>, tag?: Tag): Registration {
    const registration: Registration = {
      key,
      tag,
      home: this,
      instance: undefined,
      isCreated: false,
      holders: new Set(),
      uses: new Set(),
    };
    const entries = this.#registrations.get(key) ?? new Map<Tag | undefined, Registration>();
    this.#registrations.set(key, entries.set(tag, registration));
    return registration;
  }

  /** @internal */
  forget({ key, tag }: Registration): void {
    const entries = this.#registrations.get(key);
    if (entries?.delete(tag) && entries.size === 0) this.#registrations.delete(key);
  }
}

/**
 * Finds long-lived objects by their class. A look-up made while a page is built, or through the page's scope, meets
 * the page's own registrations first, then the application's, then that of the only other page that holds the class.
 * Where none is registered, a class that says how long it lives is made.
 */
export class ServiceRegistry {
  #root = new RegistryScope('application', this);
  #scopes: RegistryScope[] = [];
  #current: RegistryScope | null = null;
  /** The objects that are coming to life, each asked for by the one before. */
  #starting: Registration[] = [];

  /**
   * Registers an object and starts it. Where the class is registered already, that registration stays, the new object
   * is dropped without being started, and the registered one is returned.
   */
  put<T>(key: ServiceKey<T>, instance: T, options: { permanent?: boolean } = {}): T {
    const page = options.permanent ? null : this.#current;
    const home = page && !page.isClosed ? page : this.#root;
    const existing = home.registrationOf(key) ?? this.#root.registrationOf(key);
    if (existing) return this.#instanceOf(existing) as T;
    const registration = home.register(key);
    if (!page) registration.holders.add(this.#root);
    registration.instance = instance;
    registration.isCreated = true;
    if (home === this.#root) this.#inApplication(registration, () => this.#start(registration));
    else this.#start(registration);
    return instance;
  }

  /** Awaits the factory, then registers its result for the life of the process. */
  async putAsync<T>(key: ServiceKey<T>, factory: () => Promise<T>): Promise<T> {
    return this.put(key, await factory(), { permanent: true });
  }

  /** Finds the object, or makes it where its class says how long it lives. */
  find<T>(key: ServiceKey<T>, tag?: Tag): T {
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
    if (registration) end(registration);
  }

  openScope(name: string): RegistryScope {
    const scope = new RegistryScope(name, this);
    this.#scopes.push(scope);
    return scope;
  }

  /** Ends and forgets everything, for the end of a test. */
  reset(): void {
    for (const scope of [...this.#scopes].reverse()) this.closeScope(scope);
    const { registrations } = this.#root;
    this.#root = new RegistryScope('application', this);
    for (const registration of usersFirst([...registrations].reverse())) end(registration);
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
    for (const registration of [...scope.registrations].reverse()) end(registration);
    const shared = this.#root.registrations;
    for (const { holders } of shared) holders.delete(scope);
    // Also what was made for a page that had closed already.
    const needed = new Set(usersFirst(shared.filter(({ holders }) => holders.size > 0)));
    const unused = usersFirst(shared.filter((entry) => !needed.has(entry)));
    for (const registration of unused) if (!needed.has(registration)) end(registration);
  }

  #lookUp(key: ServiceKey<unknown>, tag: Tag | undefined): Registration | undefined {
    const [found, ...others] = this.#candidates(key, tag);
    if (others.length === 0) return found;
    const pages = [found!, ...others].map(({ home }) => home.name).join(', ');
    throw new AmbiguousServiceError(`${key.name} is held by several pages (${pages}): ask through the scope of one`);
  }

  #candidates(key: ServiceKey<unknown>, tag: Tag | undefined): readonly Registration[] {
    const own = this.#current?.registrationOf(key, tag) ?? this.#root.registrationOf(key, tag);
    if (own) return [own];
    // What belongs to one page must not get into an object that outlives it.
    if (this.#starting.length > 0) return [];
    return this.#scopes.flatMap((scope) => scope.registrationOf(key, tag) ?? []);
  }

  #create<T>(key: ServiceKey<T>, tag: Tag | undefined): T {
    // It is the application's: each page that asks for it meets the same.
    const registration = this.#root.register(key, tag);
    const given = tag === undefined ? [] : [tag];
    const make = key as unknown as (new (...given: Tag[]) => T) & { readonly length: number };
    try {
      if (make.length > given.length) throw new Error(`${key.name} can't be made without its arguments`);
      this.#inApplication(registration, () => {
        registration.instance = new make(...given);
        registration.isCreated = true;
        this.#start(registration);
      });
    } catch (error) {
      // The next look-up may have more luck.
      this.#root.forget(registration);
      throw error;
    }
    // What is first asked for outside pages stays.
    if (key.lives === 'always' || (!this.#current && this.#starting.length === 0)) registration.holders.add(this.#root);
    this.#hold(registration);
    return registration.instance as T;
  }

  #instanceOf(registration: Registration): unknown {
    if (!registration.isCreated) {
      const circle = [...this.#starting, registration].map((entry) => entry.key.name).join(' → ');
      throw new Error(`Circular look-up: ${circle}`);
    }
    this.#hold(registration);
    return registration.instance;
  }

  /** Whoever has just looked the object up keeps it alive. */
  #hold(registration: Registration): void {
    const user = this.#starting.at(-1);
    if (user) user.uses.add(registration);
    else if (this.#current && !this.#current.isClosed) registration.holders.add(this.#current);
  }

  /** What the object looks up meanwhile is known as used by it. */
  #inApplication(registration: Registration, comeToLife: () => void): void {
    this.#starting.push(registration);
    try {
      this.runIn(this.#root, comeToLife);
    } finally {
      this.#starting.pop();
    }
  }

  #start(registration: Registration): void {
    const instance = registration.instance as Lifecycle;
    try {
      const started = typeof instance?.onInit === 'function' ? instance.onInit() : undefined;
      started?.catch?.((error: unknown) => log(`❌ ${registration.key.name} 初始化失败: `, error));
    } catch (error) {
      registration.home.forget(registration);
      registration.isCreated = false;
      throw error;
    }
    if (typeof instance?.onReady !== 'function') return;
    afterNextFrame(() => {
      if (registration.isCreated) instance.onReady?.();
    });
  }
}

/** These and all that they use, each before what it uses itself. */
function usersFirst(registrations: readonly Registration[]): Registration[] {
  const usedFirst = new Set<Registration>();
  const visited = new Set<Registration>();
  const visit = (registration: Registration) => {
    if (visited.has(registration)) return;
    visited.add(registration);
    for (const used of registration.uses) visit(used);
    usedFirst.add(registration);
  };
  for (const registration of [...registrations].reverse()) visit(registration);
  return [...usedFirst].reverse();
}

function end(registration: Registration): void {
  registration.home.forget(registration);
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

function afterNextFrame(action: () => void): void {
  if (typeof requestAnimationFrame === 'function' && document.visibilityState === 'visible') {
    requestAnimationFrame(() => setTimeout(action));
  } else {
    setTimeout(action);
  }
}

export const registry = new ServiceRegistry();
