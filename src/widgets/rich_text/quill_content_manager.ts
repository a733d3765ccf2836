import type Quill from 'quill/core.js';
import type { Range } from 'quill/core.js';
import Delta from 'quill-delta';
import { log } from '@/base/log';
import { navigator } from '@/core/navigator';

interface Place {
  index: number;
  /** How much of the document the content replaces. */
  length?: number;
  startsOwnLine?: boolean;
  endsOwnLine?: boolean;
  movesCursor?: boolean;
}

/**
 * Puts content into the document of an editor, as one step to undo. Every operation answers whether something went in;
 * a failure has then been shown.
 */
export class QuillContentManager {
  constructor(private readonly _quill: Quill) {}

  static endsWithNewline(content: Delta): boolean {
    const last = content.ops.at(-1)?.insert;
    return typeof last === 'string' && last.endsWith('\n');
  }

  /** Continues the last line where that holds text. */
  insertAtEnd(content: Delta): boolean {
    const index = this.#lastIndex;
    return this.#insert(content, { index, movesCursor: index > 0 }, '在文档末尾插入失败: ');
  }

  insertAtBeginning(content: Delta): boolean {
    return this.#insert(content, { index: 0 }, '在文档开头插入失败: ');
  }

  /** The selection is the one that was remembered when the content was asked for. */
  insertAfterSelection(content: Delta, selection: Range | null): boolean {
    if (!selection) return this.insertAtCursorPosition(content);
    const index = this.#clamp(selection.index + selection.length);
    return this.#insert(content, { index, startsOwnLine: true }, '在选择后插入失败: ');
  }

  insertAtCursorPosition(content: Delta): boolean {
    return this.#insert(content, { index: this.#cursor, startsOwnLine: true }, '在光标位置插入失败: ');
  }

  replaceSelectedText(content: Delta, selection: Range | null): boolean {
    if (!selection || selection.length === 0) return false;
    return this.#insert(content, { ...selection, endsOwnLine: false, movesCursor: false }, '替换选中文本失败: ');
  }

  /** Inserts the text first and then its formats, one by one. Formulas and dividers stay behind. */
  safeInsertDelta(content: Delta): boolean {
    const texts = content.ops.filter(({ insert }) => typeof insert === 'string');
    const text = textOf(content);
    if (text === '') return this.#reportFailure();
    try {
      this.#asOneStep(() => {
        let index = this.#cursor;
        if (!this.#isLineStart(index)) this._quill.insertText(index++, '\n', 'user');
        this._quill.insertText(index, text, 'user');
        for (const { insert, attributes = {} } of texts) {
          const { length } = insert as string;
          for (const [name, value] of Object.entries(attributes)) this.#format(index, length, name, value);
          index += length;
        }
        if (!text.endsWith('\n')) this._quill.insertText(index++, '\n', 'user');
        this._quill.setSelection(index, 0, 'user');
      });
      return true;
    } catch (error) {
      log('安全插入方法也失败了: ', error);
      return this.insertPlainTextFallback(content);
    }
  }

  insertPlainTextFallback(content: Delta): boolean {
    const text = textOf(content);
    if (text === '') return this.#reportFailure();
    try {
      this.#asOneStep(() => this._quill.insertText(this.#cursor, `\n${text}\n`, 'user'));
      return true;
    } catch (error) {
      log('纯文本回退插入也失败: ', error);
      return this.#reportFailure();
    }
  }

  #insert(content: Delta, place: Place, failure: string): boolean {
    const { index, length = 0, endsOwnLine = true, movesCursor = true } = place;
    // The format of a heading or an item would go over to what the student has written before it in this line.
    const startsOwnLine = place.startsOwnLine || beginsWithFormat(content);
    try {
      const change = new Delta().retain(index);
      // The line that is cut in two keeps its format on both sides.
      if (startsOwnLine && !this.#isLineStart(index)) change.insert('\n', this._quill.getLine(index)[0]!.formats());
      let inserted = change.concat(content);
      if (endsOwnLine && !QuillContentManager.endsWithNewline(content)) inserted = inserted.insert('\n');
      const end = inserted.length();
      this.#asOneStep(() => this._quill.updateContents(inserted.delete(length), 'user'));
      if (movesCursor) this._quill.setSelection(end, 0, 'user');
      return true;
    } catch (error) {
      log(failure, error);
      return this.safeInsertDelta(content);
    }
  }

  #format(index: number, length: number, name: string, value: unknown): void {
    try {
      this._quill.formatText(index, length, name, value, 'user');
    } catch (error) {
      log('应用格式属性失败: ', error);
    }
  }

  #asOneStep(change: () => void): void {
    this._quill.history.cutoff();
    change();
    this._quill.history.cutoff();
  }

  /** The place before the line break that every document ends with. */
  get #lastIndex(): number {
    return this._quill.getLength() - 1;
  }

  /** The end of the selection, also while a sheet has the focus. */
  get #cursor(): number {
    const { index, length } = this._quill.getSelection() ?? this._quill.selection.savedRange;
    return this.#clamp(index + length);
  }

  #clamp(index: number): number {
    return Math.min(Math.max(0, index), this.#lastIndex);
  }

  #isLineStart(index: number): boolean {
    return this._quill.getLine(index)[1] === 0;
  }

  #reportFailure(): false {
    navigator.snackbar('插入失败', '无法插入AI生成的内容，请重试', { position: 'bottom' });
    return false;
  }
}

/** Whether its first line is more than plain text. Only line breaks tell. */
function beginsWithFormat(content: Delta): boolean {
  const lineEnd = content.ops.find(({ insert }) => typeof insert === 'string' && insert.includes('\n'));
  return lineEnd?.attributes !== undefined && Object.keys(lineEnd.attributes).some((name) => lineFormats.has(name));
}

const lineFormats = new Set(['header', 'list', 'blockquote', 'code-block', 'indent', 'align']);

const textOf = (content: Delta) => content.ops.map(({ insert }) => (typeof insert === 'string' ? insert : '')).join('');
