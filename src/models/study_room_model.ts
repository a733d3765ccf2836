/*
 * Holds a study room and converts it between the backend's map, with camel-case keys and a nested
 * schedule, and a database row, with snake-case keys and the schedule spread over three columns.
 * Both readers end in the same constructor and share readVisibility and readStatus, which replace
 * unknown words by a default. fromJson insists on a name and a schedule, whereas fromDatabaseMap
 * has a default for whatever a row lacks. What toDatabaseMap writes, fromDatabaseMap must be able
 * to read, so a new field needs a place in both.
 */
import { clock } from '@/base/clock';
import { optional, readInteger, readText, readTime, type ValueMap } from './map_values';
import { StudySchedule } from './study_schedule';

export enum StudyRoomStatus {
  waiting = 'waiting',
  running = 'running',
  finished = 'finished',
  closed = 'closed',
}

/** Who may find the room. */
export enum StudyRoomVisibility {
  private = 'private',
  /**
   * The member's name differs from its text: backend and database hold 'class', and memberOf
   * compares with that text.
   */
  classRoom = 'class',
  public = 'public',
}

interface StudyRoomFields {
  roomId: string | null;
  name: string;
  ownerId: string | null;
  visibility: StudyRoomVisibility;
  maxMembers: number;
  schedule: StudySchedule;
  status: StudyRoomStatus;
  startedAt: Date | null;
  endedAt: Date | null;
  createdAt: Date;
  updatedAt: Date;
  onlineCount: number;
  totalMembers: number;
}

export class StudyRoomModel {
  /** Also the number that others type to join. */
  readonly roomId: string | null;
  readonly name: string;
  /** The backend may leave it out. */
  readonly ownerId: string | null;
  readonly visibility: StudyRoomVisibility;
  /** One for a student who studies alone. */
  readonly maxMembers: number;
  readonly schedule: StudySchedule;
  readonly status: StudyRoomStatus;
  readonly startedAt: Date | null;
  readonly endedAt: Date | null;
  readonly createdAt: Date;
  readonly updatedAt: Date;
  readonly onlineCount: number;
  /** All who ever joined. */
  readonly totalMembers: number;

  /**
   * Copies the fields without filling in defaults, unlike the member model's constructor; the two
   * readers have to supply them.
   */
  constructor(fields: StudyRoomFields) {
    this.roomId = fields.roomId;
    this.name = fields.name;
    this.ownerId = fields.ownerId;
    this.visibility = fields.visibility;
    this.maxMembers = fields.maxMembers;
    this.schedule = fields.schedule;
    this.status = fields.status;
    this.startedAt = fields.startedAt;
    this.endedAt = fields.endedAt;
    this.createdAt = fields.createdAt;
    this.updatedAt = fields.updatedAt;
    this.onlineCount = fields.onlineCount;
    this.totalMembers = fields.totalMembers;
  }

  /** Whether others may sit there, too. */
  get isShared(): boolean {
    return this.maxMembers > 1;
  }

  /**
   * Goes by the status alone: an endedAt in the past doesn't make a room over.
   */
  get isOver(): boolean {
    return this.status === StudyRoomStatus.finished || this.status === StudyRoomStatus.closed;
  }

  /** Reads a room as the backend sends it. Fails without a name or a schedule. */
  static fromJson(map: ValueMap): StudyRoomModel {
    const schedule = map.schedule;
    // typeof null is 'object' too, so null needs its own test. Checking here gives an error that
    // names the schedule, before its parts are read.
    if (typeof schedule !== 'object' || schedule === null) throw new TypeError('"schedule" must be an object');
    return new StudyRoomModel({
      roomId: optional(map, 'roomId', readText),
      name: readText(map, 'name'),
      ownerId: optional(map, 'ownerId', readText),
      visibility: readVisibility(map.visibility),
      maxMembers: optional(map, 'maxMembers', readInteger) ?? 1,
      schedule: StudySchedule.fromJson(schedule as ValueMap),
      status: readStatus(map.status),
      startedAt: optional(map, 'startedAt', readTime),
      endedAt: optional(map, 'endedAt', readTime),
      createdAt: optional(map, 'createdAt', readTime) ?? clock.now(),
      updatedAt: optional(map, 'updatedAt', readTime) ?? clock.now(),
      onlineCount: optional(map, 'onlineCount', readInteger) ?? 0,
      totalMembers: optional(map, 'totalMembers', readInteger) ?? 0,
    });
  }

