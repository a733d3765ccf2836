import { makeObservable, observable, runInAction } from 'mobx';

/** What the on-screen keyboard takes of the page. Both values are observable. */
export abstract class KeyboardInsets {
  isVisible = false;
  /** How much of the page's lower end the keyboard covers; 0 where the page itself becomes shorter. */
  bottom = 0;

  constructor() {
    makeObservable(this, { isVisible: observable, bottom: observable });
  }

  protected update(isVisible: boolean, bottom: number): void {
    runInAction(() => {
      this.isVisible = isVisible;
      this.bottom = bottom;
    });
  }
}

/** Bars of the browser that come and go are lower than this, keyboards higher. */
const lowestKeyboard = 150;

/** A browser tells nothing of its keyboard, only that less of the page is seen while a text is being written. */
export class BrowserKeyboardInsets extends KeyboardInsets {
  #fullHeight = 0;
  #width = 0;

  constructor() {
    super();
    const viewport = window.visualViewport;
    const measure = () => {
      const isWriting = document.activeElement?.matches('input, textarea, [contenteditable]') ?? false;
      if (window.innerWidth !== this.#width) {
        // A turned page is as high as it was wide. Without a keyboard it shows its height itself.
        this.#fullHeight = this.isVisible ? this.#width : 0;
        this.#width = window.innerWidth;
      }
      this.#fullHeight = isWriting ? Math.max(this.#fullHeight, window.innerHeight) : window.innerHeight;
      // A page zoomed in by the student shows less of itself without any keyboard.
      const seen = viewport ? viewport.height * viewport.scale : window.innerHeight;
      const isVisible = isWriting && this.#fullHeight - seen > lowestKeyboard;
      this.update(isVisible, isVisible ? Math.max(0, Math.round(window.innerHeight - seen)) : 0);
    };
    viewport?.addEventListener('resize', measure);
    window.addEventListener('resize', measure);
    measure();
  }
}
