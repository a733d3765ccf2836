import { makeAutoObservable, observableRef, runInAction } from 'mobx';
import type { ComponentType } from 'react';
import { log } from '@/base/log';
import type { AppDestinations } from './routes';

/** The name of a main page. */
export type DrawerIndex = keyof AppDestinations;

export interface DestinationPage {
  view: ComponentType;
  /** Runs before the page is shown, each time the destination is entered from another one. */
  onEnter?: () => void;
}

export interface Destination {
  load: () => Promise<DestinationPage>;
  /** Its entry in the drawer, ordered by `place`. Without one, only other pages lead there. */
  drawer?: { label: string; Icon: ComponentType; place: number };
}

/** Holds which main page is shown. */
export class NavigationController {
  currentIndex: DrawerIndex = 'HOME';
  /** Null while the first page loads, and when a page could not be loaded. */
  currentPage: ComponentType | null = null;
  /** Another page is on its way. Until it has come, the one before it is shown. */
  isLoading = false;
  hasFailed = false;

  readonly #destinations: Record<DrawerIndex, Destination>;

  constructor(destinations: Record<DrawerIndex, Destination>) {
    this.#destinations = destinations;
    makeAutoObservable(this, { currentPage: observableRef }, { autoBind: true });
  }

  onInit(): void {
    this.retry();
  }

  changeIndex(index: DrawerIndex): void {
    if (index === this.currentIndex) return;
    this.currentIndex = index;
    void this._show(index);
  }

  retry(): void {
    void this._show(this.currentIndex);
  }

  private async _show(index: DrawerIndex): Promise<void> {
    this.hasFailed = false;
    this.isLoading = true;
    try {
      const { view, onEnter } = await this.#destinations[index].load();
      if (this.currentIndex !== index) return;
      onEnter?.();
      runInAction(() => {
        this.currentPage = view;
        this.isLoading = false;
      });
    } catch (error) {
      log(`❌ 页面 ${index} 打开失败: `, error);
      if (this.currentIndex !== index) return;
      runInAction(() => {
        this.currentPage = null;
        this.hasFailed = true;
        this.isLoading = false;
      });
    }
  }
}
