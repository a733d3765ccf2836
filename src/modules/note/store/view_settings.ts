/*
 * Keeps three display choices as observable fields, read from the preferences once at construction
 * and all written back by each change.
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

  constructor(private readonly _prefs: Preferences) {
    this.isGridView = _prefs.getBool('isGridView') ?? false;
    // A stored word counts only if it is one of the known orders. Null or an unknown word gives
    // 'updateTime'.
    this.sortOrder = sortOrders.find((order) => order === _prefs.getString('sortOrder')) ?? 'updateTime';
    this.sortAscending = _prefs.getBool('sortAscending') ?? false;
    makeAutoObservable<this, '_prefs'>(this, { _prefs: false }, { autoBind: true });
  }

  change(settings: Partial<Pick<ViewSettings, 'isGridView' | 'sortOrder' | 'sortAscending'>>): void {
    // The fields change before the writes, so the new values hold in this process even when
    // storing fails.
    Object.assign(this, settings);
    try {
      this._prefs.setBool('isGridView', this.isGridView);
      this._prefs.setString('sortOrder', this.sortOrder);
      this._prefs.setBool('sortAscending', this.sortAscending);
    } catch (error) {
      log('保存视图设置失败：', error);
    }
  }
}
