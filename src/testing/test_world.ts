import { onTestFinished, vi } from 'vitest';
import { replaceClock } from '@/base/clock';
import { replacePrint } from '@/base/log';
import { navigator, type PageDefinition } from '@/core/navigator';
import { registry, type ServiceKey } from '@/core/registry';
import type { RouteName } from '@/core/routes';
import { MemoryBackStack } from '@/platform/back_stack';
import { memoryPlatform } from '@/platform/memory_platform';

export interface WorldOptions {
  /** Gives every store the real SQLite, in memory. */
  stores?: boolean;
  /** The moment at which the clock stands. Without it the system's clock runs. */
  now?: Date;
  /** What the failures say that the tests cause on purpose. Any other one that is logged fails its test. */
  expectedErrors?: RegExp;
  /** The pages that can be opened by their route; in place of one that doesn't matter, the text that it shows. */
  pages?: Readonly<Partial<Record<RouteName, PageDefinition<never> | string>>>;
}

/**
 * A phone with nothing on it, for one test: stand-ins for the platform, a silent log, a clock. It is made in the test or
 * in `beforeEach`, and when the test ends, so does everything that was registered, opened, mocked or replaced.
 */
export async function testWorld(options: WorldOptions = {}): Promise<TestWorld> {
  const world = new TestWorld(options);
  if (options.stores) await (await import('./test_stores')).prepareStores();
  return world;
}

export class TestWorld {
  now: Date | undefined;
  expectedErrors: RegExp | undefined;
  /** By how much the clock was set, all in all. */
  #set = 0;
  readonly #errors: string[] = [];
  readonly #abilities = memoryPlatform();

  constructor({ now, expectedErrors, pages = {} }: WorldOptions) {
    this.now = now;
    this.expectedErrors = expectedErrors;
    const restoreClock = replaceClock({
      now: () => this.now ?? new Date(),
      uptime: () => (this.now ? this.now.getTime() - this.#set : performance.now()),
    });
    onTestFinished(() => {
      restoreClock();
      this.#end();
    });
    // The log stays silent afterwards: what is still coming to its end belongs to no test.
    replacePrint((line, error) => {
      if (error !== undefined || line.startsWith('❌')) this.#errors.push(line);
    });
    for (const [key, ability] of this.#abilities) registry.put(key, ability, { permanent: true });
    const routes = Object.entries(pages).map(([name, page]) => ({
      name,
      load: async () => (typeof page === 'string' ? { view: () => page } : page),
    }));
    navigator.attach(routes, new MemoryBackStack());
  }

  /** What is registered under the class, or the platform's stand-in of this class: `find(MemoryFiles)`. */
  find<T>(key: ServiceKey<T>): T {
    const standIn = this.#abilities.find(([, ability]) => ability.constructor === key);
    return standIn ? (standIn[1] as T) : registry.find(key);
  }

  /** Registers an object, or the part of one that the test needs, in place of what was registered before. */
  put<T, Given extends Partial<T>>(key: ServiceKey<T>, service: Given): Given {
    registry.remove(key);
    registry.put(key, service as unknown as T, { permanent: true });
    return service;
  }

  /** Moves a clock that stands still. */
  passTime(milliseconds: number): void {
    this.now = new Date(this.now!.getTime() + milliseconds);
  }

  /** Sets a clock that stands still, while no time passes. */
  setClock(now: Date): void {
    this.#set += now.getTime() - this.now!.getTime();
    this.now = now;
  }

  #end(): void {
    vi.useRealTimers();
    navigator.reset();
    registry.reset();
    vi.resetAllMocks();
    vi.restoreAllMocks();
    vi.unstubAllGlobals();
    vi.unstubAllEnvs();
    const unexpected = this.#errors.filter((line) => !this.expectedErrors?.test(line));
    if (unexpected.length > 0) throw new Error(`Errors that the test did not expect:\n${unexpected.join('\n')}`);
  }
}
