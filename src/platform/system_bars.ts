export interface SystemBarStyle {
  /** A CSS colour; the status bar is always see-through. */
  navigationBarColor: string;
  hasDarkIcons: boolean;
}

export abstract class SystemBars {
  /** False where the bars belong to somebody else. */
  abstract setStyle(style: SystemBarStyle): boolean;
  /** Gives the application the whole screen until `show`. False where that is refused. */
  abstract hide(): Promise<boolean>;
  abstract show(): Promise<void>;
}

export class BrowserSystemBars extends SystemBars {
  #isWholeScreenWanted = false;

  override setStyle(): boolean {
    return false;
  }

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
