import { clock } from '@/base/clock';
import { StudyRoomStatus } from '@/models/study_room_model';
import { type StudyMoment, StudySchedule } from '@/models/study_schedule';
import type { Room } from './room_store';

const longestWait = 24 * 3_600_000;
const tickInterval = 10_000;

const scheduleOf = (room: Room) => new StudySchedule(room.focus_minutes, room.break_minutes, room.cycles);

/**
 * What the time makes of a room. Everything follows from the moment at which it started, never from a counter, so a
 * backend that was away loses nothing.
 */
export class RoomClock {
  constructor(private readonly _settings: { studyMinuteSeconds: number }) {}

  /** Null for a room that doesn't run, or whose schedule is over. */
  momentOf(room: Room): StudyMoment | null {
    if (room.status !== StudyRoomStatus.running) return null;
    return scheduleOf(room).momentAt(elapsed(room) / 1000, this._settings.studyMinuteSeconds);
  }

  /** When an open room ends by itself: with its last focus phase, or after a day of waiting. */
  endOf(room: Room): Date {
    if (room.status === StudyRoomStatus.waiting) return later(room.waiting_since, longestWait);
    return later(room.started_at!, scheduleOf(room).totalMinutes * this._settings.studyMinuteSeconds * 1000);
  }

  /** Milliseconds until there is something to tell of an open room. */
  nextNews(room: Room): number {
    const moment = this.momentOf(room);
    if (!moment) return Math.max(0, this.endOf(room).getTime() - clock.now().getTime());
    // What is left is whole seconds, of which a part may have passed.
    return Math.min(moment.remaining * 1000 - (elapsed(room) % 1000), tickInterval);
  }
}

const elapsed = (room: Room) => Math.max(0, clock.now().getTime() - Date.parse(room.started_at!));
const later = (time: string, milliseconds: number) => new Date(Date.parse(time) + milliseconds);
