import { registry } from '@/core/registry';
import { SteadyClock } from '@/core/steady_clock';

/** The model service has been asked too much and said for how long. Whatever no student waits for heeds it. */
export class ModelRest {
  static readonly lives = 'always';
  readonly #clock = registry.find(SteadyClock);
  #end = Number.NEGATIVE_INFINITY;

  begin(seconds: number): void {
    this.#end = this.#clock.now() + seconds * 1000;
  }

  get isOver(): boolean {
    return this.#clock.now() >= this.#end;
  }
}
