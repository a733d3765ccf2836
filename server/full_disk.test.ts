/*
 * Plays a full disk by replacing functions of `fs`, `Reserve` and `SqlFile`, and checks that
 * reading goes on and that writing resumes later. The first test goes over HTTP through a whole
 * backend, with a data file and its `.reserve` beside it; the others use the classes directly. The
 * mocks sit on shared objects and prototypes, so a test that sets them has to restore them even
 * when it fails.
 */
import fs from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { replacePrint } from '@/base/log';
import { createBackend } from './backend';
import { Reserve } from './reserve';
import { SqlFile } from './sql_file';
import { Store } from './store';
import { call } from './test_client';

test('on a full disk students read and stay signed in; what is new is refused, and stored once there is room', async () => {
  const folder = fs.mkdtempSync(join(tmpdir(), 'disk-'));
  const dataFile = join(folder, 'backend.sqlite');
  const backend = await createBackend({ dataFile });
  await backend.listen();
  const { user, tokens } = backend.signIn();
  const lines: string[] = [];
  onTestFinished(replacePrint((line) => lines.push(line)));
  onTestFinished(async () => {
    // The mocks go first, so that the backend closes with the real functions.
    vi.restoreAllMocks();
    await backend.close();
    fs.rmSync(folder, { recursive: true });
  });

  // There is room for a lock only where the reserve has given some back.
  const whole = fs.statSync(`${dataFile}.reserve`).size;
  // Taken before the spy is set; calling `fs.mkdirSync` inside the mock would end in the mock
  // again.
  const { mkdirSync } = fs;
  vi.spyOn(fs, 'mkdirSync').mockImplementation((...parameters) => {
    if (fs.statSync(`${dataFile}.reserve`).size < whole) return mkdirSync(...parameters);
    throw Object.assign(new Error('no space left on device'), { code: 'ENOSPC' });
  });
  vi.spyOn(Reserve.prototype, 'isDiskFull').mockReturnValue(true);
  // While `fill` does nothing, a reserve that has shrunk stays smaller than `whole`, and the mock
  // above keeps letting locks through.
  vi.spyOn(Reserve.prototype, 'fill').mockReturnValue(false);

  const { accessToken: token, refreshToken } = tokens;
  const upload = async (name: string) => {
    // The titles alone take 500 × 100 × 3 = 150,000 bytes in UTF-8.
    const events = Array.from({ length: 500 }, (_, index) => ({
      client_event_id: `${name} ${index}`,
      event_type: 'note_create',
      event_date: '2027-03-07',
      event_data: { title: '长'.repeat(100) },
      created_at: '2027-03-07T00:00:00.000Z',
    }));
    const body = { user_id: user._id, events, batch_id: name, client_info: {} };
    return (await call(backend, '/api/statistics/events/batch', { token, body })).json;
  };
  expect((await call(backend, '/api/user/me', { token })).json.data).toEqual(user);
  expect((await call(backend, '/api/auth/smart-refresh', { body: { refreshToken } })).status).toBe(200);
  expect(await upload('1')).toMatchObject({ success: false, code: 'SERVER_ERROR' });
  expect((await call(backend, '/api/user/me', { token })).status).toBe(200);
  expect(lines.filter((line) => line.includes('The disk is full'))).toHaveLength(1);

  vi.restoreAllMocks();
  // The refused batch goes out again with the same ids and is now processed whole; afterwards the
  // reserve must have its full size again.
  expect(await upload('1')).toMatchObject({ data: { processed_count: 500 } });
  expect(fs.statSync(`${dataFile}.reserve`).size).toBe(whole);
});

test('a reserve that this user may not write, as after a start with "sudo", is made anew and no sign of a full disk', () => {
  const folder = fs.mkdtempSync(join(tmpdir(), 'disk-'));
  onTestFinished(() => fs.rmSync(folder, { recursive: true }));
  const dataFile = join(folder, 'backend.sqlite');
  new SqlFile(dataFile).close();
  fs.chmodSync(`${dataFile}.reserve`, 0o400);
  expect(new Reserve(dataFile).isDiskFull()).toBe(false);
  // Set again, since a reserve made anew by the check above need not be read-only any more.
  fs.chmodSync(`${dataFile}.reserve`, 0o400);
  new SqlFile(dataFile).close();
});

test('the backend starts without the room for a new index', () => {
  const lines: string[] = [];
  onTestFinished(replacePrint((line) => lines.push(line)));
  const { execute } = SqlFile.prototype;
  const spy = vi.spyOn(SqlFile.prototype, 'execute').mockImplementation(function (this: SqlFile, sql) {
    if (/^CREATE INDEX/.test(sql)) throw new Error('database or disk is full');
    // `execute` was taken off the prototype, so it needs its instance passed on.
    execute.call(this, sql);
  });
  onTestFinished(() => spy.mockRestore());
  const store = new Store();
  expect(store.student('nobody')).toBeNull();
  expect(lines.join()).toContain('disk is full');
  store.close();
});
