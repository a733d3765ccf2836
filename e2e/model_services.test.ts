/*
 * Runs the application's own model client against the real backend, which in turn asks a small
 * HTTP server that imitates the peculiarities of model services. Each row of the table gives the
 * `habits` of that server, the road by which the client asks, and the text expected in the end.
 * The server and the backend live for the whole file, while `world`, the client's side, is built
 * anew for each test. The client is made for a browser, so the globals it needs are replaced.
 */
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { askModel } from '@/ai/ask_model';
import { QwenProvider } from '@/ai/qwen_provider';
import { withPiece } from '@/ai/spoken_text';
import { AccountSession } from '@/core/account_session';
import { AppConfig } from '@/core/app_config';
import { TokenManager } from '@/core/network/token_manager';
import { DbHistoryProvider } from '@/data/chat/db_history_provider';
import { ImageFileAttachment } from '@/models/chat_message';
import { Preferences } from '@/platform/preferences';
import { type TestWorld, testWorld } from '@/testing/test_world';
import { type Backend, createBackend } from '../server/backend';
import type { Message } from '../server/messages';
import { hurry } from '../server/test_clock';
import { NodeRequest } from './node_request';

/**
 * The options beside the messages stay open, since a habit may refuse any of them.
 */
interface Asked {
  messages: Message[];
  [option: string]: unknown;
}

/** What a service makes of the common form, beside answering "惯性是性质。" in three pieces. */
interface Habits {
  /** It refuses requests that it finds wrong in this way. */
  refuses?: (request: Asked) => unknown;
  status?: number;
  /** Why it refuses. */
  explains?: string;
  /** Seconds before it says anything. */
  silence?: number;
  /** All that it says in the place of such an answer. */
  says?: string[];
  /** Neither an end mark nor the end of the connection follows. */
  staysOpen?: boolean;
  /** The connection breaks behind it. */
  breaks?: boolean;
}

let service: Server;
/**
 * Read by the server whenever a request arrives, so it must be set before a road is taken. One
 * test may cause several requests, and all meet the same habits.
 */
let habits: Habits;
let backend: Backend;
let world: TestWorld;

/**
 * One event of a stream: `piece('。', 'stop')` gives a delta with that content and the finish
 * reason "stop". `more` adds further fields to the delta, such as a refusal.
 */
const piece = (content: unknown, finish_reason: string | null = null, more = {}) =>
  `data: ${JSON.stringify({ choices: [{ index: 0, delta: { content, ...more }, finish_reason }] })}\n\n`;
/**
 * The same event with its text under `message` instead of `delta`, as in an answer that is not
 * streamed.
 */
const message = (content: string, finish_reason: string | null = null) =>
  `data: ${JSON.stringify({ choices: [{ index: 0, message: { content }, finish_reason }] })}\n\n`;
const done = 'data: [DONE]\n\n';
const usual = [piece('惯性'), piece('是性质'), piece('。', 'stop'), done];

beforeAll(async () => {
  service = createServer(async (request, response) => {
    let text = '';
    // The body can arrive in parts, and it has to be complete before `JSON.parse` below.
    for await (const part of request) text += part;
    // The default explanation speaks of content even when a habit refuses the form of a request.
    // Rows that still expect the answer thus also check that such words do not end the matter
    // while another form remains to be tried.
    const { refuses, status = 400, explains = 'Content Exists Risk or anything else' } = habits;
    const { silence = 0, says = usual, staysOpen, breaks } = habits;
    // Falls before the status line, so during the silence the backend has not even received
    // headers.
    await new Promise((resolve) => setTimeout(resolve, silence * 1000));
    const isRefused = refuses?.(JSON.parse(text));
    response.writeHead(isRefused ? status : 200);
    if (isRefused) return response.end(JSON.stringify({ error: { message: explains } }));
    for (const part of says) {
      response.write(part);
      // The pause makes it likely that the pieces arrive one by one instead of joined in a single
      // read.
      await new Promise((resolve) => setTimeout(resolve, 5));
    }
    // Destroying the response cuts the connection without the proper end of the body, which the
    // reader meets as an error. With `staysOpen` neither happens, and the reader has to notice by
    // itself that the answer is complete.
    if (breaks) response.destroy();
    else if (!staysOpen) response.end();
  });
  // Port 0 lets the system choose a free one, which is known only once the server listens. The
  // address for the backend's settings is therefore built after this.
  await new Promise<void>((resolve) => service.listen(0, '127.0.0.1', resolve));
  backend = await createBackend();
  await backend.listen();
  const baseUrl = `http://127.0.0.1:${(service.address() as AddressInfo).port}/v1`;
  backend.settings.model = { baseUrl, textModel: 'text', visionModel: 'vision' };
});
afterAll(async () => {
  await backend.close();
  // Connections left open by `staysOpen` would otherwise keep the server from closing.
  service.closeAllConnections();
  service.close();
});

