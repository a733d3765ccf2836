/*
 * Shows a stored idea below the passage it is about, and prompts for the text of a new one.
 */
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { NoteSupplementProvider } from '@/data/supplement/note_supplement_provider';
import { promptText } from '@/widgets/dialogs';
import { RichTextView } from '@/widgets/rich_text/rich_text_view';
import { SheetHeader } from '@/widgets/sheet_header';
import styles from './idea_sheet.module.css';

/** Shows what the student wrote about a passage. */
export async function openIdea(ideaId: number, passage: string): Promise<void> {
  const idea = await registry.find(NoteSupplementProvider).getInspiration(ideaId);
  if (!idea) {
    navigator.snackbar('提示', '未找到指定的想法', { position: 'bottom', duration: 4000 });
    return;
  }
  // The idea is read before the sheet opens, so the sheet shows that one reading and needs no
  // loading state.
  navigator.sheet(
    () => (
      <>
        <SheetHeader title="想法详情" />
        <div className={styles.idea}>
          <blockquote>{passage}</blockquote>
          <RichTextView content={idea.content} />
        </div>
      </>
    ),
    { label: '想法详情' },
  );
}

/**
 * Nothing is stored here: the text goes back to the caller. The passage serves as the field's
 * label.
 */
export const writeIdea = (passage: string): Promise<string | undefined> =>
  promptText({ title: '新建想法', label: passage, hint: '请输入想法内容...', confirmLabel: '保存' });
