import { randomInt } from 'node:crypto';
import { AvatarType } from '@/models/avatar_model';
import { StudyRoomStatus } from '@/models/study_room_model';
import { Refusal } from '../replies';
import { Presence } from './presence';
import type { RoomClock } from './room_clock';
import type { Member, Room, RoomStore } from './room_store';

export interface Avatar {
  avatarType?: string;
  avatarData?: string;
}

/** With a longer one, members could write to each other past the limit on notes. */
// biome-ignore lint/complexity/useRegexLiterals: TypeScript takes the flag only from ES2024 on
const oneEmoji = new RegExp('^\\p{RGI_Emoji}$', 'v');

/** Inviting friends leads into other applications. */
const ownersPatience = 10;

/** Who sits in the rooms. A member keeps the seat until they leave; one whose phone isn't heard is away meanwhile. */
export class RoomSeats {
  readonly presence: Presence;

  constructor(
    private readonly _store: RoomStore,
    private readonly _settings: { studyAbsenceSeconds: number },
    private readonly _clock: RoomClock,
    onAbsence: (roomId: string, studentId: string) => void,
  ) {
    this.presence = new Presence(onAbsence);
  }

  /** Refuses a student who has none. */
  of(room: Room, studentId: string): Member {
    const member = this._store.member(room.id, studentId);
    if (member?.left_at !== null) throw notInRoom();
    return member;
  }

  all(room: Room): Member[] {
    return this._store.members(room.id).filter((member) => member.left_at === null);
  }

  present(room: Room): Member[] {
    return this.all(room).filter((member) => !this.presence.isAway(room.id, member.student_id));
  }

  /** Takes a seat, or keeps it, with this avatar if there is one. */
  take(room: Room, studentId: string, { avatarType, avatarData }: Avatar): Member {
    const now = this._clock.isoNow(room);
    const known = this._store.member(room.id, studentId);
    const member = {
      ...(known ?? { room_id: room.id, student_id: studentId, avatar_type: null, avatar_data: null }),
      avatar_updated_at: known?.avatar_updated_at ?? null,
      ...(known?.left_at === null
        ? { joined_at: known.joined_at, reactivated_at: known.reactivated_at, seen_at: known.seen_at }
        : { joined_at: now, reactivated_at: null, seen_at: now }),
      left_at: null,
    };
    if (avatarData !== undefined && avatarData !== known?.avatar_data) {
      if (avatarType !== AvatarType.emoji || !oneEmoji.test(avatarData)) throw new Refusal('头像格式不正确');
      Object.assign(member, { avatar_type: avatarType, avatar_data: avatarData, avatar_updated_at: now });
    }
    this._store.saveMember(member);
    return this._store.member(room.id, studentId)!;
  }

  /** A random one of the others owns the room from now on, if there are any. */
  passOn(room: Room): void {
    const others = (members: Member[]) => members.filter(({ student_id }) => student_id !== room.owner_id);
    const present = others(this.present(room));
    const candidates = present.length > 0 ? present : others(this.all(room));
    if (candidates.length === 0) return;
    const owner = candidates[randomInt(candidates.length)]!;
    this._store.amendRoom(room.id, { owner_id: owner.student_id });
  }

  /** Waits for a member without a connection, and tells the others when it takes too long. */
  watch(room: Room, studentId: string): void {
    // Who studies alone needs no connection.
    if (room.max_members === 1) return;
    const isAwaited = room.status === StudyRoomStatus.waiting && room.owner_id === studentId;
    const patience = this._settings.studyAbsenceSeconds * 1000 * (isAwaited ? ownersPatience : 1);
    this.presence.await(room.id, studentId, patience);
  }

  leave(room: Room, member: Member): void {
    this._store.saveMember({ ...member, left_at: this._clock.isoNow(room) });
    this.presence.endAbsence(member.room_id, member.student_id);
  }
}

export const notInRoom = () => new Refusal('您不在此房间中');
