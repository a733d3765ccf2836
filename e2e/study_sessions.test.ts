/*
 * Follows groups of students from the creation of a room to their reports, through late entry,
 * early leaving, lost networks and a restart of the backend. Students act through `session` and
 * `notes`, while `behindTheirBacks` makes requests in a student's name that the app learns of only
 * afterwards. `toMatchObject` compares the length of an array too, so a list with one expected
 * report also proves that there is no second. Durations in reports are in milliseconds, like the
 * pauses they are measured against.
 */
import { expect, test } from 'vitest';
import { navigator } from '@/core/navigator';
import { StudyRoomStatus } from '@/models/study_room_model';
import { StudyPhase, StudySchedule } from '@/models/study_schedule';
import { Preferences } from '@/platform/preferences';
import {
  backend,
  behindTheirBacks,
  create,
  network,
  pause,
  Student,
  snackbars,
  startBackend,
  startStudents,
  world,
} from './students';

startStudents();

test('three students go from creation to one correct report each', async () => {
  const [owner, friend, late] = await Promise.all([1, 2, 3].map(Student.signIn));
  const roomId = await create(owner!);
  expect(await friend!.enter(roomId.toLowerCase())).toBe('joinedSuccessfully');
  await expect.poll(() => owner!.session.members.length).toBe(2);
  // A report that counted this wait would show at least 20,000 and fail the last check of the
  // test.
  await pause(20_000);
  await owner!.session.startRoom();
  await expect.poll(() => friend!.session.currentRoom?.status).toBe(StudyRoomStatus.running);
  await expect.poll(() => friend!.session.localCurrentPhase).toBe(StudyPhase.focus);
  // The third student comes in once the room is in its first focus phase, yet must count in
  // everybody's report: `memberCount` is 3 for all.
  await late!.enter(roomId);
  // The way back asks from now on.
  expect(late!.session.doNotDisturb.hasBegun).toBe(true);

  expect(await friend!.notes.sendNote('加油', owner!.session.currentUserId!)).toBe(true);
  await expect.poll(() => owner!.notes.receivedNotes.map(({ content }) => content)).toEqual(['加油']);
  // The quota of five has gone down by the one note sent. In cycle 2 it has to be five again, not
  // four.
  await expect.poll(() => friend!.notes.noteQuota?.remaining).toBe(4);
  await expect.poll(() => friend!.session.localCurrentPhase).toBe(StudyPhase.shortBreak);
  await expect.poll(() => friend!.session.currentCycle).toBe(2);
  await expect.poll(() => friend!.notes.noteQuota).toMatchObject({ currentCycle: 2, remaining: 5 });

  for (const student of [owner!, friend!, late!]) {
    await expect.poll(() => student.reports).toMatchObject([{ isCompleted: true, memberCount: 3 }]);
    expect(student.doNotDisturb).toEqual(['start', 'complete']);
    expect(student.session.currentRoom).toBeNull();
    // To wait for the others is no time of study.
    expect(student.reports[0]!.actualDuration).toBeLessThan(20_000);
  }
});

test('a student over whose phone the network was gone stands where the room does', async () => {
  const [owner, friend] = await Promise.all([1, 2].map(Student.signIn));
  const roomId = await create(owner!, new StudySchedule(60, 5, 1));
  await friend!.enter(roomId);
  await expect.poll(() => owner!.session.members.length).toBe(2);
  network.become('absent');
  // The start must come after the app has lost its connection; otherwise it would hear of it in
  // the usual way and would have nothing to catch up on.
  await expect.poll(() => owner!.socket.isConnected).toBe(false);
  await behindTheirBacks(1, `${roomId}/start`);
  network.become('good');
  for (const student of [owner!, friend!]) {
    await expect.poll(() => student.session.currentRoom?.status).toBe(StudyRoomStatus.running);
    // Exactly one `start`: catching up with the room must not switch do-not-disturb on a second
    // time.
    await expect.poll(() => student.doNotDisturb).toEqual(['start']);
  }

  // A student who leaves twice in a row gets one report; what the room says meanwhile makes no second one.
  const question = owner!.session.closeWithSession(navigator.dialog(() => null, { label: '提问' }));
  const answer = navigator.sheet(() => null, { label: '回答' });
  // Neither call is awaited yet, so both are under way when the owner closes the room.
  const leaving = [1, 2].map(() => friend!.session.navigateToReportPage({ isCompleted: false }));
  await owner!.session.closeRoom();
  await Promise.all(leaving);
  await expect.poll(() => owner!.reports).toMatchObject([{ isCompleted: false }]);
  // What belongs to the room closes with it; what a tool has opened stays.
  expect([question.isOpen, answer.isOpen]).toEqual([false, true]);
  expect(friend!.reports).toMatchObject([{ isCompleted: false }]);
  expect(friend!.doNotDisturb).toEqual(['start', 'cancel']);
});