beforeEach(async () => {
  world = await testWorld({ expectedErrors: /模型服务/ });
  // Relative to this origin the client finds the backend, as it would from a page that the backend
  // had served.
  vi.stubGlobal('location', { origin: backend.url });
  vi.stubGlobal('XMLHttpRequest', NodeRequest);
  // Stored before `loadConfig`, which would otherwise run without the chosen environment.
  world.find(Preferences).setString('environment', 'development');
  await world.put(AppConfig, AppConfig.instance).loadConfig();
  // These tokens come from the backend itself, so it accepts the client's requests as those of a
  // signed-in user.
  await world.put(TokenManager, new TokenManager()).saveTokens(backend.signIn().tokens);
  // Signing in and keeping the history are not under test, so both are replaced by objects with
  // just the one method needed here.
  world.put(AccountSession, { ensureTokenValidForStream: async () => true });
  world.put(DbHistoryProvider, { saveChatMessage: async () => {} });
});

/** Each gives the answer, or why there is none. */
const roads = {
  async chat() {
    const tutor = world.find(QwenProvider);
    // The second question carries the first exchange along, so the service sees user, assistant,
    // user and not just a single message. The inner loop has no body, as reading the stream to its
    // end is what fills the history.
    for (const question of ['什么是惯性？', '为什么？']) for await (const _ of tutor.sendMessageStream(question));
    const reply = tutor.history.at(-1)!;
    return tutor.failureOf(reply) ?? reply.text;
  },
  async photo() {
    // Two bytes are no real picture, which does not matter here because the service never decodes
    // it.
    const photo = new ImageFileAttachment({ name: 'a.png', mimeType: 'image/png', data: new Uint8Array([1, 2]) });
    let answer = '';
    const pieces = world.find(QwenProvider).generateStream('读', { attachments: [photo], isQuiet: true });
    // Pieces are folded in by `withPiece` rather than simply joined, as a later piece may change
    // what came before, for example when a service repeats the whole answer at its end.
    for await (const piece of pieces) answer = withPiece(answer, piece);
    return answer;
  },
  /** What nobody reads before it is stored. */
  description: () => askModel('给这条笔记起一个标题').catch((error) => error.message),
  /** Whether asking again by itself may bring more. */
  prospect: () => askModel('给这条笔记起一个标题').catch((error) => error.prospect),
};

const answer = '惯性是性质。';
/**
 * With roles system, user, system the last index of "system" is 2, so a service that takes
 * instructions only at the start refuses. With system, user it is 0, and the request passes.
 */
const rolesOf = ({ messages }: Asked) => messages.map(({ role }) => role);

