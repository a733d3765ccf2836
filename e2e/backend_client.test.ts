/*
 * Runs the client classes in Node against a real backend on a local port, with NodeRequest in the
 * place of the browser's XMLHttpRequest. A test queues the answers it wants in backend.controls,
 * calls the client, and then compares what came back, whether the tokens are still there and which
 * error codes reached the mocked error handler. The backend lives through the whole run, while
 * registry, storages, tokens and client are made anew before each test. The stubs and storages are
 * put in place before the client that works with them.
 */
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { replacePrint } from '@/base/log';
import { AccountSession } from '@/core/account_session';
import { AppConfig } from '@/core/app_config';
import { GlobalErrorHandler } from '@/core/errors/global_error_handler';
import { navigator } from '@/core/navigator';
import { ApiClient } from '@/core/network/api_client';
import { sendRequest } from '@/core/network/http_client';
import { TokenManager } from '@/core/network/token_manager';
import { registry } from '@/core/registry';
import type { UserProvider } from '@/data/user_provider';
import { AuthController } from '@/modules/account/auth_controller';
import { MemoryBackStack } from '@/platform/back_stack';
import { MemoryPreferences, Preferences } from '@/platform/preferences';
import { MemorySecretStorage, SecretStorage } from '@/platform/secret_storage';
import { type Backend, createBackend } from '../server/backend';
import { NodeRequest } from './node_request';

const refreshPath = '/api/auth/smart-refresh';
const question = [{ role: 'user', content: '什么是惯性？' }] as const;

let backend: Backend;
let tokens: TokenManager;
let client: ApiClient;
let secrets: MemorySecretStorage;
/**
 * Codes of the errors handed to the global error handler, in order; its mock below collects them
 * and opens no dialog.
 */
let shown: string[];
/**
 * What the student answers when asked whether to send again; the mock gives this answer to the
 * first error alone.
 */
let wantsRepeat: boolean;
/**
 * Everything that the log has printed in the current test, searched for secrets at the end of the
 * file.
 */
let lines: string[];
let restorePrint: () => void;

beforeAll(async () => {
  backend = await createBackend({ refreshTokenUse: 'once', tutorPause: 0, testControls: true });
  await backend.listen();
});
afterAll(() => backend.close());

