import { type IncomingMessage, request as openPlain } from 'node:http';
import { request as openSecure } from 'node:https';
import { Readable } from 'node:stream';
import { setImmediate as nextRound } from 'node:timers/promises';
import { atMost } from '@/base/at_most';
import { type AnswerEnd, AnswerReader } from '@/models/answer_piece';
import type { ValueMap } from '@/models/map_values';
import { textFrame } from './event_stream';
import { type AskedModel, explainError, explainRefusal, longestReason, ModelFailure } from './model_failure';
import { modelMessages, withBarePhotos } from './model_messages';
import { passedTime } from './passed_time';
import { Question } from './question';

/** Any service that speaks the common chat-completions form. */
export interface ModelEndpoint {
  /** Address, with or without "/chat/completions" at its end. */
  baseUrl: string;
  /** Endpoints on the same machine often need none. */
  apiKey?: string;
  textModel: string;
  visionModel: string;
}

/** How long to wait for the service after an end, or for its reasons: some gateways name an end in each piece. */
const afterEnd = 10_000;

/** In characters. A service that doesn't stream sends the whole answer in one line, with all its thoughts. */
const longestLine = 2_000_000;

/**
 * The model's answer in frames for the application. Each line of the service becomes one, since one without text tells
 * that the model is still at it. Fails only with a `ModelFailure`.
 *
 * Nothing but the conversation is sent: newer models refuse a temperature and the like.
 */
export async function* askModel(
  endpoint: ModelEndpoint,
  name: string,
  question: Question,
  signal: AbortSignal,
): AsyncGenerator<string> {
  const form = photoForms.get(endpoint) ?? 'usual';
  try {
    yield* ask(endpoint, name, question, signal, form);
  } catch (error) {
    if (!(error instanceof ModelFailure) || error.kind !== 'photoForm') throw error;
    if (question.messages.length === 0) {
      // The service may want another form since, so the next question is kept.
      photoForms.delete(endpoint);
      throw error;
    }
    // Where this is refused as well, the photo itself is no good, and says nothing of those of others.
    yield* ask(endpoint, name, question, signal, form === 'usual' ? 'bare' : 'usual');
  }
}

type PhotoForm = 'usual' | 'bare';

/** How services take photos. Until one has taken some, a question is kept that far, to be asked once more. */
const photoForms = new WeakMap<ModelEndpoint, PhotoForm>();

/** In bytes. So little is always kept: a gateway may lead to another service the next time. */
const smallPhotos = 500_000;

async function* ask(
  endpoint: ModelEndpoint,
  name: string,
  question: Question,
  signal: AbortSignal,
  form: PhotoForm,
): AsyncGenerator<string> {
  const asked = { name, hasKey: Boolean(endpoint.apiKey), hasPhotos: question.hasPhotos };
  try {
    const response = await post(endpoint, name, question, signal, form);
    const { statusCode: status = 0, headers } = response;
    const { date, 'retry-after': retryAfter } = headers;
    if (status < 200 || status > 299) {
      throw explainRefusal({ status, text: await beginningOf(response), retryAfter, date }, asked);
    }
    for await (const frame of answerFrames(response, asked)) {
      // Only now: some services refuse a question within the answer.
      if (question.hasPhotos) photoForms.set(endpoint, form);
      question.letGo();
      yield frame;
    }
  } catch (error) {
    throw explainError(error);
  }
}

/**
 * Waits as long as it takes, which `fetch` doesn't: a model at home may read a long text for ten minutes. Meanwhile nothing
 * may hold the text, so this is no `async` function: such a one keeps all that it has touched.
 */
function post(endpoint: ModelEndpoint, name: string, question: Question, signal: AbortSignal, form: PhotoForm) {
  const { baseUrl, apiKey } = endpoint;
  const usual = modelMessages(question.messages);
  const messages = form === 'bare' ? withBarePhotos(usual) : usual;
  const body = Buffer.from(JSON.stringify({ model: name, messages, stream: true }));
  const isKept = question.hasPhotos && (!photoForms.has(endpoint) || body.length < smallPhotos);
  const headers = {
    'Content-Type': 'application/json',
    'Content-Length': body.length,
    Accept: 'text/event-stream',
    // Some gateways refuse whoever has no name.
    'User-Agent': 'study-companion',
    ...(apiKey ? { Authorization: `Bearer ${apiKey}` } : {}),
  };
  const send = (resolve: (response: IncomingMessage) => void, reject: (error: Error) => void) => {
    const address = new URL(`${baseUrl.replace(/(?:\/chat\/completions)?\/*$/, '')}/chat/completions`);
    const open = address.protocol === 'https:' ? openSecure : openPlain;
    // A connection of its own: the service may be about to close one that was kept.
    const request = open(address, { method: 'POST', headers, signal, agent: false }, resolve).on('error', reject);
    // Otherwise nobody hears of a service that has lost its network, and the student waits for ever.
    request.setSocketKeepAlive(true, 30_000);
    request.end(body, () => isKept || question.letGo());
  };
  // Photos are many megabytes: between two steps on them, others have their turn.
  return nextRound().then(() => new Promise(send));
}

