import { makeObservable, observable, observableStruct, runInAction } from 'mobx';
import type Quill from 'quill/core.js';
import type { EmitterSource, Range } from 'quill/core.js';
import { patternOf } from '@/base/text_matches';
import type { DraftName } from '@/core/draft_kinds';
import { Draft } from '@/core/drafts';
import { joinDocuments } from '@/models/joined_documents';
import { type RichTextOperation, richTextToModelText, richTextToPlain } from '@/models/rich_text';
import { QuillContentManager } from './quill_content_manager';
import { readDocument, replaceDocument } from './rich_text_quill';

const deepestIndent = 3;

/** The document as it is stored. As a text it is compared and written at once, however long it is. */
export interface DraftedDocument {
  document: string;
}

export const documentJoins = { document: joinDocuments };

export const openDocumentDraft = (name: DraftName, stored: readonly RichTextOperation[]): Draft<DraftedDocument> =>
  new Draft(name, { document: JSON.stringify(stored) }, documentJoins);

/** The document of an open editor page, and what its bars show and do. */
export class QuillNoteEditor {
  characterCount = 0;
  /** What the document has at the cursor, or all along the selection, by the names of its attributes. */
  formats: Readonly<Record<string, unknown>> = {};
  isSaving = false;
  readonly contentManager: QuillContentManager;

  constructor(
    readonly quill: Quill,
    readonly draft: Draft<DraftedDocument>,
  ) {
    this.contentManager = new QuillContentManager(quill);
    makeObservable(this, { characterCount: observable, formats: observableStruct, isSaving: observable });
    quill.on('editor-change', this.#update);
    quill.on('text-change', this.#keepDraft);
    quill.root.addEventListener('keydown', this.#followKeys);
    this.#update();
  }

  close(): void {
    // The phone's back key closes the page also within a word, or a dictated sentence.
    if (this.quill.composition.isComposing) this.quill.scroll.batchEnd();
    this.quill.off('editor-change', this.#update);
    this.quill.off('text-change', this.#keepDraft);
    this.quill.root.removeEventListener('keydown', this.#followKeys);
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
    this.#update();
  }

  clearFormat(names: readonly string[]): void {
    // Of a selection, the formats tell only what holds all along it.
    const isSelected = this.selection.length > 0;
    for (const name of names) if (isSelected || name in this.formats) this.format(name, false);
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

  /** Selects where the text stands next, after the end from the beginning again. False when it is nowhere. */
  find(text: string): boolean {
    const content = richTextToPlain(readDocument(this.quill));
    const pattern = patternOf([text])!;
    const { index, length } = this.selection;
    pattern.lastIndex = index + length;
    // After a miss the pattern begins at the top.
    const found = pattern.exec(content) ?? pattern.exec(content);
    if (found) this.quill.setSelection(found.index, found[0].length, 'user');
    return found !== null;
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

  /** Answers whether the document is stored now, as `store` does. Until it is, everything typed stays. */
  async save(store: (document: RichTextOperation[]) => Promise<boolean>): Promise<boolean> {
    if (this.isSaving) return false;
    this.#setSaving(true);
    let isStored = false;
    try {
      isStored = await store(readDocument(this.quill));
      if (isStored) this.draft.end();
    } finally {
      this.#setSaving(false);
    }
    if (!isStored) this.quill.focus();
    return isStored;
  }

  readonly #update = () => {
    runInAction(() => {
      this.characterCount = this.quill.getLength() - 1;
      this.formats = this.quill.getFormat(this.quill.selection.savedRange);
    });
  };

  /** After a key such as Ctrl+B, too, the format waits in silence. The editor has heard the key first. */
  readonly #followKeys = ({ ctrlKey, metaKey }: KeyboardEvent) => {
    if (ctrlKey || metaKey) this.#update();
  };

  readonly #keepDraft = (_change: unknown, _before: unknown, source: EmitterSource) => {
    if (source === 'user') this.draft.keep(() => ({ document: JSON.stringify(readDocument(this.quill)) }));
  };

  /** What is being stored can't be changed meanwhile: the change would be lost. */
  #setSaving(isSaving: boolean): void {
    this.quill.enable(!isSaving);
    runInAction(() => {
      this.isSaving = isSaving;
    });
  }
}
