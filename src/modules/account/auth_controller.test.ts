/*
 * Runs the AuthController with the real token manager, API client and user provider, and replaces
 * just the network and the pages around them. beforeEach builds a fresh world with an in-memory
 * database. A test then puts tokens, a user record or a draft in place, calls start, sets what
 * each path answers and looks at the controller, the open pages and the requests that were sent.
 * What has to exist when the application starts must be saved before start, because that is where
 * the controller is made and initialised.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { clock } from '@/base/clock';
import { AppConfig } from '@/core/app_config';
import { Draft } from '@/core/drafts';
import { EventService, StudentLeftEvent } from '@/core/event_service';
import { navigator } from '@/core/navigator';
import { ApiClient } from '@/core/network/api_client';
import { TokenManager } from '@/core/network/token_manager';
import { registry } from '@/core/registry';
import { UserProvider } from '@/data/user_provider';
import { UserModel } from '@/models/user_model';
import { createMemoryDatabaseFactory } from '@/platform/database/node_database';
import { SecretStorage } from '@/platform/secret_storage';
import { type TestWorld, testWorld } from '@/testing/test_world';
import { AuthController } from './auth_controller';

const ming = { _id: 'ming', phone: '13800138000', nickname: '小明', lastLoginAt: '2027-03-01T08:00:00Z' };
const hong = { _id: 'hong', phone: '13900139000', nickname: '小红', lastLoginAt: '2027-03-01T08:00:01Z' };

/** What the backend answers; a path without an answer can't be reached. */
let answers: Record<string, unknown>;
/**
 * Filled by the stubbed fetch before it waits for an answer, so requests still under way are in it
 * too.
 */
let requests: { path: string; authorization: string | undefined }[];
let world: TestWorld;
let tokens: TokenManager;
let users: UserProvider;

/**
 * Goes into each token's claims, so that two tokens issued within the same second still differ.
 */
let issuedTokens = 0;
/**
 * Builds three parts divided by dots, the middle one holding the claims in base64. The expiry is
 * in whole seconds: token(60) runs out 60 seconds after clock.now(), and a small argument makes a
 * token that is soon due.
 */
function token(seconds: number): string {
  issuedTokens += 1;
  const claims = { exp: Math.floor(clock.now().getTime() / 1000) + seconds, id: issuedTokens };
  return `head.${btoa(JSON.stringify(claims))}.signature`;
}
const issued = (accessSeconds = 900) => ({ accessToken: token(accessSeconds), refreshToken: token(9000) });
const success = (data?: unknown) => ({ success: true, data });
/**
 * A function, because the body of a Response can be read only once; each use needs a new one.
 */
const refusal = () => Response.json({ success: false }, { status: 401 });

beforeEach(async () => {
  answers = {};
  requests = [];
  world = await testWorld({
    pages: { '/': 'home', '/auth/login': 'login' },
    expectedErrors: /智能Token刷新失败|获取用户信息失败|API错误/,
  });
  // An answer may be a promise, which lets a test hold a request back. A ready Response is
  // returned as it is, for tests that need a status; other values become JSON with status 200, and
  // undefined fails as a lost connection does.
  vi.stubGlobal('fetch', async (url: string, { headers }: { headers: Record<string, string> }) => {
    const path = new URL(url).pathname;
    requests.push({ path, authorization: headers.Authorization });
    const answer = await answers[path];
    if (answer === undefined) throw new TypeError('Failed to fetch');
    return answer instanceof Response ? answer : Response.json(answer);
  });
  registry.put(AppConfig, AppConfig.instance).setEnvironment('production');
  tokens = registry.put(TokenManager, new TokenManager());
  const api = registry.put(ApiClient, new ApiClient());
  users = registry.put(UserProvider, new UserProvider(createMemoryDatabaseFactory(), api));
  navigator.toNamed('/');
});

/**
 * Kept apart from beforeEach so that a test can decide what onInit finds in storage.
 */
async function start(): Promise<AuthController> {
  const auth = registry.put(AuthController, new AuthController());
  await auth.onInit();
  return auth;
}
/**
 * An open entry without a name shows up as false, so an unexpected one makes the comparison fail
 * as well.
 */
const openPages = () => navigator.entries.filter(({ isOpen }) => isOpen).map((entry) => 'name' in entry && entry.name);
const sent = (path: string) => requests.filter((request) => request.path === path);
/**
 * A promise with its resolve function outside, for an answer that should arrive at a moment the
 * test picks.
 */
