import { type IncomingMessage, request as openPlain } from 'node:http';
import { request as openSecure } from 'node:https';
import { Readable } from 'node:stream';
import { text } from 'node:stream/consumers';
import type { ReadableStreamDefaultReader } from 'node:stream/web';
import { setImmediate as nextRound } from 'node:timers/promises';
import { type AnswerEnd, readAnswerPiece } from '@/models/answer_piece';
import type { ValueMap } from '@/models/map_values';
import { textFrame } from './event_stream';
import { imagesOf, type Message } from './messages';
import { type AskedModel, explainError, explainRefusal, ModelFailure } from './model_failure';
import { modelMessages } from './model_messages';

/** Any service that speaks the common chat-completions form. */
export interface ModelEndpoint {
  /** Address, with or without "/chat/completions" at its end. */
  baseUrl: string;
  /** Endpoints on the same machine often need none. */
  apiKey?: string;
  textModel: string;
  visionModel: string;
}

/** How long to wait for more text after an end: some gateways name one in each piece. */
const afterEnd = 10_000;

/**
 * The model's answer in frames for the application. Each line of the service becomes one, since one without text tells
 * that the model is still at it. Fails only with a `ModelFailure`.
 *
 * Nothing but the conversation is sent: newer models refuse a temperature and the like.
 */
export async function* askModel(
  endpoint: ModelEndpoint,
  name: string,
  messages: readonly Message[],
  signal: AbortSignal,
): AsyncGenerator<string> {
  const { baseUrl, apiKey } = endpoint;
  const hasPhotos = messages.some((message) => imagesOf(message).length > 0);
  const asked = { name, hasKey: Boolean(apiKey), hasPhotos };
  try {
    const body = JSON.stringify({ model: name, messages: modelMessages(messages), stream: true });
    // Photos are many megabytes: between two steps on them, others have their turn.
    await nextRound();
    const address = new URL(`${baseUrl.replace(/(?:\/chat\/completions)?\/*$/, '')}/chat/completions`);
    const response = await post(address, apiKey, body, signal);
    const { statusCode: status = 0, headers } = response;
    if (status < 200 || status > 299) {
      throw explainRefusal({ status, text: await text(response), retryAfter: headers['retry-after'] }, asked);
    }
    yield* answerFrames(Readable.toWeb(response).getReader(), asked);
  } catch (error) {
    throw explainError(error);
  }
}

/** Waits as long as it takes, which `fetch` doesn't: a model at home may read a long text for ten minutes. */
function post(address: URL, apiKey: string | undefined, body: string, signal: AbortSignal) {
  const headers = {
    'Content-Type': 'application/json',
    Accept: 'text/event-stream',
    // Some gateways refuse whoever has no name.
    'User-Agent': 'study-companion',
    ...(apiKey ? { Authorization: `Bearer ${apiKey}` } : {}),
  };
  const open = address.protocol === 'https:' ? openSecure : openPlain;
  return new Promise<IncomingMessage>((resolve, reject) => {
    open(address, { method: 'POST', headers, signal }, resolve).on('error', reject).end(body);
  });
}

/** Asks one short question. Tells in words what is wrong with the service, or null when it answers. */
export async function tryModel(endpoint: ModelEndpoint): Promise<string | null> {
  const leaving = new AbortController();
  const question: Message = { role: 'user', content: '请只回答“好”。' };
  try {
    for await (const frame of askModel(endpoint, endpoint.textModel, [question], leaving.signal)) {
      if (frame !== textFrame('')) break;
    }
    return null;
  } catch (error) {
    return (error as ModelFailure).message;
  } finally {
    leaving.abort();
  }
}

async function* answerFrames(
  reader: ReadableStreamDefaultReader<Uint8Array>,
  asked: AskedModel,
): AsyncGenerator<string> {
  let end: AnswerEnd | null = null;
  let waiting: ReturnType<typeof setTimeout> | undefined;
  try {
    for await (const data of eventsIn(reader)) {
      if (data === '[DONE]') {
        end ??= 'whole';
        break;
      }
      const event: ValueMap = data ? JSON.parse(data) : {};
      if (isError(event, data)) throw explainRefusal({ status: 200, text: data }, asked);
      const piece = readAnswerPiece(event);
      // A bad end counts until more text comes, also when a good one follows it at once.
      if (piece.text || (piece.end && (end === null || end === 'whole'))) {
        end = piece.end;
        clearTimeout(waiting);
        if (end) waiting = setTimeout(() => void reader.cancel(), afterEnd);
      }
      if (piece.text || !piece.end) yield textFrame(piece.text);
    }
  } finally {
    clearTimeout(waiting);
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
async function* eventsIn(reader: ReadableStreamDefaultReader<Uint8Array>): AsyncGenerator<string> {
  let object = '';
  for await (const line of linesIn(reader)) {
    const [, field, value = ''] = /^(\w*):(.*)$/.exec(line) ?? [];
    if (field === undefined) object += line;
    yield field === 'data' ? value.trim() : '';
  }
  if (object.trim() !== '') yield object;
}

async function* linesIn(reader: ReadableStreamDefaultReader<Uint8Array>): AsyncGenerator<string> {
  const decoder = new TextDecoder();
  let rest = '';
  for (let { done, value } = await reader.read(); !done; { done, value } = await reader.read()) {
    const complete = (rest + decoder.decode(value, { stream: true })).split(/[\r\n]+/);
    rest = complete.pop()!;
    yield* complete;
  }
  if (rest !== '') yield rest;
}
