/*
 * Drives the subject management page in a real browser against working stores. The first test
 * holds a save open to see what a repeated Enter and a new name do meanwhile; the second makes
 * reading fail and then recover.
 */
import { expect, test, vi } from 'vitest';
import { page as screen, userEvent } from 'vitest/browser';
import { Draft } from '@/core/drafts';
import { navigator } from '@/core/navigator';
import { TagProvider } from '@/data/note/tag_provider';
import { TagController } from '@/data/tag_controller';
import { testScreen } from '@/testing/test_screen';
import { page } from './subject_tags_management_view';

test('of several new subjects each is added once, and only what was begun since stays in the field', async () => {
  const world = await testScreen({ stores: true, pages: { '/subject-tag-management': page } });
  const tags = world.find(TagController);
  await tags.loadTags();
  navigator.toNamed('/subject-tag-management');
  const field = screen.getByLabelText('新学科的名称');
  const store = world.find(TagProvider);
  // Bound before the spy takes its place, because calling store.saveTag inside the mock would call
  // the mock again.
  const saveTag = store.saveTag.bind(store);
  let goOn = () => {};
  const held = new Promise<void>((resolve) => {
    goOn = resolve;
  });
  vi.spyOn(store, 'saveTag').mockImplementation(async (tag) => {
    await held;
    return saveTag(tag);
  });
  await screen.getByRole('tab', { name: '自定义学科' }).click();
  await field.fill('日语');
  // The second Enter comes while the first save is still held, so it must not add 日语 twice.
  await userEvent.keyboard('{Enter}{Enter}');
  await field.fill('韩语');
  goOn();
  await expect.element(screen.getByText('标签添加成功')).toBeVisible();
  // 韩语 was typed during that save and needs an Enter of its own.
  await expect.element(field).toHaveValue('韩语');
  await userEvent.keyboard('{Enter}');
  await expect.element(field).toHaveValue('');
  const own = () => tags.subjectTags.filter(({ isSystem }) => !isSystem).map(({ name }) => name);
  expect(own()).toEqual(['日语', '韩语']);
  await field.fill('法');
  await field.fill('');
  expect(Draft.names('')).toEqual([]);
});

test('subjects that could not be read are read again, and are not called missing', async () => {
  const world = await testScreen({ stores: true, pages: { '/subject-tag-management': page } });
  world.expectedErrors = /加载标签失败/;
  const database = await world.find(TagProvider).ready;
  // Without its table the query fails, which must show a reading error and not an empty list.
  await database.execute('ALTER TABLE Tag RENAME TO Away');
  navigator.toNamed('/subject-tag-management');
  await expect.element(screen.getByText('标签没有读取成功')).toBeVisible();
  await database.execute('ALTER TABLE Away RENAME TO Tag');
  await screen.getByRole('button', { name: '重试' }).click();
  await expect.element(screen.getByText('语文')).toBeVisible();
});
