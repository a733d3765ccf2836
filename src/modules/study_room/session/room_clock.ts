import { makeAutoObservable } from 'mobx';
import { clock } from '@/base/clock';
import { StudyPhase, type StudySchedule } from '@/models/study_schedule';
import type { StudyTimerEvent } from '../service/study_events';

const second = 1000;

/**
 * The clock that a room's members see. It counts from what the backend reported last, by the time that has passed: a
 * hidden page ticks once a minute, and phones' own clocks are minutes apart.
 */
export class RoomClock {
  phase: StudyPhase | null = null;
  cycle = 1;
  /** Of this phase. */
  remainingSeconds = 0;
  #end = 0;
  #timer: ReturnType<typeof setInterval> | undefined;

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true });
  }

  /** Until the backend has told the time, a phase that has just begun is the best guess. */
  start({ focusMinutes }: StudySchedule): void {
    if (this.phase === null) this.report({ phase: StudyPhase.focus, remaining: focusMinutes * 60, cycleIndex: null });
  }

  /** The backend says where the room stands. What it leaves out stays as it is. */
  report({ phase, remaining, cycleIndex }: Pick<StudyTimerEvent, 'phase' | 'remaining' | 'cycleIndex'>): void {
    if (cycleIndex) this.cycle = cycleIndex;
    if (phase === null || remaining === null) return;
    const end = clock.now().getTime() + remaining * second;
    // Reports travel for a moment; taking each by the letter would make the clock tremble.
    if (phase !== this.phase || Math.abs(end - this.#end) > second) this.#end = end;
    this.phase = phase;
    this._tick();
    this.#timer ??= setInterval(this._tick, second);
  }

  /** Whether the last focus phase has run out. */
  isOver({ cycles }: StudySchedule): boolean {
    return this.cycle === cycles && this.phase === StudyPhase.focus && this.remainingSeconds === 0;
  }

  /** What it shows stays. */
  stop(): void {
    clearInterval(this.#timer);
    this.#timer = undefined;
  }

  clear(): void {
    this.stop();
    this.phase = null;
    this.cycle = 1;
    this.remainingSeconds = 0;
  }

  /** At zero it waits for the backend to name the next phase. */
  private _tick(): void {
    this.remainingSeconds = Math.max(0, Math.round((this.#end - clock.now().getTime()) / second));
  }
}
