/*
 * Runs `StudyRoomProvider` against the database that `testWorld` sets up, and checks what its
 * readers return after writes that succeed and one that fails.
 */
import { expect, test } from 'vitest';
import { registry } from '@/core/registry';
import { StudyMemberModel } from '@/models/study_member_model';
import { StudyRoomModel } from '@/models/study_room_model';
import { testWorld } from '@/testing/test_world';
import { StudyRoomProvider } from './study_room_provider';

const schedule = { focusMinutes: 25, breakMinutes: 5, cycles: 2 };
const room = (roomId: string, ownerId: string | null) =>
  StudyRoomModel.fromJson({ roomId, name: roomId, ownerId, schedule });

test("a student's list holds own and joined rooms once each, as last saved, and follows what is written", async () => {
  await testWorld({ stores: true });
  const store = registry.find(StudyRoomProvider);
  const lists: string[][] = [];
  const follow = store.onMyRooms('u1').subscribe((rooms) => lists.push(rooms.map(({ name }) => name)));
  // Within one call each room is stamped a millisecond earlier than the one before, so A precedes
  // C. B belongs to another student and must not appear.
  await store.saveRooms([room('A', 'u1'), room('B', 'u2'), room('C', null)]);
  // C has two records for the same student, yet must be listed once.
  await store.saveMembers([
    new StudyMemberModel({ roomId: 'A', userId: 'u1' }),
    new StudyMemberModel({ roomId: 'C', userId: 'u1' }),
    new StudyMemberModel({ roomId: 'C', userId: 'u1', nickname: '小明' }),
  ]);
  await expect.poll(() => lists.at(-1)).toEqual(['A', 'C']);
  // Order rests on millisecond stamps; without a pause C could get the same one as A.
  await new Promise((resolve) => setTimeout(resolve, 5));
  await store.saveRoom(room('C', null));
  await expect.poll(() => lists.at(-1)).toEqual(['C', 'A']);
  follow.unsubscribe();
});

test('a phone that is full stores nothing and stops nobody', async () => {
  await testWorld({ stores: true, expectedErrors: /保存自习室失败/ });
  const store = registry.find(StudyRoomProvider);
  await store.saveRoom(room('A', 'u1'));
  // Aborts every later insert into the table, while A is already stored.
  await (await store.ready).execute(
    "CREATE TRIGGER full BEFORE INSERT ON study_rooms BEGIN SELECT RAISE(ABORT, 'full'); END",
  );
  // Must resolve although its insert is aborted.
  await store.saveRoom(room('B', 'u1'));
  expect((await store.getMyRooms('u1')).map(({ roomId }) => roomId)).toEqual(['A']);
});
