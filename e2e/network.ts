import { once } from 'node:events';
import { type AddressInfo, connect, createServer, type Socket } from 'node:net';

/** By the clock of the test, which may run faster than the day. */
const sleep = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));

type State = 'good' | 'slow' | 'uneven' | 'silent' | 'absent';

/** The network between a phone and the backend. What is on its way when the network changes meets the change, too. */
export class Network {
  #state: State = 'good';
  #keptOut: { text: string; isTold: boolean } | null = null;
  readonly #dead = new WeakSet<Socket>();
  readonly #connections = new Set<Socket>();
  readonly #server = createServer((phone) => this.#accept(phone));

  private constructor(private readonly _backend: URL) {}

  static async to(address: string): Promise<Network> {
    const network = new Network(new URL(address));
    network.#server.listen(0, '127.0.0.1');
    await once(network.#server, 'listening');
    return network;
  }

  /** Where the phone finds the backend. */
  get address(): string {
    return `http://127.0.0.1:${(this.#server.address() as AddressInfo).port}`;
  }

  /** "uneven" holds each piece back for up to 3 seconds, "silent" everything, "absent" breaks it off. */
  become(state: State): void {
    this.#state = state;
    if (state === 'absent') for (const connection of this.#connections) connection.destroy();
  }

  /** Schools let no WebSocket through, or only some addresses: what contains this text is broken off, or lost untold. */
  keepOut(text: string, { isTold = true } = {}): void {
    this.#keptOut = { text, isTold };
  }

  /** The phone is on another one: what was open is dead without a word, what is opened from now on works. */
  change(): void {
    for (const connection of this.#connections) this.#dead.add(connection);
  }

  close(): void {
    this.become('absent');
    this.#server.close();
  }

  #accept(phone: Socket): void {
    if (this.#state === 'absent') {
      phone.destroy();
      return;
    }
    const backend = connect(Number(this._backend.port), this._backend.hostname);
    void this.#carry(phone, backend);
    void this.#carry(backend, phone);
  }

  async #carry(from: Socket, to: Socket): Promise<void> {
    this.#connections.add(from);
    try {
      for await (const piece of from) {
        if (this.#state === 'slow') await sleep(100 + piece.length / 200);
        if (this.#state === 'uneven') await sleep(Math.random() * 3000);
        while (this.#state === 'silent') await sleep(50);
        const isKeptOut = this.#keptOut && piece.includes(this.#keptOut.text);
        if (isKeptOut && this.#keptOut!.isTold) throw new Error('Kept out');
        if (!isKeptOut && !this.#dead.has(from)) to.write(piece);
      }
      to.end();
    } catch {
      from.destroy();
      to.destroy();
    } finally {
      this.#connections.delete(from);
    }
  }
}
