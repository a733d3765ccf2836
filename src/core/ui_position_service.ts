/*
 * Keeps a pair of coordinates per name in the preferences, as two separate numbers. Reading and
 * writing must build the same two keys, or positions stored earlier are no longer found.
 */
import { Preferences } from '@/platform/preferences';
import { registry } from './registry';

export interface UiPosition {
  x: number;
  y: number;
}

/** Remembers where the student has put a floating control, by the control's name. */
export class UiPositionService {
  static readonly lives = 'always';
  constructor(private readonly _preferences = registry.find(Preferences)) {}

  read(name: string): UiPosition | null {
    const x = this._preferences.getNumber(`${name}PositionX`);
    const y = this._preferences.getNumber(`${name}PositionY`);
    // Half a position counts as none. The comparison is with null because 0 is a valid coordinate.
    return x === null || y === null ? null : { x, y };
  }

  write(name: string, { x, y }: UiPosition): void {
    this._preferences.setNumber(`${name}PositionX`, x);
    this._preferences.setNumber(`${name}PositionY`, y);
  }
}
