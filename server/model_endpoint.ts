import { log } from '@/base/log';
import type { Message } from './messages';

/** Any service that speaks the common chat-completions form. */
export interface ModelEndpoint {
  /** Address up to and without "/chat/completions". */
  baseUrl: string;
  /** Endpoints on the same machine often need none. */
  apiKey?: string;
  textModel: string;
  visionModel: string;
}

export class ModelFailure extends Error {
  constructor(
    text: string,
    /** The endpoint found the question or its answer objectionable. */
    readonly refused = false,
  ) {
    super(text);
  }
}

/** Asks the model; the returned texts are the pieces of its answer. */
export async function askModel(
  endpoint: ModelEndpoint,
  model: string,
  messages: readonly Message[],
  options: object,
  signal: AbortSignal,
): Promise<AsyncIterable<string>> {
  const response = await fetch(`${endpoint.baseUrl.replace(/\/+$/, '')}/chat/completions`, {
    method: 'POST',
    headers: {
      'Content-Type': 'application/json',
      Accept: 'text/event-stream',
      ...(endpoint.apiKey ? { Authorization: `Bearer ${endpoint.apiKey}` } : {}),
    },
    body: JSON.stringify({ ...options, model, messages, stream: true }),
    signal,
  });
  if (!response.ok || !response.body) {
    const reason = (await response.text()).slice(0, 500);
    log(`❌ 模型服务返回状态码 ${response.status}: ${withoutKey(reason, endpoint)}`);
    const refused = response.status === 400 && /content.?filter|inappropriate|inspection|sensitive/i.test(reason);
    throw new ModelFailure(`status ${response.status}`, refused);
  }
  return answerTexts(response.body);
}

async function* answerTexts(body: ReadableStream<Uint8Array>): AsyncGenerator<string> {
  for await (const line of lines(body)) {
    const data = line.match(/^data:(.*)$/)?.[1]?.trim();
    if (!data) continue;
    if (data === '[DONE]') return;
    const { choices, error } = JSON.parse(data);
    if (error) throw new ModelFailure(String(error.message ?? error));
    const choice = choices?.[0];
    if (choice?.delta?.content) yield choice.delta.content;
    if (choice?.finish_reason) return;
  }
  throw new ModelFailure('the answer broke off');
}

async function* lines(body: ReadableStream<Uint8Array>): AsyncGenerator<string> {
  const decoder = new TextDecoder();
  let rest = '';
  for await (const bytes of body) {
    const complete = (rest + decoder.decode(bytes, { stream: true })).split(/\r?\n/);
    rest = complete.pop()!;
    yield* complete;
  }
  yield rest;
}

const withoutKey = (text: string, { apiKey }: ModelEndpoint) => (apiKey ? text.replaceAll(apiKey, '…') : text);
