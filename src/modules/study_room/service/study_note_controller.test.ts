import { Subject } from 'rxjs';
import { expect, test } from 'vitest';
import { registry } from '@/core/registry';
import type { ValueMap } from '@/models/map_values';
import { AuthController } from '@/modules/account/auth_controller';
import { testWorld } from '@/testing/test_world';
import type { StudyNoteSent } from './study_events';
import { StudyNoteController } from './study_note_controller';
import { StudyRoomApiService } from './study_room_api_service';
import { StudyRoomSocketService } from './study_room_socket_service';

test('an older word of the backend never takes the place of a newer one', async () => {
  const world = await testWorld();
  const onNoteSent = new Subject<StudyNoteSent>();
  const others = {
    onNoteReceived: new Subject(),
    onNoteFailed: new Subject(),
    onConnectionStatusChanged: new Subject(),
  };
  world.put(StudyRoomSocketService, { onNoteSent, ...others } as object);
  world.put(AuthController, {});
  const answers: ((quota: ValueMap) => void)[] = [];
  world.put(StudyRoomApiService, { getNoteQuota: () => new Promise((resolve) => answers.push(resolve)) });
  const notes = registry.put(StudyNoteController, new StudyNoteController(), { permanent: true });
  const quota = (remaining: number) => ({ roomStatus: 'running', currentCycle: 1, remaining });

  const entering = notes.setCurrentRoom('K7');
  answers[0]!(quota(2));
  await entering;
  const afterGap = notes.loadNoteQuota();
  onNoteSent.next({ remaining: 1 } as StudyNoteSent);
  answers[1]!(quota(2));
  await afterGap;
  expect(notes.noteQuota?.remaining).toBe(1);

  onNoteSent.next({ remaining: 0 } as StudyNoteSent);
  expect(notes.canSendNote).toBe(false);
  void notes.beginCycle();
  expect(notes.canSendNote).toBe(true);
});
