/*
 * Checks the controls through real HTTP requests to one backend that the tests here share. A test
 * prepares answers first, then sends its requests with `ask` or `call`, and compares what the
 * client got with what `controls.requests` recorded. The reset after each test drops unused
 * answers and old records, so indexes into `requests` start at 0 again.
 */
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { type Backend, createBackend } from './backend';
import { answerOf, call, textPath } from './test_client';

let backend: Backend;

beforeAll(async () => {
  backend = await createBackend({ tutorPause: 0, testControls: true });
  await backend.listen();
});
afterEach(() => backend.controls.reset());
afterAll(() => backend.close());

const ask = (content: string, signal?: AbortSignal) =>
  fetch(backend.url + textPath, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', Authorization: 'Bearer any' },
    body: JSON.stringify({ messages: [{ role: 'user', content }] }),
    signal,
  });

test('prepared stream answers go to the requests that they name, cut into pieces', async () => {
  backend.controls.answerStream({ when: '第"二"个', text: '二' });
  backend.controls.answerStream({ text: ['一', '！'], chunkBytes: 7, pause: 1 });
  backend.controls.answerStream({ status: 503 });
  // The oldest prepared answer is passed over, since its `when` is not in this body; the second
  // one has no condition and is taken.
  const first = await ask('第一个');
  const pieces: Uint8Array[] = [];
  for await (const piece of first.body!) pieces.push(piece);
  expect(pieces.length).toBeGreaterThan(10);
  // A cut after 7 bytes can fall inside a character of three bytes, so the pieces are joined
  // before they are decoded.
  expect(answerOf(Buffer.concat(pieces).toString())).toBe('一！');
  expect(answerOf(await (await ask('第"二"个')).text())).toBe('二');
  expect((await ask('第三个')).status).toBe(503);
  expect((await ask('第四个')).status).toBe(401);
  expect(backend.controls.requests.map(({ body }) => body.messages[0].content)).toHaveLength(4);
});

test('a stream can break off, stay open after its end mark, or never begin', async () => {
  // The connection frame has 52 bytes, so the break comes 28 bytes into the frame with the text.
  backend.controls.answerStream({ text: '半句话', breakAfter: 80 });
  const broken = await ask('');
  await expect(broken.text()).rejects.toThrow();

  backend.controls.answerStream({ text: '完', leaveOpen: true });
  const stop = new AbortController();
  const reader = (await ask('', stop.signal)).body!.getReader();
  expect(new TextDecoder().decode((await reader.read()).value)).toContain('[DONE]');
  expect(backend.controls.requests[1]!.outcome).toBe('open');
  stop.abort();

  backend.controls.answerStream({ silent: true });
  const giveUp = new AbortController();
  // The expectation is attached before the abort, so that the rejection does not go unhandled.
  const unanswered = expect(ask('', giveUp.signal)).rejects.toThrow();
  await vi.waitFor(() => expect(backend.controls.requests[2]?.body).toBeDefined());
  giveUp.abort();
  await unanswered;
  const outcomes = () => backend.controls.requests.map((request) => request.outcome);
  // The server learns of an abort when its connection closes, hence the wait. "broken" is set
  // before the connection is destroyed, and the close handler replaces only "open".
  await vi.waitFor(() => expect(outcomes()).toEqual(['broken', 'cancelled', 'cancelled']));
});

test('JSON calls answer as prescribed, as often as asked, then as usual', async () => {
  const path = '/api/user/me';
  backend.controls.answerJson(path, { status: 500, body: { code: 'SERVER_ERROR' }, delay: 50, times: 2 });
  const start = performance.now();
  expect(await call(backend, path)).toMatchObject({ status: 500, json: { code: 'SERVER_ERROR' } });
  expect(performance.now() - start).toBeGreaterThan(45);
  expect((await call(backend, path)).status).toBe(500);
  expect((await call(backend, path, { headers: { 'X-Request-ID': '7' } })).status).toBe(401);
  expect(backend.controls.requests.at(-1)).toMatchObject({
    method: 'GET',
    url: path,
    headers: { 'x-request-id': '7' },
  });
});
