import { navigator } from '@/core/navigator';
import type { MarkText } from '@/data/supplement/note_supplement_provider';
import { type MarkdownOperation, markIdOf } from '@/markdown_text/markup_format';
import { isInTable, markedText } from '@/markdown_text/passage_mark';
import type { SelectedText } from '@/markdown_text/selected_text';

/** Leads from a part of the note to what is being stored about it. */
export class SupplementMark {
  #reason = '';

  constructor(
    private readonly _selected: SelectedText,
    private readonly _operation: MarkdownOperation.question | MarkdownOperation.idea,
  ) {}

  readonly write: MarkText = (markdown, id) => {
    const marked = markedText(markdown, this._selected, this._operation, markIdOf(this._operation, id));
    this.#reason = marked === null && isInTable(markdown, this._selected) ? '表格中的文字暂不支持标记，' : '';
    return marked;
  };

  /** In a table, an equation or a rich text it may find no place. */
  tellOfMissing(): void {
    navigator.snackbar('提示', `${this.#reason}已保存在补充内容中`, { position: 'bottom', duration: 3000 });
  }
}
