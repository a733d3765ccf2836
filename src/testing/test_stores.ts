import { ChatHistoryStore } from '@/ai/chat_history_store';
import { EventService } from '@/core/event_service';
import { registry } from '@/core/registry';
import { DbHistoryProvider } from '@/data/chat/db_history_provider';
import { FocusLogProvider } from '@/data/focus/focus_log_provider';
import { FocusSettingsProvider } from '@/data/focus/focus_settings_provider';
import { NoteGroupProvider } from '@/data/group/note_group_provider';
import { NoteProvider } from '@/data/note/note_provider';
import { TagProvider } from '@/data/note/tag_provider';
import { MemoryHealthProvider } from '@/data/review/memory_health_provider';
import { ReviewService } from '@/data/review/review_service';
import { FlashcardProvider } from '@/data/supplement/flashcard_provider';
import { MistakeBookProvider } from '@/data/supplement/mistake_book_provider';
import { NoteSupplementProvider } from '@/data/supplement/note_supplement_provider';
import { TagController } from '@/data/tag_controller';
import type { TagModel } from '@/models/tag_model';
import { FocusAssistantController } from '@/modules/focus/focus_assistant_controller';
import { DatabaseFactory } from '@/platform/database/database';
import { createMemoryDatabaseFactory } from '@/platform/database/node_database';
import { AppFiles } from '@/platform/files';

const permanent = { permanent: true };

/** The one place where tests make stores. The main database is open afterwards, as it is when a student begins. */
export async function registerStores(): Promise<void> {
  const factory = registry.put(DatabaseFactory, createMemoryDatabaseFactory(), permanent);
  const files = registry.find(AppFiles);
  const notes = registry.put(NoteProvider, new NoteProvider(factory, files), permanent);
  registry.put(TagProvider, new TagProvider(factory), permanent);
  registry.put(NoteGroupProvider, new NoteGroupProvider(factory), permanent);
  const cards = registry.put(FlashcardProvider, new FlashcardProvider(factory, notes), permanent);
  registry.put(MistakeBookProvider, new MistakeBookProvider(factory, cards), permanent);
  registry.put(NoteSupplementProvider, new NoteSupplementProvider(factory, files, cards), permanent);
  const reviews = registry.put(MemoryHealthProvider, new MemoryHealthProvider(factory), permanent);
  registry.put(ReviewService, new ReviewService(reviews), permanent);
  registry.lazyPut(TagController, () => new TagController(registry.find(TagProvider)), { recreatable: true });
  const focusLogs = registry.put(FocusLogProvider, new FocusLogProvider(factory), permanent);
  const focusSettings = registry.put(FocusSettingsProvider, new FocusSettingsProvider(factory), permanent);
  registry.lazyPut(FocusAssistantController, () => new FocusAssistantController(focusLogs, focusSettings), {
    recreatable: true,
  });
  const history = registry.put(DbHistoryProvider, new DbHistoryProvider(factory, files), permanent);
  registry.put(ChatHistoryStore, history, permanent);
  registry.put(EventService, new EventService(), permanent);
  await notes.ready;
}

/** The predefined subjects and levels of mastery by their names. */
export async function storedTags(): Promise<Record<string, TagModel>> {
  const tags = await registry.find(TagProvider).getTags();
  return Object.fromEntries(tags.map((tag) => [tag.name, tag]));
}
