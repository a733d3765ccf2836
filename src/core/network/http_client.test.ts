/*
 * Checks that `sendRequest` and `openStream` keep the same patience: an answer that is there on
 * waking still counts, while a silence of the whole timeout fails. Fake timers drive the clock,
 * and stubs for `fetch` and `XMLHttpRequest` hold each answer back until the test calls `answer`,
 * which the latest request has set.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type HttpRequest, sendRequest } from './http_client';
import { openStream } from './stream_request';

const request: HttpRequest = { method: 'POST', url: 'http://backend/', headers: {}, timeout: 15_000 };

/** Lets the answer arrive. */
let answer: () => void;

/** As much of the browser's class as a question needs. */
class SleepingRequest {
  static readonly DONE = 4;
  readyState = 1;
  status = 0;
  responseText = '';
  readonly upload = {};
  onreadystatechange = () => {};
  open() {}
  setRequestHeader() {}
  overrideMimeType() {}
  abort() {}
  getResponseHeader = () => null;

  send(): void {
    answer = () => {
      Object.assign(this, { readyState: SleepingRequest.DONE, status: 200, responseText: 'ok' });
      this.onreadystatechange();
    };
  }
}

async function readStream(): Promise<string> {
  const stream = openStream(request, new AbortController().signal);
  let step = await stream.next();
  // Stepped by hand, since `for await` would drop the generator's return value, which holds the
  // pieces.
  while (!step.done) step = await stream.next();
  let text = '';
  for await (const piece of step.value.pieces) text += new TextDecoder().decode(piece);
  return text;
}

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('XMLHttpRequest', SleepingRequest);
  const fetch = (_url: string, { signal }: { signal: AbortSignal }) =>
    new Promise((resolve, reject) => {
      answer = () => resolve(new Response('ok'));
      // As with the real `fetch`, an abort rejects the wait; without this the silent request would
      // stay pending for good.
      signal.addEventListener('abort', () => reject(signal.reason));
    });
  vi.stubGlobal('fetch', fetch);
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test.each([
  { name: 'a request', send: async () => (await sendRequest(request)).data },
  { name: 'a question to the model', send: readStream },
])('$name gives up after a long silence, which a sleeping phone does not hear', async ({ send }) => {
  const asking = send();
  await Promise.resolve();
  // On waking, each timer that is due runs once, and what has arrived meanwhile comes after them.
  vi.advanceTimersToNextTimer();
  answer();
  expect(await asking).toBe('ok');

  // The expectation is attached before the clock moves, so that the rejection finds a handler when
  // it comes.
  const silent = expect(send()).rejects.toThrow('响应超时，请稍后重试');
  await vi.advanceTimersByTimeAsync(request.timeout);
  await silent;
});
