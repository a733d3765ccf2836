/*
 * Wraps a message in a bubble with a menu, which opens by a long press or by a button. Both hand
 * over `menuOf` as a function, which builds the entries from the props, the conversation and the
 * selection. In selection mode a tap goes to the selection instead, and both ways to the menu are
 * closed.
 */
import BookmarkBorder from '@mui/icons-material/BookmarkBorder';
import CheckBoxOutlined from '@mui/icons-material/CheckBoxOutlined';
import DeleteOutlined from '@mui/icons-material/DeleteOutlined';
import MoreHoriz from '@mui/icons-material/MoreHoriz';
import { observer } from 'mobx-react-lite';
import type { CSSProperties, ReactNode } from 'react';
import { type ChatMessage, MessageOrigin } from '@/models/chat_message';
import { CustomPopupMenuButton, openPopupMenu, type PopupMenuEntry } from '@/widgets/custom_popup_menu_button';
import { useService } from '@/widgets/navigation/page_context';
import { pressHandlers } from '@/widgets/press_handlers';
import { addToNote, isForNotes } from '../add_to_note';
import { copyMessage } from '../copy_message';
import { chatGlyphs } from '../styles/chat_glyphs';
import { actionButtonStyles } from '../styles/chat_styles';
import { ChatConversation } from './chat_conversation';
import { MessageSelectionController } from './message_selection_controller';

interface AdaptiveCopyTextProps {
  /** None for the welcome, which can only be copied. */
  message?: ChatMessage;
  /** That of the welcome. */
  text?: string;
  /**
   * Without this handler the menu has no entry for editing; the same holds for `onDelete` and
   * deleting.
   */
  onEdit?: () => void;
  onDelete?: () => void;
  /** For a long press beside the text. */
  onMarginPress?: () => void;
  className?: string;
  style?: CSSProperties;
  children: ReactNode;
}

const menuLabel = '消息操作';

/** A bubble: a long press opens the message's menu, and while messages are being picked, a tap picks it. */
export const AdaptiveCopyText = observer((props: AdaptiveCopyTextProps) => {
  const { message, onMarginPress, className, style, children } = props;
  const selection = useService(MessageSelectionController);
  const conversation = useService(ChatConversation);
  // The welcome has no message and so is never picked: its menu stays open to it even in selection
  // mode.
  const isPicking = selection.selectionMode && message !== undefined;
  const press = pressHandlers(
    () => {
      // Outside selection mode a tap on the bubble does nothing here.
      if (isPicking) selection.toggleMessageSelection(message);
    },
    (start) => {
      if (isPicking) return;
      // `matches` looks at the pressed element alone, not at its ancestors: a press on the
      // bubble's own padding counts as beside the text, one on an element within it does not.
      // Without `onMarginPress` both open the menu.
      const isBesideText = (start.target as Element).matches('[data-bubble]');
      if (isBesideText && onMarginPress) onMarginPress();
      else void openPopupMenu(start, menuLabel, () => menuOf(props, selection, conversation));
    },
  );
  return (
    <div
      translate="no"
      data-bubble
      data-picking={isPicking || undefined}
      className={className}
      style={style}
      {...press}
    >
      {children}
      {!isPicking && (
        <CustomPopupMenuButton
          isForKeys
          icon={<MoreHoriz />}
          label={menuLabel}
          itemBuilder={() => menuOf(props, selection, conversation)}
        />
      )}
    </div>
  );
});

const EditIcon = chatGlyphs[actionButtonStyles.edit.icon];
const CopyIcon = chatGlyphs[actionButtonStyles.copy.icon];

function menuOf(
  { text = '', message, onEdit, onDelete }: AdaptiveCopyTextProps,
  selection: MessageSelectionController,
  conversation: ChatConversation,
): PopupMenuEntry[] {
  // Read through the conversation, since the text of a growing answer is not yet the message's
  // own. It runs once to decide whether copying is offered and again when it is chosen, so the
  // copy holds what is shown by then.
  const shownText = () => (message ? conversation.textOf(message) : text);
  // The welcome has no origin of its own and is copied as the tutor's words.
  const origin = message?.origin ?? MessageOrigin.llm;
  const copy = () => copyMessage(shownText(), origin, '已复制到剪贴板', { duration: 1000 });
  return [
    ...(onEdit ? [{ text: '编辑', icon: <EditIcon />, onSelected: onEdit }] : []),
    ...(message && !isForNotes(message)
      ? []
      : [{ text: '添加到笔记', icon: <BookmarkBorder />, onSelected: () => message && addToNote([message]) }]),
    ...(onDelete
      ? [{ text: '删除', icon: <DeleteOutlined />, tone: 'error', onSelected: onDelete } satisfies PopupMenuEntry]
      : []),
    ...(shownText() ? [{ text: '复制', icon: <CopyIcon />, onSelected: copy }] : []),
    {
      text: '多选模式',
      icon: <CheckBoxOutlined />,
      onSelected: () => message && selection.enterSelectionModeWithMessage(message),
    },
  ];
}
