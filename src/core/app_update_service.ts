import { makeObservable, observable, runInAction } from 'mobx';
import { Cleanups } from '@/base/cleanups';
import { clock } from '@/base/clock';
import { log } from '@/base/log';
import { optional, readInteger, readText, type ValueMap } from '@/models/map_values';
import { AppInformation } from '@/platform/app_information';
import { Preferences } from '@/platform/preferences';
import { AppConfig } from './app_config';
import { navigator, type OverlayHandle } from './navigator';
import { isObject } from './network/api_response';
import { sendRequest } from './network/http_client';
import { registry } from './registry';

const second = 1000;
const checkPeriod = 7200 * second;

/** A newer build that is on offer. */
export class UpdateInfo {
  constructor(
    readonly version: string,
    readonly buildNumber: number,
    readonly description: string,
    readonly changelog: string | null,
    readonly forceUpdate: boolean,
    /** The link for each store that has one of its own. */
    readonly marketLinks: Readonly<Record<string, string>>,
    /** The link for all other stores. */
    readonly url: string | null,
  ) {}

  static fromJson(map: ValueMap): UpdateInfo {
    const links = isObject(map.market_links) ? map.market_links : {};
    const { universal, ...stores } = Object.fromEntries(
      Object.entries(links)
        .filter((entry): entry is [string, ValueMap] => isObject(entry[1]))
        .map(([store, link]) => [store, optional(link, 'url', readText)]),
    );
    return new UpdateInfo(
      optional(map, 'version', readText) ?? '',
      optional(map, 'build_number', readInteger) ?? 0,
      optional(map, 'description', readText) ?? '',
      optional(map, 'changelog', readText),
      map.force_update === true,
      Object.fromEntries(Object.entries(stores).map(([store, link]) => [store, link ?? ''])),
      universal ?? null,
    );
  }
}

/** Opens the dialog that offers an update. */
export abstract class UpdateDialogs {
  abstract open(info: UpdateInfo): OverlayHandle;
}

/** Asks for newer builds of the phone's package, by itself and on request, and offers them. Browsers have no use for it. */
export class AppUpdateService {
  static readonly lives = 'always';
  /** A check that the student waits for is running. */
  isChecking = false;
  /** Tells "no update" from "no answer". */
  hasLastCheckFailed = false;
  #found: UpdateInfo | null = null;
  #dialog: OverlayHandle | null = null;
  #lastCheck: number | null;
  readonly #cleanups = new Cleanups();
  readonly #config: AppConfig;
  readonly #preferences: Preferences;
  readonly #information: AppInformation;

  constructor(
    config = registry.find(AppConfig),
    preferences = registry.find(Preferences),
    information = registry.find(AppInformation),
  ) {
    this.#config = config;
    this.#preferences = preferences;
    this.#information = information;
    makeObservable(this, { isChecking: observable });
    this.#lastCheck = preferences.getNumber('last_update_check');
  }

  onInit(): void {
    const timer = setInterval(() => void this.silentCheck(), checkPeriod);
    this.#cleanups.add(() => clearInterval(timer));
  }

  onReady(): void {
    const check = async () => this.#offer(await this.checkForUpdate({ forceCheck: true, showIgnored: false }));
    const timer = setTimeout(() => void check(), 5 * second);
    this.#cleanups.add(() => clearTimeout(timer));
  }

  onClose(): void {
    this.#cleanups.run();
  }

  /**
   * The newer build, if there is one. `forceCheck` asks also soon after the last check; unless told otherwise, it then
   * gives an ignored version, too. `showLoading` tells the student of a failure.
   */
  async checkForUpdate(
    options: { forceCheck?: boolean; showLoading?: boolean; showIgnored?: boolean } = {},
  ): Promise<UpdateInfo | null> {
    const { forceCheck = false, showLoading = false, showIgnored = forceCheck } = options;
    if (this.isChecking) return null;
    const now = clock.now().getTime();
    // The version may have become a forced one since.
    const isIgnored = (info: UpdateInfo) =>
      !showIgnored && !info.forceUpdate && this.#preferences.getString('ignored_version') === info.version;
    if (!forceCheck && this.#lastCheck !== null && Math.abs(now - this.#lastCheck) < checkPeriod) {
      return this.#found && !isIgnored(this.#found) ? this.#found : null;
    }
    if (showLoading) this.#setChecking(true);
    try {
      const info = await this.#ask();
      this.hasLastCheckFailed = false;
      if (info && isIgnored(info)) return null;
      this.#found = info;
      if (info) this.#keepLinks(info);
      else this.#keepCheckTime(now);
      return info;
    } catch (error) {
      log('❌ 检查更新失败: ', error);
      this.hasLastCheckFailed = true;
      if (showLoading) navigator.snackbar('检查更新失败', '网络连接异常，请稍后重试', { tone: 'warning' });
      return null;
    } finally {
      if (showLoading) this.#setChecking(false);
    }
  }

  async silentCheck(): Promise<void> {
    await new Promise((resolve) => setTimeout(resolve, second));
    this.#offer(await this.checkForUpdate());
  }

  async manualCheck(): Promise<void> {
    if (this.isChecking) return;
    const info = await this.checkForUpdate({ forceCheck: true, showLoading: true });
    if (info) this.#offer(info);
    else if (!this.hasLastCheckFailed) navigator.snackbar('检查完成', '当前已是最新版本', { tone: 'success' });
  }

  /** Automatic checks pass over the offered version from now on; a forced update can't be ignored. */
  ignoreThisUpdate(): void {
    if (!this.#found || this.#found.forceUpdate) return;
    this.#preferences.setString('ignored_version', this.#found.version);
    this.#found = null;
  }

  async #ask(): Promise<UpdateInfo | null> {
    const { version, buildNumber } = this.#information;
    const installed = Number(buildNumber);
    if (!Number.isInteger(installed)) throw new Error(`"${buildNumber}" is no build number`);
    const query = new URLSearchParams({
      platform: 'android',
      current_version: version,
      build_number: String(installed),
    });
    const { data } = await sendRequest({
      method: 'GET',
      url: `${this.#config.updateBaseUrl}/app/paperlark/version/check?${query}`,
      headers: { Accept: 'application/json' },
      timeout: 15 * second,
    });
    if (!isObject(data) || data.success !== true) throw new Error('The update service reports no success');
    if (data.has_update !== true || !isObject(data.update_info)) return null;
    const info = UpdateInfo.fromJson(data.update_info);
    // Names of versions are for people; only the build number counts up.
    return info.buildNumber > installed ? info : null;
  }

  /** Checks may overlap, but a second dialog would only lie over the first. */
  #offer(info: UpdateInfo | null): void {
    if (info && !this.#dialog?.isOpen) this.#dialog = registry.find(UpdateDialogs).open(info);
  }

  #setChecking(isChecking: boolean): void {
    runInAction(() => {
      this.isChecking = isChecking;
    });
  }

  #keepCheckTime(time: number): void {
    this.#lastCheck = time;
    this.#preferences.setNumber('last_update_check', time);
  }

  #keepLinks(info: UpdateInfo): void {
    if (info.url !== null) this.#preferences.setString('update_universal_link', info.url);
    if (info.marketLinks.qq !== undefined) this.#preferences.setString('update_qq_link', info.marketLinks.qq);
    this.#preferences.setString('update_version_stored', info.version);
  }
}
