import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type BrowserContext, type BrowserContextOptions, chromium, type Page } from 'playwright-core';
import { chromiumArguments, findChromium } from '../scripts/chromium.mjs';
import { phoneScreen } from './application';

/** A phone that can end the application at any moment. What lay on the disk by then is there at the next start. */
export class LastingPhone {
  private readonly _folder = mkdtempSync(join(tmpdir(), 'phone-'));
  private _context: BrowserContext | null = null;

  constructor(private readonly _options: BrowserContextOptions = {}) {}

  async open(address: string): Promise<Page> {
    this._context = await chromium.launchPersistentContext(this._folder, {
      ...phoneScreen,
      ...this._options,
      executablePath: findChromium() ?? undefined,
      args: chromiumArguments(),
    });
    this._context.setDefaultTimeout(15_000);
    const page = this._context.pages()[0]!;
    await page.goto(address);
    return page;
  }

  /** Ends all processes of the browser at once, without a chance to write anything. */
  async kill(): Promise<void> {
    const browser = this._context!.browser()!;
    const session = await browser.newBrowserCDPSession();
    const { processInfo } = await session.send('SystemInfo.getProcessInfo');
    const isGone = new Promise((resolve) => browser.once('disconnected', resolve));
    for (const { id } of processInfo) process.kill(id, 'SIGKILL');
    await isGone;
  }

  async end(): Promise<void> {
    await this._context?.close().catch(() => {});
    rmSync(this._folder, { recursive: true, force: true, maxRetries: 5 });
  }
}
