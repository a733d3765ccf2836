import { fromBase64, toBase64 } from '@/base/base64';
import { log } from '@/base/log';
import type { Preferences } from './preferences';

/** Secrets under fixed keys that outlive the process, never stored in the clear. Calls take effect in their order. */
export abstract class SecretStorage {
  /** null when there is none, or none that this device can still decrypt. */
  abstract read(key: string): Promise<string | null>;
  abstract write(key: string, value: string): Promise<void>;
  abstract delete(key: string): Promise<void>;
}

const mark = 'aes-gcm:';

/**
 * Keeps the encrypted values among the preferences, under their own keys. The encryption key lies in IndexedDB in a
 * form that scripts can use but not read.
 */
export class BrowserSecretStorage extends SecretStorage {
  private _last: Promise<unknown> = Promise.resolve();
  private _key: Promise<CryptoKey> | null = null;

  constructor(private readonly _preferences: Preferences) {
    super();
  }

  override read(key: string): Promise<string | null> {
    return this._inOrder(async () => {
      const stored = this._preferences.getString(key);
      if (stored === null) return null;
      if (stored.startsWith(mark)) return this._decrypt(key, stored);
      // Earlier versions stored the value in the clear.
      this._preferences.setString(key, await this._encrypt(key, stored));
      return stored;
    });
  }

  override write(key: string, value: string): Promise<void> {
    return this._inOrder(async () => this._preferences.setString(key, await this._encrypt(key, value)));
  }

  override delete(key: string): Promise<void> {
    return this._inOrder(async () => this._preferences.remove(key));
  }

  /** Otherwise a value still being encrypted could be stored after its deletion. */
  private _inOrder<T>(action: () => Promise<T>): Promise<T> {
    const result = this._last.then(action);
    this._last = result.catch(() => {});
    return result;
  }

  private async _encrypt(name: string, value: string): Promise<string> {
    const iv = crypto.getRandomValues(new Uint8Array(12));
    const cipher = await crypto.subtle.encrypt(parameters(name, iv), await this._openKey(), encoder.encode(value));
    return mark + toBase64(Uint8Array.of(...iv, ...new Uint8Array(cipher)));
  }

  private async _decrypt(name: string, stored: string): Promise<string | null> {
    const key = await this._openKey();
    try {
      const bytes = fromBase64(stored.slice(mark.length));
      const plain = await crypto.subtle.decrypt(parameters(name, bytes.slice(0, 12)), key, bytes.slice(12));
      return new TextDecoder().decode(plain);
    } catch (error) {
      log(`⚠️ 无法解密 ${name}: `, error);
      return null;
    }
  }

  private async _openKey(): Promise<CryptoKey> {
    this._key ??= openKey();
    try {
      return await this._key;
    } catch (error) {
      this._key = null;
      throw error;
    }
  }
}

const encoder = new TextEncoder();

/** The name is sealed in too, so that one stored value can't be put in the place of another. */
const parameters = (name: string, iv: Uint8Array<ArrayBuffer>) => ({
  name: 'AES-GCM',
  iv,
  additionalData: encoder.encode(name),
});

async function openKey(): Promise<CryptoKey> {
  // Made before it is known to be needed: a transaction ends while something else is awaited in it.
  const fresh = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, ['encrypt', 'decrypt']);
  const opening = indexedDB.open('secrets', 1);
  opening.onupgradeneeded = () => opening.result.createObjectStore('keys');
  const database = await resultOf(opening);
  try {
    const transaction = database.transaction('keys', 'readwrite', { durability: 'strict' });
    const keys = transaction.objectStore('keys');
    const existing: CryptoKey | undefined = await resultOf(keys.get('main'));
    if (existing) return existing;
    keys.add(fresh, 'main');
    await new Promise<void>((resolve, reject) => {
      transaction.oncomplete = () => resolve();
      transaction.onabort = () => reject(transaction.error);
    });
    return fresh;
  } finally {
    database.close();
  }
}

function resultOf<T>(request: IDBRequest<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
}

export class MemorySecretStorage extends SecretStorage {
  readonly values = new Map<string, string>();

  override async read(key: string): Promise<string | null> {
    return this.values.get(key) ?? null;
  }
  override async write(key: string, value: string): Promise<void> {
    this.values.set(key, value);
  }
  override async delete(key: string): Promise<void> {
    this.values.delete(key);
  }
}
