/*
 * Puts simulated students into study rooms and breaks the network, the connection or the sign-in
 * around them, then checks which room, messages, notes and report they are left with. Students act
 * through their own `session`, `notes` and `socket`, while the backend, the network and the list
 * of snackbars are common to the whole test. What a call returns is checked directly; what has to
 * travel to another student is awaited with `expect.poll`. A fault has to be in place before the
 * action that is meant to run into it.
 */
import { when } from 'mobx';
import { expect, test, vi } from 'vitest';
import { clock } from '@/base/clock';
import type { PageHandle } from '@/core/navigator';
import { StudyRoomStatus } from '@/models/study_room_model';
import { StudySchedule } from '@/models/study_schedule';
import { MemoryLifecycle } from '@/platform/memory_platform';
import {
  backend,
  behindTheirBacks,
  create,
  network,
  pause,
  Student,
  snackbars,
  startStudents,
  world,
} from './students';

startStudents();

/**
 * One cycle with a long first phase, so that a room on this schedule is still running when the
 * checks come.
 */
const schedule = new StudySchedule(180, 5, 1);
const notesOf = ({ notes }: Student) => notes.receivedNotes.map(({ content }) => content);

test('a room that is created after the student has gone elsewhere is left at once, and nothing else changes', async () => {
  const [owner, friend] = await Promise.all([1, 2].map(Student.signIn));
  const roomId = await create(owner!);
  const newRoom = { name: '晚到', maxMembers: 3, schedule };
  const data = { room: { ...newRoom, roomId: 'LATE' } };
  // The answer is tied to the name of the new room and held back for 500 ms, which leaves the
  // student time to walk into another room while the creation is still open.
  backend.controls.answerJson('/api/study-rooms', { when: '晚到', delay: 500, body: { success: true, data } });
  const page = { isOpen: true };
  const creating = friend!.session.createRoom(newRoom, page as PageHandle);
  // `createRoom` was handed this same object, so it sees the change although it started earlier.
  // Closing the page before the call would test something else.
  page.isOpen = false;
  await friend!.enter(roomId);
  expect(await creating).toBeNull();
  expect(friend!.session.isIn(roomId)).toBe(true);
  // One farewell, to LATE, shows both that the late room was given up and that the room the friend
  // now sits in was not left with it.
  const farewells = () => backend.controls.requests.filter(({ url }) => url.endsWith('/leave')).map(({ url }) => url);
  await expect.poll(farewells).toEqual(['/api/study-rooms/LATE/leave']);
});

test('whoever loses the seat while they sit down gets another one', async () => {
  const [owner, friend] = await Promise.all([1, 2].map(Student.signIn));
  const roomId = await create(owner!);
  for (const action of ['join', 'leave']) await behindTheirBacks(2, `${roomId}/${action}`);
  const data = { userId: friend!.session.currentUserId };
  // This answer claims success although the backend has no seat for the friend, who joined and
  // left before. The owner's list can reach two only if a real join follows.
  backend.controls.answerJson(`/api/study-rooms/${roomId}/join`, { body: { success: true, data } });
  expect(await friend!.enter(roomId)).toBe('joinedSuccessfully');
  await expect.poll(() => owner!.session.members.length).toBe(2);
});

test('a student who studies alone may pause for longer than the room lasts', async () => {
  const student = await Student.signIn(1);
  network.become('slow');
  const alone = { name: null, maxMembers: 1, schedule: new StudySchedule(1, 5, 1) };
  await student.session.createRoom(alone, student.page);
  await student.session.startRoom();
  await pause(2000);
  // Moves the clock by two minutes at one stroke, past the end of the short schedule, while the
  // session itself has seen none of that time go by.
  vi.setSystemTime(Date.now() + 120_000);
  const period = { start: clock.now(), end: clock.now() };
  await student.session.navigateToReportPage({ isCompleted: false, period });
  expect(student.reports).toMatchObject([{ isCompleted: false }]);
});

test('however often a start fails, one message says so, and none stands over the running room', async () => {
  const owner = await Student.signIn(1);
  await create(owner, schedule);
  network.become('absent');
  // Each start is awaited before the next, so these are five separate failures, and still the list
  // holds a single message.
  for (let tap = 1; tap <= 5; tap++) await owner.session.startRoom();
  expect(snackbars()).toEqual(['开始失败 无法开始学习，请检查网络连接后重试']);
  const alone = { name: null, maxMembers: 1, schedule };
  expect(await owner.session.createRoom(alone, owner.page)).toBeNull();
  expect(snackbars().at(-1)).toBe('创建房间失败 无法连接到服务器，请检查网络设置。首页的“免打扰”没有网络也能用');
  network.become('good');
  // A start that succeeds must also take the old failure message away, or it would stand over a
  // room that runs.
  await owner.session.startRoom();
  await expect.poll(snackbars).not.toContain('开始失败 无法开始学习，请检查网络连接后重试');
});

