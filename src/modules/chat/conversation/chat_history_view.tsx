import { observer } from 'mobx-react-lite';
import { type UIEvent, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { MessageOrigin } from '@/models/chat_message';
import { useFollowEnd } from '@/modules/ai_sheets/use_follow_end';
import { useService } from '@/widgets/navigation/page_context';
import { AnswerActions } from './answer_actions';
import { ChatConversation } from './chat_conversation';
import styles from './chat_history_view.module.css';
import { LlmMessageView, WelcomeMessage } from './llm_message_view';
import { MessageSelectionController } from './message_selection_controller';
import { useRestingMessages } from './use_resting_messages';
import { UserMessageView } from './user_message_view';

/** How many messages are drawn at first, and each time the top comes near. */
const portion = 10;
const topDistance = 1500;
/** Below many more than these, each frame of a growing answer would take several times as long. */
const mostAtQuestion = 3 * portion;

/** The conversation. It is read from its end, so earlier messages are drawn only when the student scrolls up to them. */
export const ChatHistoryView = observer(() => {
  const conversation = useService(ChatConversation);
  const { selectionMode } = useService(MessageSelectionController);
  const { messages, answering, isEditing } = conversation;
  const { scroller, follow } = useFollowEnd({ isHeld: selectionMode });

  const [drawnFrom, setDrawnFrom] = useState(messages.length - portion);
  // A new question leads everyone to the end, so what lies far above need not stay.
  const isNew = answering !== null && answering === messages.at(-1);
  useEffect(() => {
    if (!isNew) return;
    setDrawnFrom((from) => Math.max(from, conversation.messages.length - mostAtQuestion));
    follow();
  }, [isNew, follow, conversation]);

  const list = useRef<HTMLDivElement>(null);
  useRestingMessages(list, answering);

  const last = messages.at(-1);
  const lastQuestion = messages.findLast(({ origin }) => origin === MessageOrigin.user);
  const first = Math.max(0, Math.min(drawnFrom, messages.length - portion));
  // Short messages may not fill the screen, and then nothing can be scrolled.
  useLayoutEffect(() => {
    const { scrollHeight, clientHeight } = scroller.current!;
    if (first > 0 && scrollHeight - clientHeight < topDistance) setDrawnFrom(first - portion);
  }, [scroller, first]);
  const onScroll = ({ currentTarget: element }: UIEvent) => {
    if (first === 0 || element.scrollTop > topDistance) return;
    // At the very top the browser would not keep what is being read in its place.
    if (element.scrollTop === 0) element.scrollTop = 1;
    setDrawnFrom(first - portion);
  };

  return (
    <div ref={scroller} className={styles.scroller} data-growing={answering !== null || undefined} onScroll={onScroll}>
      <div ref={list} className={styles.messages}>
        {first === 0 && <WelcomeMessage />}
        {messages.slice(first).map((message) => {
          if (message.origin !== MessageOrigin.user) return <LlmMessageView key={message.id} message={message} />;
          const canEdit = message === lastQuestion && !answering && !isEditing;
          return (
            <UserMessageView
              key={message.id}
              message={message}
              onEdit={canEdit ? () => conversation.edit(message) : undefined}
            />
          );
        })}
        {last && !answering && <AnswerActions last={last} />}
      </div>
    </div>
  );
});
