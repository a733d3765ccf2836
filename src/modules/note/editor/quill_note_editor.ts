import { makeObservable, observable, observableStruct, runInAction } from 'mobx';
import type Quill from 'quill/core.js';
import type { EmitterSource, Range } from 'quill/core.js';
import { log, reasonOf } from '@/base/log';
import type { Draft } from '@/core/drafts';
import { navigator, type PageHandle } from '@/core/navigator';
import { richTextToModelText, richTextToPlain } from '@/models/rich_text';
import { QuillContentManager } from '@/widgets/rich_text/quill_content_manager';
import { readDocument, replaceDocument } from '@/widgets/rich_text/rich_text_quill';
import type { RichTextEditorOptions } from './open_rich_text_editor';

const clearable = ['header', 'bold', 'background', 'italic', 'underline', 'strike', 'link'];
const deepestIndent = 3;

/** The document as it is stored. As a text it is compared and written at once, however long it is. */
export interface DraftedDocument {
  document: string;
}

/** The document of an open editor page, and what its bars show and do. */
export class QuillNoteEditor {
  characterCount = 0;
  /** What the document has at the cursor, or all along the selection, by the names of its attributes. */
  formats: Readonly<Record<string, unknown>> = {};
  isSaving = false;
  readonly contentManager: QuillContentManager;
  readonly #page: PageHandle;
  readonly #onSave: RichTextEditorOptions['onSave'];

  constructor(
    readonly quill: Quill,
    readonly draft: Draft<DraftedDocument>,
    page: PageHandle,
    onSave: RichTextEditorOptions['onSave'],
  ) {
    this.#page = page;
    this.#onSave = onSave;
    this.contentManager = new QuillContentManager(quill);
    makeObservable(this, { characterCount: observable, formats: observableStruct, isSaving: observable });
    quill.on('editor-change', this._update);
    quill.on('text-change', this._keepDraft);
    this._update();
  }

  close(): void {
    this.quill.off('editor-change', this._update);
    this.quill.off('text-change', this._keepDraft);
  }

  /** Begins to write at this place or, without one, at the end. */
  focus(cursor = Number.POSITIVE_INFINITY): void {
    this.quill.focus();
    this.quill.setSelection(Math.min(cursor, this.quill.getLength() - 1), 'user');
  }

  /** Shows another version of the document, as one step to undo. */
  show({ document }: DraftedDocument): void {
    this.quill.history.cutoff();
    replaceDocument(this.quill, document);
  }

  /** Where the cursor is, also while something else has the focus. */
  get selection(): Range {
    return this.quill.getSelection() ?? this.quill.selection.savedRange;
  }

  /** The text of a stretch, or of the whole document, with its formulas. */
  textForModel(range?: Range): string {
    return richTextToModelText(readDocument(this.quill, range));
  }

  /** An attribute that is there in whatever form is taken away: every list button ends every list. */
  toggle(name: string, value: unknown): void {
    this.format(name, name in this.formats ? false : value);
  }

  format(name: string, value: unknown): void {
    this.quill.format(name, value, 'user');
    // Without a selection the format waits for the next character, and the editor announces nothing.
    this._update();
  }

  clearFormat(): void {
    // Of a selection, the formats tell only what holds all along it.
    const isSelected = this.selection.length > 0;
    for (const name of clearable) if (isSelected || name in this.formats) this.format(name, false);
  }

  changeIndent(step: 1 | -1): void {
    const { index, length } = this.selection;
    for (const line of this.quill.getLines(index, length || 1)) {
      const level = Number(line.formats().indent ?? 0) + step;
      if (level < 0 || level > deepestIndent) continue;
      this.quill.formatLine(this.quill.getIndex(line), 1, 'indent', level || false, 'user');
    }
  }

  clearContent(): void {
    this.quill.setContents([], 'user');
  }

  /** Links the selection or, without one, writes the address as a link. */
  setLink(address: string): void {
    const { index, length } = this.selection;
    if (length > 0) {
      this.format('link', address);
    } else {
      this.quill.insertText(index, address, 'link', address, 'user');
      this.quill.setSelection(index + address.length, 'user');
    }
  }

  /** What a dialog or sheet answers. Each takes the focus, after which the browser no longer knows the cursor. */
  async ask<T>(open: () => Promise<T | undefined>): Promise<T | undefined> {
    const { selection } = this;
    const answer = await open();
    // The page gets the focus back a moment later.
    await new Promise((resolve) => setTimeout(resolve));
    this.quill.setSelection(selection, 'silent');
    return answer;
  }

  readonly showCursor = () => {
    const { quill } = this;
    if (quill.hasFocus() && !quill.composition.isComposing) quill.scrollSelectionIntoView();
  };

  /** A word that is still being composed is in no document yet. */
  endComposition(): void {
    if (!this.quill.composition.isComposing) return;
    this.quill.root.blur();
    this.quill.root.focus({ preventScroll: true });
  }

  async save(): Promise<void> {
    if (this.isSaving) return;
    const document = readDocument(this.quill);
    const text = richTextToPlain(document).trim();
    if (text === '') {
      navigator.snackbar('提示', '笔记内容不能为空', { position: 'bottom', duration: 2000 });
      return;
    }
    this._setSaving(true);
    try {
      if (await this.#onSave(text, document)) {
        this.draft.end();
        this.#page.close(true);
        return;
      }
    } catch (error) {
      log('保存笔记失败: ', error);
      navigator.snackbar('错误', `保存笔记失败: ${reasonOf(error)}`, { position: 'bottom', tone: 'error' });
    } finally {
      this._setSaving(false);
    }
    this.quill.focus();
  }

  private readonly _update = () => {
    runInAction(() => {
      this.characterCount = this.quill.getLength() - 1;
      this.formats = this.quill.getFormat(this.quill.selection.savedRange);
    });
  };

  private readonly _keepDraft = (_change: unknown, _before: unknown, source: EmitterSource) => {
    if (source === 'user') this.draft.keep(() => ({ document: JSON.stringify(readDocument(this.quill)) }));
  };

  /** What is being stored can't be changed meanwhile: the change would be lost. */
  private _setSaving(isSaving: boolean): void {
    this.quill.enable(!isSaving);
    runInAction(() => {
      this.isSaving = isSaving;
    });
  }
}
