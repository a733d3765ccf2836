import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { AccountSession } from '@/core/account_session';
import { AppConfig } from '@/core/app_config';
import { navigator } from '@/core/navigator';
import { ApiClient } from '@/core/network/api_client';
import { TokenManager } from '@/core/network/token_manager';
import { type RegistryScope, registry } from '@/core/registry';
import { StudyRoomStatus } from '@/models/study_room_model';
import { StudyPhase, StudySchedule } from '@/models/study_schedule';
import { AuthController } from '@/modules/account/auth_controller';
import { FocusAssistantController } from '@/modules/focus/focus_assistant_controller';
import { StudyNoteController } from '@/modules/study_room/service/study_note_controller';
import { StudyRoomApiService } from '@/modules/study_room/service/study_room_api_service';
import { StudyRoomAvatarService } from '@/modules/study_room/service/study_room_avatar_service';
import { StudyRoomSocketService } from '@/modules/study_room/service/study_room_socket_service';
import { StudyRoomController } from '@/modules/study_room/session/study_room_controller';
import type { StudyRoomReportData } from '@/modules/study_room/session/study_room_report_data';
import { Preferences } from '@/platform/preferences';
import { testWorld } from '@/testing/test_world';
import { type Backend, createBackend } from '../server/backend';
import { hurry } from '../server/test_clock';
import { Network } from './network';

let backend: Backend;
let network: Network;
let folder: string;

async function startBackend(port?: number): Promise<void> {
  const dataFile = join(folder, 'backend.sqlite');
  backend = await createBackend({ dataFile, studyMinuteSeconds: 1, studyAbsenceSeconds: 0.3 });
  await backend.listen(port);
}

beforeEach(async () => {
  hurry(6);
  folder = await mkdtemp(join(tmpdir(), 'sessions-'));
  await startBackend();
  network = await Network.to(backend.url);
  // The network goes and rooms refuse: that is what these tests are about.
  const world = await testWorld({ stores: true, expectedErrors: /TransportError|ApiError|websocket error/ });
  // Each student has an assistant of their own.
  registry.remove(FocusAssistantController);
  vi.stubGlobal('location', { origin: network.address });
  world.find(Preferences).setString('environment', 'development');
  await registry.put(AppConfig, AppConfig.instance, { permanent: true }).loadConfig();
});
afterEach(async () => {
  network.close();
  await backend.close();
  await rm(folder, { recursive: true });
});

/** One student's session, with everything that belongs to a phone of their own. */
class Student {
  readonly reports: StudyRoomReportData[] = [];
  readonly doNotDisturb: string[] = [];
  readonly session: StudyRoomController;
  readonly notes: StudyNoteController;
  readonly #scope: RegistryScope;

  static async signIn(number: number): Promise<Student> {
    const scope = registry.openScope(`student ${number}`);
    const { user, tokens: given } = backend.signIn(`1380013800${number}`);
    const tokens = scope.run(() => registry.put(TokenManager, new TokenManager()));
    await tokens.saveTokens(given);
    return new Student(scope, user._id);
  }

  private constructor(scope: RegistryScope, id: string) {
    this.#scope = scope;
    const focus = {
      startDoNotDisturbMode: async (duration: number) => {
        this.doNotDisturb.push(`start ${duration / 60_000}`);
        return true;
      },
      completeSession: async () => void this.doNotDisturb.push('complete'),
      cancelDurationAndMode: async () => void this.doNotDisturb.push('cancel'),
    };
    [this.session, this.notes] = scope.run(() => {
      const client = registry.put(ApiClient, new ApiClient());
      const account = { currentUser: { id }, checkPermissionSilently: async () => true };
      registry.put(AuthController, account as unknown as AuthController);
      const tokens = registry.find(TokenManager);
      registry.put(AccountSession, {
        ensureTokenValidForStream: async () =>
          !tokens.isAccessTokenExpiringSoon || client.smartRefreshToken().catch(() => false),
        session: 0,
        signInAgain: async () => {},
      });
      registry.put(FocusAssistantController, focus as unknown as FocusAssistantController);
      registry.put(StudyRoomAvatarService, new StudyRoomAvatarService());
      registry.put(StudyRoomApiService, new StudyRoomApiService());
      registry.put(StudyRoomSocketService, new StudyRoomSocketService());
      const notes = registry.put(StudyNoteController, new StudyNoteController());
      const openReport = (report: StudyRoomReportData) => void this.reports.push(report);
      return [registry.put(StudyRoomController, new StudyRoomController(openReport)), notes];
    });
  }

