/*
 * Packs the marking of a text, or the removal of a mark, with all that it needs, so that a caller
 * only has to call execute. Marking goes through the strategy, removal straight to the document.
 */
import { log } from '@/base/log';
import type { MarkdownOperation } from '@/markdown_text/markup_format';
import type { TextRange } from '@/markdown_text/types';
import type { MarkdownOperationStrategy } from './annotation_strategies';
import type { MarkdownDocument } from './markdown_document';

/** Answers true when it has changed its document and the change is stored. */
export interface MarkdownCommand {
  execute(): Promise<boolean>;
}

export class MarkTextCommand implements MarkdownCommand {
  constructor(
    readonly strategy: MarkdownOperationStrategy,
    readonly document: MarkdownDocument,
    readonly text: string,
    readonly selection: TextRange,
    readonly additionalData: string | null,
  ) {}

  execute(): Promise<boolean> {
    // The strategy catches errors from writing and saving, tells the student and answers false.
    return this.strategy.execute(this.document, this.text, this.selection, this.additionalData);
  }
}

export class RemoveMarkupCommand implements MarkdownCommand {
  constructor(
    readonly document: MarkdownDocument,
    readonly suffix: string,
    readonly operation: MarkdownOperation,
  ) {}

  async execute(): Promise<boolean> {
    // Nothing is caught here: if the document rejects, the caller gets the error and no result is
    // logged.
    const isRemoved = await this.document.removeMarkupBySuffix(this.suffix, this.operation);
    log(`${isRemoved ? '成功删除标记' : '删除标记失败'}，ID: ${this.suffix}`);
    return isRemoved;
  }
}
