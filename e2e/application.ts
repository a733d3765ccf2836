import { fileURLToPath } from 'node:url';
import {
  type Browser,
  type BrowserContext,
  type BrowserContextOptions,
  chromium,
  type Locator,
  type Page,
} from 'playwright-core';
import { expect } from 'vitest';
import { chromiumArguments, findChromium } from '../scripts/chromium.mjs';
import { type Backend, createBackend } from '../server/backend';
import type { BackendSettings } from '../server/settings';

/** Another build than "dist" can be named here. */
export const staticFolder = process.env.APPLICATION_FOLDER ?? fileURLToPath(new URL('../dist', import.meta.url));

export const phoneScreen: BrowserContextOptions = {
  viewport: { width: 390, height: 844 },
  hasTouch: true,
  isMobile: true,
  locale: 'zh-CN',
  timezoneId: 'Asia/Shanghai',
  // A page that is still moving out would be found beside the new one.
  reducedMotion: 'reduce',
  // It would fetch the whole application on each new phone; `offline.test.ts` lets it.
  serviceWorkers: 'block',
};

export interface PhoneOptions extends BrowserContextOptions {
  /** Signs in under it. */
  number?: string | null;
  /** Where the phone finds the backend. */
  address?: string;
  /** What the phone's clock shows at the start; tests that count days or minutes need it. `page.clock` moves it. */
  time?: string;
  /** What else makes the phone, before its first page. */
  prepare?: (context: BrowserContext) => Promise<unknown>;
}

/** The built application with its backend. Each phone is a browser profile of its own. */
export class Application {
  readonly #failures: Error[] = [];

  private constructor(
    readonly backend: Backend,
    private readonly _browser: Browser,
  ) {}

  /** Every SMS code is 123456. */
  static async start(settings: Partial<BackendSettings> = {}): Promise<Application> {
    const usual = { staticFolder, smsCode: '123456', tutorPause: 0, testControls: true };
    const backend = await createBackend({ ...usual, ...settings });
    await backend.listen();
    const browser = await chromium.launch({ executablePath: findChromium() ?? undefined, args: chromiumArguments() });
    return new Application(backend, browser);
  }

  /** The application as after its installation, with the documents agreed to. */
  async openPhone({ number, address, time, prepare, ...options }: PhoneOptions = {}): Promise<Page> {
    const context = await this._browser.newContext({ ...phoneScreen, ...options });
    context.setDefaultTimeout(15_000);
    await prepare?.(context);
    const page = await context.newPage();
    if (time) await page.clock.install({ time });
    page.on('pageerror', (error) => this.#failures.push(error));
    page.on('console', (message) => {
      if (message.text().includes('Content Security Policy')) this.#failures.push(new Error(message.text()));
    });
    await this.begin(page, { number, address });
    return page;
  }

  /** The first start on a phone. */
  async begin(
    page: Page,
    { number, address = this.backend.url }: Pick<PhoneOptions, 'number' | 'address'>,
  ): Promise<void> {
    if (number) {
      const { accessToken, refreshToken } = this.backend.signIn(number).tokens;
      await page.goto(`${address}/images/icon.svg`);
      // The application takes plain tokens over and encrypts them.
      await page.evaluate((tokens) => Object.assign(localStorage, tokens), {
        access_token: accessToken,
        refresh_token: refreshToken,
      });
    }
    await page.goto(address);
    await page.getByRole('button', { name: '同意', exact: true }).click();
  }

  /** For the end of a test; what they kept is lost. */
  async closePhones(): Promise<void> {
    for (const context of this._browser.contexts()) await context.close();
  }

  /** Fails when a page has met an error that nobody caught. */
  async close(): Promise<void> {
    await this._browser.close();
    await this.backend.close();
    if (this.#failures.length > 0) throw new AggregateError(this.#failures, 'The application met errors');
  }
}

/** Opens any page in place of all others, also one to which no button leads. */
export const openRoute = (page: Page, route: string): Promise<void> =>
  page.evaluate(`import(document.querySelector('link[href*="/main-"]').href).then((parts) =>
    Object.values(parts).find((part) => part?.toNamed).toNamed('${route}', { replace: 'all' }))`);

/** Fingers are faster than the phone. */
export async function tapTwice(target: Locator): Promise<void> {
  await target.click({ trial: true });
  // A tap right after something has opened or closed counts as the second one of a double tap.
  await target.page().waitForTimeout(350);
  const { x, y, width, height } = (await target.boundingBox())!;
  const tap = () => target.page().touchscreen.tap(x + width / 2, y + height / 2);
  // On a busy machine, a second tap that waits for the first would no longer belong to it.
  await Promise.all([tap(), tap()]);
}

/** Until what was typed last lies on the disk, as the next start finds it: half a second later on an idle phone. */
export async function waitUntilKept(page: Page, words: string): Promise<void> {
  const readPreferences = async () => {
    const done = <T>(request: IDBRequest<T>) =>
      new Promise<T>((resolve, reject) => {
        request.onsuccess = () => resolve(request.result);
        request.onerror = () => reject(request.error);
      });
    const database = await done(indexedDB.open('secrets'));
    const values: string[] = await done(database.transaction('preferences').objectStore('preferences').getAll());
    database.close();
    return values.join('\n');
  };
  await expect.poll(() => page.evaluate(readPreferences)).toContain(words);
}
