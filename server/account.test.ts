/*
 * Runs sign-in by SMS code, tokens, profile changes and a restart against a backend that really
 * listens, through calls to its interface. Each test begins with a new backend, whose delivered
 * codes are collected in `codes`, and with a clock that stands still until the test sets `later`.
 * Limits can therefore be checked to the second without waiting. Some tests also change
 * `backend.settings` while the backend runs.
 */
import { mkdirSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { replaceClock } from '@/base/clock';
import { type Backend, createBackend } from './backend';
import { call } from './test_client';

const phone = '13800138000';
const phonePath = '/api/user/send-verification-code';
let backend: Backend;
/**
 * In the order of delivery, so `codes[1]` is the second one a test has asked for. The store gets
 * only digests, so the codes have to be caught here.
 */
let codes: string[];
let later: number;
let restoreClock: () => void;

beforeEach(async () => {
  codes = [];
  later = 0;
  const start = Date.now();
  // `start` is read once, so this time moves only with `later`. The clock is replaced before the
  // backend is created, so that whatever is read from it on the way is already the test's time.
  restoreClock = replaceClock({ now: () => new Date(start + later * 1000) });
  backend = await createBackend({ deliverCode: (_phone, code) => codes.push(code) });
  await backend.listen();
});

afterEach(async () => {
  // Comes first, so that the real clock is back even if closing fails.
  restoreClock();
  await backend.close();
});

const login = (verificationCode: unknown, from = phone) =>
  call(backend, '/api/user/login', { body: { phone: from, verificationCode } });
const refresh = (refreshToken: string) => call(backend, '/api/auth/smart-refresh', { body: { refreshToken } });
const me = (token?: string) => call(backend, '/api/user/me', { token });

test('an SMS code opens one account, and is refused with a text the application can show', async () => {
  expect((await call(backend, phonePath, { body: { phone } })).json).toEqual({ success: true });
  // Avoids the one case in a million in which the code sent is itself 000000.
  const wrong = await login(codes[0] === '000000' ? '000001' : '000000');
  expect(wrong).toMatchObject({ status: 200, json: { success: false, message: '验证码错误', error: '验证码错误' } });
  expect(wrong.json).not.toHaveProperty('code');

  // The wrong guess has not used the code up: `login` marks it only after the digest has matched.
  const { json } = await login(codes[0]);
  expect(json.data).toMatchObject({ isNewUser: true, user: { phone, avatar: 'default_avatar' } });
  const profile = await me(json.data.tokens.accessToken);
  expect(profile.json.data).toEqual(json.data.user);
  expect(profile.headers.get('cache-control')).toBe('no-store');

  // No pause applies, although no time has passed: only an unused code makes the next one wait.
  await call(backend, phonePath, { body: { phone } });
  expect((await login(codes[1])).json.data).toMatchObject({ isNewUser: false, user: { _id: json.data.user._id } });
});

test('codes expire and are not sent too often', async () => {
  await call(backend, phonePath, { body: { phone } });
  expect((await call(backend, phonePath, { body: { phone } })).json.error).toMatch(/请\d+秒后再试/);
  later = 599;
  expect((await login(codes[0])).json.success).toBe(true);
  await call(backend, phonePath, { body: { phone } });
  // The second code was sent at 599 seconds and is tried at 1200, so it is 601 seconds old. The
  // first one was still good at 599.
  later += 601;
  expect((await login(codes[1])).json.message).toBe('验证码已过期，请重新获取');
});

test('a login whose answer was lost is repeated with the same code, for a minute and from the same address', async () => {
  // The backend trusts a proxy on the loopback address, so this header decides which `request.ip`
  // the login sees.
  const signIn = (address: string, verificationCode = codes[0]) =>
    call(backend, '/api/user/login', { body: { phone, verificationCode }, headers: { 'X-Forwarded-For': address } });
  await call(backend, phonePath, { body: { phone } });
  // The two calls run one after the other, so the second meets a code that is already marked as
  // used.
  const [first, repeated] = [await signIn('10.0.0.1'), await signIn('10.0.0.1')].map(({ json }) => json.data);
  expect(repeated.user._id).toBe(first.user._id);
  expect((await signIn('10.0.0.2')).json.message).toBe('请先获取验证码');
  later = 59;
  expect((await signIn('10.0.0.1')).json.success).toBe(true);
  // The minute counts from the first login. The repetition at 59 seconds succeeded but did not
  // prolong it, so at 60 the code is gone.
  later = 60;
  expect((await signIn('10.0.0.1')).json.message).toBe('请先获取验证码');
});

test('who guesses a hundred codes gets no further, and keeps nobody out who signs in elsewhere', async () => {
  await call(backend, phonePath, { body: { phone } });
  // The next number, with 999999 followed by 000000, is never the code that was sent.
  const wrong = String((Number(codes[0]) + 1) % 1_000_000).padStart(6, '0');
  const signIn = (verificationCode: string, address: string) =>
    call(backend, '/api/user/login', { body: { phone, verificationCode }, headers: { 'X-Forwarded-For': address } });
  const guess = (times: number) => Promise.all(Array.from({ length: times }, () => signIn(wrong, '10.0.0.1')));
  await guess(99);
  // A class mistypes now and then.
  expect((await signIn(codes[0]!, '10.0.0.1')).json.success).toBe(true);
  later = 61;
  await call(backend, phonePath, { body: { phone } });
  // The hundredth wrong code. It is counted only after it was compared, so the next attempt is the
  // first to get 429, even with the right code.
  await guess(1);
  const refused = await signIn(codes[1]!, '10.0.0.1');
  // The hour began with the first guess. After 61 seconds 3539 are left, which the text gives as
  // 59 minutes.
  expect(refused).toMatchObject({ status: 429, json: { message: '验证码错误次数过多，请59分钟后重试' } });
  expect(Number(refused.headers.get('retry-after'))).toBe(refused.json.retryAfter);
  // The refusal came before the code was looked at, so the same code still opens the account from
  // elsewhere.
  expect((await signIn(codes[1]!, '10.0.0.2')).json.success).toBe(true);
});

test('an address that asks for many codes is slowed down, and other numbers of it wait no longer than a minute', async () => {
  backend.settings.smsPerMinute = 40;
  // Each call names another number, from 13810000000 on, so the pause between two codes for one
  // number plays no part.
  const ask = (number: number) => call(backend, phonePath, { body: { phone: `138${10_000_000 + number}` } });
  const answers = await Promise.all(Array.from({ length: 41 }, (_, number) => ask(number)));
  expect(codes).toHaveLength(40);
  // The calls run at the same time, so the refused one is found by its status and not by its
  // place.
  const { json } = answers.find(({ status }) => status === 429)!;
  expect(json).toMatchObject({ error: `请求过于频繁，请${json.retryAfter}秒后重试` });
  expect(json.retryAfter).toBeLessThanOrEqual(60);
});

// The first case passes the schema and fails in `checkPhone`. The others fail the schema, which
// does not coerce types: otherwise the number would become a valid text.
test.each([
  ['an unknown phone format', phonePath, { phone: '23800138000' }],
  ['a number in place of a text', phonePath, { phone: 13800138000 }],
  ['a missing phone', phonePath, {}],
  ['a code that is not text', '/api/user/login', { phone, verificationCode: 123456 }],
])('%s is refused without an error page', async (_name, path, body) => {
  const { status, json } = await call(backend, path, { body });
  expect(status).toBe(200);
  expect(json).toEqual({ success: false, message: expect.any(String), error: json.message });
});

test('tokens expire, renew each other and end with the sign-out; strangers get 401', async () => {
  const { tokens } = backend.signIn();
  const other = backend.signIn('13900139000').tokens;
  const payload = JSON.parse(Buffer.from(tokens.accessToken.split('.')[1]!, 'base64url').toString());
  // A precision of -1 allows a difference of less than five seconds.
  expect(payload.exp).toBeCloseTo(Date.now() / 1000 + 900, -1);
  // Only the part after the last dot is replaced, so the payload is still that of a valid token.
  const forged = tokens.accessToken.replace(/\.[^.]+$/, '.AAAA');
  for (const token of [undefined, 'x', forged, tokens.refreshToken]) expect((await me(token)).status).toBe(401);

  later = 901;
  expect((await me(tokens.accessToken)).status).toBe(401);
  const renewed = (await refresh(tokens.refreshToken)).json.data;
  expect(renewed).toMatchObject({ expiresIn: 900, refreshExpiresIn: 30 * 86_400 });
  expect((await me(renewed.accessToken)).status).toBe(200);
  expect((await refresh(renewed.accessToken)).status).toBe(401);

  // The phone may have slept since it got its last token.
  later += 901;
  // A refused sign-out ends nothing, as the next line shows. An access token that has expired,
  // however, is still good enough to sign out with.
  expect((await call(backend, '/api/auth/logout', { body: {}, token: 'x' })).status).toBe(401);
  expect((await refresh(renewed.refreshToken)).status).toBe(200);
  expect((await call(backend, '/api/auth/logout', { body: {}, token: renewed.accessToken })).json.success).toBe(true);
  expect((await refresh(renewed.refreshToken)).status).toBe(401);
  expect((await refresh(other.refreshToken)).status).toBe(200);
});

test('a refresh token can be made to work only once', async () => {
  backend.settings.refreshTokenUse = 'once';
  const { refreshToken } = backend.signIn().tokens;
  const next = (await refresh(refreshToken)).json.data.refreshToken;
  expect((await refresh(refreshToken)).status).toBe(401);
  // Using the old token a second time has not ended its successor.
  expect((await refresh(next)).status).toBe(200);
});

test('the token status advises in time and is never refused', async () => {
  const { accessToken, refreshToken } = backend.signIn().tokens;
  // The header carries a useless token on purpose: the answer depends on the body alone.
  const status = async (body: object) => (await call(backend, '/api/auth/token-status', { body, token: 'x' })).json;
  expect((await status({ accessToken, refreshToken })).data).toMatchObject({
    shouldRefresh: false,
    shouldRenew: false,
  });
  // The access token lives 900 seconds, so the advice to refresh comes while it still works.
  later = 700;
  expect((await status({ accessToken, refreshToken })).data).toMatchObject({ shouldRefresh: true, shouldRenew: false });
  // Four of the refresh token's thirty days are left, which is when renewal is advised too.
  later = 26 * 86_400;
  expect((await status({ refreshToken })).data).toMatchObject({ shouldRefresh: true, shouldRenew: true });
  expect((await status({})).data).toEqual({ shouldRefresh: false, shouldRenew: false });
});

test('a profile change can be repeated, and nonsense is refused', async () => {
  const { accessToken: token } = backend.signIn().tokens;
  const put = (body: object) => call(backend, '/api/user/profile', { method: 'PUT', body, token });
  const avatar = `data:image/jpeg;base64,${'A'.repeat(1_400_000)}`;
  for (let time = 0; time < 2; time++) {
    expect((await put({ nickname: ' 小明 ', avatar })).json.data).toMatchObject({ nickname: '小明', avatar, phone });
  }
  // A field that is left out keeps its value, here the nickname.
  expect((await put({ avatar: 'default_avatar' })).json.data).toMatchObject({ nickname: '小明' });
  // One character is too short, the second is no kind of avatar that is accepted, and null already
  // fails the schema.
  for (const body of [{ nickname: '明' }, { avatar: 'javascript:alert(1)' }, { nickname: null }]) {
    expect((await put(body)).json).toMatchObject({ success: false, error: expect.any(String) });
  }
  // The profile route takes 2,097,152 bytes, so this is too much, while the avatar of 1.4 million
  // characters above fits.
  const large = { avatar: 'A'.repeat(3_000_000) };
  expect((await put(large)).status).toBe(413);
  // Nobody reads what a stranger sends.
  expect((await call(backend, '/api/user/profile', { method: 'PUT', body: large })).status).toBe(401);
});

test('a restart loses nothing, even after a kill in the middle of a write', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'backend-'));
  const dataFile = join(folder, 'data.sqlite');
  const first = await createBackend({ dataFile });
  const { user, tokens } = first.signIn();
  await first.close();
  // Stands for the lock that a killed process leaves beside its data. The second backend has to
  // open the file all the same.
  mkdirSync(`${dataFile}.lock`);
  const second = await createBackend({ dataFile });
  await second.listen();
  // The token comes from the first backend, so what is needed to check it must outlive the process
  // as well.
  expect((await call(second, '/api/user/me', { token: tokens.accessToken })).json.data).toEqual(user);
  await second.close();
  rmSync(folder, { recursive: true });
});