  static fromDatabaseMap(row: ValueMap): StudyRoomModel {
    // Each column may be missing. A row with nothing but a name becomes a private, waiting room
    // for one, with 25 minutes of focus, 5 of break and one cycle.
    return new StudyRoomModel({
      roomId: optional(row, 'room_id', readText),
      name: optional(row, 'name', readText) ?? '',
      ownerId: optional(row, 'owner_id', readText),
      visibility: readVisibility(row.visibility),
      maxMembers: optional(row, 'max_members', readInteger) ?? 1,
      schedule: new StudySchedule(
        optional(row, 'focus_minutes', readInteger) ?? 25,
        optional(row, 'break_minutes', readInteger) ?? 5,
        optional(row, 'cycles', readInteger) ?? 1,
      ),
      status: readStatus(row.status),
      startedAt: optional(row, 'started_at', readTime),
      endedAt: optional(row, 'ended_at', readTime),
      createdAt: optional(row, 'created_at', readTime) ?? clock.now(),
      updatedAt: optional(row, 'updated_at', readTime) ?? clock.now(),
      onlineCount: optional(row, 'online_count', readInteger) ?? 0,
      totalMembers: optional(row, 'total_members', readInteger) ?? 0,
    });
  }

  /** The backend's times are those of no place, so they are kept as they came, in UTC. */
  toDatabaseMap() {
    // A null room_id is left out of the row, while owner_id and the start and end times are
    // written as null. The three schedule columns are put together again in fromDatabaseMap.
    return {
      ...(this.roomId !== null && { room_id: this.roomId }),
      name: this.name,
      owner_id: this.ownerId,
      visibility: this.visibility as string,
      max_members: this.maxMembers,
      focus_minutes: this.schedule.focusMinutes,
      break_minutes: this.schedule.breakMinutes,
      cycles: this.schedule.cycles,
      status: this.status as string,
      started_at: this.startedAt?.toISOString() ?? null,
      ended_at: this.endedAt?.toISOString() ?? null,
      created_at: this.createdAt.toISOString(),
      updated_at: this.updatedAt.toISOString(),
      online_count: this.onlineCount,
      total_members: this.totalMembers,
    };
  }

  copyWith(
    changes: Partial<Pick<StudyRoomFields, 'onlineCount' | 'status' | 'startedAt' | 'endedAt' | 'updatedAt'>>,
  ): StudyRoomModel {
    // The constructor has no defaults, so a key given as undefined would leave the field
    // undefined. Leave a key out to keep its value; null clears startedAt or endedAt.
    return new StudyRoomModel({ ...this, ...changes });
  }
}

/**
 * A missing or unknown visibility gives the narrowest one, so a room isn't shown to more people
 * because of a word that can't be read.
 */
function readVisibility(value: unknown): StudyRoomVisibility {
  return memberOf(StudyRoomVisibility, value) ?? StudyRoomVisibility.private;
}

/**
 * A missing or unknown status counts as waiting, so isOver is false for such a room.
 */
function readStatus(value: unknown): StudyRoomStatus {
  return memberOf(StudyRoomStatus, value) ?? StudyRoomStatus.waiting;
}

/** In any case; null for a word that this version doesn't know. */
function memberOf<T extends string>(members: Record<string, T>, value: unknown): T | null {
  // The input is lowered but the members are not: 'CLASS' finds 'class', but an enum value with a
  // capital letter in it would never be found. undefined and null become the words "undefined" and
  // "null", which match no member here.
  const text = String(value).toLowerCase();
  return Object.values(members).find((member) => member === text) ?? null;
}
