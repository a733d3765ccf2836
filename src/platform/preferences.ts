/** Small values under fixed keys that outlive the process. Reading is immediate. */
export abstract class Preferences {
  abstract getString(key: string): string | null;
  /** Throws when the value could not be stored. */
  abstract setString(key: string, value: string): void;
  abstract remove(key: string): void;
  abstract keys(): string[];

  getBool(key: string): boolean | null {
    const text = this.getString(key);
    return text === 'true' ? true : text === 'false' ? false : null;
  }

  setBool(key: string, value: boolean): void {
    this.setString(key, String(value));
  }

  getNumber(key: string): number | null {
    const text = this.getString(key);
    if (text === null || text.trim() === '') return null;
    const value = Number(text);
    return Number.isFinite(value) ? value : null;
  }

  setNumber(key: string, value: number): void {
    this.setString(key, String(value));
  }
}

export class BrowserPreferences extends Preferences {
  override getString(key: string): string | null {
    return localStorage.getItem(key);
  }
  override setString(key: string, value: string): void {
    localStorage.setItem(key, value);
  }
  override remove(key: string): void {
    localStorage.removeItem(key);
  }
  override keys(): string[] {
    return Array.from({ length: localStorage.length }, (_, index) => localStorage.key(index)!);
  }
}

export class MemoryPreferences extends Preferences {
  readonly values = new Map<string, string>();

  constructor(initial: Record<string, string> = {}) {
    super();
    for (const [key, value] of Object.entries(initial)) this.values.set(key, value);
  }
  override getString(key: string): string | null {
    return this.values.get(key) ?? null;
  }
  override setString(key: string, value: string): void {
    this.values.set(key, value);
  }
  override remove(key: string): void {
    this.values.delete(key);
  }
  override keys(): string[] {
    return [...this.values.keys()];
  }
}
