/*
 * Checks how ActiveRooms chooses between the backend's answer and the rooms stored on the phone,
 * and what it shows of either. The first test lets the real StudyRoomApiService and
 * StudyRoomProvider work behind a fake ApiClient, then takes away the network, the user and
 * finally the time. The second replaces the service itself, so that each request stays open until
 * the test answers it. In both, the fakes must be registered before ActiveRooms is created,
 * because its fields look them up at once.
 */
import { observable, runInAction } from 'mobx';
import { expect, test, vi } from 'vitest';
import { ApiClient } from '@/core/network/api_client';
import { registry } from '@/core/registry';
import { StudyRoomModel } from '@/models/study_room_model';
import { AuthController } from '@/modules/account/auth_controller';
import { testWorld } from '@/testing/test_world';
import { StudyRoomApiService } from '../service/study_room_api_service';
import { StudyRoomProvider } from '../service/study_room_provider';
import { ActiveRooms } from './active_rooms';

const schedule = { focusMinutes: 25, breakMinutes: 5, cycles: 1 };
/**
 * The minute has to be a single digit, as a zero is put before it. What is given in fields wins
 * over the defaults.
 */
const room = (roomId: string, minute: number, fields: object = {}) => ({
  roomId,
  name: roomId,
  ownerId: 'me',
  maxMembers: 3,
  status: 'waiting',
  updatedAt: `2027-01-01T08:0${minute}:00Z`,
  schedule,
  ...fields,
});

test('the hall offers the three newest open rooms, also without an answer, right after a start and beside a broken one', async () => {
  const now = new Date('2027-01-01T08:10:00Z');
  const world = await testWorld({ stores: true, now, expectedErrors: /跳过无法读取|获取自习室列表/ });
  registry.find(StudyRoomProvider);
  // Observable, because ActiveRooms waits with when() for isRestoring to turn false; a change to a
  // plain object would not wake it.
  const account = observable({
    currentUser: { id: 'me' } as { id: string } | null,
    isRestoring: false,
    checkPermissionSilently: async () => true,
  });
  world.put(AuthController, account as unknown as AuthController);
  const list = [
    room('A', 1),
    room('B', 4, { status: 'running', startedAt: '2027-01-01T08:00:00Z' }),
    room('C', 5, { schedule: null }),
    // Joined on another phone.
    room('D', 3, { ownerId: 'friend' }),
    room('alone', 6, { maxMembers: 1 }),
    room('over', 7, { status: 'finished' }),
    room('E', 2),
  ];
  const client = world.put(ApiClient, { get: async () => ({ status: 200, data: { success: true, data: list } }) });
  registry.put(StudyRoomApiService, new StudyRoomApiService(), { permanent: true });
  const rooms = new ActiveRooms();
  const shown = async () => {
    await rooms.refreshActiveRooms();
    return rooms.activeRooms.map(({ name }) => name);
  };
  // C has no readable schedule, "alone" is not shared and "over" has ended. That leaves B, D, E
  // and A with minutes 4, 3, 2 and 1, and A falls to the limit of three.
  expect(await shown()).toEqual(['B', 'D', 'E']);
  expect(rooms.hasFailed).toBe(false);
  client.get = () => Promise.reject(new Error('no network'));
  // They are stored behind the answer.
  await expect.poll(shown).toHaveLength(3);
  expect(rooms.hasFailed).toBe(true);
  runInAction(() => Object.assign(account, { currentUser: null, isRestoring: true }));
  const afterStart = shown();
  // Both fields change in one action. If isRestoring turned false first, the waiting read would go
  // on without a user and show nothing.
  runInAction(() => Object.assign(account, { currentUser: { id: 'me' }, isRestoring: false }));
  expect(await afterStart).toHaveLength(3);

  // Each room comes to its end, also when nobody tells the phone.
  world.passTime(20 * 60_000);
  // It is 08:30 now, and B has been running since 08:00 with a single focus time of 25 minutes.
  // The others are still waiting, and those last 24 hours from their latest update.
  expect(await shown()).not.toContain('B');
  world.passTime(14 * 86_400_000);
  expect(await shown()).toEqual([]);
});

test('a late answer is shown unless the student has asked anew, and its rooms stay with who asked', async () => {
  const world = await testWorld({ stores: true });
  const store = registry.find(StudyRoomProvider);
  const account = { currentUser: { id: 'me' }, isRestoring: false } as unknown as AuthController;
  world.put(AuthController, account);
  // Holds the resolver of each request in the order of asking, so answers can come late or in
  // another order.
  const answers: ((rooms: StudyRoomModel[]) => void)[] = [];
  world.put(StudyRoomApiService, { getMyStudyRooms: () => new Promise((resolve) => answers.push(resolve)) });
  vi.useFakeTimers();
  const rooms = new ActiveRooms();
  const shown = () => [rooms.hasFailed, ...rooms.activeRooms.map(({ name }) => name)];
  const ask = async () => {
    const asking = rooms.refreshActiveRooms();
    // Longer than the 5000 ms that ActiveRooms waits, so this request ends with the stored rooms
    // before its answer is there.
    await vi.advanceTimersByTimeAsync(6000);
    await asking;
  };
  const answer = async (index: number, name: string) => {
    answers[index]!([StudyRoomModel.fromJson(room(name, 1))]);
    await vi.advanceTimersByTimeAsync(0);
  };
  await ask();
  await answer(0, 'late');
  expect(shown()).toEqual([false, 'late']);

  await ask();
  const asking = rooms.refreshActiveRooms();
  await answer(2, 'new');
  await asking;
  Object.assign(account, { currentUser: { id: 'next' } });
  // Request 1 is no longer the latest, so its rooms are not shown. They are still saved, but for
  // "me", whose id was read when the request began, not for "next".
  await answer(1, 'old');
  expect(shown()).toEqual([false, 'new']);
  vi.useRealTimers();
  expect(await store.getMyRooms('next')).toEqual([]);
});
