import { isInShell } from './in_shell';

/**
 * Where else the notes may lie: `npm start` prints an address with numbers, and at `localhost` the same application keeps
 * notes of its own. Null at any other address, and on a phone, which finds the computer only there.
 */
export function printedAddress(): string | null {
  const { protocol, hostname, port } = location;
  const isPhone = isInShell() || navigator.userAgent.includes('Android');
  return protocol === 'http:' && hostname === 'localhost' && !isPhone ? `http://127.0.0.1:${port}` : null;
}
