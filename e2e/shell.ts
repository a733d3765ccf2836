import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { BrowserContext, Page } from 'playwright-core';
import { loadEnv } from 'vite';
import { expect } from 'vitest';
import { dependencies } from '../package.json';
import { staticFolder } from './application';

/** Where the web view finds the application. */
export const shellAddress = 'https://localhost';

interface Call {
  callbackId: string;
  pluginId: string;
  methodName: string;
  options: Record<string, unknown>;
}

interface Notification {
  id: number;
  extra: { payload?: string };
  schedule: { at: string };
}

const sourcesIn = (folder: string): string[] =>
  readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .filter((path) => /\.(java|kt)$/.test(path))
    .map((path) => readFileSync(join(folder, path), 'utf8'));

const methodsOf = (source: string) =>
  [...source.matchAll(/@PluginMethod(?:\((.*)\))?\s+(?:@\w+\s+)*(?:public void|fun) (\w+)/g)].map(
    ([, type = 'PROMISE', name]) => ({ name, rtype: type.match(/PROMISE|CALLBACK/)?.[0].toLowerCase() }),
  );

/** The plug-ins of the package with the methods that their native sources have: a page can call no others. */
function describePlugins() {
  const shell = 'node_modules/@capacitor/android/capacitor/src/main/java/com/getcapacitor';
  const inherited = methodsOf(readFileSync(`${shell}/Plugin.java`, 'utf8'));
  const packages = Object.keys(dependencies).map((name) => `node_modules/${name}/android/src/main`);
  const sources = [`${shell}/plugin`, ...packages.filter((folder) => existsSync(folder)), 'shell/java'].flatMap(
    sourcesIn,
  );
  return sources.flatMap((source) => {
    const [, named, ofClass] = source.match(/@CapacitorPlugin(?:\([^"]*"(\w+)")?.*?class (\w+)/s) ?? [];
    const name = named ?? ofClass;
    return name ? [{ name, methods: [...methodsOf(source), ...inherited] }] : [];
  });
}

/** The shell's own script, with what the native side puts before it. */
const script = () => `
  androidBridge = {
    postMessage: (call) => callPhone(call).then((data) => data && androidBridge.onmessage({ data })),
  };
  Capacitor = { Plugins: {}, PluginHeaders: ${JSON.stringify(describePlugins())} };
  ${readFileSync('node_modules/@capacitor/android/capacitor/src/main/assets/native-bridge.js', 'utf8')}`;

/** An Android phone as the application meets it in its shell; only the native side is played here. */
export class ShellPhone {
  clipboard = '';
  /** Whether the student has agreed to the pinned screen, and not left it since. */
  isPinned = false;
  isStorageAtRisk = false;
  /** Nothing more can be saved. */
  isFull = false;
  /** Those that are still to come. */
  notifications: Notification[] = [];
  readonly #calls = new Map<string, Record<string, unknown>>();
  readonly #listeners = new Map<string, string>();
  readonly #waiting = new Map<string, unknown>();
  #page!: Page;

  constructor(private readonly _backend: string) {}

  readonly #answers: Record<string, (options: never) => unknown> = {
    'Clipboard.read': () => ({ value: this.clipboard }),
    'Clipboard.write': ({ string }: { string: string }) => {
      this.clipboard = string;
    },
    'LocalNotifications.areEnabled': () => ({ value: true }),
    'LocalNotifications.checkExactNotificationSetting': () => ({ exact_alarm: 'granted' }),
    'LocalNotifications.checkPermissions': () => ({ display: 'granted' }),
    'LocalNotifications.requestPermissions': () => ({ display: 'granted' }),
    'LocalNotifications.getPending': () => ({ notifications: this.notifications }),
    'LocalNotifications.schedule': ({ notifications }: { notifications: Notification[] }) => {
      this.notifications.push(...notifications.filter(({ schedule }) => schedule));
    },
    'LocalNotifications.cancel': ({ notifications: [{ id }] }: { notifications: [Notification] }) => {
      this.notifications = this.notifications.filter((other) => other.id !== id);
    },
    'Phone.savePicture': () => {
      if (this.isFull) throw new Error('The picture could not be saved: java.io.IOException: write failed: ENOSPC');
    },
    'Phone.isScreenPinned': () => ({ value: this.isPinned }),
    'Phone.isStorageAtRisk': () => ({ value: this.isStorageAtRisk }),
  };

  /** Makes a browser's profile to this phone, before its first page. */
  async prepare(context: BrowserContext): Promise<void> {
    context.on('page', (page) => {
      this.#page = page;
    });
    await context.route(`${shellAddress}/**`, (route) => {
      const { pathname } = new URL(route.request().url());
      return route.fulfill({ path: join(staticFolder, pathname === '/' ? 'index.html' : pathname) });
    });
    const host = loadEnv('production', '.', 'VITE_').VITE_API_PRODUCTION!;
    await context.route(`${host}/**`, async (route) => {
      const url = route.request().url().replace(host, this._backend);
      await route.fulfill({ response: await route.fetch({ url }) });
    });
    await context.exposeFunction('callPhone', (call: string) => this.#answer(JSON.parse(call)));
    await context.addInitScript(script());
  }

  /** Something happens on the phone. Until somebody listens, it waits. */
  async send(event: string, data: object = {}): Promise<void> {
    const callbackId = this.#listeners.get(event);
    if (!callbackId) {
      this.#waiting.set(event, data);
      return;
    }
    const message = JSON.stringify({ callbackId, success: true, save: true, data });
    await this.#page.evaluate((data) => Object(globalThis).androidBridge.onmessage({ data }), message);
  }

  /** The phone has ended the application, and this starts it again. */
  async startBy(event: string, data: object): Promise<void> {
    this.#listeners.clear();
    await this.send(event, data);
    await this.#page.goto(shellAddress);
  }

  /** Waits until the application asks the phone for this, and gives the details. */
  async asked(method: string): Promise<Record<string, unknown>> {
    await expect.poll(() => [...this.#calls.keys()], { timeout: 10_000 }).toContain(method);
    const options = this.#calls.get(method)!;
    this.#calls.delete(method);
    return options;
  }

  #answer({ callbackId, pluginId, methodName, options }: Call): string | null {
    if (methodName === 'addListener') {
      const event = String(options.eventName);
      this.#listeners.set(event, callbackId);
      if (!this.#waiting.has(event)) return null;
      const data = this.#waiting.get(event);
      this.#waiting.delete(event);
      return JSON.stringify({ callbackId, success: true, save: true, data });
    }
    const method = `${pluginId}.${methodName}`;
    this.#calls.set(method, options);
    try {
      return JSON.stringify({ callbackId, success: true, data: this.#answers[method]?.(options as never) });
    } catch (error) {
      return JSON.stringify({ callbackId, success: false, error: { message: (error as Error).message } });
    }
  }
}