  get socket(): StudyRoomSocketService {
    return this.#scope.find(StudyRoomSocketService);
  }
}

const create = async (owner: Student, schedule = new StudySchedule(3, 2, 2), maxMembers = 3) => {
  const room = (await owner.session.createRoom({ name: null, maxMembers, schedule }))!;
  await expect.poll(() => owner.socket.isConnected).toBe(true);
  return room.roomId!;
};

const pause = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));

const snackbars = () => navigator.snackbars.map(({ title, message }) => `${title} ${message}`);

test('three students go from creation to one correct report each', async () => {
  const [owner, friend, late] = await Promise.all([1, 2, 3].map(Student.signIn));
  const roomId = await create(owner!);
  expect(await friend!.session.ensureRoomContext(roomId.toLowerCase())).toBe('joinedSuccessfully');
  await expect.poll(() => owner!.session.members.length).toBe(2);
  expect(await owner!.session.startRoom()).toBe(true);
  await expect.poll(() => friend!.session.currentRoom?.status).toBe(StudyRoomStatus.running);
  await expect.poll(() => friend!.session.localCurrentPhase).toBe(StudyPhase.focus);
  await late!.session.ensureRoomContext(roomId);
  await late!.session.checkAndSyncDoNotDisturbMode();

  expect(friend!.notes.sendNote('加油', owner!.session.currentUserId!)).toBe(true);
  await expect.poll(() => owner!.notes.receivedNotes.map(({ content }) => content)).toEqual(['加油']);
  await expect.poll(() => friend!.notes.noteQuota?.remaining).toBe(4);
  await expect.poll(() => friend!.session.localCurrentPhase).toBe(StudyPhase.shortBreak);
  await expect.poll(() => friend!.session.currentCycle).toBe(2);
  await expect.poll(() => friend!.notes.noteQuota).toMatchObject({ currentCycle: 2, remaining: 5 });

  for (const student of [owner!, friend!, late!]) {
    await expect.poll(() => student.reports).toMatchObject([{ isCompleted: true, memberCount: 3 }]);
    expect(student.doNotDisturb).toEqual(['start 8', 'complete']);
    expect(student.session.currentRoom).toBeNull();
  }
});

test('a student over whose phone the network was gone stands where the room does', async () => {
  const [owner, friend] = await Promise.all([1, 2].map(Student.signIn));
  const roomId = await create(owner!, new StudySchedule(60, 5, 1));
  await friend!.session.ensureRoomContext(roomId);
  await expect.poll(() => owner!.session.members.length).toBe(2);
  network.become('absent');
  await expect.poll(() => owner!.socket.isConnected).toBe(false);
  await behindTheirBacks(1, `${roomId}/start`);
  network.become('good');
  for (const student of [owner!, friend!]) {
    await expect.poll(() => student.session.currentRoom?.status).toBe(StudyRoomStatus.running);
    await expect.poll(() => student.doNotDisturb).toEqual(['start 60']);
  }

  // A student who leaves twice in a row gets one report; what the room says meanwhile makes no second one.
  const question = owner!.session.closeWithSession(navigator.dialog(() => null));
  const answer = navigator.sheet(() => null);
  const leaving = [1, 2].map(() => friend!.session.navigateToReportPage({ isCompleted: false }));
  await owner!.session.closeRoom();
  await Promise.all(leaving);
  await expect.poll(() => owner!.reports).toMatchObject([{ isCompleted: false }]);
  // What belongs to the room closes with it; what a tool has opened stays.
  expect([question.isOpen, answer.isOpen]).toEqual([false, true]);
  expect(friend!.reports).toMatchObject([{ isCompleted: false }]);
  expect(friend!.doNotDisturb).toEqual(['start 60', 'cancel']);
});

