/*
 * Shows how many messages are picked and offers to cancel, to add them to a note or to delete
 * them. It holds no state; the page counts the messages and does the work.
 */
import BookmarkBorder from '@mui/icons-material/BookmarkBorder';
import Close from '@mui/icons-material/Close';
import Delete from '@mui/icons-material/Delete';
import Button from '@mui/material/Button';
import { ignoreSecondTap } from '@/widgets/double_tap_guard';
import styles from './selection_bottom_bar.module.css';

interface SelectionBottomBarProps {
  selectedCount: number;
  onCancel: () => void;
  onAddToNote: () => void;
  /**
   * Without it there is no button to delete.
   */
  onDelete?: () => void;
}

/** What can be done with the picked messages. The page shows it while there are any. */
export function SelectionBottomBar({ selectedCount, onCancel, onAddToNote, onDelete }: SelectionBottomBarProps) {
  return (
    <section className={styles.bar} aria-label="多选操作">
      <p>已选择 {selectedCount} 项</p>
      <div className={styles.buttons}>
        <Button
          className={styles.cancel}
          startIcon={<Close />}
          onClick={() => {
            // Cancelling empties the selection and so takes the bar away. The second tap of a
            // double tap would then hit whatever lies beneath, so it has to be ignored beforehand.
            ignoreSecondTap();
            onCancel();
          }}
        >
          取消
        </Button>
        <Button variant="contained" startIcon={<BookmarkBorder />} onClick={onAddToNote}>
          添加到笔记
        </Button>
        {onDelete && (
          <Button className={styles.delete} startIcon={<Delete />} onClick={onDelete}>
            删除
          </Button>
        )}
      </div>
    </section>
  );
}
