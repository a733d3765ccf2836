/*
 * Offers what can follow the last message: adding it to the notes, clearing the conversation or
 * going on with a proposed question. The origin of that message decides which of these appear,
 * while the proposals and the clearing come from the shared conversation. A hint about the long
 * press stands above them until the student closes it.
 */
import AutoFixHigh from '@mui/icons-material/AutoFixHigh';
import BookmarkBorder from '@mui/icons-material/BookmarkBorder';
import Close from '@mui/icons-material/Close';
import InfoOutlined from '@mui/icons-material/InfoOutlined';
import { observer } from 'mobx-react-lite';
import { PreferencesController } from '@/core/preferences_controller';
import { type ChatMessage, MessageOrigin } from '@/models/chat_message';
import { ignoreSecondTap } from '@/widgets/double_tap_guard';
import { useService } from '@/widgets/navigation/page_context';
import { addToNote, isForNotes } from '../add_to_note';
import styles from './answer_actions.module.css';
import { ChatConversation } from './chat_conversation';
import { MessageSelectionController } from './message_selection_controller';
import { QuestionSuggestions } from './question_suggestions';
import { drawAnew } from './welcome_suggestions';

/** Stands below the conversation. Its last message may be an answer that never came, or a question whose answer is deleted. */
export const AnswerActions = observer(({ last }: { last: ChatMessage }) => {
  // `clear` still works when taken off its object, because the conversation binds its methods to
  // itself.
  const { suggestions, clear } = useService(ChatConversation);
  const { selectionMode } = useService(MessageSelectionController);
  // A question that stands last gets neither the note button nor the proposals, which belong to an
  // answer.
  const isAnswer = last.origin !== MessageOrigin.user;
  return (
    // While messages are being picked its place stays free: what lies under the finger must not move away.
    <div className={styles.actions} data-hidden={selectionMode || undefined}>
      <LongPressHint />
      <div className={styles.card}>
        {isAnswer && isForNotes(last) && (
          <button type="button" onClick={() => void addToNote([last])}>
            <BookmarkBorder />
            添加到笔记
          </button>
        )}
        <button
          type="button"
          onClick={() => {
            // Comes before the clearing, which changes what lies under the finger: a second tap
            // would land there.
            ignoreSecondTap();
            drawAnew();
            // Also stops a growing answer and ends an edit.
            clear();
          }}
        >
          <AutoFixHigh />
          清空对话
        </button>
      </div>
      {isAnswer && suggestions.length > 0 && <QuestionSuggestions title="您可能想问" questions={suggestions} />}
    </div>
  );
});

/**
 * An observer of its own, so that closing the hint redraws only the hint.
 */
const LongPressHint = observer(() => {
  const preferences = useService(PreferencesController);
  if (preferences.isLongPressHintShown) return null;
  return (
    <div className={styles.hint}>
      <InfoOutlined />
      长按消息，更多可选操作
      <button type="button" aria-label="关闭" onClick={() => preferences.setLongPressHintShown()}>
        <Close />
      </button>
    </div>
  );
});