// Each row holds the habit in words, the habit itself, the road and the expected result. In the
// row about taking turns, user, assistant, user passes, as each role matches its index modulo 2,
// while a leading system is refused at index 0. Where a service repeats itself, 惯性是 and 性质。 are
// followed by the whole sentence, which must not appear twice. The two rows for `prospect` expect
// a verdict instead of a text: "unasked" after status 402, "open" after 500.
test.each<[string, Habits, keyof typeof roads, string]>([
  [
    'takes instructions only as the first message',
    { refuses: (request) => rolesOf(request).lastIndexOf('system') > 0 },
    'chat',
    answer,
  ],
  ['knows no instructions', { refuses: (request) => rolesOf(request).includes('system') }, 'chat', answer],
  [
    'wants questions and answers to take turns',
    { refuses: (request) => rolesOf(request).some((role, index) => role !== ['user', 'assistant'][index % 2]) },
    'chat',
    answer,
  ],
  ['refuses a temperature', { refuses: ({ temperature, top_p }) => temperature ?? top_p }, 'photo', answer],
  [
    'sends lists of parts',
    { says: [piece([{ type: 'text', text: answer }]), piece([], 'stop'), done] },
    'chat',
    answer,
  ],
  ['is silent while it loads', { silence: 100 }, 'chat', answer],
  [
    'sends everything at once',
    { says: [JSON.stringify({ choices: [{ message: { content: answer }, finish_reason: 'stop' }] }, null, 2)] },
    'photo',
    answer,
  ],
  [
    'names an end in each piece',
    { says: [piece('', 'stop'), piece('惯性是', 'stop'), piece('性质。', 'stop'), done] },
    'description',
    answer,
  ],
  ['leaves the connection open', { says: usual.slice(0, -1), staysOpen: true }, 'description', answer],
  ['thinks aloud and tags only the end', { says: [piece('先想想。\n</think>\n\n'), ...usual] }, 'description', answer],
  [
    'breaks off when it is overloaded',
    { says: [piece('惯性'), piece('', 'insufficient_system_resource'), done] },
    'description',
    'AI服务暂时不可用，请稍后重试',
  ],
  [
    'fails in the middle',
    { says: [piece('惯性'), 'data: {"error":{"message":"overloaded"}}\n\n', done] },
    'description',
    'AI服务暂时不可用，请稍后重试',
  ],
  [
    'stops when somebody objects',
    { says: [piece('惯性'), piece('', 'sensitive'), done] },
    'description',
    '内容涉及敏感话题',
  ],
  [
    'names a good end behind its refusal',
    { says: [piece(null, null, { refusal: '抱歉' }), piece('', 'stop'), done] },
    'description',
    '内容涉及敏感话题',
  ],
  [
    'objects in words of its own',
    { refuses: () => true },
    'chat',
    '很抱歉，您的问题涉及敏感内容。让我们聊聊其他话题吧！',
  ],
  [
    'repeats the whole answer at its end',
    { says: [piece('惯性是'), piece('性质。'), message(answer, 'stop'), done] },
    'chat',
    answer,
  ],
  [
    'repeats the whole answer as its last piece',
    { says: [message('惯性是'), message('性质。'), message(answer, 'stop'), done] },
    'description',
    answer,
  ],
  ['calls each piece a message', { says: [message('惯性是'), message('性质。', 'stop'), done] }, 'chat', answer],
  [
    'puts signs around the result',
    { says: ['<|begin_', 'of_box|>惯性是', '性质。<', '|end_of_box|>'].map((text) => piece(text)).concat(done) },
    'photo',
    answer,
  ],
  [
    'wants photos without a word before them',
    { refuses: (request) => JSON.stringify(request).includes('data:image'), explains: '图片输入格式/解析错误' },
    'photo',
    answer,
  ],
  [
    'ends its lines as old letters do',
    { says: [piece('| 甲 |\r\n| - |\r'), piece('\n| 乙 |', 'stop'), done] },
    'chat',
    '| 甲 |\n| - |\n| 乙 |',
  ],
  [
    'separates lines by a rare sign',
    { says: [piece('惯性\u2028是性质。', 'stop'), done] },
    'chat',
    '惯性\u2028是性质。',
  ],
  ['hangs up after its last word', { says: usual.slice(0, -1), breaks: true }, 'description', answer],
  ['hangs up in the middle', { says: usual.slice(0, 1), breaks: true }, 'description', 'AI服务暂时不可用，请稍后重试'],
  [
    'reads nothing but texts',
    { refuses: () => true, explains: "messages[0]: 'content' must be a string" },
    'photo',
    '千问多模态API请求失败: 现在的AI看不了照片，请把问题打成文字',
  ],
  ...[
    'Range of input length should be [1, 30720]',
    'Your request exceeded model token limit: 8192',
    'Prompt 超长',
    '输入内容超过最大长度',
  ].map((explains): [string, Habits, 'chat', string] => [
    `says "${explains}"`,
    { refuses: () => true, explains },
    'chat',
    '内容太长，AI读不完',
  ]),
  [
    'cares for capital letters',
    { refuses: () => true, explains: 'Parameter names are case-sensitive' },
    'description',
    'AI服务暂时不可用，请稍后重试',
  ],
  ['wants to be paid first', { refuses: () => true, status: 402, explains: 'Payment Required' }, 'prospect', 'unasked'],
  ['has failed', { refuses: () => true, status: 500, explains: 'Internal Error' }, 'prospect', 'open'],
])('a service that %s', async (_, given, road, expected) => {
  hurry(100);
  // Must come before the road is taken, since the default parameters in the server are drawn from
  // it at each request.
  habits = given;
  expect(await roads[road]()).toBe(expected);
});
