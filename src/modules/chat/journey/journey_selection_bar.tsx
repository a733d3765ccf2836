import { observer } from 'mobx-react-lite';
import { useCallback } from 'react';
import type { ChatMessage } from '@/models/chat_message';
import { useBackGuard } from '@/widgets/navigation/page_context';
import { SelectionBottomBar } from '../selection_bottom_bar';
import type { LearningJourneyController } from './learning_journey_controller';
import { addSelectionToNote, deleteSelection } from './message_operations';

interface JourneySelectionBarProps {
  journey: LearningJourneyController;
  noteTitle: (messages: readonly ChatMessage[]) => string;
}

/** There as long as messages are picked. */
export const JourneySelectionBar = observer(
  (props: JourneySelectionBarProps) => props.journey.selectionMode && <Bar {...props} />,
);

const Bar = observer(({ journey, noteTitle }: JourneySelectionBarProps) => {
  // The back key ends what the student has begun before it leaves the page.
  useBackGuard(
    useCallback(() => {
      journey.cancelSelection();
      return false;
    }, [journey]),
  );
  return (
    <SelectionBottomBar
      selectedCount={journey.selectedMessageIds.size}
      onCancel={journey.cancelSelection}
      onAddToNote={() => void addSelectionToNote(journey, noteTitle(journey.selectedMessages))}
      onDelete={() => void deleteSelection(journey)}
    />
  );
});
