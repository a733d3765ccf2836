import { clock } from '@/base/clock';
import { log } from '@/base/log';
import { registry } from '@/core/registry';
import { NoteSupplementProvider } from '@/data/supplement/note_supplement_provider';
import { createMarkup, MarkdownOperation } from '@/markdown_text/markup_format';
import type { TextRange } from '@/markdown_text/types';
import { InspirationCategory, InspirationModel } from '@/models/inspiration_model';
import type { MarkdownDocument } from './markdown_document';

/** How one kind of mark gets its id. Writing and saving are the same for all. */
export abstract class MarkdownOperationStrategy {
  abstract readonly operationType: MarkdownOperation;

  /** Does what must come before the mark and answers the mark's id, or null when the mark may not be written. */
  protected abstract preProcess(
    document: MarkdownDocument,
    additionalData: string | null,
  ): string | null | Promise<string | null>;

  async execute(
    document: MarkdownDocument,
    text: string,
    selection: TextRange,
    additionalData: string | null,
  ): Promise<boolean> {
    try {
      const id = await this.preProcess(document, additionalData);
      if (id === null) return false;
      const markup = createMarkup(this.operationType, id);
      return document.handleMarkup(text, markup, selection) && (await document.save());
    } catch (error) {
      log(`执行${this.operationType}操作时出错: `, error);
      return false;
    }
  }
}

export class HighlightStrategy extends MarkdownOperationStrategy {
  override readonly operationType = MarkdownOperation.highlight;

  protected override preProcess(document: MarkdownDocument): string {
    return timeId(document);
  }
}

/** Saves the idea first: its row gives the mark its id, and it stays when the mark finds no place. */
export class IdeaStrategy extends MarkdownOperationStrategy {
  override readonly operationType = MarkdownOperation.idea;

  protected override async preProcess(document: MarkdownDocument, content: string | null): Promise<string | null> {
    if (content === null) return null;
    const idea = new InspirationModel({
      noteId: document.noteId,
      content,
      category: InspirationCategory.textFragmentIdea,
    });
    const id = await registry.find(NoteSupplementProvider).saveInspiration(idea);
    if (id === null) log('❌ 想法持久化存储失败');
    return id === null ? null : `idea-${id}`;
  }
}

export class FlashcardStrategy extends MarkdownOperationStrategy {
  override readonly operationType = MarkdownOperation.flashcard;

  protected override preProcess(document: MarkdownDocument): string {
    return `flashcard-${timeId(document)}`;
  }
}

/** The additional data is the question's id, with or without "question-" before it. */
export class QuestionStrategy extends MarkdownOperationStrategy {
  override readonly operationType = MarkdownOperation.question;

  protected override preProcess(document: MarkdownDocument, questionId: string | null): string {
    return questionId ?? timeId(document);
  }
}

export class AssociationStrategy extends MarkdownOperationStrategy {
  override readonly operationType = MarkdownOperation.association;

  protected override preProcess(document: MarkdownDocument): string {
    return `idea-${timeId(document)}`;
  }
}

export const MarkdownStrategyFactory = {
  createStrategy(operation: MarkdownOperation): MarkdownOperationStrategy {
    switch (operation) {
      case MarkdownOperation.highlight:
        return new HighlightStrategy();
      case MarkdownOperation.idea:
        return new IdeaStrategy();
      case MarkdownOperation.flashcard:
        return new FlashcardStrategy();
      case MarkdownOperation.question:
        return new QuestionStrategy();
      case MarkdownOperation.association:
        return new AssociationStrategy();
    }
  },
};

/** The present millisecond, or the next one that no mark of the note uses. */
function timeId(document: MarkdownDocument): string {
  let time = clock.now().getTime();
  while (document.content.includes(String(time))) time++;
  return String(time);
}
