/*
 * Shows the edited keywords as chips that can be removed, and adds new ones through a prompt. The
 * controller holds the list, so both ways change it there and the observer draws it anew.
 */
import { observer } from 'mobx-react-lite';
import { Draft } from '@/core/drafts';
import { Chip } from '@/widgets/chips';
import { promptText } from '@/widgets/prompt_text';
import styles from './editable_sections.module.css';
import type { NoteDetailController } from './note_detail_controller';

/**
 * The word itself is the key and names what to remove, so the list must hold no word twice.
 */
export const EditableNoteKeywordsWidget = observer(({ controller }: { controller: NoteDetailController }) => {
  const { editedKeywords } = controller;
  return (
    <section>
      <h2 className={styles.heading}>关键词 {editedKeywords.length > 0 && <small>{editedKeywords.length}</small>}</h2>
      <div className={`${styles.box} ${styles.keywords}`}>
        {editedKeywords.map((keyword) => (
          <Chip key={keyword} onRemove={() => controller.removeKeyword(keyword)}>
            {keyword}
          </Chip>
        ))}
        <button type="button" className={styles.add} onClick={() => void addKeyword(controller)}>
          + 添加关键词
        </button>
      </div>
    </section>
  );
});

/**
 * The note must be loaded, since its id is part of the draft's key. That keeps a half-typed word
 * with its own note.
 */
async function addKeyword(controller: NoteDetailController): Promise<void> {
  await promptText({
    title: '添加关键词',
    text: '用于快速检索笔记内容',
    hint: '输入关键词',
    confirmLabel: '添加',
    draft: new Draft(`note/${controller.note!.id}/keyword`, { text: '' }),
    store: async (keyword) => {
      controller.addKeyword(keyword);
      return true;
    },
  });
}
