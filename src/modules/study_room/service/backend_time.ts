import { registry } from '@/core/registry';
import { SteadyClock } from '@/core/steady_clock';

/** What is told travels for a while. One that takes longer than this tells of another time. */
const longestWay = 5000;

/**
 * Moments of which the backend tells are known by when its word arrives: later than they were, never earlier. So the
 * earliest holds, and a slow network makes no clock tremble. Milliseconds.
 */
export const earliest = (known: number | null, told: number) =>
  known !== null && told >= known && told < known + longestWay ? known : told;

/** The backend's times by the phone's clock, which may be minutes off, and set right at any moment. */
export class BackendTime {
  static readonly lives = 'always';
  readonly #time = registry.find(SteadyClock);
  /** Milliseconds by which the steady clock is ahead. */
  #lead: number | null = null;

  /** The backend tells its present time. */
  hear(now: Date): void {
    this.#lead = earliest(this.#lead, this.#time.now() - now.getTime());
  }

  onPhone(moment: Date): Date {
    return this.#lead === null ? moment : this.#time.dateOf(moment.getTime() + this.#lead);
  }
}
