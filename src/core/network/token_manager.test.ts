import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { replaceClock } from '@/base/clock';
import { MemoryPreferences } from '@/platform/preferences';
import { MemorySecretStorage } from '@/platform/secret_storage';
import { AppConfig } from '../app_config';
import { TokenManager } from './token_manager';

const now = new Date('2027-03-07T08:00:00Z');
const minute = 60_000;

/** A token that ends so many minutes from now; its payload has letters that only base64url can carry. */
function token(minutes: number | null, name = '你好？~') {
  const exp = minutes === null ? undefined : now.getTime() / 1000 + minutes * 60;
  return `h.${Buffer.from(JSON.stringify({ name, exp })).toString('base64url')}.s`;
}

let preferences: MemoryPreferences;
let secrets: MemorySecretStorage;
let restoreClock: () => void;

beforeEach(() => {
  restoreClock = replaceClock({ now: () => now });
  preferences = new MemoryPreferences();
  secrets = new MemorySecretStorage();
});
afterEach(() => restoreClock());

const create = () => new TokenManager(preferences, secrets, new AppConfig());

const stored = () => Object.fromEntries([...secrets.values, ...preferences.values]);

test.each([
  { name: 'both good', access: token(5), refresh: token(60), isLoggedIn: true, keepsAccess: true },
  { name: 'access token over', access: token(-5), refresh: token(60), isLoggedIn: true, keepsAccess: false },
  { name: 'refresh token over', access: token(5), refresh: token(-1), isLoggedIn: false, keepsAccess: false },
  { name: 'no end known', access: token(5), refresh: token(null), isLoggedIn: false, keepsAccess: false },
  { name: 'unreadable', access: token(5), refresh: 'a.b', isLoggedIn: false, keepsAccess: false },
  {
    name: 'the stored end comes first',
    access: token(5),
    refresh: token(60),
    refreshExpiry: now.getTime() - 1,
    isLoggedIn: false,
    keepsAccess: false,
  },
])('a restart with $name', async ({ access, refresh, refreshExpiry, isLoggedIn, keepsAccess }) => {
  secrets.values.set('access_token', access);
  secrets.values.set('refresh_token', refresh);
  if (refreshExpiry) preferences.setNumber('refresh_token_expiry', refreshExpiry);
  const tokens = create();
  await Promise.all([tokens.onInit(), tokens.onInit()]);
  expect(tokens.isLoggedIn).toBe(isLoggedIn);
  expect(tokens.accessToken).toBe(keepsAccess ? access : null);
  expect([...secrets.values.keys()]).toEqual(
    [keepsAccess && 'access_token', isLoggedIn && 'refresh_token'].filter(Boolean),
  );
});

test('a life time counts before the end that a token names', async () => {
  const tokens = create();
  await tokens.saveTokens({ accessToken: token(1), refreshToken: token(60), expiresIn: 900 });
  expect(stored()).toMatchObject({
    token_expiry: String(now.getTime() + 15 * minute),
    refresh_token_expiry: String(now.getTime() + 60 * minute),
  });
  await tokens.saveTokens({ accessToken: token(null), refreshToken: token(60) });
  expect(stored()).not.toHaveProperty('token_expiry');
});

test('tokens that cannot be stored leave the earlier ones in place', async () => {
  const tokens = create();
  await tokens.saveTokens({ accessToken: token(5, 'a'), refreshToken: token(60, 'a') });
  const before = stored();
  vi.spyOn(preferences, 'setNumber').mockImplementationOnce(() => {
    throw new Error('QuotaExceededError');
  });
  const saving = tokens.saveTokens({ accessToken: token(9, 'b'), refreshToken: token(90, 'b') });
  await expect(saving).rejects.toThrow('保存认证信息失败');
  expect(stored()).toEqual(before);
  expect(tokens.accessToken).toBe(token(5, 'a'));
});

test('a sign-out holds although the stored tokens cannot be removed, and says so', async () => {
  const tokens = create();
  await tokens.saveTokens({ accessToken: token(5), refreshToken: token(60) });
  const removal = vi.spyOn(secrets, 'delete').mockRejectedValue(new Error('locked'));
  expect(await tokens.logout()).toBe(false);
  expect([tokens.isLoggedIn, tokens.refreshToken]).toEqual([false, null]);
  removal.mockRestore();
  expect(await tokens.logout()).toBe(true);
  expect(stored()).toEqual({});
});

test('without an answer from the backend the access token is renewed ten minutes before its end', async () => {
  const tokens = create();
  expect(await tokens.shouldRefreshToken()).toBe(true);
  for (const [minutes, expected] of [
    [9, true],
    [11, false],
  ] as const) {
    await tokens.saveTokens({ accessToken: token(minutes), refreshToken: token(60) });
    expect(await tokens.shouldRefreshToken()).toBe(expected);
  }
  tokens.askStatus = async () => ({
    shouldRefresh: false,
    shouldRenew: true,
    accessTokenExpiresIn: null,
    refreshTokenExpiresIn: null,
  });
  expect(await tokens.shouldRefreshToken()).toBe(true);
  expect(await tokens.shouldRenewRefreshToken()).toBe(true);
});
