import { textFrame } from './event_stream';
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

/** Why there is no answer, in our own words: those of the service may hold its address or the key, and all is logged. */
export class ModelFailure extends Error {
  constructor(
    kind: string,
    /** The endpoint found the question or its answer objectionable. */
    readonly refused = false,
  ) {
    super(kind);
  }
}

/** Asks the model; its answer comes in frames for the application. Fails only with a `ModelFailure`. */
export async function askModel(
  endpoint: ModelEndpoint,
  model: string,
  messages: readonly Message[],
  options: object,
  signal: AbortSignal,
): Promise<AsyncIterable<string>> {
  try {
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
    if (response.ok && response.body) return answerFrames(response.body);
    const objection = /content.?filter|inappropriate|inspection|sensitive/i;
    const refused = response.status === 400 && objection.test(await response.text());
    throw new ModelFailure(`status ${response.status}`, refused);
  } catch (error) {
    throw withoutWords(error);
  }
}

/** Each line becomes a frame. One without text tells the phone that the model is still at it: some think for minutes. */
async function* answerFrames(body: ReadableStream<Uint8Array>): AsyncGenerator<string> {
  try {
    for await (const line of lines(body)) {
      const data = line.match(/^data:(.*)$/)?.[1]?.trim();
      if (data === '[DONE]') return;
      const { choices, error } = data ? JSON.parse(data) : {};
      if (error) throw new ModelFailure('an error within the answer');
      const { delta, finish_reason: finishReason } = choices?.[0] ?? {};
      yield textFrame(delta?.content ?? '', finishReason);
      if (finishReason) return;
    }
  } catch (error) {
    throw withoutWords(error);
  }
  throw new ModelFailure('the answer broke off');
}

async function* lines(body: ReadableStream<Uint8Array>): AsyncGenerator<string> {
  const decoder = new TextDecoder();
  let rest = '';
  for await (const bytes of body) {
    const complete = (rest + decoder.decode(bytes, { stream: true })).split(/[\r\n]+/);
    rest = complete.pop()!;
    yield* complete;
  }
  yield rest;
}

function withoutWords(error: unknown): ModelFailure {
  if (error instanceof ModelFailure) return error;
  const { name, cause } = error as Error;
  return new ModelFailure((cause as NodeJS.ErrnoException | undefined)?.code ?? name);
}
