import { registry } from '@/core/registry';
import { NoteProvider } from '@/data/note/note_provider';
import { TagProvider } from '@/data/note/tag_provider';
import type { TagModel } from '@/models/tag_model';
import { DatabaseFactory } from '@/platform/database/database';
import { createMemoryDatabaseFactory } from '@/platform/database/node_database';

/** What stores stand on. The main database is open afterwards, as when a student begins. */
export async function prepareStores(): Promise<void> {
  registry.put(DatabaseFactory, createMemoryDatabaseFactory(), { permanent: true });
  await registry.find(NoteProvider).ready;
}

/** The predefined subjects and levels of mastery by their names. */
export async function storedTags(): Promise<Record<string, TagModel>> {
  const tags = await registry.find(TagProvider).getTags();
  return Object.fromEntries(tags.map((tag) => [tag.name, tag]));
}
