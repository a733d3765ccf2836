const chunk = 0x8000;

/** Standard Base64 of any number of bytes; one call with all bytes of a photo would overflow the stack. */
export function toBase64(bytes: Uint8Array): string {
  let units = '';
  for (let start = 0; start < bytes.length; start += chunk) {
    units += String.fromCharCode(...bytes.subarray(start, start + chunk));
  }
  return btoa(units);
}

/** Throws when the text is not Base64. */
export function fromBase64(text: string): Uint8Array<ArrayBuffer> {
  return Uint8Array.from(atob(text), (unit) => unit.charCodeAt(0));
}
