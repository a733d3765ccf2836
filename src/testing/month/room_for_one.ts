/*
 * Opens a study room for one without a backend and hands back the means to leave it and to get its
 * report. leaveAlone() first puts silent services into the world, and the pages of the test must
 * include roomPages, whose binding makes the controller that leave() looks up. After
 * enterRoomForOne() the caller lets time pass, leaves or waits for the end, and then asks for the
 * report, which also closes the pages.
 */
import { NEVER } from 'rxjs';
import { expect, vi } from 'vitest';
import { navigator, type OverlayHandle, type PageDefinition, type PageOf } from '@/core/navigator';
import { ApiClient } from '@/core/network/api_client';
import { TokenManager } from '@/core/network/token_manager';
import { registry } from '@/core/registry';
import { StudyRoomModel } from '@/models/study_room_model';
import { StudySchedule } from '@/models/study_schedule';
import { AuthController } from '@/modules/account/auth_controller';
import { StudyNoteController } from '@/modules/study_room/service/study_note_controller';
import { StudyRoomApiService } from '@/modules/study_room/service/study_room_api_service';
import { StudyRoomSocketService } from '@/modules/study_room/service/study_room_socket_service';
import { StudyRoomController } from '@/modules/study_room/session/study_room_controller';
import type { StudyRoomReportData } from '@/modules/study_room/session/study_room_report_data';
import { SoloStudyController } from '@/modules/study_room/solo/solo_study_controller';
import type { TestWorld } from '../test_world';

const route = '/study-room/solo-study/:roomId';

/** The page of such a room, but for what it shows. */
export const roomPages = {
  [route]: {
    view: () => null,
    binding: (page) => void registry.put(SoloStudyController, new SoloStudyController(page)),
  } satisfies PageDefinition<PageOf<typeof route>>,
};

/** A student without a sign-in, whose backend says nothing by itself. */
export function leaveAlone(world: TestWorld): void {
  world.put(ApiClient, {});
  world.put(TokenManager, { isLoggedIn: true });
  world.put(AuthController, { isLoggedIn: false, currentUser: null });
  world.put(StudyNoteController, {});
  // NEVER neither emits nor completes, so subscribers stay subscribed and hear nothing.
  world.put(StudyRoomSocketService, {
    onConnectionStatusChanged: NEVER as never,
    onRoomStatusChanged: NEVER as never,
    onMemberEvent: NEVER as never,
    onTimerEvent: NEVER as never,
    disconnect: () => {},
    leaveRoom: () => {},
  });
}

/** Enters a study room of 25 minutes for one student. Its report comes when it is over, or when they leave. */
export async function enterRoomForOne(world: TestWorld, roomId: string) {
  const schedule = new StudySchedule(25, 5, 1);
  const fields = { roomId, name: '单人自习室', status: 'running', maxMembers: 1, schedule: { ...schedule } };
  const room = StudyRoomModel.fromJson({ ...fields, createdAt: world.now!.toISOString() });
  world.put(StudyRoomApiService, {
    createStudyRoom: async () => room,
    startStudyRoom: async () => room,
    closeStudyRoom: async () => room,
    leaveStudyRoom: async () => {},
    joinStudyRoom: async () => ({}) as never,
  });
  // Filled by the callback of the session; null means that the session isn't over yet.
  let report: StudyRoomReportData | null = null;
  const session = new StudyRoomController((made) => {
    report = made;
  });
  world.put(StudyRoomController, session);
  const hall = navigator.to({ view: () => null }, { duration: 0 });
  await session.createRoom({ name: room.name, maxMembers: 1, schedule }, hall);
  const page = navigator.toNamed(`/study-room/solo-study/${roomId}`, { duration: 0 });
  // Returns only once do-not-disturb is on, so that the time the caller lets pass falls into a
  // running session.
  await vi.waitFor(() => expect(session.doNotDisturb.isActive).toBe(true));
  return {
    async leave(): Promise<void> {
      // Not awaited yet: leaving waits for an answer to the overlay that it opens. It has to be
      // closed with true first, or both would wait for each other.
      const leaving = page.scope.find(SoloStudyController).leave();
      await vi.waitFor(() => expect(navigator.entries.at(-1)).not.toBe(navigator.topPage));
      (navigator.entries.at(-1) as OverlayHandle).close(true);
      await leaving;
    },
    async report(): Promise<StudyRoomReportData> {
      // Never fulfilled unless the time has run out or leave() was called before. The pages close
      // in reverse order of their opening.
      await vi.waitFor(() => expect(report).not.toBeNull());
      page.close();
      hall.close();
      return report!;
    },
  };
}
