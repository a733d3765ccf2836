/*
 * Stacks the message history, the hidden reader of finished answers and one bar at the bottom.
 * Which bar it is depends on the selection mode: the input field normally, the panel for picked
 * messages while messages are being picked. Sending, stopping and cancelling an edit go straight
 * to the shared conversation, and the last two are offered only while there is something to stop
 * or cancel.
 */
import { observer } from 'mobx-react-lite';
import { EndedByBack } from '@/widgets/navigation/ended_by_back';
import { useService } from '@/widgets/navigation/page_context';
import { addToNote } from '../add_to_note';
import { ChatInput } from '../input/chat_input';
import { SelectionBottomBar } from '../selection_bottom_bar';
import { ChatConversation } from './chat_conversation';
import { ChatHistoryView } from './chat_history_view';
import { MessageSelectionController } from './message_selection_controller';
import { SpokenAnswer } from './spoken_answer';

/** The conversation with the input bar below it. */
export const LlmChatView = observer(() => {
  const { send, stop, cancelEdit, answering, isEditing } = useService(ChatConversation);
  const { selectionMode } = useService(MessageSelectionController);
  return (
    <>
      <ChatHistoryView />
      <SpokenAnswer />
      {selectionMode ? (
        <SelectionPanel />
      ) : (
        <ChatInput
          onSendMessage={send}
          onCancelEdit={isEditing ? cancelEdit : undefined}
          onCancelMessage={answering ? stop : undefined}
        />
      )}
    </>
  );
});

const SelectionPanel = observer(() => {
  const selection = useService(MessageSelectionController);
  const { selectedMessages: selected } = selection;
  const save = async () => {
    if (selected.length === 0) return;
    const isStored = await addToNote(selected);
    // Storing takes time, and the student may have left the mode meanwhile. A toggle would then
    // start it again, so the mode is read afresh after the wait.
    if (isStored && selection.selectionMode) selection.toggleSelectionMode();
  };
  return (
    <>
      <EndedByBack end={selection.toggleSelectionMode} />
      <SelectionBottomBar
        selectedCount={selected.length}
        onCancel={selection.toggleSelectionMode}
        onAddToNote={() => void save()}
      />
    </>
  );
});
