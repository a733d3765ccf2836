/*
 * Runs a backend against a replaced clock to see that sign-in, limits, timers and shares survive a
 * wrong date. Two variables steer the time: `error` shifts only the date, `passed` moves date and
 * uptime together. Both are read at each call of the clock, so a test just assigns them.
 * beforeEach resets this shared state, and calling start again after a close opens a new backend
 * on the same data file.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, test } from 'vitest';
import { replaceClock } from '@/base/clock';
import { type Backend, createBackend } from './backend';
import { call, textPath } from './test_client';

const hour = 3_600_000;
const day = 24 * hour;
const phone = '13800138000';
let backend: Backend;
let codes: string[];
/** By how much the machine's clock is wrong. */
let error: number;
/** What has passed since the start of the test, in the eyes of the backend. */
let passed: number;
let dataFile: string;

/**
 * Leaves codes as they are, so those sent before a restart keep their place in the list.
 */
const start = async () => {
  backend = await createBackend({
    dataFile,
    accessTokenSeconds: 3600,
    deliverCode: (_phone, code) => codes.push(code),
  });
  await backend.listen();
};

beforeEach(async () => {
  [codes, error, passed] = [[], 0, 0];
  const [date, uptime] = [Date.now(), performance.now()];
  // Replaced before start, so that what the backend reads from the clock while starting is already
  // under the test's control.
  const restoreClock = replaceClock({ now: () => new Date(date + passed + error), uptime: () => uptime + passed });
  const folder = mkdtempSync(join(tmpdir(), 'clock-'));
  dataFile = join(folder, 'backend.sqlite');
  await start();
  // Vitest runs the returned function after each test. The backend is closed first, because its
  // database lies in the folder that is removed last.
  return async () => {
    await backend.close();
    restoreClock();
    rmSync(folder, { recursive: true });
  };
});

const getCode = (number = phone) => call(backend, '/api/user/send-verification-code', { body: { phone: number } });
const login = (verificationCode: string) => call(backend, '/api/user/login', { body: { phone, verificationCode } });
const refresh = async (refreshToken: string) =>
  (await call(backend, '/api/auth/smart-refresh', { body: { refreshToken } })).json.data;

test.each([
  ['back by hours', -8 * hour],
  ['ahead by weeks', 40 * day],
])('a clock that is set %s keeps nobody from signing in, asking and studying', async (_name, leap) => {
  backend.settings.questionsPerMinute = 1;
  // Three codes are requested in this test, one for the first number and two for the second.
  backend.settings.smsPerMinute = 3;
  const { accessToken: token } = backend.signIn().tokens;
  const ask = () => call(backend, textPath, { token, body: { messages: [{ role: 'user', content: '1+1' }] } });
  const schedule = { focusMinutes: 25, breakMinutes: 5, cycles: 2 };
  const room = (await call(backend, '/api/study-rooms', { token, body: { maxMembers: 1, schedule } })).json.data.room;
  const path = `/api/study-rooms/${room.roomId}`;
  await call(backend, `${path}/start`, { token, body: {} });
  const timer = async () => (await call(backend, path, { token })).json.data.timer;
  await getCode();
  await ask();
  expect((await ask()).status).toBe(429);

  // Only the date leaps; no time has passed. So the code sent before still works, the timer still
  // shows the full 25 * 60 = 1500 seconds, and the one question per minute stays used up, even
  // with the clock 40 days ahead.
  error = leap;
  expect((await login(codes[0]!)).json.success).toBe(true);
  expect(await timer()).toMatchObject({ phase: 'focus', remaining: 25 * 60 });
  expect((await ask()).status).toBe(429);
  await getCode('13900139000');
  // One second more than a minute, after which the same number gets another code and the next
  // question is let through.
  passed = 61_000;
  expect((await getCode('13900139000')).json.success).toBe(true);
  expect((await ask()).status).toBe(200);
  // Counted from the start of the test, not added to the 61 seconds. Of 26 minutes 25 are focus
  // and one is break, which leaves 4 of its 5 minutes.
  passed = 26 * 60_000;
  expect(await timer()).toMatchObject({ phase: 'break', remaining: 4 * 60 });
  expect((await call(backend, `${path}/note-quota`, { token })).status).toBe(200);
});

test('a clock that is weeks ahead for a moment ends no sign-in and no share, neither then nor later', async () => {
  const { refreshToken, accessToken: token } = backend.signIn().tokens;
  const body = { title: '学习', expiresIn: 86_400, maxViews: 9 };
  const share = async () => (await call(backend, '/api/shares/statistics', { token, body })).json.data.shareCode;
  const shared = await share();
  // Far beyond the share's expiresIn. The new share and the new sign-in are made under this date,
  // so whatever they clear away must spare the older ones.
  error = 40 * day;
  await share();
  expect(backend.signIn('13900139000').isNewUser).toBe(true);
  const renewed = await refresh(refreshToken);
  expect(renewed).toBeDefined();
  error = 0;
  // The first token is used a second time here, and the one it was exchanged for has to work
  // beside it.
  expect(await refresh(refreshToken)).toBeDefined();
  expect(await refresh(renewed.refreshToken)).toBeDefined();
  expect((await call(backend, `/shares/${shared}`)).status).toBe(200);
});

test('what was sent and written under a wrong clock stands in nobody’s way after a new start', async () => {
  // The restart makes the backend begin with the wrong date, so what it stores from now on is
  // dated 8 hours ahead. After the second restart, with the right date, those entries lie in the
  // future.
  error = 8 * hour;
  await backend.close();
  await start();
  await getCode();
  const { accessToken: token } = backend.signIn().tokens;
  const schedule = { focusMinutes: 25, breakMinutes: 5, cycles: 2 };
  const room = (await call(backend, '/api/study-rooms', { token, body: { maxMembers: 1, schedule } })).json.data.room;
  await call(backend, `/api/study-rooms/${room.roomId}/start`, { token, body: {} });
  error = 0;
  await backend.close();
  await start();
  expect((await getCode()).json.success).toBe(true);
  // The second code, as codes[0] was sent before the restart.
  expect((await login(codes[1]!)).json.success).toBe(true);
  passed = 60_000;
  const { timer } = (await call(backend, `/api/study-rooms/${room.roomId}`, { token })).json.data;
  // One of 25 minutes has passed, so 1440 seconds are left; the 8 hours between the two dates must
  // not show in the timer.
  expect(timer.remaining).toBe(24 * 60);
});
