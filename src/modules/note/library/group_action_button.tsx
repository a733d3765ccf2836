/*
 * Keeps a local answer to whether the note is in the group and lets a tap reverse it. An effect
 * asks the group controller for that answer at the start and again when the note or group changes.
 * A tap adds or removes the note there first, and the local answer flips only after that has
 * succeeded.
 */
import Add from '@mui/icons-material/Add';
import Remove from '@mui/icons-material/Remove';
import CircularProgress from '@mui/material/CircularProgress';
import { useEffect, useState } from 'react';
import type { NoteGroup } from '@/models/note_group';
import type { NoteModel } from '@/models/note_model';
import { Haptics } from '@/platform/haptics';
import { useService } from '@/widgets/navigation/page_context';
import { NoteGroupController } from '../group/note_group_controller';
import styles from './group_action_button.module.css';

/** Puts a note into the group that is being filled, or takes it out again. */
export function GroupActionButton({ note, group }: { note: NoteModel; group: NoteGroup }) {
  const groups = useService(NoteGroupController);
  const haptics = useService(Haptics);
  const [isInGroup, setInGroup] = useState(false);
  const [isProcessing, setProcessing] = useState(false);
  // The group controller is addressed with the note's id as a string. The group must already have
  // an id.
  const [noteId, groupId] = [String(note.id), group.id!];

  useEffect(() => {
    // Cleared by the cleanup, so a late answer about an earlier note or group cannot overwrite the
    // current one.
    let isCurrent = true;
    void groups.isNoteInGroup(noteId, groupId).then((isIn) => isCurrent && setInGroup(isIn));
    return () => {
      isCurrent = false;
    };
  }, [groups, noteId, groupId]);

  const change = async () => {
    // Disables the button, so no second change starts while the first is under way.
    setProcessing(true);
    const isDone = isInGroup
      ? await groups.removeNoteFromGroup(noteId, groupId)
      : await groups.addSelectedNotesToGroup(groupId, [noteId]);
    setProcessing(false);
    // Without success the button keeps its label and gives no haptic tap.
    if (!isDone) return;
    setInGroup(!isInGroup);
    haptics.tap('light');
  };
  return (
    <button
      type="button"
      className={isInGroup ? `${styles.button} ${styles.remove}` : styles.button}
      disabled={isProcessing}
      onPointerDown={(event) => event.stopPropagation()}
      onClick={(event) => {
        // Keeps the tap from also reaching click handlers of the elements around the button.
        event.stopPropagation();
        void change();
      }}
    >
      {isProcessing ? <CircularProgress size={14} color="inherit" /> : isInGroup ? <Remove /> : <Add />}
      {isProcessing ? '处理中...' : isInGroup ? '从分组移除' : '添加到分组'}
    </button>
  );
}
