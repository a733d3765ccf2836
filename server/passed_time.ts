import { uptime } from 'node:os';
import { clock } from '@/base/clock';

/** Some systems tell their uptime in whole seconds. */
const shortestSleep = 5000;
const year = 366 * 86_400_000;
/** By how much the system's uptime is ahead of the process's, which stands still while the machine sleeps. */
let ahead = 0;
let slept = 0;

/** Milliseconds since some moment, whatever the machine's clock is set to meanwhile. Those of its sleep count as well. */
export function passedTime(): number {
  const now = uptime() * 1000 - performance.now();
  if (now - ahead > shortestSleep) slept += now - ahead;
  ahead = now;
  return clock.uptime() + slept;
}

/**
 * Dates by which something ends that outlives the process. The machine's clock may be weeks off, when the backend starts or
 * for a moment in between. So there are two ways to tell the present: what the clock shows, and what it would show had
 * nobody set it since the start.
 */
export class SteadyDates {
  readonly #lead = clock.now().getTime() - passedTime();

  /** The present, whatever the clock was set to since the start. */
  now(): number {
    return Math.round(this.#lead + passedTime());
  }

  /** When something ends that lasts so many milliseconds from now on. A clock that is behind cuts nothing short. */
  end(milliseconds: number): number {
    return Math.max(this.now(), clock.now().getTime()) + milliseconds;
  }

  /** Milliseconds until such an end. None are left only when both ways say so. */
  left(end: number): number {
    return end - this.#earliest();
  }

  /** What ended before this date is over even if the clock is months ahead: only then may it be deleted. */
  longAgo(): number {
    return this.#earliest() - year;
  }

  #earliest(): number {
    return Math.min(this.now(), clock.now().getTime());
  }
}
