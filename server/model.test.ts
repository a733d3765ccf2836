import { createServer, type IncomingMessage, type Server } from 'node:http';
import type { AddressInfo, Socket } from 'node:net';
import { setTimeout as sleep } from 'node:timers/promises';
import { afterAll, afterEach, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { replacePrint } from '@/base/log';
import { type Backend, createBackend } from './backend';
import { askModel, tryModel } from './model_endpoint';
import { Question } from './question';
import { answerOf, call, eventsOf, open, photoPath, textPath } from './test_client';
import { hurry } from './test_clock';

let backend: Backend;
let token: string;
let endpoint: Server;
let asked: { headers: IncomingMessage['headers']; body: { messages: unknown[] }; closed: boolean };
let reply: { status: number; pieces: string[]; pause: number; end: boolean; badPhoto?: RegExp };
const secret = 'sk-secret';
/** Those on which the service has answered once. It is about to close them. */
const kept = new WeakSet<Socket>();

beforeAll(async () => {
  endpoint = createServer(async (request, response) => {
    if (kept.has(request.socket)) return request.socket.destroy();
    kept.add(request.socket);
    let text = '';
    for await (const piece of request) text += piece;
    asked = { headers: request.headers, body: JSON.parse(text), closed: false };
    response.once('close', () => {
      asked.closed = !response.writableFinished;
    });
    if (reply.badPhoto?.test(text)) return response.writeHead(400).end('{"error":"invalid image format"}');
    response.writeHead(reply.status);
    for (const piece of reply.pieces) {
      response.write(piece);
      await sleep(reply.pause);
    }
    if (reply.end) response.end();
  });
  await new Promise<void>((resolve) => endpoint.listen(0, '127.0.0.1', resolve));
  backend = await createBackend({ tutorPause: 0, testControls: true });
  await backend.listen();
  token = backend.signIn().tokens.accessToken;
});

afterEach(() => {
  backend.settings.model = undefined;
  backend.controls.reset();
});

afterAll(async () => {
  await backend.close();
  endpoint.closeAllConnections();
  endpoint.close();
});

const messages = [{ role: 'user', content: '什么是惯性？' }];
const ask = (path = textPath, body: object = { messages }) => call(backend, path, { body, token });

function useEndpoint(answer: Partial<typeof reply>): void {
  reply = { status: 200, pieces: [], pause: 0, end: true, ...answer };
  const { port } = endpoint.address() as AddressInfo;
  backend.settings.model = {
    baseUrl: `http://127.0.0.1:${port}/v1/`,
    apiKey: 'key',
    textModel: 'text',
    visionModel: 'vision',
  };
}

test('the built-in tutor streams frames of the agreed form', async () => {
  const { status, headers, text } = await ask();
  expect([status, headers.get('content-type')]).toEqual([200, 'text/event-stream']);
  expect(text).toMatch(/^data: \{"type":"connection","status":"established"\}\n\n/);
  expect(text).toMatch(/"finish_reason":"stop"\}\]\}\n\ndata: \[DONE\]\n\n$/);
  expect(text).not.toMatch(/\r|\n\n\n|"error"/);
  expect(answerOf(text)).toContain('惯性');
  expect((await call(backend, textPath, { body: { messages } })).status).toBe(401);
});

test.each([
  [textPath, { messages: [] }, 'EMPTY_MESSAGES'],
  [textPath, { messages: [{ role: 'robot', content: 'x' }] }, 'INVALID_CONTENT_FORMAT'],
  [textPath, { messages: [{ role: 'user', content: [{ type: 'text', text: 'x' }] }] }, 'INVALID_CONTENT_FORMAT'],
  [
    photoPath,
    { messages: [{ role: 'user', content: [{ type: 'image_url', image_url: { url: 'file:///etc/passwd' } }] }] },
    'INVALID_CONTENT_FORMAT',
  ],
])('%s with misshapen messages fails as such, not as an objectionable question', async (path, body, code) => {
  const { status, text } = await ask(path, body);
  expect(status).toBe(200);
  expect(eventsOf(text)).toEqual([{ type: 'error', error: { code, message: expect.any(String) } }]);
});

