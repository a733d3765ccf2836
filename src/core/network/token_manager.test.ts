/*
 * Checks how TokenManager keeps a sign-in through restarts, failing storage and sign-outs. The
 * tests save tokens with one manager and often read them back with a second one, which shares only
 * the storage of the test world. Time stands at `now` until a test moves `world.now`, so the ends
 * of tokens can be reckoned exactly.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { SecretStorage } from '@/platform/secret_storage';
import { type TestWorld, testWorld } from '@/testing/test_world';
import { AppConfig } from '../app_config';
import { registry } from '../registry';
import { TokenManager } from './token_manager';

const now = new Date('2027-03-07T08:00:00Z');
const minute = 60_000;

/** A token that ends so many minutes from now; its payload has letters that only base64url can carry. */
function token(minutes: number | null, name = '你好？~') {
  // JWT counts `exp` in seconds: 15 minutes add 900. For null it is undefined, which
  // `JSON.stringify` leaves out.
  const exp = minutes === null ? undefined : now.getTime() / 1000 + minutes * 60;
  return `h.${Buffer.from(JSON.stringify({ name, exp })).toString('base64url')}.s`;
}

let world: TestWorld;
beforeEach(async () => {
  world = await testWorld({ now });
  registry.put(AppConfig, new AppConfig());
});

async function restart() {
  const tokens = new TokenManager();
  // The second call overlaps the first and must get the same restoration.
  await Promise.all([tokens.onInit(), tokens.onInit()]);
  return tokens;
}

// A row without `isExpiring` expects true. 'a' has no three parts, so no end can be read from it,
// and an unknown end counts as expiring.
test.each([
  { name: 'both tokens good', access: token(15), refresh: token(60), isExpiring: false },
  { name: 'the access token over', access: token(-5), refresh: token(60), isExpiring: true },
  { name: 'the refresh token over by the phone, whose clock may be wrong', access: token(-5), refresh: token(-5) },
  { name: 'tokens that only the backend can read', access: 'a', refresh: 'b' },
])('a restart finds the student signed in, with $name', async ({ access, refresh, isExpiring = true }) => {
  await new TokenManager().saveTokens({ accessToken: access, refreshToken: refresh });
  const tokens = await restart();
  expect(tokens).toMatchObject({ isLoggedIn: true, accessToken: access, refreshToken: refresh });
  expect(tokens.isAccessTokenExpiringSoon).toBe(isExpiring);
});

// 900 seconds put the end at 08:15, though the token itself names 08:01. After 4 minutes 11 are
// left, more than the margin of ten; after 6 only 9 are.
test('a life time counts before the end that a token names, and is over ten minutes early', async () => {
  await new TokenManager().saveTokens({ accessToken: token(1), refreshToken: token(60), expiresIn: 900 });
  const tokens = await restart();
  world.now = new Date(now.getTime() + 4 * minute);
  expect(tokens.isAccessTokenExpiringSoon).toBe(false);
  world.now = new Date(now.getTime() + 6 * minute);
  expect(tokens.isAccessTokenExpiringSoon).toBe(true);
});

test('tokens are on the disk before they are used; where they cannot be stored, only a renewal goes on', async () => {
  world.expectedErrors = /保存token失败/;
  const tokens = new TokenManager();
  const pair = (name: string) => ({ accessToken: token(15, name), refreshToken: token(60, name) });
  const secrets = world.find(SecretStorage);
  let write!: () => void;
  const written = new Promise<void>((resolve) => {
    write = resolve;
  });
  vi.spyOn(secrets, 'write').mockReturnValueOnce(written);
  const saving = tokens.saveTokens(pair('a'));
  // A timer fires only after the pending promise steps, so the save has got as far as the held
  // write by then.
  await new Promise((resolve) => setTimeout(resolve));
  expect(tokens.isLoggedIn).toBe(false);
  write();
  await saving;
  expect(tokens.isLoggedIn).toBe(true);

  vi.spyOn(secrets, 'write').mockRejectedValue(new Error('QuotaExceededError'));
  // `saveTokens` writes before it changes its state, so the failure leaves pair 'a' in use;
  // `replaceTokens` takes 'c' into use despite the same failure.
  await expect(tokens.saveTokens(pair('b'))).rejects.toThrow(/^保存认证信息失败: .*QuotaExceededError/);
  expect(tokens.accessToken).toBe(token(15, 'a'));
  expect(await tokens.replaceTokens(tokens.session, pair('c'))).toBe(true);
  expect(tokens.accessToken).toBe(token(15, 'c'));
});

test('a sign-out holds although the stored tokens cannot be removed, and says so', async () => {
  world.expectedErrors = /保存token失败/;
  const tokens = new TokenManager();
  await tokens.saveTokens({ accessToken: token(5), refreshToken: token(60) });
  const removal = vi.spyOn(world.find(SecretStorage), 'write').mockRejectedValue(new Error('locked'));
  expect(await tokens.logout()).toBe(false);
  expect([tokens.isLoggedIn, tokens.refreshToken]).toEqual([false, null]);
  removal.mockRestore();
  // Signing out again repeats the removal, now with the real `write`, so the restart finds no
  // refresh token.
  expect(await tokens.logout()).toBe(true);
  expect((await restart()).isLoggedIn).toBe(false);
});
