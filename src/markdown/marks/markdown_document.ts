import { asapScheduler, observeOn, Subject } from 'rxjs';
import { clock } from '@/base/clock';
import { log } from '@/base/log';
import { registry } from '@/core/registry';
import { NoteProvider } from '@/data/note/note_provider';
import { createMarkup, type MarkdownOperation, type Markup, removeMarkup } from '@/markdown_text/markup_format';
import { followRange } from '@/markdown_text/markup_search';
import { writeMarkup } from '@/markdown_text/markup_writer';
import type { TextRange } from '@/markdown_text/types';
import { NoteFormat, type NoteModel } from '@/models/note_model';

/** Answers the changed text, or null when it cannot be changed so. */
type Edit = (text: string) => string | null;

const contentUpdates = new Subject<ReadonlyMap<number, string>>();

/** The Markdown of one note while a mark is written into it or taken out. */
export class MarkdownDocument {
  /** Every text that was saved, under the id of its note. */
  static readonly onContentUpdated = contentUpdates.pipe(observeOn(asapScheduler));

  #stored: string;
  #edits: Edit[] = [];

  constructor(
    readonly noteId: number,
    private _content: string,
  ) {
    this.#stored = _content;
  }

  get content(): string {
    return this._content;
  }

  /** Writes a mark around the selected passage. False when nothing was written; the text is then as it was. */
  handleMarkup(passage: string, markup: Markup, selection: TextRange): boolean {
    const selectedIn = this._content;
    return this.#change((text) => writeMarkup(text, passage, markup, followRange(selection, selectedIn, text)));
  }

  /** Takes out the mark with this id and saves. A note without an id has nothing to save. */
  async removeMarkupBySuffix(id: string, operation: MarkdownOperation): Promise<boolean> {
    if (!id) {
      log('警告：提供了空的后缀ID');
      return false;
    }
    const markup = createMarkup(operation, id);
    if (!this.#change((text) => removeMarkup(text, markup))) {
      log(`未找到ID为 ${id} 的${operation}标记`);
      return false;
    }
    return this.noteId <= 0 || (await this.save());
  }

  /** Stores the text and announces it. */
  async save(): Promise<boolean> {
    if (this.noteId <= 0) {
      log(`保存文档失败: 无效的文档ID (${this.noteId})`);
      return false;
    }
    try {
      const stored = await registry.find(NoteProvider).updateNote(this.noteId, (note) => this.#applyTo(note));
      if (!stored) throw new Error(`笔记 ${this.noteId} 已不存在，或不再有此标记的位置`);
      this._content = stored.content;
    } catch (error) {
      log('保存文档失败: ', error);
      return false;
    }
    this.#stored = this._content;
    this.#edits = [];
    contentUpdates.next(new Map([[this.noteId, this._content]]));
    return true;
  }

  #change(edit: Edit): boolean {
    const changed = edit(this._content);
    if (changed === null) return false;
    this._content = changed;
    this.#edits.push(edit);
    return true;
  }

  /** What was saved elsewhere meanwhile is never overwritten: the marks then go into that text, or nowhere. */
  #applyTo(note: NoteModel): NoteModel | null {
    if (note.format === NoteFormat.richText) return null;
    let content: string | null = this._content;
    if (note.content !== this.#stored) {
      content = note.content;
      for (const edit of this.#edits) content = content === null ? null : edit(content);
    }
    return content === null ? null : note.copyWith({ content, updateTime: clock.now() });
  }
}
