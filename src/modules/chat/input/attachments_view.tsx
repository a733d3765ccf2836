/*
 * Lays out the attachments of the composed message as a list, each with a close button on it, and
 * keeps no state of its own.
 */
import type { Attachment } from '@/models/chat_message';
import { actionButtonStyles } from '../styles/chat_styles';
import { ActionButton } from './action_button';
import { AttachmentView } from './attachment_view';
import styles from './chat_input.module.css';

interface AttachmentsViewProps {
  /**
   * The names serve as React keys, so within one list they have to differ.
   */
  attachments: readonly Attachment[];
  /**
   * Gets the very object from the list. ComposedMessage.removeAttachment compares by identity, so
   * a copy would remove nothing.
   */
  onRemove: (attachment: Attachment) => void;
}

/** What will be sent along, in one row. */
export function AttachmentsView({ attachments, onRemove }: AttachmentsViewProps) {
  if (attachments.length === 0) return null;
  return (
    <ul className={styles.attachments}>
      {attachments.map((attachment) => (
        <li key={attachment.name}>
          <AttachmentView attachment={attachment} />
          <div className={styles.remove}>
            <ActionButton style={actionButtonStyles.close} size={20} onTap={() => onRemove(attachment)} />
          </div>
        </li>
      ))}
    </ul>
  );
}
