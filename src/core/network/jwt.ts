import { fromBase64 } from '@/base/base64';
import { log } from '@/base/log';

/** When a token ends, in milliseconds since the epoch; null when it does not say. Nothing else of it is read. */
export function tokenExpiry(token: string | null): number | null {
  const parts = token?.split('.') ?? [];
  if (parts.length !== 3) return null;
  try {
    const payload = fromBase64(parts[1]!.replaceAll('-', '+').replaceAll('_', '/'));
    const seconds: unknown = JSON.parse(new TextDecoder().decode(payload))?.exp;
    return Number.isInteger(seconds) ? (seconds as number) * 1000 : null;
  } catch {
    // The parser's message would quote the token.
    log('❌ 解析JWT失败');
    return null;
  }
}
