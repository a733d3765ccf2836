import KeyboardArrowUp from '@mui/icons-material/KeyboardArrowUp';
import { observer } from 'mobx-react-lite';
import { openGroupNotesSheet } from './group_notes_sheet';
import type { NoteSearchController } from './note_search_controller';
import styles from './target_group_bar.module.css';

/** Names the group that the notes can be added to, and leads to the notes that it has. */
export const TargetGroupBar = observer(({ search }: { search: NoteSearchController }) => {
  const { targetGroup, hasNotes } = search;
  if (!targetGroup || !hasNotes) return null;
  const { group, count } = targetGroup;
  return (
    <button type="button" className={styles.bar} onClick={() => openGroupNotesSheet(targetGroup)}>
      <span className={styles.texts}>
        <strong>当前分组「{group.name}」</strong>
        点击卡片下方的按钮 添加笔记到分组
      </span>
      {/* Every new number enters anew. */}
      <span key={count} className={styles.badge}>
        <span>{count}</span>
      </span>
      <KeyboardArrowUp />
    </button>
  );
});
