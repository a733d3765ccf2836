/*
 * Runs UserProvider against a database in memory and a mocked backend. Each test gets a new store,
 * while the two api mocks are shared and answer with success unless a test queues another answer
 * for one call. The tests read the table directly where the stored row matters, and otherwise go
 * through the provider's own methods.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { ApiClient } from '@/core/network/api_client';
import { ApiResponse } from '@/core/network/api_response';
import { UserModel } from '@/models/user_model';
import { createMemoryDatabaseFactory } from '@/platform/database/node_database';
import { testWorld } from '@/testing/test_world';
import { UserProvider } from './user_provider';

const ming = new UserModel({ id: 'ming', phone: '13800138000', nickname: '小明', avatar: 'default_avatar' });
const hong = new UserModel({ id: 'hong', phone: '13900139000', nickname: '小红' });

const api = {
  getCurrentUser: vi.fn(async () => ApiResponse.success(ming)),
  updateProfile: vi.fn(async () => ApiResponse.success(ming)),
};
let store: UserProvider;

beforeEach(async () => {
  await testWorld({ expectedErrors: /用户不存在/ });
  // The api is passed in, so the provider doesn't look for one in the registry. The cast is needed
  // because the object has only the two methods that the provider calls.
  store = new UserProvider(createMemoryDatabaseFactory(), api as unknown as ApiClient);
});

const rows = async () => (await store.ready).query('User', { orderBy: 'id' });

test('the last to sign in is the current student, whichever form the times have', async () => {
  // Times without a "Z" are read in the local zone, so the zone is fixed before any of them is
  // written or compared.
  vi.stubEnv('TZ', 'Asia/Shanghai');
  await store.saveUser(new UserModel({ ...ming, lastLoginAt: new Date(2027, 2, 1, 18, 0) }));
  await store.saveUser(hong);
  // Writes the column directly, because saveUser would turn a given time into the form with a "Z".
  const signIn = (id: string, time: string) =>
    store.ready.then((database) =>
      database.update('User', { last_login_at: time }, { where: 'id = ?', whereArgs: [id] }),
    );
  await signIn('ming', '2027-03-01T18:00:00.000');
  // This is 18:00:01 in Shanghai, one second after the other sign-in. Compared as texts, "T18"
  // would come after "T10" and the wrong student would be current.
  await signIn('hong', '2027-03-01T10:00:01.000Z');
  expect(await store.getCurrentUser()).toMatchObject({ id: 'hong', lastLoginAt: new Date(2027, 2, 1, 18, 0, 1) });
  await signIn('ming', '2027-03-01T18:00:02.000');
  expect((await store.getCurrentUser())?.id).toBe('ming');
});

test('one record for each phone; watchers hear of every change', async () => {
  const seen: (string | null)[] = [];
  const watching = store.onCurrentUser().subscribe((user) => seen.push(user?.id ?? null));
  // The first null must arrive before anything is saved; otherwise the first read could already
  // find the student.
  await vi.waitFor(() => expect(seen).toEqual([null]));
  await store.saveUser(ming);
  await vi.waitFor(() => expect(seen).toEqual([null, 'ming']));
  // A new id with the same phone replaces the old row, which is why one row remains below.
  await store.saveUser(new UserModel({ ...ming, id: 'ming 2' }));
  await vi.waitFor(() => expect(seen.at(-1)).toBe('ming 2'));
  watching.unsubscribe();
  expect(await rows()).toHaveLength(1);
});

test('a change is marked as synced once the backend has taken it', async () => {
  // The write throws when no row was updated, and so the backend is never reached.
  await expect(store.updateUser(ming)).rejects.toThrow('用户不存在');
  expect(api.updateProfile).not.toHaveBeenCalled();
  await store.saveUser(ming);
  // A refusal by the backend doesn't make updateUser fail: the new nickname stays stored with
  // is_synced 0, and the next successful update sets it to 1.
  api.updateProfile.mockResolvedValueOnce(ApiResponse.error('维护中'));
  await store.updateUser(new UserModel({ ...ming, nickname: '明明' }));
  expect(await rows()).toMatchObject([{ nickname: '明明', is_synced: 0 }]);
  await store.updateUser(ming);
  expect(await rows()).toMatchObject([{ nickname: '小明', is_synced: 1 }]);
});

test('an answer that comes after a change or the sign-out, or to another student, is dropped', async () => {
  const newer = new UserModel({ ...ming, nickname: '新名字' });
  await store.saveUser(ming);
  // First the plain case: nothing changes during the request, so the answer is stored.
  api.getCurrentUser.mockResolvedValueOnce(ApiResponse.success(newer));
  expect(await store.syncUserFromBackend()).toMatchObject({ nickname: '新名字' });

  // The mock changes the record while the request is under way, between the provider's two reads
  // of the current student. The nickname was "新名字" before and is "小明" after, so the answer is
  // dropped.
  api.getCurrentUser.mockImplementationOnce(async () => {
    await store.updateUser(ming);
    return ApiResponse.success(newer);
  });
  expect(await store.syncUserFromBackend()).toBeNull();
  expect(await rows()).toMatchObject([{ nickname: '小明' }]);

  // After the deletion the second read finds no student, so the answer must not bring the record
  // back.
  api.getCurrentUser.mockImplementationOnce(async () => {
    await store.deleteUser('ming');
    return ApiResponse.success(ming);
  });
  expect(await store.syncUserFromBackend()).toBeNull();
  expect(await rows()).toEqual([]);

  // The step before left the table empty, so a student has to be signed in again before another
  // takes the place.
  await store.saveUser(ming);
  api.getCurrentUser.mockImplementationOnce(async () => {
    await store.deleteUser('ming');
    await store.saveUser(hong);
    return ApiResponse.success(ming);
  });
  expect(await store.syncUserFromBackend()).toBeNull();
  expect(await rows()).toMatchObject([{ id: 'hong' }]);
});
