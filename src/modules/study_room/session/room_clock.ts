import { makeAutoObservable } from 'mobx';
import { registry } from '@/core/registry';
import { SteadyClock } from '@/core/steady_clock';
import { StudyPhase, type StudySchedule } from '@/models/study_schedule';
import { earliest } from '../service/backend_time';
import type { StudyTimerEvent } from '../service/study_events';

const second = 1000;
const minute = 60 * second;

/**
 * The clock that a room's members see. All that it shows follows from the room's beginning, by the time that passes on the
 * phone, so it needs no network; each report of the backend sets the beginning anew.
 */
export class RoomClock {
  phase: StudyPhase | null = null;
  cycle = 1;
  /** Of this phase. */
  remainingSeconds = 0;
  readonly #time = registry.find(SteadyClock);
  #schedule: StudySchedule | null = null;
  /** By the steady clock. */
  #beginning: number | null = null;
  #isReported = false;
  #timer: ReturnType<typeof setInterval> | undefined;

  constructor() {
    makeAutoObservable(this, { end: false, elapsed: false, isOver: false, timeLeft: false }, { autoBind: true });
  }

  /** The room runs since then, as far as the phone can tell. What the backend has reported is better. */
  start(schedule: StudySchedule, beginning: Date): void {
    if (this.#beginning === null) this._run(schedule, this.#time.timeOf(beginning));
  }

  /** The backend says where the room stands. */
  report(schedule: StudySchedule, event: Pick<StudyTimerEvent, 'phase' | 'remaining' | 'cycleIndex'>): void {
    const { phase, remaining, cycleIndex } = event;
    if (phase === null || remaining === null) return;
    const elapsed = schedule.secondsAt({ phase, remaining, cycle: cycleIndex ?? this.cycle }) * second;
    const known = this.#isReported ? this.#beginning : null;
    this.#isReported = true;
    this._run(schedule, earliest(known, this.#time.now() - elapsed));
  }

  /** When the last focus phase runs out, by the phone's clock; null for a room that has not begun. */
  get end(): Date | null {
    return this.#end === null ? null : this.#time.dateOf(this.#end);
  }

  /** Milliseconds since the room's beginning; null before the backend has told the time. */
  get elapsed(): number | null {
    return this.#isReported && this.#beginning !== null ? this.#time.now() - this.#beginning : null;
  }

  get isOver(): boolean {
    return this.#end !== null && this.#time.now() >= this.#end;
  }

  /** Milliseconds until the end; null before the backend has told the time. */
  get timeLeft(): number | null {
    return this.#isReported && this.#end !== null ? Math.max(0, this.#end - this.#time.now()) : null;
  }

  /** What it shows stays. */
  stop(): void {
    clearInterval(this.#timer);
    this.#timer = undefined;
  }

  clear(): void {
    this.stop();
    this.#beginning = null;
    this.#isReported = false;
    this.phase = null;
    this.cycle = 1;
    this.remainingSeconds = 0;
  }

  get #end(): number | null {
    if (!this.#schedule || this.#beginning === null) return null;
    return this.#beginning + this.#schedule.totalMinutes * minute;
  }

  private _run(schedule: StudySchedule, beginning: number): void {
    this.#schedule = schedule;
    this.#beginning = beginning;
    this._tick();
    this.#timer ??= setInterval(this._tick, second);
  }

  private _tick(): void {
    const { cycles } = this.#schedule!;
    const moment = this.#schedule!.momentAt((this.#time.now() - this.#beginning!) / second);
    const { phase, cycle, remaining } = moment ?? { phase: StudyPhase.focus, cycle: cycles, remaining: 0 };
    this.phase = phase;
    this.cycle = cycle;
    this.remainingSeconds = remaining;
  }
}
