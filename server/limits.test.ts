/*
 * Tests how much one student or client may use up, in questions, characters, memory, connections
 * and stored events, and that others are still served. Questions travel from `ask` through the
 * backend to a local HTTP server that plays the model; it notes them in `asked` and leaves each
 * response open until the test ends it. The number and order of entries in `asked` therefore show
 * what the backend has let through. Each test gets a backend of its own, so changed settings and
 * used-up limits do not carry over, while the model server is shared.
 */
import { createServer, request as post, type Server, type ServerResponse } from 'node:http';
import { type AddressInfo, connect, type Socket } from 'node:net';
import { text } from 'node:stream/consumers';
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { type Backend, createBackend } from './backend';
import { Store } from './store';
import { call, eventsOf, open, photoPath, textPath } from './test_client';

let backend: Backend;
/** A model service whose answers wait for the test. */
let service: Server;
let asked: { question: string; fields: string[]; answer: ServerResponse }[];

beforeAll(async () => {
  service = createServer(async (request, answer) => {
    let text = '';
    // Of a photo only the beginning is kept.
    for await (const piece of request) if (text.length < 1_000_000) text += piece;
    // A body past the limit is cut off and no longer valid JSON, so an empty question stands in
    // for it. The loop above still reads to the end of the body, so the backend can finish
    // sending.
    const body = text.length < 1_000_000 ? JSON.parse(text) : { messages: [{ content: '' }] };
    asked.push({ question: body.messages[0].content, fields: Object.keys(body), answer });
  });
  await new Promise<void>((resolve) => service.listen(0, '127.0.0.1', resolve));
});

beforeEach(async () => {
  asked = [];
  const { port } = service.address() as AddressInfo;
  const model = { baseUrl: `http://127.0.0.1:${port}`, textModel: 'text', visionModel: 'vision' };
  backend = await createBackend({ model, modelQuestionsAtOnce: 8 });
  await backend.listen();
  return () => backend.close();
});

afterAll(() => {
  service.closeAllConnections();
  service.close();
});

const student = (number: number) => backend.signIn(`1380013800${number}`).tokens.accessToken;
const ask = (token: string, content: string) =>
  call(backend, textPath, { token, body: { messages: [{ role: 'user', content }] } });
const piece = (content: string, finish_reason: string | null = null) =>
  `data: ${JSON.stringify({ choices: [{ delta: { content }, finish_reason }] })}\n\n`;
const questions = () => asked.map(({ question }) => question);

test('the model is asked some questions at a time, and nobody waits behind the many of one student', async () => {
  const [busy, other] = [student(1), student(2)];
  const answers = ['1', '2', '3', '4'].map((question) => ask(busy, question));
  // With `modelQuestionsAtOnce` at 8 there would be places left, yet '3' and '4' wait: here one
  // student has two questions out at a time.
  await expect.poll(questions).toEqual(['1', '2']);
  answers.push(ask(other, '别人'));
  await expect.poll(questions).toEqual(['1', '2', '别人']);
  for (let count = 0; count < 5; count++) {
    // '3' and '4' reach the model only after earlier answers have ended, so each entry is awaited
    // before it is answered.
    await expect.poll(() => asked.length).toBeGreaterThan(count);
    asked[count]!.answer.end(piece('答', 'stop'));
  }
  for (const { text } of await Promise.all(answers)) expect(text).toContain('答');
  expect(questions()).toEqual(['1', '2', '别人', '3', '4']);
});

test('a student who asks without end reads when to try again', async () => {
  // Twelve open questions, '还有' and '再问' make 14, so '太快' is the fifteenth within the minute.
  backend.settings.questionsPerMinute = 14;
  const busy = student(1);
  const stop = new AbortController();
  const waiting = Array.from({ length: 12 }, () =>
    open(backend, textPath, {
      token: busy,
      body: { messages: [{ role: 'user', content: '问' }] },
      signal: stop.signal,
    }),
  );
  await Promise.all(waiting);
  const refused = await ask(busy, '还有');
  expect(refused).toMatchObject({ status: 429, json: { message: '你有12个问题还在等回答，请10秒后重试' } });
  expect(refused.headers.get('retry-after')).toBe('10');
  stop.abort();
  // When the client leaves, the backend drops its requests to the model too; '再问' is sent only
  // after that.
  await expect.poll(() => asked.every(({ answer }) => answer.destroyed)).toBe(true);
  const left = [ask(busy, '再问')];
  await expect.poll(questions).toContain('再问');
  expect((await ask(busy, '太快')).json.message).toMatch(/^你提问得太快了，请\d+秒后重试$/);
  left.push(ask(student(2), '别人'));
  await expect.poll(questions).toContain('别人');
  for (const { answer } of asked) answer.end(piece('答', 'stop'));
  await Promise.all(left);
});

