export type HapticStrength = 'selection' | 'light' | 'medium' | 'heavy';

/** Small taps felt in the hand. A device that can't give them stays still. */
export abstract class Haptics {
  abstract tap(strength?: HapticStrength): void;
}

const milliseconds: Record<HapticStrength, number> = { selection: 5, light: 10, medium: 20, heavy: 35 };

export class BrowserHaptics extends Haptics {
  override tap(strength: HapticStrength = 'light'): void {
    // Before the first touch the browser refuses, with a warning each time.
    if (navigator.userActivation?.hasBeenActive ?? true) navigator.vibrate?.(milliseconds[strength]);
  }
}
