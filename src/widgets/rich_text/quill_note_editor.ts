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
  readonly contentManager: QuillContentManager;

  constructor(
    readonly quill: Quill,
    readonly draft: Draft<DraftedDocument>,
  ) {
    this.contentManager = new QuillContentManager(quill);
    makeObservable(this, { characterCount: observable, formats: observableStruct });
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
      const level = Number(line.formats().indent ?? 0);
      // What was pasted can lie deeper.
      if (step > 0 ? level >= deepestIndent : level === 0) continue;
      this.quill.formatLine(this.quill.getIndex(line), 1, 'indent', level + step || false, 'user');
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

  /**
   * The keyboard takes half of the page, often the half with the cursor. Who has scrolled away from it stays there, also
   * when the page comes back from below another one. Ends with the answer.
   */
  keepCursorInSight(page: Element): () => void {
    const { quill } = this;
    let height = page.clientHeight;
    const observer = new ResizeObserver(() => {
      const cursor = quill.selection.getBounds(this.selection.index)?.bottom ?? 0;
      const place = cursor - page.getBoundingClientRect().top;
      const wasInSight = place > 0 && place <= height;
      height = page.clientHeight;
      if (wasInSight && quill.hasFocus() && !quill.composition.isComposing) quill.scrollSelectionIntoView();
    });
    observer.observe(page);
    return () => observer.disconnect();
  }

  /** Answers whether all is stored now, also what was typed meanwhile. Until it is, everything typed stays. */
  save(store: (document: RichTextOperation[]) => Promise<boolean>): Promise<boolean> {
    return this.draft.save(this.#read, ({ document }) => store(JSON.parse(document)));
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
    if (source === 'user') this.draft.keep(this.#read);
  };

  readonly #read = (): DraftedDocument => ({ document: JSON.stringify(readDocument(this.quill)) });
}
