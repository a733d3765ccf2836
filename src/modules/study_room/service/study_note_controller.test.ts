import { Subject } from 'rxjs';
import { beforeEach, expect, test } from 'vitest';
import type { ValueMap } from '@/models/map_values';
import { AuthController } from '@/modules/account/auth_controller';
import { type TestWorld, testWorld } from '@/testing/test_world';
import type { StudyNoteReceived, StudyNoteSent } from './study_events';
import { StudyNoteController } from './study_note_controller';
import { StudyRoomApiService } from './study_room_api_service';
import { StudyRoomSocketService } from './study_room_socket_service';

const onNoteReceived = new Subject<StudyNoteReceived>();
const onNoteSent = new Subject<StudyNoteSent>();
let world: TestWorld;

beforeEach(async () => {
  world = await testWorld();
  const others = { onNoteFailed: new Subject(), onConnectionStatusChanged: new Subject() };
  world.put(StudyRoomSocketService, { onNoteReceived, onNoteSent, ...others } as object);
  world.put(AuthController, {});
});

const open = () => world.put(StudyNoteController, new StudyNoteController());

test('an older word of the backend never takes the place of a newer one', async () => {
  const answers: ((quota: ValueMap) => void)[] = [];
  world.put(StudyRoomApiService, { getNoteQuota: () => new Promise((resolve) => answers.push(resolve)) });
  const notes = open();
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

test('unread notes wait for the student to come back to their room, whatever arrives in another one', () => {
  world.put(StudyRoomApiService, { getNoteQuota: () => new Promise(() => {}) });
  const enter = (roomId: string) => {
    const notes = open();
    void notes.setCurrentRoom(roomId);
    return notes;
  };
  for (const roomId of ['K7', 'K8']) {
    enter(roomId);
    onNoteReceived.next({ noteId: roomId, roomId, timestamp: new Date() } as StudyNoteReceived);
  }
  const notes = enter('K7');
  expect(notes.receivedNotes).toMatchObject([{ noteId: 'K7' }]);
  notes.takeOut(notes.receivedNotes);
  expect(enter('K7').receivedNotes).toEqual([]);
  expect(enter('K8').receivedNotes).toMatchObject([{ noteId: 'K8' }]);
});
