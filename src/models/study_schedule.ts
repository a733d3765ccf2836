import { clock } from '@/base/clock';
import { readInteger, type ValueMap } from './map_values';

export enum StudyPhase {
  focus = 'focus',
  shortBreak = 'shortBreak',
  longBreak = 'longBreak',
}

/** Where a schedule stands at one moment. */
export interface StudyMoment {
  readonly phase: StudyPhase;
  /** Counted from 1; a break belongs to the cycle before it. */
  readonly cycle: number;
  /** Of this phase, in seconds. */
  readonly remaining: number;
}

/** The timing plan of a study room: focus phases with a break between each two of them. */
export class StudySchedule {
  constructor(
    readonly focusMinutes: number,
    readonly breakMinutes: number,
    readonly cycles: number,
  ) {}

  static fromJson(map: ValueMap): StudySchedule {
    return new StudySchedule(
      readInteger(map, 'focusMinutes'),
      readInteger(map, 'breakMinutes'),
      readInteger(map, 'cycles'),
    );
  }

  /** No break follows the last focus phase. */
  get totalMinutes(): number {
    return this.cycles * this.focusMinutes + (this.cycles - 1) * this.breakMinutes;
  }

  /** When a room that starts now is over. */
  getEstimatedEndTime(): Date {
    return new Date(clock.now().getTime() + this.totalMinutes * 60_000);
  }

  /** Where the schedule stands so many seconds after its start; null once it is over. Tests may shorten the minutes. */
  momentAt(seconds: number, minuteSeconds = 60): StudyMoment | null {
    const elapsed = Math.max(0, Math.floor(seconds));
    if (elapsed >= this.totalMinutes * minuteSeconds) return null;
    const focus = this.focusMinutes * minuteSeconds;
    const cycleLength = focus + this.breakMinutes * minuteSeconds;
    const cycle = Math.floor(elapsed / cycleLength) + 1;
    const withinCycle = elapsed % cycleLength;
    return withinCycle < focus
      ? { phase: StudyPhase.focus, cycle, remaining: focus - withinCycle }
      : { phase: StudyPhase.shortBreak, cycle, remaining: cycleLength - withinCycle };
  }

  /** The seconds between its start and such a moment. */
  secondsAt({ phase, cycle, remaining }: StudyMoment): number {
    const breaks = phase === StudyPhase.focus ? cycle - 1 : cycle;
    return (cycle * this.focusMinutes + breaks * this.breakMinutes) * 60 - remaining;
  }
}
