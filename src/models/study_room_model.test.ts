/*
 * Checks how rooms and members are read from backend maps, which values stand in for missing or
 * unknown ones, and that a room survives the way into a database row and back.
 */
import { expect, test } from 'vitest';
import { StudyMemberModel, StudyMemberRole, StudyMemberState } from './study_member_model';
import { StudyRoomModel, StudyRoomStatus, StudyRoomVisibility } from './study_room_model';

const schedule = { focusMinutes: 45, breakMinutes: 10, cycles: 2 };

test("the backend's room is stored and read back as it was; words are read in any case", () => {
  const room = StudyRoomModel.fromJson({
    roomId: 'K7XQ2M',
    name: '期末冲刺',
    ownerId: 'u1',
    visibility: 'CLASS',
    maxMembers: 4,
    schedule,
    status: 'Running',
    startedAt: '2027-01-01T12:00:00.000Z',
    createdAt: '2027-01-01T11:50:00.000Z',
    updatedAt: '2027-01-01T12:00:00.000Z',
    onlineCount: 3,
    totalMembers: 3,
  });
  expect(room).toMatchObject({ visibility: StudyRoomVisibility.classRoom, status: StudyRoomStatus.running });
  // The row holds times as text and the schedule as three columns, so equality here shows that
  // both directions agree on names and formats.
  expect(StudyRoomModel.fromDatabaseMap(room.toDatabaseMap())).toEqual(room);
});

test('what the backend leaves out has a value; a room without a schedule is refused', () => {
  // 'friends' and 'paused' are in neither enum; they fall back to private and waiting instead of
  // failing.
  const room = StudyRoomModel.fromJson({ name: '一个人', schedule, visibility: 'friends', status: 'paused' });
  expect(room).toMatchObject({
    maxMembers: 1,
    onlineCount: 0,
    visibility: 'private',
    status: 'waiting',
    ownerId: null,
  });
  // A stored row is read more leniently than an answer: without schedule columns it gets 25, 5 and
  // 1, where fromJson throws.
  expect(StudyRoomModel.fromDatabaseMap({ name: '旧' }).schedule).toEqual({
    focusMinutes: 25,
    breakMinutes: 5,
    cycles: 1,
  });
  expect(() => StudyRoomModel.fromJson({ name: '坏' })).toThrow(/schedule/);
});

test('a member shows the chosen avatar, or else the plain one', () => {
  const member = StudyMemberModel.fromJson({
    userId: 'u2',
    avatar: '明',
    avatarType: 'Emoji',
    avatarData: '🦊',
    mute: '1',
  });
  expect(member).toMatchObject({
    displayAvatar: '🦊',
    mute: true,
    role: StudyMemberRole.member,
    state: StudyMemberState.waiting,
  });
  // The copy still carries '🦊' as avatarData, but 'none' is no avatar type, so the plain avatar is
  // shown.
  expect(member.copyWith({ avatarType: 'none' }).displayAvatar).toBe('明');
  expect(() => StudyMemberModel.fromJson({ userId: 'u2', role: 'admin' })).toThrow(/role/);
});
