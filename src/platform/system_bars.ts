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
  #isHidden = false;

  override setStyle(): boolean {
    return false;
  }

  /** Works only shortly after a tap. The student can leave the full screen at any time. */
  override async hide(): Promise<boolean> {
    if (document.fullscreenElement) return true;
    try {
      await document.documentElement.requestFullscreen({ navigationUI: 'hide' });
      this.#isHidden = true;
      return true;
    } catch {
      return false;
    }
  }

  override async show(): Promise<void> {
    if (this.#isHidden && document.fullscreenElement) await document.exitFullscreen();
    this.#isHidden = false;
  }
}
