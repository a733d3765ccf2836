import { reaction } from 'mobx';
import { useEffect, useState } from 'react';
import { plainWords } from '@/ai/plain_words';
import { useService } from '@/widgets/navigation/page_context';
import { ChatConversation } from './chat_conversation';
import styles from './spoken_answer.module.css';

/** How long a screen reader has to take the text over. Later it would come upon the same answer twice. */
const shownTime = 2000;

/** Has a screen reader say an answer once it is finished: while it grows, each piece would be a message of its own. */
export function SpokenAnswer() {
  const conversation = useService(ChatConversation);
  const [text, setText] = useState('');
  useEffect(
    () =>
      reaction(
        () => conversation.answering,
        (_, answer) => {
          if (answer && !conversation.isUnfinished(answer)) setText(plainWords(conversation.textOf(answer)));
        },
      ),
    [conversation],
  );
  useEffect(() => {
    if (text === '') return;
    const timer = setTimeout(() => setText(''), shownTime);
    return () => clearTimeout(timer);
  }, [text]);
  return (
    <p role="status" className={styles.spoken}>
      {text}
    </p>
  );
}
