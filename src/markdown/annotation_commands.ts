/*
 * Wraps the marking of a text and the removal of a mark as commands with one execute method, and
 * keeps a bounded history of those that succeeded. A caller hands a command to CommandHistory,
 * which runs it and records it only when it answers true. The commands leave the work to a
 * strategy or to the document.
 */
import { clock } from '@/base/clock';
import { log } from '@/base/log';
import type { MarkdownOperationStrategy } from './annotation_strategies';
import type { MarkdownDocument } from './markdown_document';
import type { MarkdownOperation } from './markup_format';
import type { TextRange } from './types';

/** Answers true when it has changed its document and the change is stored. */
export interface MarkdownCommand {
  execute(): Promise<boolean>;
}

export class MarkTextCommand implements MarkdownCommand {
  /** Set by the first success. */
  markId: string | null = null;

  constructor(
    readonly strategy: MarkdownOperationStrategy,
    readonly document: MarkdownDocument,
    readonly text: string,
    readonly contextHash: number | null,
    readonly selection: TextRange,
    readonly additionalData: string | null,
  ) {}

  get operationType(): MarkdownOperation {
    return this.strategy.operationType;
  }

  async execute(): Promise<boolean> {
    const { document, text, contextHash, selection, additionalData } = this;
    const isMarked = await this.strategy.execute(document, text, contextHash, selection, additionalData);
    // A repeated success keeps the first id. It is made of the operation and the millisecond at
    // which execute succeeded, not taken from the strategy.
    if (isMarked) this.markId ??= `${this.operationType}-${clock.now().getTime()}`;
    return isMarked;
  }
}

export class RemoveMarkupCommand implements MarkdownCommand {
  constructor(
    readonly document: MarkdownDocument,
    readonly suffix: string,
    readonly operation: MarkdownOperation,
  ) {}

  async execute(): Promise<boolean> {
    const isRemoved = await this.document.removeMarkupBySuffix(this.suffix, this.operation);
    log(`${isRemoved ? '成功删除标记' : '删除标记失败'}，ID: ${this.suffix}`);
    return isRemoved;
  }
}

/** The latest successful commands, the oldest first. */
export class CommandHistory {
  static readonly maxHistorySize = 50;
  readonly executedCommands: MarkdownCommand[] = [];

  async executeCommand(command: MarkdownCommand): Promise<boolean> {
    const isDone = await command.execute();
    // push returns the new length, so the 51st command pushes out the oldest. A command that
    // answers false or throws is not recorded.
    if (isDone && this.executedCommands.push(command) > CommandHistory.maxHistorySize) this.executedCommands.shift();
    return isDone;
  }

  clear(): void {
    // Empties the array in place, so whoever holds executedCommands sees it empty too.
    this.executedCommands.length = 0;
  }
}
