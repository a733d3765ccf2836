import { beforeEach, expect, test, vi } from 'vitest';
import type { TagModel } from '@/models/tag_model';
import { testWorld } from '@/testing/test_world';
import { TagProvider } from './note/tag_provider';
import { TagController } from './tag_controller';

let store: TagProvider;
let controller: TagController;

beforeEach(async () => {
  const world = await testWorld({ stores: true, expectedErrors: /UNIQUE constraint/ });
  store = world.find(TagProvider);
  controller = world.put(TagController, new TagController(store));
  await vi.waitFor(() => expect(controller.allTags).not.toEqual([]));
});

const names = (tags: readonly TagModel[]) => tags.map((tag) => tag.name).join(' ');
const tag = (name: string) => controller.allTags.find((candidate) => candidate.name === name)!;

test('a subject is added once; a taken name changes nothing', async () => {
  expect(names(controller.masteryTags)).toBe('不懂 需加强 已掌握');
  const before = tag('历史');
  expect(await controller.addTag('历史')).toBeNull();
  expect(await store.getTag(before.id!)).toEqual(before);

  const added = await controller.addTag('日语');
  expect(added).toEqual(await store.getTag(added!.id!));
  expect(names(controller.subjectTags)).toMatch(/^语文 .*其它 日语$/);
  const later = await store.saveTag(added!);
  expect([later.id, later.createdAt]).toEqual([added!.id, added!.createdAt]);
});

test('one subject and one mastery level are selected at a time, in bulk several', () => {
  for (const name of ['数学', '物理', '不懂', '已掌握']) controller.toggleTag(tag(name));
  expect(names(controller.selectedTags)).toBe('物理 已掌握');
  controller.toggleTag(tag('物理'));
  expect(controller.selectedSubjectTag).toBeNull();

  const three = [tag('数学'), tag('物理'), tag('已掌握')];
  controller.toggleCategoryTags(three);
  expect(names(controller.selectedTags)).toBe('已掌握 数学 物理');
  controller.toggleCategoryTags(three);
  expect(names(controller.selectedTags)).toBe('');
});

test('deleting spares system tags and ends the selection of the others', async () => {
  const database = await store.ready;
  const added = (await controller.addTag('日语'))!;
  await database.insert('NoteTag', { note_id: 1, tag_id: added.id });
  controller.selectTag(added);
  await controller.deleteSelectedTags([tag('数学'), added]);
  expect(controller.subjectTags).toHaveLength(11);
  expect([controller.selectedTags, controller.selectedSubjectTag]).toEqual([[], null]);
  expect(await database.query('NoteTag')).toEqual([]);
});
