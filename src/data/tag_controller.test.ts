/*
 * Exercises the tag controller together with the real store and its database. Each test starts
 * once the stored tags have arrived, and then compares what the controller shows with what the
 * store holds after adding or deleting.
 */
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
  // The tags are read asynchronously, and `tag` below finds nothing until they are there.
  await vi.waitFor(() => expect(controller.allTags).not.toEqual([]));
});

const names = (tags: readonly TagModel[]) => tags.map((tag) => tag.name).join(' ');
const tag = (name: string) => controller.allTags.find((candidate) => candidate.name === name)!;

test('a subject is added once; a taken name changes nothing', async () => {
  expect(names(controller.masteryTags)).toBe('不懂 需加强 已掌握');
  const before = tag('历史');
  for (const name of ['历史', '历\u200B史']) expect(await controller.addTag(name)).toBeNull();
  expect(await store.getTag(before.id!)).toEqual(before);

  // Set after the refused names, the spy counts just the reading that follows the save.
  const reads = vi.spyOn(store, 'getTags');
  const added = await controller.addTag('日语');
  expect(reads).toHaveBeenCalledOnce();
  expect(added).toEqual(await store.getTag(added!.id!));
  expect(names(controller.subjectTags)).toMatch(/^语文 .*其它 日语$/);
  // Saving a tag that has an id updates it: neither the id nor the time of creation may change.
  const later = await store.saveTag(added!);
  expect([later.id, later.createdAt]).toEqual([added!.id, added!.createdAt]);
});

test('deleting spares system tags and takes the others from their notes', async () => {
  const database = await store.ready;
  const added = (await controller.addTag('日语'))!;
  await database.insert('NoteTag', { note_id: 1, tag_id: added.id });
  // 数学 is a system tag and is filtered out, so the store is asked to delete 日语 alone. The link to
  // note 1 must go with it.
  await controller.deleteSelectedTags([tag('数学'), added]);
  expect(controller.subjectTags).toHaveLength(11);
  expect(await database.query('NoteTag')).toEqual([]);
});
