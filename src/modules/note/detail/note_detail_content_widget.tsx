import { observer } from 'mobx-react-lite';
import { MarkdownStyleProvider } from '@/markdown/markdown_style_provider';
import { NoteFormat } from '@/models/note_model';
import { RichTextView } from '@/widgets/rich_text/rich_text_view';
import styles from './note_detail_content_widget.module.css';
import type { NoteDetailController } from './note_detail_controller';

/** The text of the note. In the full view its marks show, but can't be removed. */
export const NoteDetailContentWidget = observer(({ controller }: { controller: NoteDetailController }) => {
  const { content, format } = controller.note!;
  if (format !== NoteFormat.markdown) return <RichTextView content={content} className={styles.richText} />;
  if (content.trim() === '') return <p className={styles.empty}>此笔记没有内容</p>;
  return MarkdownStyleProvider.buildSupplementNoteMarkdown(content);
});