test('whoever left early reads the same report whenever they look at it, and a true one on another phone', async () => {
  const [owner, friend] = await Promise.all([1, 2].map(Student.signIn));
  const roomId = await create(owner!, new StudySchedule(12, 5, 1));
  await friend!.enter(roomId);
  await owner!.session.startRoom();
  await friend!.session.navigateToReportPage({ isCompleted: false });
  await expect.poll(() => owner!.reports).toMatchObject([{ isCompleted: true }]);
  // Goes back into the finished room and asks for a completed report. The one that comes must
  // still say that the student left early.
  const lookAgain = async () => {
    await friend!.enter(roomId);
    await friend!.session.navigateToReportPage({ isCompleted: true });
    return friend!.reports.at(-1)!;
  };
  expect(await lookAgain()).toEqual(friend!.reports[0]);
  // The first round lets the backend answer about the student; in the second, `my-info` fails with
  // 503 and the report has to be true without it.
  for (const status of [200, 503]) {
    // Without the stored entry the app knows nothing of the earlier visit, just as on another
    // phone.
    world.find(Preferences).remove('study_room_entry');
    if (status !== 200) backend.controls.answerJson(`/api/study-rooms/${roomId}/my-info`, { status });
    const elsewhere = await lookAgain();
    expect(elsewhere).toMatchObject({ isCompleted: false, memberCount: 2 });
    // The friend left right after the start, so a report with the whole length of the room would
    // be false.
    expect(elsewhere.actualDuration).toBeLessThan(6000);
  }
});

test('a farewell that arrives after the return takes neither seat nor time; notes from before the return are there', async () => {
  const [owner, friend] = await Promise.all([1, 2].map(Student.signIn));
  const roomId = await create(owner!, new StudySchedule(60, 5, 1));
  // The friend has a seat on the backend but has not entered with the app, so a note can be sent
  // before there is anyone to read it.
  await behindTheirBacks(2, `${roomId}/join`);
  await owner!.session.startRoom();
  await expect.poll(() => owner!.notes.canSendNote).toBe(true);
  // Not awaited: the quota, which falls from five to four, tells that the note has gone through.
  void owner!.notes.sendNote('你在吗', friend!.session.currentUserId!);
  await expect.poll(() => owner!.notes.noteQuota?.remaining).toBe(4);
  await friend!.enter(roomId);
  await expect.poll(() => friend!.notes.receivedNotes.map(({ content }) => content)).toEqual(['你在吗']);

  const joins = () => backend.controls.requests.filter(({ url }) => url.endsWith('/join')).length;
  // Counted after the friend's entry, so the one further join can only be the app's answer to the
  // farewell.
  const before = joins();
  await pause(10_000);
  await behindTheirBacks(2, `${roomId}/leave`);
  await expect.poll(joins).toBe(before + 1);
  await expect.poll(() => owner!.session.members.length).toBe(2);
  await friend!.session.navigateToReportPage({ isCompleted: false });
  // The ten seconds before the farewell still count; starting anew with the second join would lose
  // them.
  expect(friend!.reports[0]!.actualDuration).toBeGreaterThan(10_000);
});

