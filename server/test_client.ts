import type { Backend } from './backend';

interface Request {
  method?: string;
  body?: unknown;
  token?: string;
  headers?: Record<string, string>;
  signal?: AbortSignal;
}

/** A call as the application makes it, whose answer may go on for long. */
export function open(backend: Backend, path: string, { token, signal, ...request }: Request): Promise<Response> {
  return fetch(backend.url + path, {
    method: request.method ?? (request.body === undefined ? 'GET' : 'POST'),
    headers: {
      ...(request.body === undefined ? {} : { 'Content-Type': 'application/json' }),
      ...(token ? { Authorization: `Bearer ${token}` } : {}),
      ...request.headers,
    },
    body: request.body === undefined ? undefined : JSON.stringify(request.body),
    signal,
  });
}

/** The same, with its whole answer. */
export async function call(backend: Backend, path: string, request: Request = {}) {
  const response = await open(backend, path, request);
  const text = await response.text();
  const isJson = response.headers.get('content-type')?.startsWith('application/json');
  return { status: response.status, headers: response.headers, text, json: isJson ? JSON.parse(text) : undefined };
}

export const textPath = '/api/llm/stream/text-generation';
export const photoPath = '/api/llm/stream/multimodal-generation';

/** The events of a stream, read by the application's own rules. */
export function eventsOf(stream: string) {
  return stream
    .split('\n\n')
    .slice(0, -1)
    .map((frame) => frame.replace(/^data: /, ''))
    .filter((data) => data !== '[DONE]')
    .map((data) => JSON.parse(data));
}

export const answerOf = (stream: string): string =>
  eventsOf(stream)
    .map((event) => event.choices?.[0].delta.content ?? '')
    .join('');
