export interface SystemBarStyle {
  /** A CSS colour; the status bar is always see-through. */
  navigationBarColor: string;
  hasDarkIcons: boolean;
}

export abstract class SystemBars {
  /** False where the bars belong to somebody else. */
  abstract setStyle(style: SystemBarStyle): boolean;
}

export class BrowserSystemBars extends SystemBars {
  override setStyle(): boolean {
    return false;
  }
}
