/*
 * Drives AppUpdateService against a stubbed fetch that records each URL and replies with whatever
 * `answer` holds at that moment; without an answer it fails like a lost connection. The service
 * runs as build 15 on in-memory preferences, and a spy stands in for the update dialog. Tests set
 * `answer` before a check, then move the world's clock for the two-hour wait or fake timers for
 * the delay after the start.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { MemoryInformation } from '@/platform/memory_platform';
import { MemoryPreferences } from '@/platform/preferences';
import { type TestWorld, testWorld } from '@/testing/test_world';
import { AppConfig } from './app_config';
import { AppUpdateService, UpdateDialogs } from './app_update_service';
import { navigator, type OverlayHandle } from './navigator';

const start = new Date(2027, 2, 7, 8);
let world: TestWorld;
let preferences: MemoryPreferences;
let service: AppUpdateService;
let answer: unknown;
let requests: string[];
/**
 * Stays open throughout, so within a test the service drops every offer after the first.
 */
const dialog = { isOpen: true };
const open = vi.fn(() => dialog as OverlayHandle);

const offer = (build_number: number, more = {}) => ({
  success: true,
  has_update: true,
  update_info: { version: '2.0.0', build_number, ...more },
});

// `answer` is not reset here, so each test has to set it before its first check.
beforeEach(async () => {
  requests = [];
  world = await testWorld({ now: start, expectedErrors: /无法连接到服务器/ });
  vi.stubGlobal('fetch', async (url: string) => {
    requests.push(url);
    if (!answer) throw new TypeError('Failed to fetch');
    return Response.json(answer);
  });
  preferences = world.find(MemoryPreferences);
  const information = Object.assign(world.find(MemoryInformation), { buildNumber: '15' });
  service = new AppUpdateService(new AppConfig(), preferences, information);
  world.put(UpdateDialogs, { open });
});

const messages = () => navigator.snackbars.map(({ title, message }) => `${title} ${message}`);

test('only a higher build number is an update', async () => {
  answer = offer(15);
  expect(await service.checkForUpdate()).toBeNull();
  expect(preferences.getNumber('last_update_check')).toBe(start.getTime());
  // "universal" becomes the link for all other stores, and x is dropped because its value is no
  // object.
  answer = offer(16, { market_links: { universal: { url: 'https://a.example' }, qq: { url: 'tmast://b' }, x: 1 } });
  expect(await service.checkForUpdate({ forceCheck: true })).toMatchObject({
    buildNumber: 16,
    url: 'https://a.example',
    marketLinks: { qq: 'tmast://b' },
  });
  expect(requests[0]).toMatch(
    /\/app\/paperlark\/version\/check\?platform=android&current_version=1.0.0&build_number=15$/,
  );
});

test('automatic checks wait two hours after finding nothing and pass over an ignored version', async () => {
  answer = { success: true, has_update: false };
  await service.checkForUpdate();
  answer = offer(16);
  // One second short of 7200 s: the result of the last check is given again without a request. At
  // exactly 7200 s the service asks anew.
  world.passTime(7_199_000);
  expect(await service.checkForUpdate()).toBeNull();
  expect(requests).toHaveLength(1);
  world.passTime(1000);
  expect(await service.checkForUpdate()).not.toBeNull();
  service.ignoreThisUpdate();
  // This does send a request, since finding an update doesn't restart the wait; the answer is then
  // passed over by its version.
  expect(await service.checkForUpdate()).toBeNull();
  expect(await service.checkForUpdate({ forceCheck: true })).not.toBeNull();
  answer = offer(16, { force_update: true });
  expect(await service.checkForUpdate({ forceCheck: true, showIgnored: false })).not.toBeNull();
});

test('the check after the start passes over an ignored version, and a newer one is offered', async () => {
  vi.useFakeTimers();
  preferences.setString('ignored_version', '2.0.0');
  answer = offer(16);
  service.onReady();
  await vi.advanceTimersByTimeAsync(5000);
  expect(requests).toHaveLength(1);
  expect(open).not.toHaveBeenCalled();
  // The version has to change along with the build number: ignoring goes by version, so build 17
  // as "2.0.0" would be passed over, too.
  answer = offer(17, { version: '2.0.1' });
  service.onReady();
  await vi.advanceTimersByTimeAsync(5000);
  expect(open).toHaveBeenCalledOnce();
  vi.useRealTimers();
});

test('a failed check is not taken for "no update", and offers never pile up', async () => {
  answer = null;
  await service.manualCheck();
  expect(messages()).toEqual(['检查更新失败 网络连接异常，请稍后重试']);
  expect(service.hasLastCheckFailed).toBe(true);
  answer = { success: true, has_update: false };
  await service.manualCheck();
  expect(messages().at(-1)).toBe('检查完成 当前已是最新版本');
  answer = offer(16);
  // The first call sets isChecking before it first waits, so the second returns at once.
  await Promise.all([service.manualCheck(), service.manualCheck()]);
  // This check does find the update, but the dialog is still open and no second one is laid over
  // it.
  await service.manualCheck();
  expect(open).toHaveBeenCalledOnce();
  expect(messages()).toHaveLength(2);
});
