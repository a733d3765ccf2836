import { clock } from '@/base/clock';
import { log } from '@/base/log';
import { isObject } from '@/core/network/api_response';
import { optional, readInteger, readText, readTime, type ValueMap } from '@/models/map_values';
import { StudyMemberModel, StudyMemberRole, StudyMemberState } from '@/models/study_member_model';
import { StudyRoomStatus } from '@/models/study_room_model';
import { StudyPhase } from '@/models/study_schedule';

/** What the backend tells of a room. Each record is read from the payload of one event; a broken one throws. */
export interface StudyTimerEvent {
  readonly type: 'tick' | 'phaseChanged';
  readonly roomId: string;
  /** Null while the room waits. */
  readonly phase: StudyPhase | null;
  readonly cycleIndex: number | null;
  readonly remaining: number | null;
  readonly onlineCount: number | null;
  /** Null when the event names no members, which says nothing about them. */
  readonly members: readonly StudyMemberModel[] | null;
  /** By the backend's clock. */
  readonly timestamp: Date;
}

export interface StudyRoomStatusEvent {
  readonly roomId: string;
  readonly status: StudyRoomStatus | null;
  readonly onlineCount: number | null;
  readonly phase: StudyPhase | null;
  readonly cycleIndex: number | null;
  readonly remaining: number | null;
  /** By the backend's clock. */
  readonly timestamp: Date;
}

export interface StudyMemberEvent {
  readonly type: 'joined' | 'left' | 'avatarChanged';
  readonly userId: string;
  readonly nickname: string | null;
  readonly avatar: string | null;
  readonly avatarType: string | null;
  readonly avatarData: string | null;
  readonly timestamp: Date;
  readonly reason: string | null;
}

export interface StudyNoteReceived {
  readonly noteId: string;
  readonly roomId: string;
  readonly fromUserId: string;
  readonly fromNickname: string;
  readonly fromAvatar: string | null;
  readonly toUserId: string;
  readonly content: string;
  readonly cycleIndex: number;
  readonly timestamp: Date;
}

export interface StudyNoteSent {
  readonly toUserId: string;
  readonly remaining: number;
}

export interface StudyNoteFailed {
  /** The backend may leave it out. */
  readonly toUserId: string | null;
  readonly error: string;
}

export function readTimerEvent(type: StudyTimerEvent['type'], payload: ValueMap): StudyTimerEvent {
  const roomId = readText(payload, 'roomId');
  return {
    type,
    roomId,
    timestamp: readTime(payload, 'timestamp'),
    phase: timerPhase(optional(payload, 'phase', readText)),
    cycleIndex: optional(payload, 'cycleIndex', readInteger),
    remaining: optional(payload, 'remaining', readInteger),
    onlineCount: optional(payload, 'onlineCount', readInteger),
    members: Array.isArray(payload.members) ? readMembers(payload.members, roomId) : null,
  };
}

export function readRoomStatusEvent(payload: ValueMap): StudyRoomStatusEvent {
  const status = optional(payload, 'status', readText);
  const phase = isObject(payload.phase) ? payload.phase : null;
  return {
    roomId: readText(payload, 'roomId'),
    status: status === null ? null : memberOf(StudyRoomStatus, status, StudyRoomStatus.waiting),
    onlineCount: optional(payload, 'onlineCount', readInteger),
    phase: phase && memberOf(StudyPhase, phase.phase, StudyPhase.focus),
    cycleIndex: phase && optional(phase, 'cycleIndex', readInteger),
    remaining: phase && optional(phase, 'remaining', readInteger),
    timestamp: readTime(payload, 'timestamp'),
  };
}

/** The member stands in the payload itself or under "member". */
export function readMemberEvent(type: StudyMemberEvent['type'], payload: ValueMap): StudyMemberEvent {
  const member = isObject(payload.member) ? payload.member : payload;
  return {
    type,
    userId: readText(member, 'userId'),
    nickname: optional(member, 'nickname', readText),
    avatar: optional(member, 'avatar', readText),
    avatarType: optional(member, 'avatarType', readText),
    avatarData: optional(member, 'avatarData', readText),
    timestamp: optional(payload, 'timestamp', readTime) ?? clock.now(),
    reason: optional(payload, 'reason', readText),
  };
}

/** What the backend leaves out is what the phone knows. */
export function readNoteReceived(
  payload: ValueMap,
  known: { roomId: string | null; userId: string | null },
): StudyNoteReceived {
  return {
    noteId: optional(payload, 'noteId', readText) ?? '',
    roomId: optional(payload, 'roomId', readText) ?? known.roomId ?? '',
    fromUserId: optional(payload, 'fromUserId', readText) ?? '',
    fromNickname: optional(payload, 'fromNickname', readText) ?? '未知用户',
    fromAvatar: optional(payload, 'fromAvatar', readText),
    toUserId: optional(payload, 'toUserId', readText) ?? known.userId ?? '',
    content: optional(payload, 'content', readText) ?? '',
    cycleIndex: optional(payload, 'cycleIndex', readInteger) ?? 1,
    timestamp: optional(payload, 'timestamp', readTime) ?? clock.now(),
  };
}

export const readNoteSent = (payload: ValueMap): StudyNoteSent => ({
  toUserId: readText(payload, 'toUserId'),
  remaining: readInteger(payload, 'remaining'),
});

export const readNoteFailed = (payload: ValueMap): StudyNoteFailed => ({
  toUserId: optional(payload, 'toUserId', readText),
  error: readText(payload, 'error'),
});

/** One broken member leaves the list unknown: a list without them would say that they have gone. */
function readMembers(list: readonly unknown[], roomId: string): StudyMemberModel[] | null {
  try {
    return list.filter(isObject).map(
      (member) =>
        new StudyMemberModel({
          roomId,
          userId: readText(member, 'userId'),
          nickname: optional(member, 'nickname', readText),
          avatar: optional(member, 'avatar', readText),
          avatarType: optional(member, 'avatarType', readText),
          avatarData: optional(member, 'avatarData', readText),
          avatarUpdatedAt: optional(member, 'avatarUpdatedAt', readTime),
          role: /^owner$/i.test(String(member.role)) ? StudyMemberRole.owner : StudyMemberRole.member,
          joinedAt: optional(member, 'joinedAt', readTime) ?? undefined,
          state:
            member.state === 'break'
              ? StudyMemberState.onBreak
              : memberOf(StudyMemberState, member.state, StudyMemberState.waiting),
        }),
    );
  } catch (error) {
    log('❌ 解析成员列表失败: ', error);
    return null;
  }
}

/** A break has another name here than in status events. A phase that this version doesn't know is one of study. */
function timerPhase(name: string | null): StudyPhase | null {
  if (name === null || name === 'waiting') return null;
  return name === 'break' ? StudyPhase.shortBreak : memberOf(StudyPhase, name, StudyPhase.focus);
}

function memberOf<T extends string>(members: Record<string, T>, value: unknown, otherwise: T): T {
  return Object.values(members).find((member) => member === value) ?? otherwise;
}
