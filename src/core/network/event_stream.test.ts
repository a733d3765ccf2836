/*
 * Feeds `readEvents` with answers written by hand and compares what comes out. The helper `read`
 * encodes an answer, cuts it into pieces and collects both the items of the stream and the codes
 * of the errors reported beside it, so that a test can check the two together.
 */
import { expect, test } from 'vitest';
import type { ValueMap } from '@/models/map_values';
import { lifeSign, readEvents, signInRefused } from './event_stream';

async function read(answer: string | number[], pieceLength = 1000) {
  const bytes = typeof answer === 'string' ? new TextEncoder().encode(answer) : new Uint8Array(answer);
  async function* pieces() {
    for (let at = 0; at < bytes.length; at += pieceLength) yield bytes.slice(at, at + pieceLength);
  }
  const reported: string[] = [];
  const items: ValueMap[] = [];
  for await (const item of readEvents(pieces(), (error) => reported.push(error.code))) items.push(item);
  return { items, reported };
}

const chunk = (content: string) => ({ choices: [{ delta: { content } }] });
const frame = (value: unknown) => `data: ${JSON.stringify(value)}\n\n`;

test('an answer gives the same events however its bytes are cut', async () => {
  const answer = `${frame({ type: 'connection', status: 'established' })}event: chunk\n${frame(chunk('牛顿第一👨'))}${frame(chunk('定律'))}data: [DONE]\n\n`;
  const whole = await read(answer);
  expect(whole.items).toEqual([{ type: 'connection', status: 'established' }, chunk('牛顿第一👨'), chunk('定律')]);
  // In UTF-8 these Chinese characters take three bytes each and the emoji four, so single bytes
  // cut through characters and also part the two line feeds that end a frame.
  for (const length of [1, 2, 5]) expect(await read(answer, length)).toEqual(whole);
});

// Of the four life signs, the third stems from `data:[DONE]`: without the space it is not the end
// mark, and as JSON it can't be parsed.
test.each([
  ['without a space, or with one for the colon', 'data:{"a":1}\n\ndata {"a":2}\n\n', [{ a: 1 }, { a: 2 }]],
  ['only the first data line counts', 'data: {"a":1}\ndata: {"a":2}\n\n', [{ a: 1 }]],
  ['nothing after the end mark', 'data: {"a":1}\n\ndata: [DONE]\n\ndata: {"a":2}\n\n', [{ a: 1 }]],
  [
    'the end mark inside an answer',
    frame(chunk('写 data: [DONE] 结束')) + frame(chunk('后')),
    [chunk('写 data: [DONE] 结束'), chunk('后')],
  ],
  [
    'what is no JSON object only tells that the backend is there',
    'data: {oops\n\ndata: [1]\n\ndata:[DONE]\n\n: ping\n\ndata: {"a":1}\n\n',
    [lifeSign, lifeSign, lifeSign, lifeSign, { a: 1 }],
  ],
  ['an unfinished frame is lost', 'data: {"a":1}\n\ndata: {"a":2}\n', [{ a: 1 }]],
])('%s', async (_, text, items) => {
  expect(await read(text)).toEqual({ items, reported: [] });
});

test('reported failures end the answer', async () => {
  const done = { type: 'done', reason: 'error' };
  const error = { type: 'error', error: { code: 'AI_SERVICE_ERROR', message: 'x' } };
  // `toEqual` passes over keys that are undefined, so `retryAfter` and `isUnasked`, which the item
  // also has, need no mention.
  expect(await read(frame(error) + frame(chunk('后')))).toEqual({
    items: [{ type: 'content', error: true, errorCode: 'AI_SERVICE_ERROR', errorMessage: 'x' }, done],
    reported: ['AI_SERVICE_ERROR'],
  });
  expect(await read(frame({ success: false, message: 'x' }) + frame(chunk('后')))).toEqual({
    items: [{ type: 'content', content: '抱歉，服务暂时不可用', error: true }, done],
    reported: ['UNKNOWN_ERROR'],
  });
  // A refused sign-in ends the answer with this one item; no `done` follows.
  expect(await read(frame({ success: false, code: 'INVALID_AUTH_STATE' }))).toEqual({
    items: [signInRefused],
    reported: ['INVALID_AUTH_STATE'],
  });
});

test('malformed text becomes an item', async () => {
  // The byte 0xff occurs nowhere in UTF-8, so the strict decoder throws; what follows the prefix
  // is the runtime's wording and stays open.
  expect(await read([0xff, 0xff])).toEqual({
    items: [{ error: true, message: expect.stringMatching(/^SSE流处理异常: /) }],
    reported: ['STREAM_ERROR'],
  });
});
