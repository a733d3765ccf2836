import { localIso } from '@/base/clock';
import { optional, readInteger, readTime, type ValueMap } from './map_values';

/** Stored by its number. */
export enum FocusMode {
  off = 0,
  /** Counts down only while the application is on the screen. */
  focus = 1,
  /** Holds the phone to the application. */
  doNotDisturb = 2,
}

export interface FocusLogFields {
  id?: number | null;
  mode: FocusMode;
  startTime: Date;
  setDuration: number;
  endTime?: Date | null;
  actualDuration?: number | null;
  remainingDuration?: number | null;
  isCompleted?: boolean;
  isCanceled?: boolean;
}

const second = 1000;
const minute = 60 * second;

/** One focus session. Durations are milliseconds here and whole seconds in the row. */
export class FocusLogModel {
  readonly id: number | null;
  readonly mode: FocusMode;
  readonly startTime: Date;
  /** As long as the student wanted it to be. */
  readonly setDuration: number;
  /** Null while the session runs. */
  readonly endTime: Date | null;
  /** The focused time, in whole minutes. */
  readonly actualDuration: number | null;
  /** What was left at the end; while the session runs, at the last moment that was written down. */
  readonly remainingDuration: number | null;
  readonly isCompleted: boolean;
  readonly isCanceled: boolean;

  constructor(fields: FocusLogFields) {
    this.id = fields.id ?? null;
    this.mode = fields.mode;
    this.startTime = fields.startTime;
    this.setDuration = fields.setDuration;
    this.endTime = fields.endTime ?? null;
    this.actualDuration = fields.actualDuration ?? null;
    this.remainingDuration = fields.remainingDuration ?? null;
    this.isCompleted = fields.isCompleted ?? false;
    this.isCanceled = fields.isCanceled ?? false;
  }

  static fromMap(map: ValueMap): FocusLogModel {
    return new FocusLogModel({
      id: optional(map, 'id', readInteger),
      mode: readInteger(map, 'mode'),
      startTime: readTime(map, 'startTime'),
      setDuration: readSeconds(map, 'setDuration'),
      endTime: optional(map, 'endTime', readTime),
      actualDuration: optional(map, 'actualDuration', readSeconds),
      remainingDuration: optional(map, 'remainingDuration', readSeconds),
      isCompleted: map.isCompleted === 1,
      isCanceled: map.isCanceled === 1,
    });
  }

  /** As many as have passed so far, while the session runs. */
  get focusedMinutes(): number {
    if (this.actualDuration !== null) return Math.trunc(this.actualDuration / minute);
    return passedMinutes(this.setDuration, this.remainingDuration ?? this.setDuration);
  }

  toMap() {
    return {
      id: this.id,
      mode: this.mode as number,
      startTime: localIso(this.startTime),
      setDuration: wholeSeconds(this.setDuration),
      endTime: this.endTime && localIso(this.endTime),
      actualDuration: this.actualDuration === null ? null : wholeSeconds(this.actualDuration),
      remainingDuration: this.remainingDuration === null ? null : wholeSeconds(this.remainingDuration),
      isCompleted: Number(this.isCompleted),
      isCanceled: Number(this.isCanceled),
    };
  }

  copyWith(changes: Partial<FocusLogFields>): FocusLogModel {
    return new FocusLogModel({ ...this, ...changes });
  }

  /** The session as it is logged when it ends before its time, or with the application. */
  canceled(endTime: Date, remainingDuration: number): FocusLogModel {
    const actualDuration = wholeMinutes(wholeSeconds(this.setDuration) - wholeSeconds(remainingDuration));
    return this.copyWith({ endTime, actualDuration, remainingDuration, isCanceled: true });
  }

  completed(endTime: Date, focusedTime = this.setDuration): FocusLogModel {
    const actualDuration = wholeMinutes(wholeSeconds(Math.min(focusedTime, this.setDuration)));
    return this.copyWith({ endTime, actualDuration, remainingDuration: 0, isCompleted: true });
  }
}

/** What counts of a running session. */
export const passedMinutes = (setDuration: number, remainingDuration: number) =>
  Math.trunc((setDuration - remainingDuration) / minute);

export const wholeSeconds = (duration: number) => Math.trunc(duration / second);

/** Half a minute counts as one. */
const wholeMinutes = (seconds: number) => Math.max(0, Math.round(seconds / 60)) * minute;

const readSeconds = (map: ValueMap, key: string) => readInteger(map, key) * second;
