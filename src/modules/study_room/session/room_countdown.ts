import { makeAutoObservable } from 'mobx';
import { clock } from '@/base/clock';
import type { StudyPhase } from '@/models/study_schedule';

const second = 1000;

/**
 * The clock that a room's members see. It counts from what the backend reported last, by the time that has passed: a
 * hidden page ticks once a minute, and phones' own clocks are minutes apart.
 */
export class RoomCountdown {
  remainingSeconds = 0;
  phase: StudyPhase | null = null;
  #end = 0;
  #timer: ReturnType<typeof setInterval> | undefined;

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true });
  }

  /** The backend says how long this phase still lasts. */
  report(remainingSeconds: number, phase: StudyPhase): void {
    const end = clock.now().getTime() + remainingSeconds * second;
    // Reports travel for a moment; taking each by the letter would make the clock tremble.
    if (phase !== this.phase || Math.abs(end - this.#end) > second) this.#end = end;
    this.phase = phase;
    this._tick();
    this.#timer ??= setInterval(this._tick, second);
  }

  /** What it shows stays. */
  stop(): void {
    clearInterval(this.#timer);
    this.#timer = undefined;
  }

  clear(): void {
    this.stop();
    this.phase = null;
    this.remainingSeconds = 0;
  }

  /** At zero it waits for the backend to name the next phase. */
  private _tick(): void {
    this.remainingSeconds = Math.max(0, Math.round((this.#end - clock.now().getTime()) / second));
  }
}
