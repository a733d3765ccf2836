import { clock } from '@/base/clock';
import { log } from '@/base/log';
import { navigator } from '@/core/navigator';
import { createMarkup, MarkdownOperation } from '@/markdown_text/markup_format';
import { standsInTable } from '@/markdown_text/markup_writer';
import type { TextRange } from '@/markdown_text/types';
import type { MarkdownDocument } from './markdown_document';

/** How one kind of mark gets its id. Writing and saving are the same for all. */
export abstract class MarkdownOperationStrategy {
  abstract readonly operationType: MarkdownOperation;

  /** Does what must come before the mark and answers the mark's id, or null when the mark may not be written. */
  protected abstract preProcess(document: MarkdownDocument, additionalData: string | null): string | null;

  async execute(
    document: MarkdownDocument,
    text: string,
    selection: TextRange,
    additionalData: string | null,
  ): Promise<boolean> {
    try {
      const id = this.preProcess(document, additionalData);
      if (id === null) return false;
      if (document.handleMarkup(text, createMarkup(this.operationType, id), selection)) {
        if (await document.save()) return true;
      } else if (standsInTable(document.content, text, selection)) {
        tell('表格中的文字暂不支持标记');
        return false;
      }
    } catch (error) {
      log(`执行${this.operationType}操作时出错: `, error);
    }
    // What the mark was to point to is stored, and stays.
    tell(additionalData ? '已保存在补充内容中' : '标记未能保存，请重试');
    return false;
  }
}

class HighlightStrategy extends MarkdownOperationStrategy {
  override readonly operationType = MarkdownOperation.highlight;

  protected override preProcess(document: MarkdownDocument): string {
    return timeId(document);
  }
}

/** The additional data is the id of the stored idea, which stays also when its mark finds no place. */
class IdeaStrategy extends MarkdownOperationStrategy {
  override readonly operationType = MarkdownOperation.idea;

  protected override preProcess(_document: MarkdownDocument, ideaId: string | null): string | null {
    return ideaId && `idea-${ideaId}`;
  }
}

class FlashcardStrategy extends MarkdownOperationStrategy {
  override readonly operationType = MarkdownOperation.flashcard;

  protected override preProcess(document: MarkdownDocument): string {
    return `flashcard-${timeId(document)}`;
  }
}

/** The additional data is the question's id, with or without "question-" before it. */
class QuestionStrategy extends MarkdownOperationStrategy {
  override readonly operationType = MarkdownOperation.question;

  protected override preProcess(document: MarkdownDocument, questionId: string | null): string {
    return questionId ?? timeId(document);
  }
}

class AssociationStrategy extends MarkdownOperationStrategy {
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

const tell = (message: string) => navigator.snackbar('提示', message, { position: 'bottom', duration: 2000 });
