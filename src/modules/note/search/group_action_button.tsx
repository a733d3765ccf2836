import Add from '@mui/icons-material/Add';
import Remove from '@mui/icons-material/Remove';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { Haptics } from '@/platform/haptics';
import { useService } from '@/widgets/navigation/page_context';
import type { GroupMembers } from '../group/group_members';
import { CardAction } from '../library/card_action';

/** Puts a note into the group that is being filled, or takes it out again. */
export const GroupActionButton = observer(({ noteId, group }: { noteId: number; group: GroupMembers }) => {
  const haptics = useService(Haptics);
  const [isBusy, setBusy] = useState(false);
  const isInGroup = group.has(noteId);
  const change = async () => {
    setBusy(true);
    const isDone = await (isInGroup ? group.remove(noteId) : group.add(noteId));
    setBusy(false);
    if (isDone) haptics.tap('light');
  };
  return (
    <CardAction
      icon={isInGroup ? <Remove /> : <Add />}
      text={isInGroup ? '从分组移除' : '添加到分组'}
      isRemoval={isInGroup}
      // Until the store has answered, nobody knows which of the two it is.
      isBusy={isBusy || (group.noteIds === null && !group.hasFailed)}
      onTap={() => void change()}
    />
  );
});
