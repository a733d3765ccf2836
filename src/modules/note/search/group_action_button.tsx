import Add from '@mui/icons-material/Add';
import Remove from '@mui/icons-material/Remove';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { Haptics } from '@/platform/haptics';
import { useDoubleTapGuard } from '@/widgets/double_tap_guard';
import { useService } from '@/widgets/navigation/page_context';
import type { GroupMembers } from '../group/group_members';
import { CardAction } from '../library/card_action';
import styles from './group_action_button.module.css';

/** Puts a note into the group that is being filled, or takes it out again. */
export const GroupActionButton = observer(({ noteId, group }: { noteId: number; group: GroupMembers }) => {
  const haptics = useService(Haptics);
  const [isBusy, setBusy] = useState(false);
  const isInGroup = group.has(noteId);
  // The second tap of a double tap would undo the first.
  const guard = useDoubleTapGuard(isInGroup, 500);
  const change = async () => {
    setBusy(true);
    const isDone = await (isInGroup ? group.remove(noteId) : group.add(noteId));
    setBusy(false);
    if (isDone) haptics.tap('light');
  };
  return (
    <div className={styles.guard} onClickCapture={guard}>
      <CardAction
        icon={isInGroup ? <Remove /> : <Add />}
        text={isInGroup ? '从分组移除' : '添加到分组'}
        isRemoval={isInGroup}
        // Until the store has answered, nobody knows which of the two it is.
        isBusy={isBusy || (group.noteIds === null && !group.hasFailed)}
        onTap={() => void change()}
      />
    </div>
  );
});
