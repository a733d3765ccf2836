import { once } from 'node:events';
import { type AddressInfo, connect, createServer, type Socket } from 'node:net';

/** By the clock of the test, which may run faster than the day. */
const sleep = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));

/** The network between a phone and the backend. What is on its way when the network changes meets the change, too. */
export class Network {
  private _state: 'good' | 'slow' | 'uneven' | 'silent' | 'absent' = 'good';
  private readonly _connections = new Set<Socket>();
  private readonly _server = createServer((phone) => this._accept(phone));

  private constructor(private readonly _backend: URL) {}

  static async to(address: string): Promise<Network> {
    const network = new Network(new URL(address));
    network._server.listen(0, '127.0.0.1');
    await once(network._server, 'listening');
    return network;
  }

  /** Where the phone finds the backend. */
  get address(): string {
    return `http://127.0.0.1:${(this._server.address() as AddressInfo).port}`;
  }

  /** "uneven" holds each piece back for up to 3 seconds, "silent" everything, "absent" breaks it off. */
  become(state: Network['_state']): void {
    this._state = state;
    if (state === 'absent') for (const connection of this._connections) connection.destroy();
  }

  close(): void {
    this.become('absent');
    this._server.close();
  }

  private _accept(phone: Socket): void {
    if (this._state === 'absent') {
      phone.destroy();
      return;
    }
    const backend = connect(Number(this._backend.port), this._backend.hostname);
    void this._carry(phone, backend);
    void this._carry(backend, phone);
  }

  private async _carry(from: Socket, to: Socket): Promise<void> {
    this._connections.add(from);
    try {
      for await (const piece of from) {
        if (this._state === 'slow') await sleep(100 + piece.length / 200);
        if (this._state === 'uneven') await sleep(Math.random() * 3000);
        while (this._state === 'silent') await sleep(50);
        to.write(piece);
      }
      to.end();
    } catch {
      to.destroy();
    } finally {
      this._connections.delete(from);
    }
  }
}