beforeEach(async () => {
  lines = [];
  restorePrint = replacePrint((line) => lines.push(line));
  // The client made below has to find the backend under this origin. The test of a backend that is
  // gone changes the origin in the same way and then needs a new client.
  vi.stubGlobal('location', { origin: backend.url });
  vi.stubGlobal('XMLHttpRequest', NodeRequest);
  registry.put(Preferences, new MemoryPreferences({ environment: 'development' }));
  secrets = registry.put(SecretStorage, new MemorySecretStorage()) as MemorySecretStorage;
  await registry.put(AppConfig, AppConfig.instance).loadConfig();
  tokens = registry.put(TokenManager, new TokenManager());
  client = registry.put(ApiClient, new ApiClient());
  // One route with an empty view is enough to see whether a refused sign-in leads to the login
  // page.
  navigator.attach([{ name: '/auth/login', load: async () => ({ view: () => '' }) }], new MemoryBackStack());
  // The user provider is an empty object, so a path that called one of its methods would throw.
  registry.put(AccountSession, new AuthController(client, tokens, {} as UserProvider));
  shown = [];
  wantsRepeat = false;
  // The code is pushed before the length is compared, so the first error finds a length of 1 and
  // can get true. A second one finds 2 and gets false, which keeps a request that fails again from
  // being repeated without end.
  vi.spyOn(GlobalErrorHandler, 'handleApiError').mockImplementation(async (error) => {
    shown.push(error.code);
    return wantsRepeat && shown.length === 1;
  });
});
afterEach(() => {
  restorePrint();
  registry.reset();
  // Tests read controls.requests[0] as their own first request, which holds only while nothing is
  // left over from the test before.
  backend.controls.reset();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

/**
 * Takes the tokens straight from the backend object instead of sending a login, so no request of
 * its own stands before those of the test. The promise has to be awaited, as it ends when the
 * tokens are saved.
 */
const signIn = () => tokens.saveTokens(backend.signIn().tokens);

/** The backend takes the access token for expired, as after a long pause. */
async function signInExpired() {
  // A lifetime of -60 seconds gives a token that ended a minute before it was issued. The setting
  // goes back to 900 before the test sends anything, so that a refresh yields a token that works.
  backend.settings.accessTokenSeconds = -60;
  await signIn();
  backend.settings.accessTokenSeconds = 900;
}

/**
 * Compares the whole url, so a request with a query string would not be counted under its bare
 * path.
 */
const received = (path: string) => backend.controls.requests.filter(({ url }) => url === path);

test('three requests at once with an expired access token give one refresh and three answers', async () => {
  await signInExpired();
  const answers = await Promise.all([client.getCurrentUser(), client.getCurrentUser(), client.getCurrentUser()]);
  expect(answers.map(({ data }) => data?.phone)).toEqual(Array(3).fill('13800138000'));
  // The three callers share one refresh; if each started its own, three requests would stand here.
  expect(received(refreshPath)).toHaveLength(1);
  expect(tokens.isLoggedIn).toBe(true);
  expect(shown).toEqual([]);
});

// A 401 or 403 to the refresh ends the session, unless the body is a web page, which cannot come
// from the backend itself. A 500 leaves the tokens alone. The rows without a refresh status let
// the renewal succeed and look at the request that follows it.
test.each([
  { name: 'a refused refresh signs out', refresh: 403, staysIn: false },
  { name: 'a network that asks for a sign-in of its own does not', refresh: 403, page: '<html>', staysIn: true },
  { name: 'a failed refresh does not', refresh: 500, staysIn: true, shown: ['NETWORK_ERROR'] },
  { name: 'a refused refresh of a quiet request does', refresh: 401, isQuiet: true, staysIn: false },
  { name: 'a second refusal with renewed tokens does not', repeat: 401, staysIn: true },
  { name: 'another failure of the repeat does not', repeat: 500, staysIn: true, shown: ['NETWORK_ERROR'] },
])('$name', async ({ refresh, page, repeat, isQuiet, staysIn, shown: expected }) => {
  await signInExpired();
  if (refresh) backend.controls.answerJson(refreshPath, { status: refresh, body: page });
  if (repeat) {
    // The two answers are used up in order: 401 for the request as first sent, then the row's
    // status for the one sent with renewed tokens.
    backend.controls.answerJson('/api/user/me', { status: 401 });
    backend.controls.answerJson('/api/user/me', { status: repeat });
  }
  expect(await client.getCurrentUser({ isQuiet })).toMatchObject({ success: false });
  expect(tokens.isLoggedIn).toBe(staysIn);
  // The storage is checked beside the manager's own word, since a sign-out that left the refresh
  // token there would be half done.
  expect(secrets.values.has('refresh_token')).toBe(staysIn);
  // The row with a web page names no codes, so they are not compared there.
  if (!page) expect(shown).toEqual(expected ?? []);
});

test('a refresh that is answered after the sign-out signs nobody in', async () => {
  await signIn();
  const { tokens: late } = backend.signIn();
  backend.controls.answerJson(refreshPath, { delay: 100, body: { success: true, data: late } });
  const refreshing = client.smartRefreshToken();
  // The sign-out must wait until the refresh is under way. Sent earlier, it would not meet an
  // answer that is still to come, and the test would prove nothing.
  await vi.waitFor(() => expect(received(refreshPath)).toHaveLength(1));
  await client.logout();
  expect(await refreshing).toBe(false);
  expect(tokens.isLoggedIn).toBe(false);
  // Nothing may be left: tokens from the late answer that were written after the sign-out would
  // show up here.
  expect(secrets.values.size).toBe(0);
});

test('a sign-out reaches the backend, also with an access token that it has refused', async () => {
  await signIn();
  // Put aside before the sign-out clears it, to be tried on the backend afterwards.
  const { refreshToken } = tokens;
  tokens.dropAccessToken(tokens.accessToken);
  await client.logout();
  // The wait allows for a logout that returns before its request is answered. The list must hold
  // exactly one entry, so a second request would fail the test too.
  await vi.waitFor(() => expect(received('/api/auth/logout')).toMatchObject([{ outcome: 'answered' }]));
  const body = JSON.stringify({ refreshToken });
  const headers = { 'Content-Type': 'application/json' };
  // A plain fetch goes past the client, so the 401 comes from the backend and shows that it no
  // longer takes this refresh token.
  expect((await fetch(backend.url + refreshPath, { method: 'POST', headers, body })).status).toBe(401);
});

// With status 200 the call resolves even if the body says success: false, which isAnswer marks;
// with 500, 403 and 429 it rejects. Whether an error is shown is a separate matter: INVALID_INPUT
// and 429 are left to the caller.
test.each([
  { status: 500, body: { success: false, message: '坏了' }, shown: ['NETWORK_ERROR'] },
  { status: 403, body: { code: 'ACCESS_DENIED', message: '不行' }, shown: ['ACCESS_DENIED'] },
  { status: 429, body: { success: false }, shown: [] },
  { status: 200, body: { success: false, code: 'SERVER_ERROR' }, shown: ['SERVER_ERROR'], isAnswer: true },
  { status: 200, body: { success: false, code: 'INVALID_INPUT' }, shown: [], isAnswer: true },
])('$status $body shows $shown', async ({ status, body, shown: expected, isAnswer }) => {
  await signIn();
  const call = (isQuiet: boolean) =>
    client.get('/api/study-rooms', { isQuiet }).then(
      () => true,
      () => false,
    );
  // One answer for the quiet call and one for the other. As the quiet call must leave the list
  // empty, the codes found at the end come from the second call alone.
  backend.controls.answerJson('/api/study-rooms', { status, body, times: 2 });
  expect(await call(true)).toBe(isAnswer ?? false);
  expect(shown).toEqual([]);
  expect(await call(false)).toBe(isAnswer ?? false);
  expect(shown).toEqual(expected);
});

test('a backend that is slow, silent or gone', async () => {
  // The text alone has 200 characters of three bytes, 600 bytes, and so fills at least three
  // chunks of 200. Each pause of 300 ms stays below the timeout of 1000 ms, and the request must
  // last until the end mark has come.
  backend.controls.answerStream({ text: '惯性'.repeat(100), chunkBytes: 200, pause: 300 });
  const question = { method: 'POST', url: `${backend.url}/api/llm/stream/text-generation`, headers: {} } as const;
  expect((await sendRequest({ ...question, timeout: 1000 })).data).toContain('[DONE]');

  backend.controls.answerJson('/api/user/me', { silent: true });
  const request = { method: 'GET', url: `${backend.url}/api/user/me`, headers: {}, timeout: 50 } as const;
  await expect(sendRequest(request)).rejects.toMatchObject({ kind: 'timeout', message: '响应超时，请稍后重试' });

  registry.remove(ApiClient);
  vi.stubGlobal('location', { origin: 'http://127.0.0.1:9' });
  client = registry.put(ApiClient, new ApiClient());
  const error = '无法连接到服务器，请检查网络设置';
  expect(await client.sendVerificationCode('13800138000')).toMatchObject({ success: false, data: 'unclear', error });
  // The same lost connection is returned to the caller here without a word from the error handler,
  // whereas getCurrentUser below reports it.
  expect(shown).toEqual([]);
  expect(await client.getCurrentUser()).toMatchObject({ success: false, error });
  expect(shown).toEqual(['CONNECTION_ERROR']);
});

/**
 * Collects a stream to its end. A failure arrives as a last item with error: true instead of an
 * exception, and an abort just ends the loop, so the tests can look at the items in either case.
 */
async function ask(signal?: AbortSignal) {
  const items = [];
  for await (const item of client.textGenerationStream(question, signal)) items.push(item);
  return items;
}

/**
 * An item without choices, such as an error, adds an empty string, so a failed stream gives a
 * shorter text. An empty list of choices would throw.
 */
const textOf = (items: Awaited<ReturnType<typeof ask>>) =>
  // biome-ignore lint/suspicious/noExplicitAny: the events are the backend's own
  items.map((item: any) => item.choices?.[0].delta?.content ?? '').join('');

test('a model stream cut into single bytes ends with its end mark', async () => {
  await signIn();
  // With one byte per chunk, each Chinese character is spread over three reads and must be put
  // together again. The connection stays open after the text, so the client cannot wait for its
  // closing and has to stop at the end mark.
  backend.controls.answerStream({ text: ['惯性是', '物体的性质'], chunkBytes: 1, leaveOpen: true });
  expect(textOf(await ask())).toBe('惯性是物体的性质');
  await vi.waitFor(() => expect(backend.controls.requests[0]?.outcome).toBe('cancelled'));
});

test('cancelling a model stream closes the connection at once, also during a pause', async () => {
  await signIn();
  backend.controls.answerStream({ text: ['一', '二'], chunkBytes: 120, pause: 60_000 });
  const stop = new AbortController();
  const asking = ask(stop.signal);
  await vi.waitFor(() => expect(backend.controls.requests[0]?.outcome).toBe('open'));
  // Time for the first 120 bytes to arrive, so that the abort falls into the pause of a minute and
  // not into the start of the answer.
  await new Promise((resolve) => setTimeout(resolve, 50));
  stop.abort();
  expect((await asking).length).toBeLessThan(3);
  // Half a second is far less than the pause, so the connection cannot have waited for the next
  // chunk.
  await vi.waitFor(() => expect(backend.controls.requests[0]?.outcome).toBe('cancelled'), { timeout: 500 });
  expect(shown).toEqual([]);
});

// The 401 needs two answers: the question is refused, the tokens are renewed, and the repeated
// question is refused as well. That makes one refresh, and no second try at renewing.
test.each([
  { answer: { status: 400 }, errorCode: 'CONTENT_REFUSED', message: '(400)', shown: [] },
  { answer: { status: 413 }, errorCode: 'CONTENT_TOO_LONG', message: '(413)', shown: [] },
  { answer: { status: 429 }, errorCode: 'TOO_MANY_REQUESTS', message: '请60秒后重试', shown: [] },
  { answer: { status: 401, times: 2 }, message: '登录已过期，请重新登录', shown: [] },
  { answer: { status: 503 }, message: '请求失败: 服务器响应异常(503)', shown: ['NETWORK_ERROR'] },
  { answer: { status: 204 }, message: '服务器返回错误状态码: 204', shown: [] },
  { answer: { text: '惯性', breakAfter: 160 }, message: 'SSE流处理异常: ', shown: ['STREAM_ERROR'] },
])('a stream answered with $answer', async ({ answer, errorCode, message, shown: expected }) => {
  await signIn();
  backend.controls.answerStream(answer);
  const items = await ask();
  expect(items.at(-1)).toMatchObject({ error: true, message: expect.stringContaining(message) });
  // In rows without an errorCode this compares with undefined, so the item must not carry one.
  expect(items.at(-1)!.errorCode).toBe(errorCode);
  expect(shown).toEqual(expected);
  expect(received(refreshPath)).toHaveLength(answer.status === 401 ? 1 : 0);
});

test('a stream whose access token is refused goes out again with a new one', async () => {
  await signIn();
  backend.controls.answerStream({ status: 401 });
  backend.controls.answerStream({ text: '惯性' });
  expect(textOf(await ask())).toBe('惯性');
  // In order of arrival: the question with the refused token, then the same one with the token
  // that the manager holds now.
  const [first, second] = received('/api/llm/stream/text-generation');
  expect(second!.headers.authorization).toBe(`Bearer ${tokens.accessToken}`);
  expect(first!.headers.authorization).not.toBe(second!.headers.authorization);
});

test.each([
  { name: 'a gateway without a backend', refresh: { status: 502 }, message: '服务器响应异常(502)', staysIn: true },
  { name: 'the page of a school network', refresh: { body: '<html>' }, message: '响应格式错误', staysIn: true },
  { name: 'its login', refresh: { status: 401, body: '<html>' }, message: '服务器响应异常(401)', staysIn: true },
  { name: 'a refusal', refresh: { status: 401 }, message: '登录已过期，请重新登录', staysIn: false },
])('a question whose renewal of the tokens meets $name', async ({ refresh, message, staysIn }) => {
  await signInExpired();
  // Prepared twice, so that a second try at renewing would meet the same answer.
  backend.controls.answerJson(refreshPath, { ...refresh, times: 2 });
  // The failure is the one and only item; no part of an answer may come before it.
  expect(await ask()).toEqual([expect.objectContaining({ error: true, message: expect.stringContaining(message) })]);
  expect(tokens.isLoggedIn).toBe(staysIn);
  expect(navigator.topPage?.name).toBe(staysIn ? undefined : '/auth/login');
  if (!staysIn) return;
  // The refresh token was kept, so once the backend can be reached again the next question renews
  // the tokens without a new login.
  backend.controls.answerStream({ text: '惯性' });
  expect(textOf(await ask())).toBe('惯性');
});

test('a refusal that comes after a new sign-in says nothing of that one', async () => {
  await signIn();
  backend.controls.answerStream({ status: 401, delay: 100 });
  const asking = ask();
  // The new sign-in has to come after the question has left with the old token and within the 100
  // ms before its refusal.
  await vi.waitFor(() => expect(backend.controls.requests).toHaveLength(1));
  await signIn();
  const [failure] = await asking;
  expect(failure).toMatchObject({ error: true });
  // The refusal belongs to tokens that have been replaced, so the item must not carry the mark
  // that would speak against the new sign-in.
  expect(failure).not.toHaveProperty('isSignInRefused');
});

test('what failed is sent again when the student wants it', async () => {
  await signIn();
  wantsRepeat = true;
  backend.controls.answerStream({ status: 503 });
  backend.controls.answerStream({ text: '惯性' });
  expect(textOf(await ask())).toBe('惯性');
  const [first, second] = received('/api/llm/stream/text-generation');
  expect(second!.body).toEqual(first!.body);

  // Emptied so that the mock counts from one again and agrees to the next repeat. The single 500
  // is then used up, and the repeat gets the backend's usual answer.
  shown = [];
  backend.controls.answerJson('/api/user/me', { status: 500 });
  expect(await client.getCurrentUser()).toMatchObject({ success: true });
});

test('neither the tokens of a login nor phone and codes reach the log', async () => {
  let code = '';
  // Catches the code on its way out, both to log in with it and to look for it in the log.
  backend.settings.deliverCode = (_, sent) => {
    code = sent;
  };
  const phone = '13900139000';
  expect(await client.sendVerificationCode(phone)).toMatchObject({ success: true });
  expect(await client.loginWithVerificationCode(phone, '0')).toMatchObject({ success: false, error: '验证码错误' });
  const { data: login } = await client.loginWithVerificationCode(phone, code);
  expect(login?.user.phone).toBe(phone);
  await tokens.saveTokens(login!.tokens);
  expect(tokens.isAccessTokenExpiringSoon).toBe(false);
  expect(await client.smartRefreshToken()).toBe(true);

  // An answer without a refresh token counts as a failed refresh, and the half pair must stay out
  // of the log too.
  backend.controls.answerJson(refreshPath, { body: { success: true, data: { accessToken: 'half' } } });
  expect(await client.smartRefreshToken()).toBe(false);
  const room = { success: true, data: { name: '自习室', voice: { rtcToken: 'voice-secret' } } };
  backend.controls.answerJson('/api/study-rooms', { body: room });
  await client.get('/api/study-rooms');
  const { data: share } = await client.createStatisticsShare('我的学习数据分享');
  const text = lines.join('\n');
  // Shows that the log does hold contents of answers; without this, an empty log would pass the
  // search below.
  expect(text).toContain('自习室');
  for (const secret of [phone, code, 'half', 'voice-secret', share!.passcode, ...secrets.values.values()]) {
    expect(text).not.toContain(secret);
  }

  backend.controls.answerJson('/api/user/login', { status: 429, body: { retryAfter: 30 } });
  expect(await client.loginWithVerificationCode(phone, code)).toMatchObject({ error: '请求过于频繁，请30秒后重试' });
});
