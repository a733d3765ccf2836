/*
 * Derives from the application's configuration which URLs are acceptable and which headers go with
 * a request.
 */
import type { AppConfig } from './app_config';

/** What the environment demands of every connection to the backend. */
export class HttpsClientConfig {
  constructor(private readonly _config: AppConfig) {}

  isUrlSecure(url: string): boolean {
    // `new URL` throws on a relative or malformed address. `http:` passes only while HTTPS is not
    // enforced; other schemes such as `ws:` never do.
    const { protocol } = new URL(url);
    return protocol === 'https:' || (protocol === 'http:' && !this._config.isHttpsEnforced);
  }

  getSecurityHeaders(): Record<string, string> {
    const json = { 'Content-Type': 'application/json', Accept: 'application/json' };
    if (!this._config.isHttpsEnforced) return json;
    return {
      ...json,
      'Strict-Transport-Security': 'max-age=31536000; includeSubDomains',
      'X-Content-Type-Options': 'nosniff',
      'X-Frame-Options': 'DENY',
      'X-XSS-Protection': '1; mode=block',
    };
  }
}