test('a photo is in memory only until the model has it, however long the answer takes', async () => {
  // Nine photos must be out at once, one more than the 8 set before each test.
  backend.settings.modelQuestionsAtOnce = 20;
  setFlagsFromString('--expose-gc');
  // The flag gives `gc` only to contexts created after it is set, so the function is fetched from
  // a new one.
  const collectGarbage: () => void = runInNewContext('gc');
  const megabytesInUse = () => {
    collectGarbage();
    // Buffers lie outside the heap and count in `external`, strings mostly in `heapUsed`; a photo
    // can be held as either.
    const { heapUsed, external } = process.memoryUsage();
    return (heapUsed + external) / 1_000_000;
  };
  const image_url = { url: `data:image/jpeg;base64,${'A'.repeat(22_000_000)}` };
  const messages = [
    {
      role: 'user',
      content: [
        { type: 'image_url', image_url },
        { type: 'text', text: '这是什么？' },
      ],
    },
  ];
  // One buffer serves all ten requests and exists before the first measurement, so it does not
  // count as growth.
  const body = Buffer.from(JSON.stringify({ messages }));
  const askAbout = (number: number) => {
    const headers = { 'Content-Type': 'application/json', Authorization: `Bearer ${student(number)}` };
    // `fetch` would keep a copy of the body.
    return new Promise<string>((resolve, reject) => {
      const request = post(backend.url + photoPath, { method: 'POST', headers }, (answer) => resolve(text(answer)));
      request.on('error', reject).end(body);
    });
  };
  // The first one tells how the service wants photos.
  const first = askAbout(0);
  await expect.poll(() => asked.length).toBe(1);
  asked[0]!.answer.end(piece('答', 'stop'));
  await first;

  asked = [];
  const before = megabytesInUse();
  const answers = Array.from({ length: 9 }, (_, index) => askAbout(index));
  await expect.poll(() => asked.length, { timeout: 30_000 }).toBe(9);
  // Nine photos of 22 MB would be 198 MB; growth below 30 MB leaves room for one at most. It is
  // polled because memory may be released a little after the model has the photos.
  await expect.poll(megabytesInUse).toBeLessThan(before + 30);
  for (const { answer } of asked) answer.end(piece('答', 'stop'));
  for (const text of await Promise.all(answers)) expect(text).toContain('答');
});

test.each([
  ['without a sign-in', () => ''],
  ['under many sign-ins', () => `Authorization: Bearer ${student(1)}\r\n`],
])('whoever sends many requests %s keeps nobody else waiting, nor out', async (_name, signIn) => {
  const { refreshToken } = backend.signIn().tokens;
  const body = JSON.stringify({ refreshToken });
  const renewal = () =>
    `POST /api/auth/smart-refresh HTTP/1.1\r\nHost: x\r\nContent-Type: application/json\r\n${signIn()}Content-Length: ${body.length}\r\n\r\n${body}`;
  const ownProfile = `GET /api/user/me HTTP/1.1\r\nHost: x\r\nAuthorization: Bearer ${student(2)}\r\n\r\n`;
  const nothing = 'GET /none HTTP/1.1\r\nHost: x\r\n\r\n';
  const port = Number(new URL(backend.url).port);
  const open = (count: number) => Array.from({ length: count }, () => connect(port, '127.0.0.1'));
  const answered: string[] = [];
  // `once` removes its listener with the first data, so the same connection can carry a second
  // request later and be noted again.
  const send = (connection: Socket, request: string) =>
    connection.once('data', () => answered.push(request)).write(request);
  const early = open(200);
  for (const connection of early) send(connection, nothing);
  // Now the backend listens to all of them.
  await expect.poll(() => answered.length).toBe(200);
  answered.length = 0;
  // Built before the first is sent, because in the second case each one signs student 1 in anew.
  const renewals = early.map(renewal);
  for (const [index, connection] of early.entries()) send(connection, index === 199 ? ownProfile : renewals[index]!);
  const late = open(60);
  for (const connection of late) send(connection, nothing);
  await expect.poll(() => answered.length).toBe(260);
  for (const connection of [...early, ...late]) connection.destroy();
  // `lastIndexOf` finds the last answered of equal requests. For `nothing` that is the slowest of
  // the 60 late connections, and fewer than 30 of the 199 renewals may come before it.
  const renewalsBefore = (request: string) =>
    answered.slice(0, answered.lastIndexOf(request)).filter((other) => other.startsWith('POST')).length;
  expect(renewalsBefore(ownProfile)).toBeLessThan(20);
  expect(renewalsBefore(nothing)).toBeLessThan(30);
});

