/*
 * Sends study events, shares and a version check to one backend, the first two as the same
 * signed-in student. The tests build on each other: the share page can only show 完成专注 because the
 * test before has uploaded such events, so the order matters and the second test fails when run
 * alone.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Backend, createBackend } from './backend';
import { call } from './test_client';

let backend: Backend;
let student: ReturnType<Backend['signIn']>;

beforeAll(async () => {
  backend = await createBackend();
  await backend.listen();
  student = backend.signIn();
});
afterAll(() => backend.close());

/**
 * A sound event unless changes replace some of its fields. The id decides whether it counts as a
 * duplicate.
 */
const event = (id: string, changes: object = {}) => ({
  client_event_id: id,
  event_type: 'focus_complete',
  event_date: '2027-03-07',
  event_data: { minutes: 25 },
  created_at: '2027-03-07T00:00:00.000Z',
  ...changes,
});
/**
 * The default is worked out at each call, when beforeAll has already signed the student in.
 */
const upload = (events: object[], user_id = student.user._id) =>
  call(backend, '/api/statistics/events/batch', {
    body: { user_id, events, batch_id: 'batch_1', client_info: {} },
    token: student.tokens.accessToken,
  });

test('events count once, a wrong one holds up no other, and a wrong batch names its wrong field', async () => {
  expect((await upload([event('a'), event('b')])).json.data).toMatchObject({ processed_count: 2, duplicated_count: 0 });
  expect((await upload([event('b'), event('c')])).json.data).toMatchObject({ processed_count: 1, duplicated_count: 1 });
  // One is known, one has a wrong date, one is no object and one is new: that makes 1 duplicate, 2
  // failed and 1 processed.
  const mixed = [event('b'), event('d', { event_date: '7 March' }), 'no event', event('e')];
  const { data } = (await upload(mixed as object[])).json;
  expect(data).toEqual({ processed_count: 1, duplicated_count: 1, failed_count: 2 });
  const wrong = await upload('no list' as never);
  expect(wrong).toMatchObject({ status: 400, json: { field_errors: { '/events': expect.any(String) } } });
  // The batch is well formed, but its user_id isn't the one of the token, so it is refused as a
  // whole.
  expect(await upload([event('d')], 'somebody else')).toMatchObject({ status: 400, json: { field_errors: {} } });
  // This goes far beyond the 256 KB for an upload, so the request is refused for its size and the
  // event isn't even counted as failed.
  expect((await upload([event('d', { event_data: { text: 'x'.repeat(1_100_000) } })])).status).toBe(413);
});

test('a share opens with its passcode only, as often and as long as agreed', async () => {
  const create = (body: object) => call(backend, '/api/shares/statistics', { body, token: student.tokens.accessToken });
  const { data } = (await create({ title: '<b>三月</b>', expiresIn: 2_592_000, maxViews: 3 })).json;
  expect(data).toEqual({
    shareCode: expect.any(String),
    passcode: expect.stringMatching(/^\d{6}$/),
    shareUrl: `${backend.url}/shares/${data.shareCode}`,
    qrCodeData: data.shareUrl,
    expiresAt: expect.stringMatching(/Z$/),
  });
  const open = async (query = '') => (await fetch(data.shareUrl + query)).text();
  // Without a passcode only the form comes, and all three views are left. The wrong one, the right
  // one and another wrong one use them up, so the right one at the end finds nothing.
  expect(await open()).not.toContain('完成专注');
  expect(await open('?passcode=x')).not.toContain('完成专注');
  const page = await open(`?passcode=${data.passcode}`);
  expect(page).toContain('完成专注');
  // The title was sent with this tag and must arrive escaped.
  expect(page).not.toContain('<b>');
  await open('?passcode=x');
  expect(await open(`?passcode=${data.passcode}`)).toContain('分享已失效');
  expect((await create({ title: '', expiresIn: '1', maxViews: 1 })).json.success).toBe(false);

  // A server with a certificate stands in front.
  const headers = { 'X-Forwarded-Proto': 'https', 'X-Forwarded-Host': 'school.example' };
  const request = { body: { title: '三月', expiresIn: 60, maxViews: 1 }, token: student.tokens.accessToken, headers };
  const shared = await call(backend, '/api/shares/statistics', request);
  // The link has to carry the address that visitors use, not the one on which the backend listens.
  expect(shared.json.data.shareUrl).toMatch(/^https:\/\/school\.example\/shares\//);
});

test('the update service has nothing newer', async () => {
  const path = '/api/v1/app/paperlark/version/check?platform=android&current_version=1.0.0&build_number=1';
  // This answer has has_update at the top and not under data, where success() would put it.
  expect((await call(backend, path)).json).toEqual({ success: true, has_update: false });
});
