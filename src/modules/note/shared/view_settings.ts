/*
 * Reads three display settings from the preferences once, at construction, then holds them as
 * observable state that `change` updates and writes back.
 */
import { makeAutoObservable } from 'mobx';
import { log } from '@/base/log';
import type { Preferences } from '@/platform/preferences';

export type SortOrder = 'updateTime' | 'createTime' | 'title';

const sortOrders: readonly SortOrder[] = ['updateTime', 'createTime', 'title'];

/** How the library is shown. Every change is stored at once and outlives the process. */
export class ViewSettings {
  isGridView: boolean;
  sortOrder: SortOrder;
  sortAscending: boolean;
  readonly #prefs: Preferences;

  constructor(prefs: Preferences) {
    this.#prefs = prefs;
    this.isGridView = prefs.getBool('isGridView') ?? false;
    // A missing or unknown stored value, say 'size', matches no entry and becomes 'updateTime'.
    this.sortOrder = sortOrders.find((order) => order === prefs.getString('sortOrder')) ?? 'updateTime';
    this.sortAscending = prefs.getBool('sortAscending') ?? false;
    makeAutoObservable(this, {}, { autoBind: true });
  }

  change(settings: Partial<Pick<ViewSettings, 'isGridView' | 'sortOrder' | 'sortAscending'>>): void {
    // Settings left out keep their values; `change` is a MobX action, so observers react once,
    // after it ends.
    Object.assign(this, settings);
    // After a failed write the new values still apply in memory.
    try {
      this.#prefs.setBool('isGridView', this.isGridView);
      this.#prefs.setString('sortOrder', this.sortOrder);
      this.#prefs.setBool('sortAscending', this.sortAscending);
    } catch (error) {
      log('保存视图设置失败：', error);
    }
  }
}
