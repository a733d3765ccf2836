import { makeObservable, observable, observableStruct, runInAction } from 'mobx';
import type Quill from 'quill/core.js';
import type { Range } from 'quill/core.js';
import { log, reasonOf } from '@/base/log';
import { navigator, type PageHandle } from '@/core/navigator';
import { richTextToModelText, richTextToPlain } from '@/models/rich_text';
import { QuillContentManager } from '@/widgets/rich_text/quill_content_manager';
import { readDocument } from '@/widgets/rich_text/rich_text_quill';
import type { RichTextEditorOptions } from './open_rich_text_editor';

const clearable = ['header', 'bold', 'background', 'italic', 'underline', 'strike', 'link'];
const deepestIndent = 3;

/** The document of an open editor page, and what its bars show and do. */
export class QuillNoteEditor {
  characterCount = 0;
  /** What the document has at the cursor, or all along the selection, by the names of its attributes. */
  formats: Readonly<Record<string, unknown>> = {};
  isSaving = false;
  readonly contentManager: QuillContentManager;

  constructor(
    readonly quill: Quill,
    private readonly _page: PageHandle,
    private readonly _onSave: RichTextEditorOptions['onSave'],
  ) {
    this.contentManager = new QuillContentManager(quill);
    makeObservable(this, { characterCount: observable, formats: observableStruct, isSaving: observable });
    quill.on('editor-change', this._update);
    this._update();
  }

  close(): void {
    this.quill.off('editor-change', this._update);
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
    for (const name of clearable) if (name in this.formats) this.format(name, false);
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
      if (await this._onSave(text, document)) {
        this._page.close(true);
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

  /** What is being stored can't be changed meanwhile: the change would be lost. */
  private _setSaving(isSaving: boolean): void {
    this.quill.enable(!isSaving);
    runInAction(() => {
      this.isSaving = isSaving;
    });
  }
}
