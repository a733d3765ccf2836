import { endDrafts } from '@/core/drafts';
import { registry } from '@/core/registry';
import { FlashcardProvider } from '@/data/supplement/flashcard_provider';
import { NoteSupplementProvider } from '@/data/supplement/note_supplement_provider';
import { FlashcardModel } from '@/models/flashcard_model';
import { ImageContentModel } from '@/models/image_content_model';
import { InspirationModel } from '@/models/inspiration_model';
import { ideaDrafts } from '../ideas/idea_drafts';
import type { SupplementRecord } from './supplement_item';

interface DeleteOptions {
  /** Of a question, also deletes all that was asked on in its thread. */
  withFollowUps?: boolean;
}

/** Deletes a supplement and the mark that leads to it from the note's text. Answers whether it is gone. */
export async function deleteSupplement(
  data: SupplementRecord,
  { withFollowUps = false }: DeleteOptions = {},
): Promise<boolean> {
  const id = data.id!;
  const store = registry.find(NoteSupplementProvider);
  if (data instanceof FlashcardModel) return registry.find(FlashcardProvider).deleteFlashcard(id);
  if (data instanceof ImageContentModel) return store.deleteImageContent(id);
  if (data instanceof InspirationModel) {
    const isDeleted = await store.deleteInspiration(id);
    if (isDeleted) endDrafts(ideaDrafts(data));
    return isDeleted;
  }
  return withFollowUps ? store.deleteQuestionWithFollowUps(id) : store.deleteQuestion(id);
}
