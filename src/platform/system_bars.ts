export abstract class SystemBars {
  /** Their ground is light or dark with the phone, and their icons have to stand out from it. */
  abstract fitTo(phone: 'light' | 'dark'): void;
  /** Gives the application the whole screen until `show`. False where that is refused. */
  abstract hide(): Promise<boolean>;
  abstract show(): Promise<void>;
}

export class BrowserSystemBars extends SystemBars {
  #isWholeScreenWanted = false;

  /** They belong to the browser. */
  override fitTo(): void {}

  /** Works only shortly after a tap. The student can leave the full screen at any time. */
  override async hide(): Promise<boolean> {
    if (document.fullscreenElement) return true;
    this.#isWholeScreenWanted = true;
    try {
      await document.documentElement.requestFullscreen({ navigationUI: 'hide' });
    } catch {
      this.#isWholeScreenWanted = false;
      return false;
    }
    // `show` may have been called while the browser was still changing.
    if (!this.#isWholeScreenWanted) await document.exitFullscreen();
    return this.#isWholeScreenWanted;
  }

  override async show(): Promise<void> {
    const wasWanted = this.#isWholeScreenWanted;
    this.#isWholeScreenWanted = false;
    if (wasWanted && document.fullscreenElement) await document.exitFullscreen();
  }
}
