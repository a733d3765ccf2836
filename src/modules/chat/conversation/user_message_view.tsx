/*
 * Draws a question as an article: its attachments first, then a row with the selection box and the
 * text bubble. A question may consist of photos alone, and then the bubble has no text in it.
 * Whether it can be edited is decided by the history, which passes `onEdit` only for the latest
 * question. The article is never marked busy, so `useRestingMessages` can let it rest while an
 * answer grows.
 */
import { observer } from 'mobx-react-lite';
import { TypedText } from '@/markdown/views/typed_text';
import type { ChatMessage } from '@/models/chat_message';
import { AttachmentView } from '../input/attachment_view';
import { userMessageStyle } from '../styles/chat_styles';
import { AdaptiveCopyText } from './adaptive_copy_text';
import { SelectionBox } from './selection_box';
import styles from './user_message_view.module.css';

interface UserMessageViewProps {
  message: ChatMessage;
  /** Only while the question may be asked in other words. */
  onEdit?: () => void;
}

/** A question of the student, below its photos. */
export const UserMessageView = observer(({ message, onEdit }: UserMessageViewProps) => (
  <article className={styles.message}>
    {message.attachments.map((attachment, index) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: a message keeps its attachments
      <div key={index} className={styles.attachment}>
        <AttachmentView attachment={attachment} />
      </div>
    ))}
    <div className={styles.row}>
      <SelectionBox message={message} />
      <AdaptiveCopyText
        message={message}
        onEdit={onEdit}
        className={styles.bubble}
        style={{ ...userMessageStyle.text, ...userMessageStyle.decoration }}
      >
        {message.text && <TypedText text={message.text} />}
      </AdaptiveCopyText>
    </div>
  </article>
));
