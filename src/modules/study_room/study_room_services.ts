import { registry } from '@/core/registry';
import { ensureStore } from '@/data/stores';
import { StudyRoomProvider } from '@/data/study_room/study_room_provider';
import { openReport } from './report/open_report';
import { StudyNoteController } from './service/study_note_controller';
import { StudyRoomApiService } from './service/study_room_api_service';
import { StudyRoomAvatarService } from './service/study_room_avatar_service';
import { StudyRoomSocketService } from './service/study_room_socket_service';
import { StudyRoomController } from './session/study_room_controller';

/**
 * Each page of the study rooms calls this in its binding: they all share one session, which ends with the last of them.
 * What the phone remembers of rooms and avatar stays.
 */
export function registerStudyRoomServices(): void {
  ensureStore(StudyRoomProvider);
  registry.ensure(StudyRoomAvatarService, () => new StudyRoomAvatarService(), { permanent: true });
  const shared = { recreatable: true };
  registry.lazyPut(StudyRoomApiService, () => new StudyRoomApiService(), shared);
  registry.lazyPut(StudyRoomSocketService, () => new StudyRoomSocketService(), shared);
  registry.lazyPut(StudyNoteController, () => new StudyNoteController(), shared);
  registry.lazyPut(StudyRoomController, () => new StudyRoomController(openReport), shared);
}
