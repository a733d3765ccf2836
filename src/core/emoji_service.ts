/*
 * Keeps a pick count for each emoji in a map, which `onInit` fills from the preferences and each
 * pick writes back whole. `onInit` has to run before the first pick, or that pick would overwrite
 * the stored counts with its own. The ranking is a computed value derived from the map.
 */
import { makeAutoObservable } from 'mobx';
import { log } from '@/base/log';
import { PreferencesController } from './preferences_controller';
import { registry } from './registry';

const storageKey = 'emoji_usage_data';
const frequentCount = 20;

/** Counts how often the student picks each emoji, so that the most used ones are offered first. */
export class EmojiService {
  static readonly lives = 'always';
  private _usage = new Map<string, number>();
  readonly #preferences: PreferencesController;

  constructor(preferences = registry.find(PreferencesController)) {
    this.#preferences = preferences;
    makeAutoObservable(this);
  }

  onInit(): void {
    log('初始化表情记录服务');
    try {
      const stored = this.#preferences.getPrefs().getString(storageKey);
      if (!stored) return;
      const counts: unknown = JSON.parse(stored);
      // Without the array check, `Object.entries` would read [3] as an emoji "0" with count 3.
      if (typeof counts !== 'object' || counts === null || Array.isArray(counts)) throw new TypeError('not an object');
      // Nothing is converted: a count of "3" or 1.5 is dropped, 2 stays.
      this._usage = new Map(Object.entries(counts).filter(([, count]) => Number.isInteger(count)));
      log(`成功加载表情使用记录: ${this._usage.size}个`);
    } catch (error) {
      log('加载表情使用记录失败: ', error);
      this._usage = new Map();
    }
  }

  recordEmojiUsed(emoji: string): void {
    this._usage.set(emoji, (this._usage.get(emoji) ?? 0) + 1);
    try {
      // `JSON.stringify` gives {} for a Map, hence the plain object.
      this.#preferences.getPrefs().setString(storageKey, JSON.stringify(Object.fromEntries(this._usage)));
    } catch (error) {
      log('保存表情使用记录失败: ', error);
    }
  }

  /** At most 20, the most used first. Views that read it follow it. */
  getFrequentEmojis(): string[] {
    return [...this._frequentEmojis];
  }

  private get _frequentEmojis(): string[] {
    // The sort is stable, so equal counts stay in the order in which the emojis entered the map.
    const byCount = [...this._usage].sort(([, a], [, b]) => b - a);
    return byCount.slice(0, frequentCount).map(([emoji]) => emoji);
  }
}
