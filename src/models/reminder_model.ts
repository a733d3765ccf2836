import { twoDigits } from '@/base/time_texts';
import { optional, readInteger, type ValueMap } from './map_values';

/** The hour goes up to 24, which is 0 o'clock of the next day. */
export interface TimeOfDay {
  readonly hour: number;
  readonly minute: number;
}

/** When a countdown speaks up. Two with the same text are the same reminder. */
export class ReminderModel {
  constructor(
    /** 0 is the day itself. */
    readonly daysBefore: number,
    readonly time: TimeOfDay,
    readonly enabled = true,
  ) {}

  static fromJson(json: ValueMap): ReminderModel {
    const time = json.time as ValueMap;
    return new ReminderModel(
      readInteger(json, 'daysBefore'),
      { hour: readInteger(time, 'hour'), minute: readInteger(time, 'minute') },
      optional(json, 'enabled', (map, key) => map[key] === true) ?? true,
    );
  }

  toJson() {
    const { daysBefore, time, enabled } = this;
    return { daysBefore, time: { hour: time.hour, minute: time.minute }, enabled };
  }

  get formattedTime(): string {
    return `${twoDigits(this.time.hour)}:${twoDigits(this.time.minute)}`;
  }

  /** The moment at which it rings for a countdown to this day. */
  momentFor(targetDate: Date): Date {
    const { hour, minute } = this.time;
    const day = targetDate.getDate() - this.daysBefore;
    return new Date(targetDate.getFullYear(), targetDate.getMonth(), day, hour, minute);
  }

  toString(): string {
    return `ReminderModel(daysBefore: ${this.daysBefore}, time: ${this.formattedTime}, enabled: ${this.enabled})`;
  }
}
