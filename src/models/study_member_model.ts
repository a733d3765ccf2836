/*
 * Turns a member of a study room, as a backend answer holds it, into an object with readonly
 * fields, and that object into a flat row for the database. fromJson checks and converts the raw
 * values, the constructor fills in what is still missing, and displayAvatar and toDatabaseMap work
 * from the result. A change goes through copyWith, which builds a second object with the same
 * constructor and leaves the first as it was.
 */
import { clock } from '@/base/clock';
import { AvatarType } from './avatar_model';
import { optional, readInteger, readMember, readText, readTime, type ValueMap } from './map_values';

export enum StudyMemberRole {
  owner = 'owner',
  member = 'member',
}

export enum StudyMemberState {
  waiting = 'waiting',
  focusing = 'focusing',
  onBreak = 'onBreak',
  left = 'left',
}

interface StudyMemberFields {
  id?: number | null;
  roomId?: string | null;
  userId: string;
  nickname?: string | null;
  avatar?: string | null;
  avatarType?: string | null;
  avatarData?: string | null;
  avatarUpdatedAt?: Date | null;
  role?: StudyMemberRole;
  joinedAt?: Date;
  leftAt?: Date | null;
  state?: StudyMemberState;
  mute?: boolean;
}

/** A student in a study room. */
export class StudyMemberModel {
  readonly id: number | null;
  readonly roomId: string | null;
  readonly userId: string;
  readonly nickname: string | null;
  /** Shown unless the student has chosen an avatar. */
  readonly avatar: string | null;
  /** "emoji" or "asset" for a chosen avatar; anything else for none. */
  readonly avatarType: string | null;
  readonly avatarData: string | null;
  readonly avatarUpdatedAt: Date | null;
  readonly role: StudyMemberRole;
  /** Or, for members of a room that was reopened, when that was. */
  readonly joinedAt: Date;
  readonly leftAt: Date | null;
  readonly state: StudyMemberState;
  readonly mute: boolean;

  /**
   * Null and undefined both count as missing. A member built from a userId alone is an unmuted,
   * waiting, ordinary member who joined at clock.now().
   */
  constructor(fields: StudyMemberFields) {
    this.id = fields.id ?? null;
    this.roomId = fields.roomId ?? null;
    this.userId = fields.userId;
    this.nickname = fields.nickname ?? null;
    this.avatar = fields.avatar ?? null;
    this.avatarType = fields.avatarType ?? null;
    this.avatarData = fields.avatarData ?? null;
    this.avatarUpdatedAt = fields.avatarUpdatedAt ?? null;
    this.role = fields.role ?? StudyMemberRole.member;
    this.joinedAt = fields.joinedAt ?? clock.now();
    this.leftAt = fields.leftAt ?? null;
    this.state = fields.state ?? StudyMemberState.waiting;
    this.mute = fields.mute ?? false;
  }

  /** Reads a member as the backend answers a request. Members within socket events follow looser rules. */
  static fromJson(map: ValueMap): StudyMemberModel {
    // A role that the enum lacks, such as 'admin', makes this throw, while a missing role or state
    // is passed on as undefined so that the constructor chooses. reactivatedAt is tried before
    // joinedAt: a member who joined at 10:00 in a room reopened at 12:00 gets 12:00. For mute,
    // true, 1, '1' and 'TRUE' count as muted; a missing value becomes the text "undefined" and
    // gives false.
    return new StudyMemberModel({
      id: optional(map, 'id', readInteger),
      roomId: optional(map, 'roomId', readText),
      userId: readText(map, 'userId'),
      nickname: optional(map, 'nickname', readText),
      avatar: optional(map, 'avatar', readText),
      avatarType: optional(map, 'avatarType', readText),
      avatarData: optional(map, 'avatarData', readText),
      avatarUpdatedAt: optional(map, 'avatarUpdatedAt', readTime),
      role: optional(map, 'role', (from, key) => readMember(StudyMemberRole, from, key)) ?? undefined,
      joinedAt: optional(map, 'reactivatedAt', readTime) ?? optional(map, 'joinedAt', readTime) ?? undefined,
      leftAt: optional(map, 'leftAt', readTime),
      state: optional(map, 'state', (from, key) => readMember(StudyMemberState, from, key)) ?? undefined,
      mute: map.mute === true || map.mute === 1 || /^(true|1)$/i.test(String(map.mute)),
    });
  }

  /** The avatar that the student chose, or the plain one. */
  get displayAvatar(): string | null {
    // The type is compared in lower case, so 'Emoji' counts as chosen. A chosen type without
    // avatarData gives null here, not the plain avatar.
    const isChosen = Object.values<string>(AvatarType).includes(this.avatarType?.toLowerCase() ?? '');
    return isChosen ? this.avatarData : this.avatar;
  }

  /**
   * A null id is left out of the row instead of being written as null. Times become ISO text in
   * UTC, and mute becomes 1 or 0. Role and state are written as their enum text, so changing an
   * enum value changes what is stored.
   */
  toDatabaseMap() {
    return {
      ...(this.id !== null && { id: this.id }),
      room_id: this.roomId,
      user_id: this.userId,
      nickname: this.nickname,
      avatar: this.avatar,
      avatar_type: this.avatarType,
      avatar_data: this.avatarData,
      avatar_updated_at: this.avatarUpdatedAt?.toISOString() ?? null,
      role: this.role as string,
      joined_at: this.joinedAt.toISOString(),
      left_at: this.leftAt?.toISOString() ?? null,
      state: this.state as string,
      mute: Number(this.mute),
    };
  }

  copyWith(
    changes: Partial<Pick<StudyMemberFields, 'avatar' | 'avatarData' | 'avatarType' | 'avatarUpdatedAt'>>,
  ): StudyMemberModel {
    // The spread copies the fields but not the displayAvatar getter, which works from the new
    // values. A key given as undefined still overrides and ends up as null, so leave out what
    // should stay.
    return new StudyMemberModel({ ...this, ...changes });
  }
}