function later() {
  let resolve!: (value: unknown) => void;
  const promise = new Promise((resolvePromise) => {
    resolve = resolvePromise;
  });
  return { promise, resolve };
}
/**
 * Stores half a sentence and returns a reader. The reader makes a new Draft under the same key, so
 * it gives the stored text, or an empty one once the drafts have been cleared.
 */
const keepDraft = () => {
  const draft = new Draft('chat/question', { text: '' });
  draft.keep(() => ({ text: '半句话' }));
  return () => new Draft('chat/question', { text: '' }).initial.text;
};

test('a start without network and without a record is made good by the next login check', async () => {
  await tokens.saveTokens(issued());
  const auth = await start();
  // The tokens are there, but neither a record nor the backend can say who the student is, so
  // isLoggedIn is false. The check below still passes on the tokens alone and opens no login page.
  expect(auth.isLoggedIn).toBe(false);
  expect(await auth.checkPermission(true)).toBe(true);
  expect(openPages()).toEqual(['/']);

  answers['/api/user/me'] = success(ming);
  expect(await auth.checkPermission(true)).toBe(true);
  // The check returns before the profile has arrived, hence the wait. The next line makes sure
  // that it was stored, too.
  await vi.waitFor(() => expect(auth.currentUser?.nickname).toBe('小明'));
  expect((await users.getCurrentUser())?.nickname).toBe('小明');
});

test('the stored record shows at once and is brought up to date', async () => {
  await tokens.saveTokens(issued());
  await users.saveUser(UserModel.fromJson({ ...ming, nickname: '旧名字' }));
  // The answer is held back, so start can finish only if it doesn't wait for the network.
  const answer = later();
  answers['/api/user/me'] = answer.promise;
  const auth = await start();
  expect(auth.currentUser?.nickname).toBe('旧名字');
  answer.resolve(success(ming));
  await vi.waitFor(() => expect(auth.currentUser?.nickname).toBe('小明'));
});

test('the login check opens one login page, and whoever signs in there goes on with what they had begun', async () => {
  const auth = await start();
  expect(await auth.checkPermissionSilently()).toBe(false);
  expect(openPages()).toEqual(['/']);
  // Asks twice at once, signs in if a user is given, then closes the login page and returns what
  // both checks came to.
  const signIn = async (user: object | null) => {
    const checks = Promise.all([auth.checkPermission(true), auth.checkPermission(true)]);
    // Two checks, one login page: the second has to join the first. Another page would show up in
    // this list.
    expect(openPages()).toEqual(['/', '/auth/login']);
    if (user) {
      answers['/api/user/login'] = success({ user, tokens: issued() });
      await auth.loginWithVerificationCode('13800138000', '123456');
    }
    navigator.topPage!.close();
    return checks;
  };
  // Closing the page without signing in refuses both checks, and nothing has been sent to the
  // backend.
  expect(await signIn(null)).toEqual([false, false]);
  expect(requests).toEqual([]);
  expect(await signIn(ming)).toEqual([true, true]);
  await tokens.logout();
  // Another student of this phone did not ask for it.
  expect(await signIn(hong)).toEqual([false, false]);
});

test.each([
  { name: 'can be had', answer: () => success(issued()), isAllowed: true },
  { name: 'can not be asked for', answer: () => undefined, isAllowed: true },
  { name: 'fail in the backend', answer: () => Response.json({}, { status: 500 }), isAllowed: true },
  { name: 'are refused', answer: refusal, isAllowed: false },
])('where new tokens $name, the check decides at once, and who needs them waits for one renewal', async (given) => {
  // The access token has 60 seconds left, which calls for a renewal, while the refresh token lasts
  // 9000.
  await tokens.saveTokens(issued(60));
  await users.saveUser(UserModel.fromJson(ming));
  const readDraft = keepDraft();
  const auth = await start();
  const renewal = later();
  answers['/api/auth/smart-refresh'] = renewal.promise;
  // The renewal is still held back here, so these checks must pass without waiting for it.
  expect(await auth.checkPermission(true)).toBe(true);
  expect(await auth.checkPermission(true)).toBe(true);
  // Both callers need a usable token and wait for the same renewal; the request count below would
  // be two if each started its own.
  const asking = Promise.all([auth.ensureTokenValidForStream(), auth.ensureTokenValidForStream({ isQuiet: true })]);
  renewal.resolve(given.answer());
  expect(await asking).toEqual([given.isAllowed, given.isAllowed]);
  expect(sent('/api/auth/smart-refresh')).toHaveLength(1);
  // Only a refusal ends the sign-in. A lost connection or a status of 500 says nothing about the
  // tokens, so the student stays signed in and both callers may go on.
  expect([tokens.isLoggedIn, auth.isLoggedIn]).toEqual([given.isAllowed, given.isAllowed]);
  expect(openPages()).toEqual(given.isAllowed ? ['/'] : ['/', '/auth/login']);
  // Even after a refusal the draft is kept, since the same student may sign in again.
  expect(readDraft()).toBe('半句话');
});