test('a farewell that arrives after the return does not take the seat; notes from before the return are there', async () => {
  const [owner, friend] = await Promise.all([1, 2].map(Student.signIn));
  const roomId = await create(owner!, new StudySchedule(60, 5, 1));
  await behindTheirBacks(2, `${roomId}/join`);
  await owner!.session.startRoom();
  await expect.poll(() => owner!.notes.canSendNote).toBe(true);
  owner!.notes.sendNote('你在吗', friend!.session.currentUserId!);
  await expect.poll(() => owner!.notes.noteQuota?.remaining).toBe(4);
  await friend!.session.ensureRoomContext(roomId);
  await expect.poll(() => friend!.notes.receivedNotes.map(({ content }) => content)).toEqual(['你在吗']);

  const joins = () => backend.controls.requests.filter(({ url }) => url.endsWith('/join')).length;
  const before = joins();
  await behindTheirBacks(2, `${roomId}/leave`);
  await expect.poll(joins).toBe(before + 1);
  await expect.poll(() => owner!.session.members.length).toBe(2);
});

/** What a student's earlier or other phone has asked for. */
async function behindTheirBacks(number: number, action: string): Promise<void> {
  const { accessToken } = backend.signIn(`1380013800${number}`).tokens;
  const headers = { authorization: `Bearer ${accessToken}`, 'content-type': 'application/json' };
  await fetch(`${backend.url}/api/study-rooms/${action}`, { method: 'POST', headers, body: '{}' });
}

test('a room that is closed, full or unknown turns away; typed nonsense leads to no other address', async () => {
  const [owner, friend] = await Promise.all([1, 2].map(Student.signIn));
  const roomId = await create(owner!, undefined, 2);
  for (const number of ['..', '../user/me', '', 'ZZZZZZ']) {
    expect(await friend!.session.ensureRoomContext(number)).toBe('joinFailed');
  }
  expect(backend.controls.requests.filter(({ url }) => url.includes('/user/me'))).toEqual([]);
  await owner!.session.closeRoom();
  await expect.poll(() => owner!.reports.length).toBe(1);
  expect(await friend!.session.ensureRoomContext(roomId)).toBe('joinFailed');
  expect(navigator.entries.at(-1)).toMatchObject({ kind: 'dialog' });
  expect(snackbars()).not.toContain('成功 已加入房间');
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
  const { roomId } = (await owner!.session.createRoom({ name: null, maxMembers: 3, schedule }))!;
  for (const friend of friends) expect(await friend.session.ensureRoomContext(roomId!)).toBe('joinedSuccessfully');
  await expect.poll(() => owner!.session.members.length, patience).toBe(3);
  const wasStarted = owner!.session.startRoom();
  await pause(2000);
  network.become('absent');
  await pause(2000);
  network.become('uneven');
  // An answer that was lost with the network is no failure of the room.
  if (!(await wasStarted)) await owner!.session.startRoom();

  const { port } = new URL(backend.url);
  await backend.close();
  await startBackend(Number(port));
  backend.settings.studyAbsenceSeconds = 60;
  network.become('good');
  const stands = () => students.map(({ session }) => [session.currentCycle, session.localCurrentPhase]);
  await expect.poll(stands, patience).toEqual(Array(3).fill([2, StudyPhase.focus]));
  network.become('uneven');
  for (const { reports, doNotDisturb, session } of students) {
    await expect.poll(() => reports, patience).toMatchObject([{ isCompleted: true, memberCount: 3 }]);
    expect(doNotDisturb).toEqual(['start 32', 'complete']);
    expect(session.currentRoom).toBeNull();
  }
  expect(navigator.entries).toEqual([]);
}, 150_000);
