/*
 * Renders the loaded notes through a virtual list, either as single rows or as rows of two cards.
 * Reaching the end or pulling to refresh goes back to the note controller, whose observable state
 * then redraws the list. Selection is read inside the single card, so that selecting a note leaves
 * the list itself undrawn.
 */
import { observer } from 'mobx-react-lite';
import { navigator } from '@/core/navigator';
import type { NoteModel } from '@/models/note_model';
import { ListEnd } from '@/widgets/list/list_states';
import { VirtualList } from '@/widgets/list/virtual_list';
import type { NoteController } from '../shared/note_controller';
import { NoteCard } from './note_card';
import styles from './note_list_grid.module.css';

/** The notes as cards, one below the other or in two columns. */
export const NoteListGrid = observer(({ controller }: { controller: NoteController }) => {
  const { list, displayNotes: notes, isGridView } = controller;
  const shared = {
    place: list.place,
    beginning: list.beginnings,
    onEndReached: controller.loadNotes,
    onRefresh: controller.refreshNotes,
    footer: <ListEnd list={list}>已经到底啦</ListEnd>,
  };
  // Different keys make React mount a fresh list when the layout changes, since the items turn
  // from notes into pairs.
  return isGridView ? (
    <VirtualList key="grid" {...shared} items={pairs(notes)} keyOf={([first]) => first!.id!}>
      {(pair) => (
        <div className={styles.pair}>
          {pair.map((note) => (
            <ListedNote key={note.id} controller={controller} note={note} />
          ))}
        </div>
      )}
    </VirtualList>
  ) : (
    <VirtualList key="list" {...shared} items={notes} keyOf={(note) => note.id!}>
      {(note) => (
        <div className={styles.row}>
          <ListedNote controller={controller} note={note} />
        </div>
      )}
    </VirtualList>
  );
});

/** Hears only of its own note being selected, and of the first and the last selection. */
export const ListedNote = observer(({ controller, note }: { controller: NoteController; note: NoteModel }) => (
  <NoteCard
    note={note}
    isSelected={controller.selection.has(note)}
    isSelectionMode={controller.selection.isSelecting}
    isGridView={controller.isGridView}
    onTap={() => {
      // Once a selection has begun, a tap adds or removes the note instead of opening it.
      if (controller.selection.isSelecting) controller.toggleNoteSelection(note);
      else navigator.toNamed('/note', { arguments: { noteId: note.id! } });
    }}
    onLongPress={() => controller.toggleNoteSelection(note)}
  />
));

function pairs(notes: readonly NoteModel[]): NoteModel[][] {
  // An odd last note stands alone: 5 notes give 3 pairs, and slice(4, 6) holds one.
  return Array.from({ length: Math.ceil(notes.length / 2) }, (_, index) => notes.slice(index * 2, index * 2 + 2));
}