test('a room that is closed, full or unknown turns away; typed nonsense leads to no other address', async () => {
  const [owner, friend] = await Promise.all([1, 2].map(Student.signIn));
  const roomId = await create(owner!, undefined, 2);
  // Put into the address as it is, `../user/me` would turn `/api/study-rooms/../user/me` into
  // `/api/user/me`. The recorded requests show that this address was not called.
  for (const number of ['..', '../user/me', '', 'ZZZZZZ']) {
    expect(await friend!.enter(number)).toBe('joinFailed');
  }
  expect(backend.controls.requests.filter(({ url }) => url.includes('/user/me'))).toEqual([]);
  await owner!.session.closeRoom();
  // The room closes without having started, so its report must show no time at all.
  await expect.poll(() => owner!.reports).toMatchObject([{ actualDuration: 0 }]);
  // A closed room has a result of its own, unlike the `joinFailed` of a number that leads nowhere.
  expect(await friend!.enter(roomId)).toBe('roomClosed');
  expect(snackbars()).not.toContain('成功 已加入房间');
});

test('whoever looked into a closed room can send notes there once it runs again', async () => {
  const [owner, friend] = await Promise.all([1, 2].map(Student.signIn));
  const roomId = await create(owner!, new StudySchedule(60, 5, 1));
  await behindTheirBacks(2, `${roomId}/join`);
  await behindTheirBacks(1, `${roomId}/close`);
  await friend!.enter(roomId);
  // The friend has a seat, so it is the closed room that forbids notes here. This must not stick
  // once the room is entered again.
  await expect.poll(() => friend!.notes.canSendNote).toBe(false);
  await friend!.session.leaveRoom();
  // The order counts: a closed room has to be reactivated before it can start.
  for (const action of ['reactivate', 'start']) await behindTheirBacks(1, `${roomId}/${action}`);
  await friend!.enter(roomId);
  await expect.poll(() => friend!.notes.canSendNote).toBe(true);
});

test('over an uneven network with gaps, expired tokens and a new start of the backend, all reach the same end', async () => {
  const patience = { timeout: 40_000 };
  backend.settings.studyAbsenceSeconds = 60;
  // What lets them in expires again and again.
  backend.settings.accessTokenSeconds = 12;
  const [owner, ...friends] = await Promise.all([1, 2, 3].map(Student.signIn));
  const students = [owner!, ...friends];
  network.become('uneven');
  const schedule = new StudySchedule(12, 8, 2);
  const { roomId } = (await owner!.session.createRoom({ name: null, maxMembers: 3, schedule }, owner!.page))!;
  for (const friend of friends) expect(await friend.enter(roomId!)).toBe('joinedSuccessfully');
  await expect.poll(() => owner!.session.members.length, patience).toBe(3);
  // Not awaited, so that the network can disappear while the start may still be on its way.
  const wasStarted = owner!.session.startRoom();
  await pause(2000);
  network.become('absent');
  await pause(2000);
  network.become('uneven');
  // An answer that was lost with the network is no failure of the room.
  await wasStarted;
  // Whether the start got through is left open. Only a room that is still waiting is started
  // again.
  if (owner!.session.currentRoom?.status === StudyRoomStatus.waiting) await owner!.session.startRoom();

  // The port is taken before the backend closes, because the new one must listen where the phones
  // go on looking.
  const { port } = new URL(backend.url);
  await backend.close();
  await startBackend(Number(port));
  // This is a newly started backend, so the setting is made again; the short life of the access
  // tokens is not.
  backend.settings.studyAbsenceSeconds = 60;
  network.become('good');
  const stands = () => students.map(({ session }) => [session.currentCycle, session.localCurrentPhase]);
  await expect.poll(stands, patience).toEqual(Array(3).fill([2, StudyPhase.focus]));
  network.become('uneven');
  for (const { reports, doNotDisturb, session } of students) {
    await expect.poll(() => reports, patience).toMatchObject([{ isCompleted: true, memberCount: 3 }]);
    expect(doNotDisturb).toEqual(['start', 'complete']);
    expect(session.currentRoom).toBeNull();
  }
  // Once the reports are there, no dialog or sheet may be left open.
  expect(navigator.entries).toEqual([]);
}, 150_000);
