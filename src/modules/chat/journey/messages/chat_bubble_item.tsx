/*
 * Shows one stored message as a bubble, with its sender, text, files, time and menu. The text
 * takes one of two ways: the student's goes through TypedText, the tutor's through the Markdown
 * renderer, and both are given the words to mark. The long press and the button share one function
 * that builds the menu's entries, while the deeds behind them are handed in by the caller. Without
 * actions the bubble has neither, which is how the list shows it while messages are being picked.
 */
import BookmarkBorder from '@mui/icons-material/BookmarkBorder';
import CheckBoxOutlined from '@mui/icons-material/CheckBoxOutlined';
import ContentCopy from '@mui/icons-material/ContentCopy';
import DeleteOutlined from '@mui/icons-material/DeleteOutlined';
import MoreHoriz from '@mui/icons-material/MoreHoriz';
import PersonOutlined from '@mui/icons-material/PersonOutlined';
import type { CSSProperties, MouseEvent } from 'react';
import { localIso } from '@/base/clock';
import { MarkdownStyleProvider } from '@/markdown/markdown_style_provider';
import { TypedText } from '@/markdown/views/typed_text';
import { type ChatMessage, FileAttachment, MessageOrigin } from '@/models/chat_message';
import { CustomPopupMenuButton, openPopupMenu, type PopupMenuEntry } from '@/widgets/custom_popup_menu_button';
import { pressHandlers } from '@/widgets/press_handlers';
import { confirmDeletion } from '../../confirm_deletion';
import { chatGlyphs } from '../../styles/chat_glyphs';
import { AttachmentItem } from './attachment_item';
import styles from './chat_bubble_item.module.css';

/** What a message's menu does; picking it is up to the list. */
export interface MessageActions {
  /**
   * Gets the whole message rather than its text, because the copying also needs to know the
   * origin.
   */
  onCopyText: (message: ChatMessage) => void;
  /** The student has agreed to it. */
  onDeleteMessage: (message: ChatMessage) => void;
  onAddToNote: (message: ChatMessage) => void;
}

interface ChatBubbleItemProps {
  message: ChatMessage;
  /** Without them a long press does nothing. */
  actions?: MessageActions;
  /**
   * Called by the last entry of the menu. The list answers it by picking this message, which
   * begins the selection.
   */
  onEnterSelection: () => void;
  /** The words of a search. */
  highlightKeywords: readonly string[];
}

const menuLabel = '消息操作';
/**
 * The same glyph that llmMessageStyle names for the tutor's messages.
 */
const TutorIcon = chatGlyphs[59393];

/** A stored message: who said it and when, its text with the words of a search marked, its photos and files. */
export function ChatBubbleItem(props: ChatBubbleItemProps) {
  const { message, actions, highlightKeywords } = props;
  const isUser = message.origin === MessageOrigin.user;
  // Attachments of any other class are left out, since AttachmentItem can only show a
  // FileAttachment.
  const files = message.attachments.filter((attachment) => attachment instanceof FileAttachment);
  // Handed on as a function to both the long press and the button, so the two offer the same
  // entries.
  const menu = () => menuOf(props);
  const openMenu = (start: MouseEvent) => openPopupMenu(start, menuLabel, menu);
  return (
    <article className={isUser ? styles.own : styles.tutors} {...(actions && pressHandlers(() => {}, openMenu))}>
      <header className={styles.sender}>
        <span className={styles.avatar}>{isUser ? <PersonOutlined /> : <TutorIcon />}</span>
        {isUser ? '我' : 'AI阿墨'}
      </header>
      <div className={styles.bubble}>
        {message.text && (
          <div translate="no" className={styles.text}>
            {isUser ? (
              <TypedText text={message.text} words={highlightKeywords} />
            ) : (
              MarkdownStyleProvider.buildQuestionAnswerMarkdown(message.text, {
                style: inherited,
                words: highlightKeywords,
              })
            )}
          </div>
        )}
        {files.length > 0 && (
          <div className={styles.attachments}>
            {files.map((file, index) => (
              <AttachmentItem key={file.id ?? index} attachment={file} isUser={isUser} />
            ))}
          </div>
        )}
      </div>
      <time className={styles.time}>{localIso(new Date(message.updated)).slice(5, 16).replace('T', ' ')}</time>
      {actions && <CustomPopupMenuButton isForKeys icon={<MoreHoriz />} label={menuLabel} itemBuilder={menu} />}
    </article>
  );
}

/** The Markdown takes the bubble's own style. */
const inherited: CSSProperties = {};

/**
 * Copying and adding to a note need a text, so a message that has only a photo is left with
 * deletion and selection.
 */
function menuOf({ message, actions, onEnterSelection }: ChatBubbleItemProps): PopupMenuEntry[] {
  // The bubble opens no menu without actions; the check is what lets the entries below use them
  // without asking again.
  if (!actions) return [];
  const { text } = message;
  return [
    ...(text
      ? [
          { text: '复制文字', icon: <ContentCopy />, onSelected: () => actions.onCopyText(message) },
          { text: '添加到笔记', icon: <BookmarkBorder />, onSelected: () => actions.onAddToNote(message) },
        ]
      : []),
    {
      text: '删除消息',
      icon: <DeleteOutlined />,
      tone: 'error',
      // The action runs only if the dialog is answered with yes. This keeps the promise of
      // MessageActions that the student has agreed, so an implementation need not ask a second
      // time.
      onSelected: async () => (await confirmDeletion(message)) && actions.onDeleteMessage(message),
    },
    { text: '多选模式', icon: <CheckBoxOutlined />, onSelected: onEnterSelection },
  ];
}