test('a connected model gets the conversation and its answer is passed on, whatever its line ends', async () => {
  const chunk = (delta: object, finish_reason: string | null = null) =>
    `data:${JSON.stringify({ choices: [{ delta, finish_reason }] })}\r\n\r\n`;
  const whole = `: hello\r\n\r\n${chunk({ role: 'assistant' })}${chunk({ content: '牛顿' })}${chunk({ content: '定律' }, 'stop')}`;
  useEndpoint({ pieces: [whole.slice(0, 90), whole.slice(90)] });
  const photo = { type: 'image_url', image_url: { url: `data:image/jpeg;base64,${'A'.repeat(21_000_000)}` } };
  const request = { messages: [{ role: 'user', content: [photo] }], temperature: 0.7, top_p: 0.8 };
  const { text } = await ask(photoPath, request);
  expect(answerOf(text)).toBe('牛顿定律');
  expect(asked.headers.authorization).toBe('Bearer key');
  // Newer models refuse a temperature.
  expect(asked.body).toEqual({ model: 'vision', stream: true, messages: request.messages });
});

test('a photo that nobody can read costs no other student an answer', async () => {
  const piece = 'data: {"choices":[{"delta":{"content":"猫"},"finish_reason":"stop"}]}\n\n';
  useEndpoint({ pieces: [piece], badPhoto: /BAD|"url":"(?!data:)/ });
  const askAbout = async (photo: string) => {
    const image_url = { url: `data:image/png;base64,${photo}` };
    const { text } = await ask(photoPath, {
      messages: [{ role: 'user', content: [{ type: 'image_url', image_url }] }],
    });
    return answerOf(text);
  };
  const large = 'A'.repeat(1_000_000);
  expect(await askAbout(large)).toBe('猫');
  expect(await askAbout('BAD')).toBe('');
  expect(await askAbout(large)).toBe('猫');
  expect(await askAbout(`${large}BAD`)).toBe('');
  expect(await askAbout(large)).toBe('猫');
});

test('a failing model is reported as a failure, an objection as the end of its answer', async () => {
  const failed = { type: 'error', error: { code: 'AI_SERVICE_ERROR' } };
  useEndpoint({ status: 401, pieces: ['{"error":"wrong key"}'] });
  expect(eventsOf((await ask()).text).slice(1)).toMatchObject([failed]);
  useEndpoint({ pieces: ['data: {"choices":[{"delta":{"content":"半句"}}]}\n\n'] });
  expect(eventsOf((await ask()).text).at(-1)).toMatchObject(failed);
  useEndpoint({ status: 400, pieces: ['{"error":{"code":"content_filter"}}'] });
  expect(eventsOf((await ask()).text).slice(1)).toMatchObject([{ choices: [{ finish_reason: 'content_filter' }] }]);
  // What comes behind the end, such as half a line, takes nothing from it.
  const cutOff = 'data: {"choices":[{"delta":{"content":"半句"},"finish_reason":"length"}]}\n\n';
  useEndpoint({ pieces: [cutOff, 'data: {"us'] });
  expect(eventsOf((await ask()).text).at(-1)).toMatchObject({ choices: [{ finish_reason: 'length' }] });
});

test('each sign of life of a thinking model is passed on at once, and so is the reason for its end', async () => {
  const line = (delta: object, finish_reason: string | null = null) =>
    `data: ${JSON.stringify({ choices: [{ delta, finish_reason }] })}\n\n`;
  const thoughts = [': keep-alive\n\n', line({ content: null, reasoning_content: '想' }), '\n'];
  useEndpoint({ pieces: [...thoughts, line({ content: '半句' }), line({}, 'length')], pause: 20 });
  const answer = eventsOf((await ask()).text).slice(1);
  expect(answer.map(({ choices: [{ delta, finish_reason }] }) => [delta.content, finish_reason])).toEqual([
    ['', null],
    ['', null],
    ['', null],
    ['半句', null],
    ['', 'length'],
  ]);
});

test.each([
  ['a refusal', 'status 401', { status: 401, pieces: [`{"error":"no such key: ${secret}"}`] }, {}],
  ['an error within the answer', 'an error within', { pieces: [`data: {"error":{"message":"${secret}"}}\n`] }, {}],
  ['a line that is no JSON', 'SyntaxError', { pieces: [`data: ${secret}\n`] }, {}],
  ['a key that no header takes', 'ERR_INVALID_CHAR', {}, { apiKey: `${secret}\n1` }],
  ['a password in the address', 'ECONNREFUSED', {}, { baseUrl: `http://${secret}:${secret}@127.0.0.1:1/v1` }],
  ['an address where nothing answers', 'ECONNREFUSED', {}, { baseUrl: `http://127.0.0.1:65535/${secret}` }],
])('the log names the kind of failure and nothing that the service says: %s', async (_, kind, answer, endpoint) => {
  useEndpoint(answer);
  Object.assign(backend.settings.model!, endpoint);
  const lines: string[] = [];
  onTestFinished(replacePrint((line) => lines.push(line)));
  expect(eventsOf((await ask()).text).at(-1)).toMatchObject({ error: { code: 'AI_SERVICE_ERROR' } });
  expect(lines).toEqual([expect.stringContaining(kind)]);
  expect(lines[0]).not.toContain(secret);
});

test('one short question tells whether the service answers, and ends with its first word', async () => {
  useEndpoint({ pieces: [': hello\n', 'data: {"choices":[{"delta":{"content":"好"}}]}\n'], end: false });
  expect(await tryModel(backend.settings.model!)).toBeNull();
  await vi.waitFor(() => expect(asked.closed).toBe(true));
  useEndpoint({ status: 401, pieces: ['{"error":"no such key"}'] });
  expect(await tryModel(backend.settings.model!)).toContain('MODEL_API_KEY');
});

test('a phone that takes nothing for a while still gets the whole answer, or hears that it is not whole', async () => {
  hurry(100);
  const event = (text: string) =>
    `data: ${JSON.stringify({ choices: [{ delta: { content: text }, finish_reason: 'stop' }] })}\n\n`;
  const answer = Array.from({ length: 1000 }, (_, index) => `${index}`.padEnd(1000));
  const question = () => new Question([{ role: 'user', content: '问' }]);
  const ask = () => askModel(backend.settings.model!, 'text', question(), new AbortController().signal);
  const away = () => new Promise((resolve) => setTimeout(resolve, 15_000));

  useEndpoint({ pieces: [answer.map(event).join('')] });
  let received = '';
  for await (const frame of ask()) {
    if (received === '') await away();
    received += frame;
  }
  expect(answerOf(received)).toBe(answer.join(''));

  useEndpoint({ pieces: [answer.map(event).join('')], end: false });
  const broken = ask();
  await broken.next();
  endpoint.closeAllConnections();
  await away();
  const rest = async () => {
    for await (const _ of broken);
  };
  await expect(rest()).rejects.toThrow('the connection to the model service broke');
});

const endless = Array(100).fill('长'.repeat(50_000));
test.each([
  ['a long reason', 500, endless, 'the model service has failed'],
  ['a short reason', 500, ['{"error":"overloaded"}'], 'the model service has failed'],
  ['a line', 200, endless, 'a line without end'],
])('%s that the service never ends is not waited for', async (_name, status, pieces, words) => {
  hurry(100);
  useEndpoint({ status, pieces, end: false });
  expect(await tryModel(backend.settings.model!)).toContain(words);
  await vi.waitFor(() => expect(asked.closed).toBe(true));
});

test('a client that leaves ends the request to the model at once', async () => {
  useEndpoint({ pieces: ['data: {"choices":[{"delta":{"content":"很"}}]}\n\n'], end: false });
  const stop = new AbortController();
  const response = await open(backend, textPath, { token, body: { messages }, signal: stop.signal });
  await response.body!.getReader().read();
  stop.abort();
  await vi.waitFor(() => expect(asked.closed).toBe(true));
  await vi.waitFor(() => expect(backend.controls.requests[0]!.outcome).toBe('cancelled'));
});
