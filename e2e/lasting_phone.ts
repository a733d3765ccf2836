import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type BrowserContext, type BrowserContextOptions, chromium, type Page } from 'playwright-core';
import { chromiumArguments, findChromium } from '../scripts/chromium.mjs';
import { phoneScreen } from './application';

/** A phone that can end the application at any moment. What lay on the disk by then is there at the next start. */
export class LastingPhone {
  readonly #folder = mkdtempSync(join(tmpdir(), 'phone-'));
  #context: BrowserContext | null = null;

  constructor(private readonly _options: BrowserContextOptions = {}) {}

  async open(address: string): Promise<Page> {
    this.#context = await chromium.launchPersistentContext(this.#folder, {
      ...phoneScreen,
      ...this._options,
      executablePath: findChromium() ?? undefined,
      args: chromiumArguments(),
    });
    this.#context.setDefaultTimeout(15_000);
    const page = this.#context.pages()[0]!;
    await page.goto(address);
    return page;
  }

  /** Ends all processes of the browser at once, without a chance to write anything. */
  async kill(): Promise<void> {
    const browser = this.#context!.browser()!;
    const session = await browser.newBrowserCDPSession();
    const { processInfo } = await session.send('SystemInfo.getProcessInfo');
    const isGone = new Promise((resolve) => browser.once('disconnected', resolve));
    for (const { id } of processInfo) process.kill(id, 'SIGKILL');
    await isGone;
  }

  async end(): Promise<void> {
    await this.#context?.close().catch(() => {});
    rmSync(this.#folder, { recursive: true, force: true, maxRetries: 5 });
  }
}
