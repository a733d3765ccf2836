/*
 * Opens a sheet that quotes the marked passage and offers to copy it and, if a remove callback was
 * given, to take the mark out. Both buttons close the sheet first and then act. Removal passes on
 * just the operation and the id, so the caller decides how the note changes.
 */
import CleaningServicesOutlined from '@mui/icons-material/CleaningServicesOutlined';
import ContentCopy from '@mui/icons-material/ContentCopy';
import Delete from '@mui/icons-material/Delete';
import { navigator } from '@/core/navigator';
import { MarkdownOperation, operationDisplayNames } from '@/markdown_text/markup_format';
import type { MarkContent } from '@/markdown_text/types';
import { SheetHeader } from '@/widgets/sheet_header';
import { copyPassage } from './copy_passage';
import styles from './markup_menu.module.css';

/** Takes the mark out of the note. */
export type RemoveMark = (operation: MarkdownOperation, id: string) => void;

/** What can be done with a highlight, a flashcard mark or an association. Reading mode can't remove them. */
export function showMarkupMenu({ operation, id, passage }: MarkContent, remove?: RemoveMark): void {
  const name = operationDisplayNames[operation];
  // Only the wording and the icon depend on this; remove gets the same two arguments either way.
  const isHighlight = operation === MarkdownOperation.highlight;
  navigator.sheet(
    (sheet) => {
      // Builds the click handler, so that act runs on the click and not while the sheet is drawn.
      const choose = (act: () => void) => () => {
        sheet.close();
        act();
      };
      return (
        <>
          <SheetHeader title={name} sheet={sheet} />
          <div className={styles.menu}>
            <p>「{passage}」</p>
            <button type="button" onClick={choose(() => void copyPassage(passage))}>
              <ContentCopy color="primary" />
              复制
            </button>
            {remove && (
              <button type="button" onClick={choose(() => remove(operation, id))}>
                {isHighlight ? <CleaningServicesOutlined color="error" /> : <Delete color="error" />}
                {isHighlight ? '清除高亮' : '删除'}
              </button>
            )}
          </div>
        </>
      );
    },
    { label: name },
  );
}
