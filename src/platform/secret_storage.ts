import { fromBase64, toBase64 } from '@/base/base64';
import { inOrder } from '@/base/in_order';
import { log } from '@/base/log';
import type { Preferences } from './preferences';
import { smallDatabase, writeDurably } from './small_database';

/** Secrets under fixed keys that outlive the process, never stored in the clear. Calls take effect in their order. */
export abstract class SecretStorage {
  /** null when there is none, or none that this device can still decrypt. */
  abstract read(key: string): Promise<string | null>;
  /** Stores all of them, or after a failure none; null deletes. Done when they lie on the disk. */
  abstract write(secrets: Readonly<Record<string, string | null>>): Promise<void>;
}

const mark = 'aes-gcm:';

/**
 * Keeps the encrypted values among the preferences, under their own keys. The browser keeps the encryption key in a form
 * that scripts can use but not read.
 */
export class BrowserSecretStorage extends SecretStorage {
  readonly #preferences: Preferences;
  /** Otherwise a value still being encrypted could be stored after its deletion. */
  readonly #inOrder = inOrder();
  #key: Promise<CryptoKey> | null = null;

  constructor(preferences: Preferences) {
    super();
    this.#preferences = preferences;
  }

  override read(key: string): Promise<string | null> {
    return this.#inOrder(async () => {
      const stored = this.#preferences.getString(key);
      if (stored === null) return null;
      if (stored.startsWith(mark)) return this.#decrypt(key, stored);
      // Earlier versions stored the value in the clear.
      this.#preferences.setString(key, await this.#encrypt(key, stored));
      return stored;
    });
  }

  override write(secrets: Readonly<Record<string, string | null>>): Promise<void> {
    return this.#inOrder(async () => {
      const encrypted = await Promise.all(
        Object.entries(secrets).map(
          async ([key, value]) => [key, value === null ? null : await this.#encrypt(key, value)] as const,
        ),
      );
      for (const [key, value] of encrypted) {
        if (value === null) this.#preferences.remove(key);
        else this.#preferences.setString(key, value);
      }
      await this.#preferences.saved();
    });
  }

  async #encrypt(name: string, value: string): Promise<string> {
    const iv = crypto.getRandomValues(new Uint8Array(12));
    const cipher = await crypto.subtle.encrypt(parameters(name, iv), await this.#openKey(), encoder.encode(value));
    return mark + toBase64(Uint8Array.of(...iv, ...new Uint8Array(cipher)));
  }

  async #decrypt(name: string, stored: string): Promise<string | null> {
    const key = await this.#openKey();
    try {
      const bytes = fromBase64(stored.slice(mark.length));
      const plain = await crypto.subtle.decrypt(parameters(name, bytes.slice(0, 12)), key, bytes.slice(12));
      return new TextDecoder().decode(plain);
    } catch (error) {
      log(`⚠️ 无法解密 ${name}: `, error);
      return null;
    }
  }

  async #openKey(): Promise<CryptoKey> {
    this.#key ??= openKey();
    try {
      return await this.#key;
    } catch (error) {
      this.#key = null;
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

/** One tab at a time runs the application, so nobody else makes a key meanwhile. */
async function openKey(): Promise<CryptoKey> {
  const existing = await (await smallDatabase()).get('keys', 'main');
  if (existing) return existing;
  const fresh = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, ['encrypt', 'decrypt']);
  await writeDurably('keys', new Map([['main', fresh]]));
  return fresh;
}

export class MemorySecretStorage extends SecretStorage {
  readonly values = new Map<string, string>();

  override async read(key: string): Promise<string | null> {
    return this.values.get(key) ?? null;
  }
  override async write(secrets: Readonly<Record<string, string | null>>): Promise<void> {
    for (const [key, value] of Object.entries(secrets)) {
      if (value === null) this.values.delete(key);
      else this.values.set(key, value);
    }
  }
}