test('nothing of the student before is left when another signs in', async () => {
  await tokens.saveTokens(issued());
  await users.saveUser(UserModel.fromJson(ming));
  answers['/api/user/me'] = success(ming);
  const readDraft = keepDraft();
  const events: object[] = [];
  // Subscribed before the controller starts, so that no event is missed.
  registry.put(EventService, new EventService()).stream.subscribe((event) => events.push(event));
  const auth = await start();
  // Ends the current sign-in and waits until the login page is open and the user is gone.
  const endSignIn = async () => {
    const isSignedIn = auth.signInAgain();
    await vi.waitFor(() => expect(openPages()).toEqual(['/', '/auth/login']));
    expect(auth.currentUser).toBeNull();
    // The pending promise is wrapped in a function. Returned directly, it would be awaited along
    // with endSignIn, which would then wait for a login page that nobody closes.
    return async () => {
      navigator.topPage!.close();
      return isSignedIn;
    };
  };
  let goOn = await endSignIn();

  // The second time in a backend that has lost its data and counts its students anew.
  for (const _id of [ming._id, 'new']) {
    // The phone number stays the same while the id changes from 'ming' to 'new'. Both count as the
    // same student: the draft stays, no event is sent, and the interrupted action goes on.
    answers['/api/user/login'] = success({ user: { ...ming, _id }, tokens: issued() });
    expect(await auth.loginWithVerificationCode(ming.phone, '123456')).toBe(true);
    expect([readDraft(), events, auth.currentUser?.id]).toEqual(['半句话', [], _id]);
    expect(await goOn()).toBe(true);
    goOn = await endSignIn();
  }
  answers['/api/user/login'] = success({ user: hong, tokens: issued() });
  expect(await auth.loginWithVerificationCode(hong.phone, '123456')).toBe(true);
  expect(auth.currentUser?.nickname).toBe('小红');
  // A different phone number means another student: the draft is gone, one StudentLeftEvent was
  // sent, and what the first student had begun is not continued.
  expect([readDraft(), events, await goOn()]).toEqual(['', [new StudentLeftEvent()], false]);
  // The table is read directly, because getCurrentUser wouldn't show a record left behind by the
  // student before.
  expect(await (await users.ready).query('User', { columns: ['id'] })).toEqual([{ id: 'hong' }]);
});

test('a login that the phone cannot store says why in plain words, and costs no second code', async () => {
  world.expectedErrors = /登录失败/;
  const auth = await start();
  answers['/api/user/login'] = success({ user: hong, tokens: issued() });
  // Each failure is set up for one call. The first attempt fails while writing the secrets, the
  // second while saving the user, and the third meets neither.
  vi.spyOn(world.find(SecretStorage), 'write').mockRejectedValueOnce(new Error('QuotaExceededError'));
  vi.spyOn(users, 'saveUser').mockRejectedValueOnce(new Error('disk I/O error'));
  for (const error of ['登录失败：手机存储空间不足', '登录失败']) {
    expect(await auth.loginWithVerificationCode(hong.phone, '123456')).toBe(false);
    // The code itself was right, so isCodeRefused stays false although the login failed.
    expect(auth).toMatchObject({ error, isCodeRefused: false, isLoading: false, isLoggedIn: false });
  }
  expect(await auth.loginWithVerificationCode(hong.phone, '123456')).toBe(true);
  // Three attempts with one request: the later ones must use the answer of the first, as a code is
  // not to be spent twice.
  expect(sent('/api/user/login')).toHaveLength(1);
  expect(auth.isLoggedIn).toBe(true);
});

