/*
 * Draws a toggle button beside a message during the selection mode and nothing outside it.
 * Questions and answers both use it, and its state comes from the shared controller, not from the
 * box.
 */
import Check from '@mui/icons-material/Check';
import { observer } from 'mobx-react-lite';
import type { ChatMessage } from '@/models/chat_message';
import { useService } from '@/widgets/navigation/page_context';
import { MessageSelectionController } from './message_selection_controller';
import styles from './selection_box.module.css';

/** Shows whether the message is picked, while messages are being picked. */
export const SelectionBox = observer(({ message }: { message: ChatMessage }) => {
  const selection = useService(MessageSelectionController);
  if (!selection.selectionMode) return null;
  // A tap on the only picked message empties the selection, which ends the mode and removes the
  // boxes from the other messages too.
  const isSelected = selection.isSelected(message);
  return (
    <button
      type="button"
      aria-pressed={isSelected}
      aria-label="选择消息"
      className={styles.box}
      onClick={() => selection.toggleMessageSelection(message)}
    >
      {isSelected && <Check />}
    </button>
  );
});
