/*
 * Offers three sort orders and a switch for the direction, all applied to the controller on the
 * tap itself. The dialog stays open meanwhile and redraws from the controller, so it shows the
 * order in force. Its two bottom buttons differ only in that one also asks for the notes to be
 * refreshed.
 */
import CheckCircle from '@mui/icons-material/CheckCircle';
import Create from '@mui/icons-material/Create';
import Sort from '@mui/icons-material/Sort';
import SwapVert from '@mui/icons-material/SwapVert';
import Title from '@mui/icons-material/Title';
import Update from '@mui/icons-material/Update';
import Button from '@mui/material/Button';
import { observer } from 'mobx-react-lite';
import type { OverlayHandle } from '@/core/navigator';
import { DialogFrame } from '@/widgets/dialogs';
import type { NoteController } from '../../shared/note_controller';
import styles from './sort_options_dialog.module.css';

/**
 * Each order is passed to sortBy as it stands and compared with sortOrder to find the pressed
 * button, so these strings must match the controller's. The const assertion keeps them as literal
 * types instead of plain strings.
 */
const options = [
  { order: 'updateTime', label: '更新时间', Icon: Update },
  { order: 'createTime', label: '创建时间', Icon: Create },
  { order: 'title', label: '标题', Icon: Title },
] as const;

/** Every tap orders the list behind at once and for good; "取消" does not take it back. */
export const SortOptionsDialog = observer(
  ({ controller, dialog }: { controller: NoteController; dialog: OverlayHandle }) => {
    // Read while rendering inside the observer, which is what makes the direction label and the
    // pressed option follow each tap.
    const { sortOrder, sortAscending } = controller;
    return (
      <DialogFrame
        title={
          <span className={styles.title}>
            <Sort />
            排序方式
            <button
              type="button"
              className={`${styles.direction} ${sortAscending ? '' : styles.descending}`}
              onClick={controller.toggleSortDirection}
            >
              <SwapVert />
              {sortAscending ? '升序' : '降序'}
            </button>
          </span>
        }
        actions={
          <>
            <Button onClick={() => dialog.close()}>取消</Button>
            <Button
              variant="contained"
              onClick={() => {
                // The order was already set by earlier taps, so there is nothing to hand over here
                // before the dialog goes.
                dialog.close();
                // The result is dropped on purpose: closing does not wait for the refresh.
                void controller.refreshNotes();
              }}
            >
              应用
            </Button>
          </>
        }
      >
        <div className={styles.options}>
          {options.map(({ order, label, Icon }) => (
            <button
              key={order}
              type="button"
              aria-pressed={order === sortOrder}
              className={styles.option}
              onClick={() => controller.sortBy(order)}
            >
              <span className={styles.badge}>
                <Icon />
              </span>
              {label}
              <CheckCircle className={styles.check} />
            </button>
          ))}
        </div>
      </DialogFrame>
    );
  },
);
