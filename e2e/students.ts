/*
 * Lets several students study in one process, without pages: their controllers and services are
 * the application's own, the backend is a real one on a data file in a temporary folder, and a
 * Network lies between. startStudents registers the hooks that make all this anew for each test.
 * After that, Student.signIn opens a registry scope per student and fills it, and the test acts
 * through the session. Requests that go straight to backend.url pass the Network by, which lets a
 * test do something behind a student's back even while the students are cut off.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, vi } from 'vitest';
import { AccountSession } from '@/core/account_session';
import { AppConfig } from '@/core/app_config';
import { navigator, type PageHandle } from '@/core/navigator';
import { ApiClient } from '@/core/network/api_client';
import { TokenManager } from '@/core/network/token_manager';
import { type RegistryScope, registry } from '@/core/registry';
import { StudySchedule } from '@/models/study_schedule';
import { AuthController } from '@/modules/account/auth_controller';
import { FocusAssistantController } from '@/modules/focus/focus_assistant_controller';
import { StudyNoteController } from '@/modules/study_room/service/study_note_controller';
import { StudyRoomApiService } from '@/modules/study_room/service/study_room_api_service';
import { StudyRoomAvatarService } from '@/modules/study_room/service/study_room_avatar_service';
import { StudyRoomSocketService } from '@/modules/study_room/service/study_room_socket_service';
import { type RoomJoinResult, StudyRoomController } from '@/modules/study_room/session/study_room_controller';
import type { StudyRoomReportData } from '@/modules/study_room/session/study_room_report_data';
import { Preferences } from '@/platform/preferences';
import { type TestWorld, testWorld } from '@/testing/test_world';
import { type Backend, createBackend } from '../server/backend';
import { hurry } from '../server/test_clock';
import { Network } from './network';

/**
 * Assigned anew for each test and by each startBackend. Importing files see the present one, but a
 * copy kept in a variable would go on pointing to the old backend.
 */
export let backend: Backend;
/** Between the backend and all students. */
export let network: Network;
export let world: TestWorld;
let folder: string;

/** It remembers what it knew before. A minute of the rooms' schedules lasts a second. */
export async function startBackend(port?: number): Promise<void> {
  // The same path for the whole test, which is how a backend started again finds the earlier data.
  const dataFile = join(folder, 'backend.sqlite');
  backend = await createBackend({ dataFile, studyMinuteSeconds: 1, studyAbsenceSeconds: 0.3, testControls: true });
  // The network is given the address once per test, so a restart in the middle has to pass the
  // port that the backend had before.
  await backend.listen(port);
}

/** For the top of a test file: study sessions without their pages, in a hurry. */
export function startStudents(): void {
  beforeEach(async () => {
    hurry(6);
    folder = await mkdtemp(join(tmpdir(), 'sessions-'));
    await startBackend();
    // Needs the backend's address, so the backend must already be listening.
    network = await Network.to(backend.url);
    // The network goes, rooms refuse, and the backend ends in the middle of requests: that is what these tests are about.
    const expectedErrors = /TransportError|ApiError|Socket(连接失败|业务错误)|Database already closed/;
    world = await testWorld({ stores: true, expectedErrors });
    // Each student has an assistant of their own.
    registry.remove(FocusAssistantController);
    // Node has no location. With this one, what the application asks of its own origin goes
    // through the network. It is set, like the environment below, before the configuration is
    // loaded.
    vi.stubGlobal('location', { origin: network.address });
    world.find(Preferences).setString('environment', 'development');
    await registry.put(AppConfig, AppConfig.instance, { permanent: true }).loadConfig();
  });
  afterEach(async () => {
    // From the outside inwards: the folder can go only when the backend has closed its data file.
    network.close();
    await backend.close();
    await rm(folder, { recursive: true });
  });
}

/** One student's session, with everything that belongs to a phone of their own. */
export class Student {
  /**
   * Filled by the session through openReport, in the order in which it opens them.
   */
  readonly reports: StudyRoomReportData[] = [];
  /**
   * The calls to the assistant in their order, as "start", "complete" and "cancel".
   */
  readonly doNotDisturb: string[] = [];
  /** Where the student is. */
  readonly page = { isOpen: true } as PageHandle;
  readonly session: StudyRoomController;
  readonly notes: StudyNoteController;
  readonly #scope: RegistryScope;

