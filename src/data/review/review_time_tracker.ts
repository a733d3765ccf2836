import type { SteadyClock } from '@/core/steady_clock';

/** Seconds. */
const shortestSpan = 8;
const longestSpan = 600;
const longestGap = 30;

/** One span of activity. */
class TimeSegment {
  constructor(
    readonly startTime: number,
    readonly endTime: number,
  ) {}

  get durationInSeconds(): number {
    return secondsBetween(this.startTime, this.endTime);
  }
}

/** Collects the spans in which the student was busy with one note. */
export class ReviewTimeTracker {
  segments: TimeSegment[] = [];
  activeSince: number | null = null;
  readonly #time: SteadyClock;

  constructor(time: SteadyClock) {
    this.#time = time;
  }

  get isActive(): boolean {
    return this.activeSince !== null;
  }

  activate(): void {
    this.activeSince ??= this.#time.now();
  }

  /** A span too short to have been a review leaves no trace. */
  deactivate(): void {
    if (this.activeSince === null) return;
    const segment = new TimeSegment(this.activeSince, this.#time.now());
    if (segment.durationInSeconds >= shortestSpan) this.segments.push(segment);
    this.activeSince = null;
  }

  /**
   * Seconds: 0 without any span, else between 2 and 30 minutes. Short breaks count as review; a span of more than ten
   * minutes is a phone left lying open and doesn't count at all.
   */
  calculateEffectiveTime(): number {
    if (this.segments.length === 0) return 0;
    this.deactivate();
    const merged: TimeSegment[] = [];
    for (const segment of this.segments.toSorted((a, b) => a.startTime - b.startTime)) {
      const last = merged.at(-1);
      if (last && secondsBetween(last.endTime, segment.startTime) <= longestGap) {
        merged[merged.length - 1] = new TimeSegment(last.startTime, segment.endTime);
      } else {
        merged.push(segment);
      }
    }
    const durations = merged.map((segment) => segment.durationInSeconds).filter((seconds) => seconds <= longestSpan);
    const total = durations.reduce((sum, seconds) => sum + seconds, 0);
    return Math.min(1800, Math.max(120, total));
  }
}

/** Between two moments of the steady clock. */
export function secondsBetween(start: number, end: number): number {
  return Math.trunc((end - start) / 1000);
}
