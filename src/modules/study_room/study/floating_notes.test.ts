/*
 * Tests how FloatingNotes keeps in step with the notes that StudyNoteController holds. Notes enter
 * through the subject of a fake socket service, pass through the real StudyNoteController and are
 * read from `shown` as a list of ids. Reading a note is played by calling remove.
 */
import { Subject } from 'rxjs';
import { beforeEach, expect, test } from 'vitest';
import { registry } from '@/core/registry';
import { AuthController } from '@/modules/account/auth_controller';
import { type TestWorld, testWorld } from '@/testing/test_world';
import type { StudyNoteReceived } from '../service/study_events';
import { StudyNoteController } from '../service/study_note_controller';
import { StudyRoomApiService } from '../service/study_room_api_service';
import { StudyRoomSocketService } from '../service/study_room_socket_service';
import { FloatingNotes } from './floating_notes';

let world: TestWorld;
let floating: FloatingNotes;
const onNoteReceived = new Subject<StudyNoteReceived>();

beforeEach(async () => {
  world = await testWorld();
  world.put(StudyRoomApiService, {
    getNoteQuota: async () => ({ roomStatus: 'running', currentCycle: 1, remaining: 5 }),
  });
  world.put(AuthController, {});
  world.put(StudyRoomSocketService, {
    onNoteReceived,
    onNoteSent: new Subject(),
    onNoteFailed: new Subject(),
    onConnectionStatusChanged: new Subject(),
  });
  // The order counts: FloatingNotes looks up the StudyNoteController while it is constructed, so
  // that one has to be registered first.
  registry.put(StudyNoteController, new StudyNoteController(), { permanent: true });
  floating = registry.put(FloatingNotes, new FloatingNotes(), { permanent: true });
});

const receive = (noteId: string) =>
  onNoteReceived.next({ noteId, roomId: 'K7', timestamp: new Date(2027, 2, 1) } as StudyNoteReceived);
/**
 * The default is taken at each call, so it is the instance of the running test.
 */
const shown = ({ shown } = floating) => shown.map(({ note }) => note.noteId);

test('a note that came before the page lies on it', () => {
  receive('1');
  const page = new FloatingNotes();
  page.onInit();
  expect(shown(page)).toEqual(['1']);
});

test('three notes lie on the page; the one that a fourth pushed off comes back, one that was read does not', () => {
  // The second '2' adds nothing. The fourth note makes the list 1, 2, 3, 4, of which the last
  // three stay.
  for (const note of ['1', '2', '2', '3', '4']) receive(note);
  expect(shown()).toEqual(['2', '3', '4']);
  // The loop walks the array it began with, since remove puts a new one in its place. Note 1
  // returns only after 4 is gone: until then the newest that is left, 4, is already on the page.
  for (const note of floating.shown) floating.remove(note);
  expect(shown()).toEqual(['1']);
  floating.remove(floating.shown[0]!);
  expect(registry.find(StudyNoteController).receivedNotes).toEqual([]);
  // After a gap in the connection the backend sends it again.
  receive('1');
  expect(shown()).toEqual([]);
});

test('notes that the backend gives no id are read one by one, too', () => {
  for (let count = 1; count <= 2; count++) receive('');
  expect(shown()).toHaveLength(2);
  floating.remove(floating.shown[0]!);
  expect(shown()).toHaveLength(1);
  expect(registry.find(StudyNoteController).receivedNotes).toHaveLength(1);
});

test('what was not read when the application ended lies on the page of its room again, once', async () => {
  // The room is set before the notes come, as the unread ones are expected back under this room
  // only.
  await registry.find(StudyNoteController).setCurrentRoom('K7');
  for (const note of ['1', '2', '3']) receive(note);
  floating.remove(floating.shown[1]!);
  registry.find(StudyNoteController).onClose();

  const notes = world.put(StudyNoteController, new StudyNoteController()) as StudyNoteController;
  notes.onInit();
  // Another room comes first, to show that it gets none of the notes of K7.
  await notes.setCurrentRoom('K8');
  expect(notes.receivedNotes).toEqual([]);
  await notes.setCurrentRoom('K7');
  // Note 1 is still unread and arrives a second time; it must not lie there twice.
  receive('1');
  const page = new FloatingNotes();
  page.onInit();
  expect(shown(page)).toEqual(['1', '3']);
  // The restored timestamp has to be a Date again, as a text or a number would not be equal to it.
  expect(page.shown[0]!.note.timestamp).toEqual(new Date(2027, 2, 1));
});
