import { observable, runInAction } from 'mobx';
import { expect, test } from 'vitest';
import { ApiClient } from '@/core/network/api_client';
import { registry } from '@/core/registry';
import { AuthController } from '@/modules/account/auth_controller';
import { testWorld } from '@/testing/test_world';
import { StudyRoomApiService } from '../service/study_room_api_service';
import { StudyRoomProvider } from '../service/study_room_provider';
import { ActiveRooms } from './active_rooms';

const schedule = { focusMinutes: 25, breakMinutes: 5, cycles: 1 };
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
  const world = await testWorld({ stores: true, expectedErrors: /跳过无法读取|获取自习室列表/ });
  registry.find(StudyRoomProvider);
  const account = observable({
    currentUser: { id: 'me' } as { id: string } | null,
    isRestoring: false,
    checkPermissionSilently: async () => true,
  });
  world.put(AuthController, account as unknown as AuthController);
  const list = [
    room('A', 1),
    room('B', 4, { status: 'running' }),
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
  expect(await shown()).toEqual(['B', 'D', 'E']);
  client.get = () => Promise.reject(new Error('no network'));
  // They are stored behind the answer.
  await expect.poll(shown).toHaveLength(3);
  runInAction(() => Object.assign(account, { currentUser: null, isRestoring: true }));
  const afterStart = shown();
  runInAction(() => Object.assign(account, { currentUser: { id: 'me' }, isRestoring: false }));
  expect(await afterStart).toHaveLength(3);
});
