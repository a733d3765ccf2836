import EditNoteOutlined from '@mui/icons-material/EditNoteOutlined';
import { observer } from 'mobx-react-lite';
import { log, reasonOf } from '@/base/log';
import { navigator } from '@/core/navigator';
import { readRichText } from '@/models/rich_text';
import { RichTextView } from '@/widgets/rich_text/rich_text_view';
import { openRichTextEditor } from '../editor/open_rich_text_editor';
import styles from './editable_rich_text_widget.module.css';
import type { NoteDetailController } from './note_detail_controller';

/** Rich text is written in a page of its own; a tap anywhere on the text opens it. */
export const EditableRichTextWidget = observer(({ controller }: { controller: NoteDetailController }) => (
  <section className={styles.card}>
    <button type="button" onClick={() => openEditor(controller)}>
      <EditNoteOutlined />
      点击编辑富文本内容
    </button>
    <div inert>
      <RichTextView content={controller.editedContent} />
    </div>
  </section>
));

function openEditor(controller: NoteDetailController): void {
  try {
    openRichTextEditor({
      initialDelta: readRichText(controller.editedContent),
      onSave: (_text, document) => controller.saveDocument(document),
    });
  } catch (error) {
    log('打开编辑器失败: ', error);
    const message = `请重试: ${reasonOf(error)}`;
    navigator.snackbar('打开编辑器失败', message, { position: 'bottom', tone: 'error' });
  }
}
