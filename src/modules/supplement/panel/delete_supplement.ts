import { endDrafts } from '@/core/drafts';
import type { PageHandle } from '@/core/navigator';
import { registry } from '@/core/registry';
import { FlashcardProvider } from '@/data/supplement/flashcard_provider';
import { NoteSupplementProvider } from '@/data/supplement/note_supplement_provider';
import { MarkdownContentController } from '@/markdown/marks/markdown_content_controller';
import { MarkdownOperation } from '@/markdown_text/markup_format';
import { FlashcardModel } from '@/models/flashcard_model';
import { ImageContentModel } from '@/models/image_content_model';
import { InspirationCategory, InspirationModel } from '@/models/inspiration_model';
import { ideaDrafts } from '../ideas/idea_drafts';
import type { SupplementRecord } from './supplement_item';

interface DeleteOptions {
  /** Of a question, also deletes all that was asked on in its thread. */
  withFollowUps?: boolean;
}

/** Deletes a supplement and the mark that leads to it from the note's text. Answers whether it is gone. */
export async function deleteSupplement(
  data: SupplementRecord,
  page: PageHandle,
  { withFollowUps = false }: DeleteOptions = {},
): Promise<boolean> {
  const id = data.id!;
  const store = registry.find(NoteSupplementProvider);
  if (data instanceof FlashcardModel) return registry.find(FlashcardProvider).deleteFlashcard(id);
  if (data instanceof ImageContentModel) return store.deleteImageContent(id);
  const note = page.scope.find(MarkdownContentController, data.noteId);
  if (data instanceof InspirationModel) {
    const isDeleted = await store.deleteInspiration(id);
    const isMarked = data.category === InspirationCategory.textFragmentIdea;
    if (isDeleted) endDrafts(ideaDrafts(data));
    if (isDeleted && isMarked) note.removeMarkup('', MarkdownOperation.idea, `idea-${id}`);
    return isDeleted;
  }
  const isDeleted = await (withFollowUps ? store.deleteQuestionWithFollowUps(id) : store.deleteQuestion(id));
  if (isDeleted) note.removeMarkup('', MarkdownOperation.question, String(id));
  return isDeleted;
}