/** Asks one short question. Tells in words what is wrong with the service, or null when it answers. */
export async function tryModel(endpoint: ModelEndpoint): Promise<string | null> {
  const leaving = new AbortController();
  const question = new Question([{ role: 'user', content: '请只回答“好”。' }]);
  try {
    for await (const frame of askModel(endpoint, endpoint.textModel, question, leaving.signal)) {
      if (frame !== textFrame('')) break;
    }
    return null;
  } catch (error) {
    return (error as ModelFailure).message;
  } finally {
    leaving.abort();
  }
}

/** As much of a refusal as anybody reads. Some services leave the connection open behind it. */
async function beginningOf(response: IncomingMessage): Promise<string> {
  let text = '';
  const read = async () => {
    for await (const piece of response.setEncoding('utf8')) {
      text += piece;
      if (text.length >= longestReason) break;
    }
  };
  await atMost(afterEnd, read(), undefined);
  response.destroy();
  return text;
}

type Read = () => Promise<{ done: boolean; value?: Uint8Array }>;

async function* answerFrames(response: IncomingMessage, asked: AskedModel): AsyncGenerator<string> {
  const reader = Readable.toWeb(response).getReader();
  const answer = new AnswerReader();
  let end: AnswerEnd | null = null;
  let endsOften = false;
  let patience = afterEnd;
  /** Only the time counts in which the service is waited for: the phone may take longer for what is there. */
  const read: Read = async () => {
    if (end === null) return reader.read();
    const start = passedTime();
    const result = await atMost(patience, reader.read(), { done: true });
    patience -= passedTime() - start;
    return result;
  };
  try {
    for await (const data of eventsIn(read)) {
      if (data === '[DONE]') {
        end ??= 'whole';
        break;
      }
      const event: ValueMap = data ? JSON.parse(data) : {};
      if (isError(event, data)) throw explainRefusal({ status: 200, text: data }, asked);
      const piece = answer.readPiece(event);
      // A bad end counts until more text comes, also when a good one follows it at once.
      if (piece.text || (piece.end && (end === null || end === 'whole'))) {
        endsOften ||= end !== null && piece.text !== '';
        end = piece.end;
        patience = afterEnd;
      }
      if (piece.text || !piece.end) yield textFrame(piece.text);
    }
  } catch (error) {
    // A connection that breaks behind the end takes nothing from the answer, unless each piece names one.
    if (end === null || endsOften || error instanceof ModelFailure) throw error;
  } finally {
    void reader.cancel().catch(() => {});
  }
  if (end === null) throw new ModelFailure('the answer broke off');
  if (end === 'broken') throw new ModelFailure('the model service has broken the answer off');
  yield textFrame('', finishReasons[end]);
}

const finishReasons = { whole: 'stop', tooLong: 'length', refused: 'content_filter' } as const;

/** Some services report a failure in the middle of an answer, or as an answer with status 200. */
const isError = (event: ValueMap, data: string) =>
  Boolean(event.error) || (!event.choices && /"(?:message|error_msg|status_msg)"/.test(data));

/**
 * The data of each event as its line arrives, and an empty text for any other line. A service that doesn't stream sends
 * one object in any number of lines.
 */
async function* eventsIn(read: Read): AsyncGenerator<string> {
  let object = '';
  for await (const line of linesIn(read)) {
    const [, field, value = ''] = /^(\w*):(.*)$/s.exec(line) ?? [];
    if (field === undefined) object = holdable(object + line);
    yield field === 'data' ? value.trim() : '';
  }
  if (object.trim() !== '') yield object;
}

async function* linesIn(read: Read): AsyncGenerator<string> {
  const decoder = new TextDecoder();
  let rest = '';
  for (let { done, value } = await read(); !done; { done, value } = await read()) {
    const lines = decoder.decode(value, { stream: true }).split(/[\r\n]+/);
    lines[0] = rest + lines[0];
    rest = holdable(lines.pop()!);
    yield* lines;
  }
  if (rest !== '') yield rest;
}

/** What a service sends without end would fill the memory of everybody. */
function holdable(text: string): string {
  if (text.length > longestLine) throw new ModelFailure('the model service sends a line without end');
  return text;
}
