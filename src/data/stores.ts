import { registry, type ServiceKey } from '@/core/registry';
import type { BaseDbService } from './base_db_service';
import { NoteGroupProvider } from './group/note_group_provider';
import { NoteProvider } from './note/note_provider';
import { TagProvider } from './note/tag_provider';
import { MemoryHealthProvider } from './review/memory_health_provider';
import { FlashcardProvider } from './supplement/flashcard_provider';
import { MistakeBookProvider } from './supplement/mistake_book_provider';
import { NoteSupplementProvider } from './supplement/note_supplement_provider';

type StoreClass<T> = ServiceKey<T> & (new () => T);

/** What everybody may ask for, from the start. A store may need those before it. */
export const commonStores: readonly StoreClass<BaseDbService>[] = [
  TagProvider,
  NoteProvider,
  NoteGroupProvider,
  FlashcardProvider,
  MistakeBookProvider,
  NoteSupplementProvider,
  MemoryHealthProvider,
];

/**
 * The one place where stores are made, for the application and for tests: finds the store or makes and registers it, for
 * as long as the application runs. Its file opens at the first use.
 */
export function ensureStore<T extends BaseDbService>(store: StoreClass<T>): T {
  return registry.ensure(store, () => new store(), { permanent: true });
}