  /**
   * The way to make a student, since saving the tokens has to be awaited and a constructor cannot
   * wait. The number becomes the last digit of the phone number: 2 gives 13800138002.
   */
  static async signIn(number: number): Promise<Student> {
    const scope = registry.openScope(`student ${number}`);
    const { user, tokens: given } = backend.signIn(`1380013800${number}`);
    // Put inside the scope, so that the tokens of one student do not take the place of another's.
    const tokens = scope.run(() => registry.put(TokenManager, new TokenManager()));
    await tokens.saveTokens(given);
    return new Student(scope, user._id);
  }

  private constructor(scope: RegistryScope, id: string) {
    this.#scope = scope;
    // Plays the assistant: it notes what the session asks for and says yes to the start, but runs
    // no timer of its own.
    const focus = {
      startDoNotDisturbMode: async () => {
        this.doNotDisturb.push('start');
        return true;
      },
      limitSession: () => {},
      completeSession: async () => void this.doNotDisturb.push('complete'),
      cancelDurationAndMode: async () => void this.doNotDisturb.push('cancel'),
    };
    // Everything runs inside the scope, so that put and find mean this student's objects. What
    // others may look up is put first, and the two controllers come last.
    [this.session, this.notes] = scope.run(() => {
      const client = registry.put(ApiClient, new ApiClient());
      // Just enough of an account for a session: an id, and a yes to every permission. The cast
      // hides that all else is undefined.
      const account = { currentUser: { id }, checkPermissionSilently: async () => true };
      registry.put(AuthController, account as unknown as AuthController);
      const tokens = registry.find(TokenManager);
      registry.put(AccountSession, {
        // True at once while the token lasts; otherwise the result of a refresh, where a failure
        // becomes false instead of an exception.
        ensureTokenValidForStream: async () =>
          !tokens.isAccessTokenExpiringSoon || client.smartRefreshToken().catch(() => false),
        session: 0,
        signInAgain: async () => false,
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

  enter(roomId: string): Promise<RoomJoinResult> {
    return this.session.ensureRoomContext(roomId, this.page);
  }

  /** On another phone, as it were. */
  async endSignIn(): Promise<void> {
    // The tokens of this very session are ended at the backend, and the session itself is not
    // told. It still holds them and finds out by its next request.
    const headers = this.#scope.find(TokenManager).getAuthHeaders();
    await fetch(`${backend.url}/api/auth/logout`, { method: 'POST', headers, body: '{}' });
  }

  get socket(): StudyRoomSocketService {
    return this.#scope.find(StudyRoomSocketService);
  }
}

export const create = async (owner: Student, schedule = new StudySchedule(3, 2, 2), maxMembers = 3) => {
  // A room that was not created fails the test here or at roomId, before anything builds on it.
  const room = (await owner.session.createRoom({ name: null, maxMembers, schedule }, owner.page))!;
  // Returning earlier would let the next steps of a test happen before the owner can hear of them
  // through the socket.
  await expect.poll(() => owner.socket.isConnected).toBe(true);
  return room.roomId!;
};

export const pause = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));

export const snackbars = () => navigator.snackbars.map(({ title, message }) => `${title} ${message}`);

/** What a student's earlier or other phone has asked for. */
export async function behindTheirBacks(number: number, action: string): Promise<void> {
  // A sign-in apart from the student's session but for the same account, as the number is
  // completed in the same way as in signIn.
  const { accessToken } = backend.signIn(`1380013800${number}`).tokens;
  const headers = { authorization: `Bearer ${accessToken}`, 'content-type': 'application/json' };
  // The answer is not looked at: fetch does not throw on a refusal, so the effect has to be
  // checked by the test.
  await fetch(`${backend.url}/api/study-rooms/${action}`, { method: 'POST', headers, body: '{}' });
}
