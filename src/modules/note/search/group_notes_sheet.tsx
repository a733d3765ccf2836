/*
 * Shows the notes of a group in a sheet, where one can be opened or taken out. The ids come from
 * the shared GroupMembers, a FollowedNotes turns them into records, and useLeavingNotes decides
 * which rows are drawn. A removed note therefore vanishes from the data at once but from the
 * screen only after its row has shrunk away.
 */
import DeleteSweep from '@mui/icons-material/DeleteSweep';
import DescriptionOutlined from '@mui/icons-material/DescriptionOutlined';
import RemoveCircleOutline from '@mui/icons-material/RemoveCircleOutlineOutlined';
import IconButton from '@mui/material/IconButton';
import { observer } from 'mobx-react-lite';
import { useEffect, useRef, useState } from 'react';
import { navigator, type OverlayHandle } from '@/core/navigator';
import { FollowedNotes } from '@/data/note/followed_notes';
import type { NoteModel } from '@/models/note_model';
import { EmptyState } from '@/widgets/empty_state';
import { ListStates } from '@/widgets/list/list_states';
import { VirtualList } from '@/widgets/list/virtual_list';
import { SheetHeader } from '@/widgets/sheet_header';
import type { GroupMembers } from '../group/group_members';
import styles from './group_notes_sheet.module.css';

interface SheetProps {
  sheet: OverlayHandle;
  members: GroupMembers;
}

export function openGroupNotesSheet(members: GroupMembers): void {
  const label = `「${members.group.name}」笔记分组`;
  navigator.sheet((sheet) => <GroupNotesSheet sheet={sheet} members={members} />, { heights: [0.6, 0.9], label });
}

/** The notes that a group has, to open or to take out. */
const GroupNotesSheet = observer(({ sheet, members }: SheetProps) => (
  <div className={styles.sheet}>
    <SheetHeader title={`「${members.group.name}」笔记分组`} sheet={sheet}>
      <span className={styles.count}>{members.count} 条</span>
    </SheetHeader>
    <GroupNotes sheet={sheet} members={members} />
  </div>
));

const GroupNotes = observer(({ sheet, members }: SheetProps) => {
  // The initializer runs once, so one list serves the sheet for as long as it is open.
  const [list] = useState(() => new FollowedNotes());
  // The ids are passed as a function, so that they can be read again when the group changes. What
  // follow returns is the effect's cleanup.
  useEffect(() => list.follow(() => members.noteIds), [list, members]);
  const { rows, leaving, remove } = useLeavingNotes(list.notes, members);

  const open = (noteId: number) => {
    sheet.close();
    navigator.toNamed('/note', { arguments: { noteId } });
  };
  const { hasLoaded, isLoading } = list;
  // Ids and records are read separately and either can fail. A retry repeats both in that order,
  // since the records depend on the ids. Emptiness is judged by the rows drawn, so the empty state
  // does not cut off the last row while it leaves.
  const hasFailed = members.hasFailed || list.hasFailed;
  return (
    <ListStates
      list={{ isEmpty: rows.length === 0, hasLoaded, hasFailed, isLoading }}
      failure={{ title: '笔记没有读取成功' }}
      onRetry={() => members.load().then(() => list.load())}
      empty={<EmptyState icon={<DescriptionOutlined />} title="分组中暂无笔记" />}
    >
      <VirtualList items={rows} keyOf={(note) => note.id!}>
        {(note) =>
          leaving.has(note.id!) ? (
            <LeavingRow note={note} />
          ) : (
            <Row note={note} onOpen={() => open(note.id!)} onRemove={() => void remove(note.id!)} />
          )
        }
      </VirtualList>
    </ListStates>
  );
});

/** The row keeps its height at first: the second tap of a double tap must not meet the note that will take its place. */
const heldTime = 500;
const shrinkingTime = 300;

/** Holds the list still until all that leave are out of sight. One that could not be removed is in its place again. */
function useLeavingNotes(notes: readonly NoteModel[], members: GroupMembers) {
  const [leaving, setLeaving] = useState<ReadonlySet<number>>(new Set());
  // Counts the removals still under way. Overlapping calls share it, and as a ref it is current in
  // each of them without a render.
  const running = useRef(0);
  const rows = useRef(notes);
  // While any row leaves, the list of the last quiet render stays; the first render without one
  // takes over all changes together.
  if (leaving.size === 0) rows.current = notes;
  const remove = async (noteId: number) => {
    running.current++;
    setLeaving((ids) => new Set([...ids, noteId]));
    // Started along with the removal and not after it: a row leaves for at least 800 ms, and
    // longer only if the store is slower.
    const isOutOfSight = new Promise((resolve) => setTimeout(resolve, heldTime + shrinkingTime));
    const [isRemoved] = await Promise.all([members.remove(noteId), isOutOfSight]);
    const isLast = --running.current === 0;
    // With A and B leaving, A ends first and stays in the set if it was removed, as dropping it
    // would show its row again. If its removal failed, only A is dropped and is an ordinary row
    // again. When B ends as the last, the set is emptied and the list moves on.
    setLeaving((ids) => new Set([...ids].filter((id) => !isLast && (isRemoved || id !== noteId))));
  };
  return { rows: rows.current, leaving, remove };
}

const NoteTexts = ({ note }: { note: NoteModel }) => (
  <>
    <strong translate="no">{note.title || '无标题'}</strong>
    {note.summary}
  </>
);

function Row({ note, onOpen, onRemove }: { note: NoteModel; onOpen: () => void; onRemove: () => void }) {
  return (
    <div className={styles.item}>
      <button type="button" className={styles.texts} onClick={onOpen}>
        <NoteTexts note={note} />
      </button>
      <IconButton color="error" aria-label={`移除分组 ${note.title}`} title="移除分组" onClick={onRemove}>
        <RemoveCircleOutline />
      </IconButton>
    </div>
  );
}

/**
 * Has no buttons, so a row on its way out cannot be tapped again. One animation waits for heldTime
 * and the other begins at once; the later one ends after 500 + 300 ms, just when the timer in
 * useLeavingNotes does.
 */
function LeavingRow({ note }: { note: NoteModel }) {
  return (
    <div
      className={`${styles.item} ${styles.leaving}`}
      style={{ animationDuration: `${shrinkingTime}ms`, animationDelay: `${heldTime}ms, 0ms` }}
    >
      <DescriptionOutlined />
      <span className={styles.texts}>
        <NoteTexts note={note} />
      </span>
      <DeleteSweep />
    </div>
  );
}