test.each([
  { name: 'a refusal', answer: { success: false, message: '验证码错误' }, isCodeRefused: true, error: '验证码错误' },
  {
    name: 'too many guesses',
    answer: Response.json({ message: '验证码尝试次数过多，请9分钟后重试' }, { status: 429 }),
    isCodeRefused: false,
    error: '验证码尝试次数过多，请9分钟后重试',
  },
])('a login that gets $name', async ({ answer, isCodeRefused, error }) => {
  answers['/api/user/login'] = answer;
  const auth = await start();
  expect(await auth.loginWithVerificationCode(ming.phone, '123456')).toBe(false);
  // Both logins fail with the backend's own message, but only the refusal marks the code as wrong;
  // after too many guesses the code may still be right.
  expect(auth).toMatchObject({ isCodeRefused, error });
});

test('who changes the profile after the sign-in has expired signs in, and the change arrives', async () => {
  await tokens.saveTokens(issued());
  await users.saveUser(UserModel.fromJson(ming));
  const auth = await start();
  answers['/api/user/profile'] = refusal();
  // With the renewal refused as well, the profile request can't be repeated with a new token, and
  // the login page is what remains.
  answers['/api/auth/smart-refresh'] = refusal();
  // First the student closes the login page without signing in, and the change comes back as
  // false. In the second round the profile path would already answer, but the login page still has
  // to come first.
  for (const isSignedIn of [false, true]) {
    const change = auth.updateProfile({ nickname: '明明' });
    await vi.waitFor(() => expect(openPages()).toEqual(['/', '/auth/login']));
    answers['/api/user/login'] = success({ user: ming, tokens: issued() });
    // Set while the login page is open, so the repeated change meets a backend that accepts it.
    answers['/api/user/profile'] = success({ ...ming, nickname: '明明' });
    if (isSignedIn) await auth.loginWithVerificationCode(ming.phone, '123456');
    navigator.topPage!.close();
    expect(await change).toBe(isSignedIn);
  }
  expect(auth.currentUser?.nickname).toBe('明明');
});

test.each([
  { name: 'an answer', answer: success(), isAwaited: true, error: null },
  { name: 'no answer', answer: undefined, isAwaited: true, error: '无法连接到服务器，请检查网络设置' },
  {
    name: 'a code just sent',
    answer: { success: false, error: '请58秒后再试' },
    isAwaited: true,
    error: '请58秒后再试',
  },
  { name: 'a refusal', answer: { success: false, error: '手机号格式不正确' }, error: '手机号格式不正确' },
])('a code asked for, with $name', async ({ answer, isAwaited = false, error }) => {
  answers['/api/user/send-verification-code'] = answer;
  const auth = await start();
  // The result says whether a code is to be expected, not whether the request went well: without
  // an answer, or when told to wait 58 seconds, it is true together with an error. The last two
  // cases have the same form and differ in their message alone.
  expect(await auth.sendVerificationCode(ming.phone)).toBe(isAwaited);
  expect(auth.error).toBe(error);
});

test('a sign-out takes the tokens before it says farewell with a copy, and tells when they could not be removed', async () => {
  const { accessToken, refreshToken } = issued();
  await tokens.saveTokens({ accessToken, refreshToken });
  await users.saveUser(UserModel.fromJson(ming));
  answers['/api/user/profile'] = success({ ...ming, nickname: '明明' });
  const readDraft = keepDraft();
  const auth = await start();
  // Started before the sign-out and awaited after it; its outcome must not bring the student's
  // record back.
  const late = auth.updateProfile({ nickname: '明明' });
  // The farewell never gets an answer, so logout would hang here if it waited for one.
  answers = { '/api/auth/logout': new Promise(() => {}) };
  const removal = vi.spyOn(world.find(SecretStorage), 'write').mockImplementation(async () => {
    // Runs at the moment of removal and shows that the farewell has not been sent by then.
    expect(sent('/api/auth/logout')).toEqual([]);
    throw new Error('storage is locked');
  });
  world.expectedErrors = /token失败|更新|API错误/;
  expect(await auth.logout()).toBe(false);
  // Both tokens are removed in a single write, with null for each.
  expect(removal).toHaveBeenCalledWith({ access_token: null, refresh_token: null });
  // By now the tokens are gone from the manager, yet the farewell carries the old access token, so
  // it must have been copied beforehand.
  expect(sent('/api/auth/logout')).toEqual([{ path: '/api/auth/logout', authorization: `Bearer ${accessToken}` }]);
  await late;
  // Although the removal from storage failed and logout returned false, the student counts as
  // signed out and the record is deleted.
  expect([auth.currentUser, tokens.isLoggedIn, await users.getCurrentUser()]).toEqual([null, false, null]);
  // A deliberate sign-out clears the drafts, unlike a sign-in that merely expired.
  expect(readDraft()).toBe('');
});
