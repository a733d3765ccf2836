import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { clock } from '@/base/clock';
import { replacePrint } from '@/base/log';
import { AppConfig } from '@/core/app_config';
import { navigator } from '@/core/navigator';
import { ApiClient } from '@/core/network/api_client';
import { TokenManager } from '@/core/network/token_manager';
import { registry } from '@/core/registry';
import { UserProvider } from '@/data/user_provider';
import { UserModel } from '@/models/user_model';
import { MemoryBackStack } from '@/platform/back_stack';
import { createMemoryDatabaseFactory } from '@/platform/database/node_database';
import { MemoryPreferences, Preferences } from '@/platform/preferences';
import { MemorySecretStorage, SecretStorage } from '@/platform/secret_storage';
import { AuthController } from './auth_controller';

const ming = { _id: 'ming', phone: '13800138000', nickname: '小明', lastLoginAt: '2027-03-01T08:00:00Z' };
const hong = { _id: 'hong', phone: '13900139000', nickname: '小红', lastLoginAt: '2027-03-01T08:00:01Z' };

/** What the backend answers; a path without an answer can't be reached. */
let answers: Record<string, unknown>;
let tokens: TokenManager;
let users: UserProvider;
let secrets: MemorySecretStorage;

function token(seconds: number): string {
  const claims = { exp: Math.floor(clock.now().getTime() / 1000) + seconds };
  return `head.${btoa(JSON.stringify(claims))}.signature`;
}
const issued = (refreshSeconds = 9000) => ({ accessToken: token(900), refreshToken: token(refreshSeconds) });
const success = (data?: unknown) => ({ success: true, data });

beforeEach(() => {
  replacePrint(() => {});
  answers = { '/api/auth/token-status': success({}), '/api/auth/logout': success() };
  vi.stubGlobal('fetch', async (url: string) => {
    const answer = answers[new URL(url).pathname];
    if (answer === undefined) throw new TypeError('Failed to fetch');
    return Response.json(await answer);
  });
  registry.put(Preferences, new MemoryPreferences());
  secrets = registry.put(SecretStorage, new MemorySecretStorage()) as MemorySecretStorage;
  registry.put(AppConfig, AppConfig.instance).setEnvironment('production');
  tokens = registry.put(TokenManager, new TokenManager());
  const api = registry.put(ApiClient, new ApiClient());
  users = registry.put(UserProvider, new UserProvider(createMemoryDatabaseFactory(), api));
  const load = async () => ({ view: () => null });
  navigator.attach(
    [
      { name: '/', load },
      { name: '/auth/login', load },
    ],
    new MemoryBackStack(),
  );
  navigator.toNamed('/');
});
afterEach(() => {
  navigator.reset();
  registry.reset();
  vi.unstubAllGlobals();
});

async function start(): Promise<AuthController> {
  const auth = registry.put(AuthController, new AuthController());
  await auth.onInit();
  return auth;
}
const openPages = () => navigator.entries.filter(({ isOpen }) => isOpen).map((entry) => 'name' in entry && entry.name);

test('a start without network and without a record is made good by the next login check', async () => {
  await tokens.saveTokens(issued());
  const auth = await start();
  expect(auth.isLoggedIn).toBe(false);
  expect(await auth.checkPermission(true)).toBe(false);
  expect(openPages()).toEqual(['/', '/auth/login']);

  answers['/api/user/me'] = success(ming);
  expect(await auth.checkPermission(true)).toBe(true);
  expect((await users.getCurrentUser())?.nickname).toBe('小明');
});

test('the stored record shows at once and is brought up to date', async () => {
  await tokens.saveTokens(issued());
  await users.saveUser(UserModel.fromJson({ ...ming, nickname: '旧名字' }));
  let answer!: (body: unknown) => void;
  answers['/api/user/me'] = new Promise((resolve) => {
    answer = resolve;
  });
  const auth = await start();
  expect(auth.currentUser?.nickname).toBe('旧名字');
  answer(success(ming));
  await vi.waitFor(() => expect(auth.currentUser?.nickname).toBe('小明'));
});

test.each([
  { name: 'nobody', refreshSeconds: null, redirect: true, pages: ['/', '/auth/login'] },
  { name: 'a student whose sign-in has ended', refreshSeconds: -1, redirect: true, pages: ['/auth/login'] },
  { name: 'the same in silence', refreshSeconds: -1, redirect: false, pages: ['/'] },
])('the login check turns $name away', async ({ refreshSeconds, redirect, pages }) => {
  if (refreshSeconds !== null) await tokens.saveTokens(issued(refreshSeconds));
  await users.saveUser(UserModel.fromJson(ming));
  const auth = await start();
  expect(await Promise.all([auth.checkPermission(redirect), auth.checkPermission(redirect)])).toEqual([false, false]);
  expect(openPages()).toEqual(pages);
  expect(tokens.isLoggedIn).toBe(refreshSeconds !== null && !redirect);
});

test('nothing of the student before is left when another signs in', async () => {
  await tokens.saveTokens(issued());
  await users.saveUser(UserModel.fromJson(ming));
  answers['/api/user/me'] = success(ming);
  const auth = await start();
  await tokens.logout();
  expect(auth.currentUser).toBeNull();

  answers['/api/user/login'] = success({ user: hong, tokens: issued() });
  expect(await auth.loginWithVerificationCode(hong.phone, '123456')).toBe(true);
  expect(auth.currentUser?.nickname).toBe('小红');
  expect(await (await users.ready).query('User', { columns: ['id'] })).toEqual([{ id: 'hong' }]);
});

test('a login whose record cannot be stored fails in plain words', async () => {
  const auth = await start();
  answers['/api/user/login'] = success({ user: hong, tokens: issued() });
  vi.spyOn(users, 'saveUser').mockRejectedValueOnce(new Error('disk I/O error'));
  expect(await auth.loginWithVerificationCode(hong.phone, '123456')).toBe(false);
  expect(auth).toMatchObject({ error: '登录失败', isLoading: false, isLoggedIn: false });
});

test('a sign-out works without network and tells when the tokens could not be removed', async () => {
  await tokens.saveTokens(issued());
  await users.saveUser(UserModel.fromJson(ming));
  answers['/api/user/profile'] = success({ ...ming, nickname: '明明' });
  const auth = await start();
  const late = auth.updateProfile({ nickname: '明明' });
  answers = {};
  vi.spyOn(secrets, 'delete').mockRejectedValue(new Error('storage is locked'));
  expect(await auth.logout()).toBe(false);
  await late;
  expect([auth.currentUser, tokens.isLoggedIn, await users.getCurrentUser()]).toEqual([null, false, null]);
});
