/** What the backend client uses of the browser's `XMLHttpRequest`, for a client that runs in Node.js. */
export class NodeRequest {
  static readonly DONE = 4;
  readonly upload: { onprogress?: () => void } = {};
  /**
   * Does nothing until the client puts its own handler here.
   */
  onreadystatechange = () => {};
  readyState = 0;
  status = 0;
  responseText = '';
  #method = '';
  #url = '';
  #head = new Headers();
  readonly #headers = new Headers();
  /**
   * Its signal goes into `fetch`, so `abort` also ends an answer that is still being read.
   */
  readonly #stop = new AbortController();

  open(method: string, url: string): void {
    this.#method = method;
    this.#url = url;
  }

  setRequestHeader(name: string, value: string): void {
    this.#headers.set(name, value);
  }

  /** Bytes come one to a character in any case. */
  overrideMimeType(): void {}

  getResponseHeader(name: string): string | null {
    return this.#head.get(name);
  }

  async send(body: string): Promise<void> {
    try {
      const request = { method: this.#method, headers: this.#headers, body, signal: this.#stop.signal };
      const response = await fetch(this.#url, request);
      this.#head = response.headers;
      this.status = response.status;
      // Status and headers are set before this, so the handler can read both from state 2 on.
      this.#change(2);
      for await (const piece of response.body ?? []) {
        // Latin-1 turns each byte into one character, so 惯 becomes three. A character split
        // between two pieces therefore loses nothing, and the client can decode the bytes itself.
        this.responseText += Buffer.from(piece).toString('latin1');
        this.#change(3);
      }
      this.#change(NodeRequest.DONE);
    } catch {
      // A broken or aborted request ends with status 0 and no text, as in a browser. An HTTP error
      // does not come here, since `fetch` resolves for it and keeps its status.
      this.status = 0;
      this.responseText = '';
      this.#change(NodeRequest.DONE);
    }
  }

  abort(): void {
    this.#stop.abort();
  }

  #change(readyState: number): void {
    this.readyState = readyState;
    this.onreadystatechange();
  }
}