test('where a network swallows WebSockets, requests keep the student in the room until another way is found', async () => {
  backend.settings.studyAbsenceSeconds = 30;
  // Requests without this header still get through, which is why creating, entering and starting
  // the room work below.
  network.keepOut('Upgrade: websocket', { isTold: false });
  const [owner, friend] = await Promise.all([1, 2].map(Student.signIn));
  const { roomId } = (await owner!.session.createRoom({ name: null, maxMembers: 2, schedule }, owner!.page))!;
  await friend!.enter(roomId!);
  await owner!.session.startRoom();
  await expect.poll(() => friend!.session.currentRoom?.status).toBe(StudyRoomStatus.running);
  expect(friend!.session.localRemainingSeconds).toBeGreaterThan(0);
  // Finding another way takes time, hence the longer limit here and the 40 seconds for the whole
  // test.
  await expect.poll(() => friend!.socket.isConnected, { timeout: 20_000 }).toBe(true);
  await expect.poll(() => owner!.socket.isConnected).toBe(true);
  expect(owner!.session.members).toHaveLength(2);
  expect(await owner!.notes.sendNote('加油', friend!.session.currentUserId!)).toBe(true);
  await expect.poll(() => notesOf(friend!)).toEqual(['加油']);
}, 40_000);

test('a note into a dead connection is not sent; after a change of network the phone hears again at once', async () => {
  const [owner, friend] = await Promise.all([1, 2].map(Student.signIn));
  await friend!.enter(await create(owner!, schedule));
  await owner!.session.startRoom();
  // Both conditions must hold before the network changes; otherwise the failed note below could
  // have another cause.
  await expect.poll(() => friend!.notes.canSendNote && friend!.socket.isConnected).toBe(true);
  network.change();
  expect(await owner!.notes.sendNote('加油', friend!.session.currentUserId!)).toBe(false);
  expect(snackbars()).toContain('提示 发送失败，请稍后重试');
  world.find(MemoryLifecycle).reportLostConnections();
  await expect.poll(() => owner!.socket.isConnected && friend!.socket.isConnected).toBe(true);
  expect(await owner!.notes.sendNote('加油', friend!.session.currentUserId!)).toBe(true);
  // Both notes have the same text, so a single entry proves that the failed one was not delivered
  // later after all.
  await expect.poll(() => notesOf(friend!)).toEqual(['加油']);
});

test('a student whose network was gone as the cycle began may send its notes', async () => {
  // With one note per cycle, the first note uses up the quota: `remaining` starts at 1, and then
  // `canSendNote` turns false.
  backend.settings.notesPerCycle = 1;
  const [owner, friend] = await Promise.all([1, 2].map(Student.signIn));
  await friend!.enter(await create(owner!, new StudySchedule(6, 6, 2)));
  await owner!.session.startRoom();
  await expect.poll(() => owner!.notes.noteQuota).toMatchObject({ roomStatus: StudyRoomStatus.running, remaining: 1 });
  expect(await owner!.notes.sendNote('加油', friend!.session.currentUserId!)).toBe(true);
  await expect.poll(() => owner!.notes.canSendNote).toBe(false);
  // `when` resolves on the change itself instead of at the next poll, so the network goes away as
  // close to the start of cycle 2 as possible.
  await when(() => owner!.session.currentCycle === 2);
  network.become('absent');
  // The spent quota belongs to cycle 1 and must not block cycle 2, even while the backend cannot
  // be asked for a new one.
  await expect.poll(() => owner!.notes.canSendNote).toBe(true);
  network.become('good');
  await expect.poll(() => owner!.notes.noteQuota).toMatchObject({ currentCycle: 2, remaining: 1 });
});

test('a sign-in that the backend ends in the middle of a room ends the session with its report', async () => {
  const [owner, friend] = await Promise.all([1, 2].map(Student.signIn));
  await friend!.enter(await create(owner!, schedule));
  await owner!.session.startRoom();
  await expect.poll(() => friend!.session.currentRoom?.status).toBe(StudyRoomStatus.running);
  await friend!.endSignIn();
  // The sign-in has to end first, so that the new connection is the one that meets the refusal.
  friend!.socket.reconnect();
  await expect.poll(() => friend!.reports).toMatchObject([{ isCompleted: false, memberCount: 2 }]);
  expect(snackbars()).toContain('登录已过期 本次自习已结束，请重新登录');
  expect(owner!.session.currentRoom).not.toBeNull();
});
