import { Patience } from '@/base/patience';
import type { ValueMap } from '@/models/map_values';
import { pageStays } from '@/platform/page_end';
import { lifeSign } from './event_stream';
import { decodeBody, type HttpRequest, TransportError } from './http_client';

export interface StreamAnswer {
  status: number;
  /** The answer as it arrives; leaving it closes the connection. */
  pieces: AsyncIterable<Uint8Array>;
}

/**
 * Sends a question whose answer is read while it arrives. Photos take a slow network minutes, so the upload is reported
 * as it gets on, which `fetch` can't tell. The signal closes the connection.
 */
export async function* openStream(request: HttpRequest, signal: AbortSignal): AsyncGenerator<ValueMap, StreamAnswer> {
  signal.throwIfAborted();
  const exchange = new Exchange(request, signal);
  while (exchange.status === 0) {
    await exchange.wait();
    signal.throwIfAborted();
    if (exchange.status === 0) yield lifeSign;
  }
  const { status } = exchange;
  if (status >= 200 && status < 300) return { status, pieces: exchange.pieces() };
  const decoder = new TextDecoder();
  let text = '';
  for await (const piece of exchange.pieces()) text += decoder.decode(piece, { stream: true });
  const data = decodeBody(text, exchange.contentType, status);
  throw TransportError.ofStatus({ status, data, retryAfter: exchange.retryAfter });
}

class Exchange {
  status = 0;
  contentType: string | null = null;
  readonly #xhr = new XMLHttpRequest();
  readonly #timeout: number;
  readonly #signal: AbortSignal;
  readonly #arrived: Uint8Array[] = [];
  #length = 0;
  #wake = () => {};

  constructor({ method, url, headers, body, timeout }: HttpRequest, signal: AbortSignal) {
    this.#timeout = timeout;
    this.#signal = signal;
    const xhr = this.#xhr;
    xhr.open(method, url);
    for (const [name, value] of Object.entries(headers)) xhr.setRequestHeader(name, value);
    // Gives each byte as a character: those of more than one byte may arrive in parts.
    xhr.overrideMimeType('text/plain; charset=x-user-defined');
    xhr.upload.onprogress = () => this.#wake();
    xhr.onreadystatechange = () => this.#take();
    signal.addEventListener('abort', () => xhr.abort(), { once: true });
    xhr.send(JSON.stringify(body));
  }

  async *pieces(): AsyncGenerator<Uint8Array> {
    try {
      while (true) {
        if (this.#arrived.length > 0) yield this.#arrived.shift()!;
        else if (this.#signal.aborted || (this.#isOver && !this.#isBroken)) return;
        else await this.wait();
      }
    } finally {
      this.#xhr.abort();
    }
  }

  /** Read only where it is needed: browsers complain when another host doesn't allow it. */
  get retryAfter(): string | null {
    return this.status === 429 ? this.#xhr.getResponseHeader('Retry-After') : null;
  }

  /** Waits for the next sign of life. */
  async wait(): Promise<void> {
    let isSilent = false;
    if (!this.#isOver) {
      isSilent = await new Promise((resolve) => {
        const patience = new Patience(this.#timeout, () => resolve(true));
        this.#wake = () => {
          patience.end();
          resolve(false);
        };
      });
    }
    if (this.#signal.aborted) return;
    if (isSilent) {
      this.#xhr.abort();
      throw new TransportError('timeout', '响应超时，请稍后重试');
    }
    if (!this.#isBroken) return;
    await pageStays();
    throw new TransportError('connection', '无法连接到服务器，请检查网络设置');
  }

  get #isOver(): boolean {
    return this.#xhr.readyState === XMLHttpRequest.DONE;
  }

  /** A connection that could not be made, or broke, takes the status back. */
  get #isBroken(): boolean {
    return this.#isOver && this.#xhr.status === 0;
  }

  /** Reads at once what has arrived: a connection that breaks takes that back, too. */
  #take(): void {
    const { status, responseText } = this.#xhr;
    if (status !== 0) this.status = status;
    this.contentType ??= this.#xhr.getResponseHeader('Content-Type');
    if (responseText.length > this.#length) {
      const text = responseText.slice(this.#length);
      this.#arrived.push(Uint8Array.from(text, (character) => character.charCodeAt(0) & 0xff));
      this.#length = responseText.length;
    }
    this.#wake();
  }
}