test('what a student spends in a day is limited, in characters', async () => {
  backend.settings.signsPerDay = 1000;
  const busy = student(1);
  const answered = async (token: string, question: string) => {
    const answer = ask(token, question);
    await expect.poll(questions).toContain(question);
    asked.at(-1)!.answer.end(piece('答', 'stop'));
    expect((await answer).text).toContain('答');
  };
  // The questions have 1, 900 and 100 characters, 1001 together. The third is still answered, as
  // the first two stay below 1000, and the next is refused. Counted in bytes, the second alone
  // would take 2700.
  for (const question of ['短', '长'.repeat(900), '又'.repeat(100)]) await answered(busy, question);
  const refused = await ask(busy, '还有');
  expect(refused).toMatchObject({ status: 429, json: { message: '你今天问得太多了，请24小时后重试' } });
  await answered(student(2), '别人');
});

test('nobody buys more than an answer, and one without end is broken off', async () => {
  const messages = [{ role: 'user', content: '问', tool_calls: [] }];
  const answer = call(backend, textPath, { token: student(1), body: { messages, n: 100, max_tokens: 1e6, tools: [] } });
  await vi.waitFor(() => expect(asked).toHaveLength(1));
  expect(asked[0]!.fields).toEqual(['model', 'messages', 'stream']);
  const model = asked[0]!.answer;
  // The model never ends this answer itself, so the call below can complete only because the
  // backend breaks it off.
  const writing = setInterval(() => model.write(piece('长'.repeat(10_000))), 1);
  const events = eventsOf((await answer).text);
  expect(events.at(-1)).toMatchObject({ choices: [{ finish_reason: 'length' }] });
  await expect.poll(() => model.destroyed).toBe(true);
  clearInterval(writing);
});

test('nothing larger is read than phones send, nor what takes long to read', async () => {
  const token = student(1);
  const profile = { method: 'PUT', token, body: { avatar: 'A'.repeat(3_000_000) } };
  expect((await call(backend, '/api/user/profile', profile)).status).toBe(413);
  // About 3 MB of JSON, far less than the 22 MB photo accepted at the same path: what counts here
  // is the number of values, not the size.
  const small = { token, body: { messages: Array(1_000_000).fill([]) } };
  expect((await call(backend, photoPath, small)).json.message).toBe('发送的内容过大');
});

test('of the figures of a very busy student the oldest make room', () => {
  const store = new Store();
  const id = 'busy';
  const now = new Date().toISOString();
  const times = { created_at: now, updated_at: now, last_login_at: now };
  store.saveStudent({ id, phone: '13800138000', nickname: null, avatar: null, ...times });
  const events = (from: number, count: number) =>
    Array.from({ length: count }, (_, index) => ({
      client_event_id: `${from + index}`,
      event_type: 'note_create',
      event_date: '2027-03-07',
      event_data: {},
      created_at: now,
    }));
  expect(store.addEvents(id, events(0, 50_000))).toBe(50_000);
  expect(store.addEvents(id, events(50_000, 1))).toBe(1);
  // The event after the first 50,000 brings the store down to the newest 45,000, with ids 5001 to
  // 50000.
  expect(store.eventCounts(id).get('note_create')).toBe(45_000);
  // Both ids are among the newest and still stored, so they are duplicates and nothing is added.
  expect(store.addEvents(id, events(49_999, 2))).toBe(0);
  store.close();
});
