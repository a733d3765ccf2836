import { makeAutoObservable, runInAction } from 'mobx';
import { Cleanups } from '@/base/cleanups';
import { log } from '@/base/log';
import { registry } from '@/core/registry';
import { NoteProvider } from '@/data/note/note_provider';
import type { MarkdownOperation } from '@/markdown_text/markup_format';
import { followRange } from '@/markdown_text/markup_search';
import type { TextRange } from '@/markdown_text/types';
import { NoteFormat } from '@/models/note_model';
import { type MarkdownCommand, MarkTextCommand, RemoveMarkupCommand } from './annotation_commands';
import { MarkdownStrategyFactory } from './annotation_strategies';
import { MarkdownDocument } from './markdown_document';

/** Holds the Markdown of one note and writes and removes its marks, one operation after the other. */
export class MarkdownContentController {
  static readonly lives = 'whilePagesUseIt';
  content = '';
  noteId = 0;
  private _pending = 0;
  #last: Promise<void> = Promise.resolve();
  #given: string | null = null;
  /** The note whose stored text an operation loads when no view has given one. */
  readonly #ownNoteId: number;
  readonly #cleanups = new Cleanups();

  constructor(ownNoteId = 0) {
    this.#ownNoteId = ownNoteId;
    makeAutoObservable(this, {}, { autoBind: true });
  }

  /** True until the last of all started operations has ended. */
  get isProcessing(): boolean {
    return this._pending > 0;
  }

  onInit(): void {
    this.#cleanups.add(
      MarkdownDocument.onContentUpdated.subscribe((updates) => {
        const content = updates.get(this.noteId);
        if (content !== undefined) this._setContent(content);
      }),
    );
  }

  onClose(): void {
    this.#cleanups.run();
  }

  initialize(text: string, noteId: number): void {
    this.#given = text;
    this.content = text;
    this.noteId = noteId;
  }

  /**
   * Takes the text that a page holds, as often as the page is drawn. The same text again is older than the marks
   * written since and changes nothing.
   */
  follow(text: string, noteId: number): void {
    if (this.isProcessing || (text === this.#given && noteId === this.noteId)) return;
    this.initialize(text, noteId);
  }

  /** Writes a mark around the selected text. The selection counts in `content` as it is now. */
  handleOperation(
    text: string,
    operation: MarkdownOperation,
    selection: TextRange,
    additionalData: string | null = null,
  ): Promise<void> {
    if (!text) {
      log('警告: 收到空的选中文本');
      return Promise.resolve();
    }
    const selectedIn = this.content;
    return this._run((document) => {
      const range = followRange(selection, selectedIn, document.content);
      const strategy = MarkdownStrategyFactory.createStrategy(operation);
      return new MarkTextCommand(strategy, document, text, range, additionalData);
    });
  }

  /** Starts the removal of a mark; the view follows when it is done. */
  removeMarkup(_text: string, operation: MarkdownOperation, idSuffix: string): void {
    void this._run((document) => new RemoveMarkupCommand(document, idSuffix, operation));
  }

  private _run(createCommand: (document: MarkdownDocument) => MarkdownCommand): Promise<void> {
    this._pending++;
    this.#last = this.#last.then(async () => {
      try {
        await this._loadStored();
        const document = new MarkdownDocument(this.noteId, this.content);
        if (await createCommand(document).execute()) this._setContent(document.content);
        else log('操作执行失败');
      } catch (error) {
        log('处理标记操作时出错: ', error);
      }
      runInAction(() => this._pending--);
    });
    return this.#last;
  }

  /** A page other than the note's own may remove a mark before any view has shown the note. */
  private async _loadStored(): Promise<void> {
    if (this.#given !== null || this.#ownNoteId <= 0) return;
    const note = await registry.find(NoteProvider).getNote(this.#ownNoteId);
    if (note?.format !== NoteFormat.markdown) throw new Error(`Note ${this.#ownNoteId} holds no Markdown`);
    if (this.#given === null) this.initialize(note.content, this.#ownNoteId);
  }

  private _setContent(content: string): void {
    this.content = content;
  }
}
