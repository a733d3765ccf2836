import { clock } from '@/base/clock';
import { StudyRoomStatus } from '@/models/study_room_model';
import { type StudyMoment, StudySchedule } from '@/models/study_schedule';
import { passedTime } from '../passed_time';
import type { Room } from './room_store';

const longestWait = 24 * 3_600_000;
const tickInterval = 10_000;

const scheduleOf = (room: Room) => new StudySchedule(room.focus_minutes, room.break_minutes, room.cycles);

/**
 * What the time makes of a room. Everything follows from the moment at which it started, never from a counter, so a
 * backend that was away loses nothing.
 */
export class RoomClock {
  /** By how much the clock of each room is ahead of the time that has passed. */
  readonly #leads = new Map<string, number>();

  constructor(private readonly _settings: { studyMinuteSeconds: number }) {}

  /**
   * The present in this room, by which all its times are written. Only passing time moves this clock, since the machine's
   * may be set by hours while the room runs. After a restart it goes on from the room's last change at the earliest.
   */
  now({ id, updated_at: updated }: Room): Date {
    const time = passedTime();
    const lead = this.#leads.get(id) ?? Math.max(clock.now().getTime(), Date.parse(updated)) - time;
    this.#leads.set(id, lead);
    return new Date(Math.round(lead + time));
  }

  /** The same, as it is stored and told. */
  isoNow(room: Room): string {
    return this.now(room).toISOString();
  }

  /** Null for a room that doesn't run, or whose schedule is over. */
  momentOf(room: Room): StudyMoment | null {
    if (room.status !== StudyRoomStatus.running) return null;
    return scheduleOf(room).momentAt(this.#elapsed(room) / 1000, this._settings.studyMinuteSeconds);
  }

  /** When an open room ends by itself: with its last focus phase, or after a day of waiting. */
  endOf(room: Room): Date {
    if (room.status === StudyRoomStatus.waiting) return later(room.waiting_since, longestWait);
    return later(room.started_at!, scheduleOf(room).totalMinutes * this._settings.studyMinuteSeconds * 1000);
  }

  /** Milliseconds until there is something to tell of an open room. */
  nextNews(room: Room): number {
    const moment = this.momentOf(room);
    if (!moment) return Math.max(0, this.endOf(room).getTime() - this.now(room).getTime());
    // What is left is whole seconds, of which a part may have passed.
    return Math.min(moment.remaining * 1000 - (this.#elapsed(room) % 1000), tickInterval);
  }

  #elapsed(room: Room): number {
    return Math.max(0, this.now(room).getTime() - Date.parse(room.started_at!));
  }
}

const later = (time: string, milliseconds: number) => new Date(Date.parse(time) + milliseconds);
