import type { FastifyRateLimitStore } from '@fastify/rate-limit';
import { passedTime } from '../passed_time';

interface Use {
  used: number;
  /** Milliseconds until the next period begins. */
  left: number;
}

/** How much each has used in a period, which begins with the first use. */
export class Tally {
  /** In the order in which the periods began. */
  readonly #periods = new Map<string, { start: number; used: number }>();

  constructor(private readonly _length: number) {}

  of(name: string): Use {
    const now = passedTime();
    for (const [other, { start }] of this.#periods) {
      if (now - start < this._length) break;
      this.#periods.delete(other);
    }
    const { start, used } = this.#periods.get(name) ?? { start: now, used: 0 };
    return { used, left: start + this._length - now };
  }

  add(name: string, amount: number): Use {
    const { used, left } = this.of(name);
    const period = this.#periods.get(name) ?? { start: passedTime(), used };
    period.used += amount;
    this.#periods.set(name, period);
    return { used: period.used, left };
  }
}

type Answer = Parameters<FastifyRateLimitStore['incr']>[1];

/** Counts calls for the plugin for limits. By itself that goes by the machine's clock: set back, it refuses for hours. */
export class CallCounts implements FastifyRateLimitStore {
  readonly #calls: Tally;

  constructor({ timeWindow }: { timeWindow?: unknown }) {
    this.#calls = new Tally(Number(timeWindow));
  }

  child(options: object): CallCounts {
    return new CallCounts(options);
  }

  incr(caller: string, answer: Answer): void {
    tell(this.#calls.add(caller, 1), answer);
  }

  read(caller: string, answer: Answer): void {
    tell(this.#calls.of(caller), answer);
  }
}

const tell = ({ used, left }: Use, answer: Answer) => answer(null, { current: used, ttl: left });
