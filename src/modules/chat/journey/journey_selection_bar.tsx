/*
 * Shows the actions for picked messages and takes itself away once none is picked. Count and
 * messages come from the journey's selection, so cancelling, a finished deletion or a new search
 * closes the bar without a call to it.
 */
import { observer } from 'mobx-react-lite';
import type { ChatMessage } from '@/models/chat_message';
import { EndedByBack } from '@/widgets/navigation/ended_by_back';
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

/**
 * Mounted only in selection mode, so the back key is taken over no longer than there is a picking
 * to end.
 */
const Bar = observer(({ journey, noteTitle }: JourneySelectionBarProps) => (
  <>
    <EndedByBack end={journey.cancelSelection} />
    <SelectionBottomBar
      selectedCount={journey.selectedMessageIds.length}
      onCancel={journey.cancelSelection}
      onAddToNote={() => void addSelectionToNote(journey, noteTitle(journey.selectedMessages))}
      onDelete={() => void deleteSelection(journey)}
    />
  </>
));
