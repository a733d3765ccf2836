import { ChatHistoryStore } from '@/ai/chat_history_store';
import { EventService } from '@/core/event_service';
import { registry } from '@/core/registry';
import { DbHistoryProvider } from '@/data/chat/db_history_provider';
import { FocusLogProvider } from '@/data/focus/focus_log_provider';
import { FocusSettingsProvider } from '@/data/focus/focus_settings_provider';
import { NoteProvider } from '@/data/note/note_provider';
import { TagProvider } from '@/data/note/tag_provider';
import { MemoryHealthProvider } from '@/data/review/memory_health_provider';
import { ReviewService } from '@/data/review/review_service';
import { commonStores, ensureStore } from '@/data/stores';
import { TagController } from '@/data/tag_controller';
import type { TagModel } from '@/models/tag_model';
import { FocusAssistantController } from '@/modules/focus/focus_assistant_controller';
import { DatabaseFactory } from '@/platform/database/database';
import { createMemoryDatabaseFactory } from '@/platform/database/node_database';

const permanent = { permanent: true };

/** The common stores, and what many tests need on top. The main database is open afterwards, as when a student begins. */
export async function registerStores(): Promise<void> {
  registry.put(DatabaseFactory, createMemoryDatabaseFactory(), permanent);
  for (const store of commonStores) ensureStore(store);
  registry.put(ReviewService, new ReviewService(registry.find(MemoryHealthProvider)), permanent);
  registry.lazyPut(TagController, () => new TagController(registry.find(TagProvider)), { recreatable: true });
  const [logs, settings] = [ensureStore(FocusLogProvider), ensureStore(FocusSettingsProvider)];
  registry.lazyPut(FocusAssistantController, () => new FocusAssistantController(logs, settings), { recreatable: true });
  registry.put(ChatHistoryStore, ensureStore(DbHistoryProvider), permanent);
  registry.put(EventService, new EventService(), permanent);
  await registry.find(NoteProvider).ready;
}

/** The predefined subjects and levels of mastery by their names. */
export async function storedTags(): Promise<Record<string, TagModel>> {
  const tags = await registry.find(TagProvider).getTags();
  return Object.fromEntries(tags.map((tag) => [tag.name, tag]));
}
