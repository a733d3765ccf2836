/*
 * Passes bytes through unchanged on the way out and accepts three forms on the way in: bytes, a
 * list of integers, or text.
 */
import { fromBase64 } from '@/base/base64';
import { log } from '@/base/log';

/** Bytes as they stand in map forms, and whatever older maps hold in their place. */
export const Uint8ListConverter = {
  toJson: (bytes: Uint8Array): Uint8Array => bytes,

  // Text is tried as base64 first and otherwise taken as UTF-8, so a plain word that happens to be
  // valid base64 is decoded.
  fromJson(value: unknown): Uint8Array {
    if (value instanceof Uint8Array) return value;
    if (Array.isArray(value) && value.every((entry) => Number.isInteger(entry))) return Uint8Array.from(value);
    if (typeof value === 'string') return decode(value) ?? new TextEncoder().encode(value);
    const type = value === null ? 'null' : typeof value;
    throw new TypeError(`Unsupported data type for BlobConverter: ${type}`);
  },
};

/**
 * Null sends fromJson on to the UTF-8 reading.
 */
function decode(text: string): Uint8Array | null {
  try {
    if (text.length % 4 !== 0) throw new Error('wrong length');
    return fromBase64(text);
  } catch (error) {
    log('Error decoding base64 string: ', error);
    return null;
  }
}
