/*
 * Checks how the stored preference "environment" picks the backend, and how that choice decides
 * addresses, the tolerance for plain http and the number of security headers. Each config is a
 * fresh AppConfig, so the shared instance stays as it was. The notice about a device's own address
 * needs no config and is tested by itself.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { Preferences } from '@/platform/preferences';
import { testWorld } from '@/testing/test_world';
import { AppConfig, ownAddressNotice } from './app_config';
import { HttpsClientConfig } from './https_client_config';

afterEach(() => vi.unstubAllGlobals());

// Only a missing preference means production. A stored name must match exactly, so "Production"
// and the empty text fall back to development.
test.each([
  [null, 'production', false],
  ['staging', 'staging', false],
  ['Production', 'development', true],
  ['', 'development', true],
])('the preference %j selects %s', async (stored, environment, allowsHttp) => {
  const world = await testWorld();
  if (stored !== null) world.find(Preferences).setString('environment', stored);
  const config = new AppConfig();
  await config.loadConfig();
  expect(config.environment).toBe(environment);
  const https = new HttpsClientConfig(config);
  expect(https.isUrlSecure('http://a.example')).toBe(allowsHttp);
  expect(Object.keys(https.getSecurityHeaders())).toHaveLength(allowsHttp ? 2 : 6);
});

test('without readable preferences it is production; a local set-up has everything at one address', async () => {
  const config = new AppConfig();
  await config.loadConfig();
  expect(config.environment).toBe('production');
  expect(config.appDownloadUrl).toContain('/download');
  // Addresses are worked out on each read, so an origin stubbed after loading still counts. The
  // development variables of the build must be unset, since they go before it.
  vi.stubGlobal('location', { origin: 'http://127.0.0.1:4000' });
  config.setEnvironment('development');
  expect([config.apiBaseUrl, config.updateBaseUrl, config.studyBaseUrl, config.getDocumentUrl('terms')]).toEqual([
    'http://127.0.0.1:4000',
    'http://127.0.0.1:4000/api/v1',
    'http://127.0.0.1:4000',
    'http://127.0.0.1:4000/documents/terms-of-service.html',
  ]);
  expect(config.getDocumentUrl('other')).toBeNull();
  expect(config.appDownloadUrl).toBe('http://127.0.0.1:4000');
});

test('of an address that no other phone reaches, the student says so', () => {
  const own = ['http://127.0.0.1:4173', 'http://localhost:4173/shares/a', 'http://[::1]:4173', 'http://0.0.0.0:4173'];
  // The pattern covers the whole host name, so "localhost.example" is foreign; the empty text
  // can't be parsed and gives null, too.
  const others = ['https://class.example', 'http://192.168.1.7:4173', 'https://localhost.example', ''];
  expect(own.map(ownAddressNotice)).not.toContain(null);
  expect(others.map(ownAddressNotice)).toEqual(others.map(() => null));
});
