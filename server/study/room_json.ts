/*
 * Turns stored rows of rooms and members into the objects that the application gets, with
 * camel-case keys. Nothing is read or changed here: the caller brings the counts and the phase,
 * which the rows don't hold. Missing values become undefined, and JSON leaves out such keys.
 */
import { StudyMemberRole, StudyMemberState } from '@/models/study_member_model';
import { StudyRoomStatus } from '@/models/study_room_model';
import { StudyPhase } from '@/models/study_schedule';
import type { Member, Room } from './room_store';

// What has no value has no key: the application takes a null for a broken value in events.
const orNothing = <T>(value: T | null) => value ?? undefined;

export function roomJson(room: Room, counts: { onlineCount: number; totalMembers: number }) {
  return {
    roomId: room.id,
    name: room.name,
    ownerId: room.owner_id,
    visibility: room.visibility,
    maxMembers: room.max_members,
    schedule: { focusMinutes: room.focus_minutes, breakMinutes: room.break_minutes, cycles: room.cycles },
    status: room.status,
    startedAt: orNothing(room.started_at),
    endedAt: orNothing(room.ended_at),
    createdAt: room.created_at,
    updatedAt: room.updated_at,
    ...counts,
  };
}

/** How others see a student. New students have no nickname yet. */
export function faceJson(member: Member) {
  // An empty nickname is replaced like a missing one. The avatar goes out under two keys with the
  // same value.
  return {
    userId: member.student_id,
    nickname: member.nickname || '同学',
    avatar: orNothing(member.avatar_data),
    avatarType: orNothing(member.avatar_type),
    avatarData: orNothing(member.avatar_data),
    avatarUpdatedAt: orNothing(member.avatar_updated_at),
  };
}

export function memberJson(member: Member, room: Room, phase: StudyPhase | undefined) {
  return {
    ...faceJson(member),
    roomId: room.id,
    role: member.student_id === room.owner_id ? StudyMemberRole.owner : StudyMemberRole.member,
    state: stateOf(member, room, phase),
    joinedAt: member.joined_at,
    leftAt: orNothing(member.left_at),
    reactivatedAt: orNothing(member.reactivated_at),
    mute: false,
  };
}

/**
 * The order decides: in a room that has ended everybody counts as gone, even with left_at still
 * null.
 */
function stateOf(member: Member, room: Room, phase: StudyPhase | undefined): StudyMemberState {
  if (member.left_at !== null || room.ended_at !== null) return StudyMemberState.left;
  if (room.status === StudyRoomStatus.waiting) return StudyMemberState.waiting;
  // Without a phase, a member of a running room counts as focusing.
  return phase === StudyPhase.shortBreak ? StudyMemberState.onBreak : StudyMemberState.focusing;
}
