/*
 * Draws what stands on the tutor's side of the chat: the answers and the welcome. An answer is
 * split into small observers, so that a growing text redraws only its own part, while the frame
 * around it, the failure notice and the selection box stay as they are. Text, progress and failure
 * are not kept in the message view but asked of the shared conversation for the message at hand.
 * Deleting and retrying go back to that conversation.
 */
import ErrorOutlineOutlined from '@mui/icons-material/ErrorOutlineOutlined';
import Button from '@mui/material/Button';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { navigator } from '@/core/navigator';
import { tellFailure } from '@/core/tell_failure';
import { MarkdownStyleProvider } from '@/markdown/markdown_style_provider';
import { type ChatMessage, MessageOrigin } from '@/models/chat_message';
import { useService } from '@/widgets/navigation/page_context';
import { confirmDeletion } from '../confirm_deletion';
import { chatGlyphs } from '../styles/chat_glyphs';
import { llmMessageStyle } from '../styles/chat_styles';
import { AdaptiveCopyText } from './adaptive_copy_text';
import { ChatConversation } from './chat_conversation';
import { JumpingDotsProgressIndicator } from './jumping_dots_progress_indicator';
import styles from './llm_message_view.module.css';
import { MessageSelectionController } from './message_selection_controller';
import { QuestionSuggestions } from './question_suggestions';
import { SelectionBox } from './selection_box';
import { welcomeSuggestions } from './welcome_suggestions';

const textStyle = {
  color: 'light-dark(#2c3e50, var(--mui-palette-text-primary))',
  fontSize: '0.9375rem',
  lineHeight: 1.6,
};

/** An answer of the tutor. */
export const LlmMessageView = observer(({ message }: { message: ChatMessage }) => {
  const conversation = useService(ChatConversation);
  const selection = useService(MessageSelectionController);
  // Compared by identity, so the conversation must hold the same object here as in its list. The
  // result also sets `aria-busy`, by which `useRestingMessages` leaves the growing answer out when
  // it puts the others to rest.
  const isGrowing = conversation.answering === message;
  return (
    <article className={styles.message} aria-busy={isGrowing}>
      <div className={styles.row}>
        <Avatar />
        <SelectionBox message={message} />
        <AdaptiveCopyText
          message={message}
          onDelete={() => void deleteAnswer(conversation, message)}
          onMarginPress={selection.toggleSelectionMode}
          className={styles.bubble}
          style={llmMessageStyle.decoration}
        >
          <AnswerText message={message} isGrowing={isGrowing} />
          <Failure message={message} />
        </AdaptiveCopyText>
      </div>
    </article>
  );
});

interface AnswerTextProps {
  message: ChatMessage;
  isGrowing: boolean;
}

/** Nothing but this is drawn again while the answer grows. */
const AnswerText = observer(({ message, isGrowing }: AnswerTextProps) => {
  const conversation = useService(ChatConversation);
  // Text and dots do not exclude each other: with an empty text only the dots show, and an answer
  // that has some text shows them below it while the conversation waits. How the Markdown is drawn
  // follows `isUnfinished`, not `isGrowing`.
  const text = conversation.textOf(message);
  return (
    <>
      {text && drawText(text, conversation.isUnfinished(message))}
      {isGrowing && conversation.isWaiting && <JumpingDotsProgressIndicator />}
    </>
  );
});

const drawText = (text: string, isGrowing?: boolean) =>
  MarkdownStyleProvider.buildQuestionAnswerMarkdown(text, { style: textStyle, isGrowing });

const Failure = observer(({ message }: { message: ChatMessage }) => {
  const conversation = useService(ChatConversation);
  const { selectionMode } = useService(MessageSelectionController);
  const failure = conversation.failureOf(message);
  if (failure === null) return null;
  // The button stays visible but disabled while another answer grows, a question is being edited
  // or messages are being picked. The failure itself can still be read then.
  const canRetry = !conversation.answering && !conversation.isEditing && !selectionMode;
  return (
    <div role="alert" className={styles.failure}>
      <ErrorOutlineOutlined />
      <p>{failure}</p>
      <Button size="small" disabled={!canRetry} onClick={() => void conversation.retry(message)}>
        重试
      </Button>
    </div>
  );
});

/**
 * The question comes first, and a refusal leaves everything untouched. The notice waits for the
 * deletion to succeed. The caller discards the promise, so a failed deletion has to be reported
 * here.
 */
async function deleteAnswer(conversation: ChatConversation, answer: ChatMessage): Promise<void> {
  if (!(await confirmDeletion(answer))) return;
  try {
    await conversation.delete(answer);
    navigator.snackbar('提示', '消息已删除', { duration: 800 });
  } catch (error) {
    tellFailure('错误', '删除失败: ', error);
  }
}

const welcome = '人人都应该拥有属于自己的AI陪读，让知识自然生长！准备好了吗？我们随时开始😎';

/** Opens every conversation. Until the tutor has said something else, it proposes what to ask. */
export const WelcomeMessage = observer(() => {
  const { messages } = useService(ChatConversation);
  // Questions alone do not count: with one unanswered question in the list the suggestions stay,
  // and with the first message of another origin they go.
  const hasBegun = messages.some(({ origin }) => origin !== MessageOrigin.user);
  return (
    <article className={styles.message}>
      <div className={styles.row}>
        <Avatar />
        <AdaptiveCopyText text={welcome} className={styles.bubble} style={llmMessageStyle.decoration}>
          {drawText(welcome)}
        </AdaptiveCopyText>
      </div>
      {!hasBegun && <QuestionSuggestions title="您可以尝试这些问题" questions={welcomeSuggestions()} />}
    </article>
  );
});

/**
 * Looked up once when the module loads, so that the component type stays the same between draws
 * and React does not mount the icon anew.
 */
const TutorIcon = chatGlyphs[llmMessageStyle.icon];

const Avatar = (): ReactNode => (
  <span className={styles.avatar} style={{ color: llmMessageStyle.iconColor, ...llmMessageStyle.iconDecoration }}>
    <TutorIcon />
  </span>
);
