import CircularProgress from '@mui/material/CircularProgress';
import { observer } from 'mobx-react-lite';
import { navigator } from '@/core/navigator';
import type { NoteModel } from '@/models/note_model';
import { VirtualList } from '@/widgets/list/virtual_list';
import type { NoteController } from '../store/note_controller';
import { NoteCard } from './note_card';
import styles from './note_list_grid.module.css';

/** The notes as cards, one below the other or in two columns. */
export const NoteListGrid = observer(({ controller }: { controller: NoteController }) => {
  const { displayNotes: notes, isGridView, hasMore } = controller;
  const shared = {
    place: controller.listPlace,
    beginning: controller.listBeginnings,
    onEndReached: controller.loadNotes,
    onRefresh: controller.refreshNotes,
    footer: !hasMore && <p className={styles.end}>已经到底啦</p>,
  };
  return (
    <div className={styles.area}>
      {isGridView ? (
        <VirtualList key="grid" {...shared} items={pairs(notes)} keyOf={([first]) => first!.id!}>
          {(pair) => (
            <div className={styles.pair}>
              {pair.map((note) => (
                <LibraryCard key={note.id} controller={controller} note={note} />
              ))}
            </div>
          )}
        </VirtualList>
      ) : (
        <VirtualList key="list" {...shared} items={notes} keyOf={(note) => note.id!}>
          {(note) => (
            <div className={styles.row}>
              <LibraryCard controller={controller} note={note} />
            </div>
          )}
        </VirtualList>
      )}
      <LoadingStrip controller={controller} />
    </div>
  );
});

const LoadingStrip = observer(({ controller }: { controller: NoteController }) =>
  controller.isLoading ? (
    <div className={styles.loading}>
      <CircularProgress size={20} aria-label="加载中" />
    </div>
  ) : null,
);

/** Hears only of its own note being selected, and of the first and the last selection. */
export const LibraryCard = observer(({ controller, note }: { controller: NoteController; note: NoteModel }) => (
  <NoteCard
    note={note}
    isSelected={controller.isNoteSelected(note)}
    isSelectionMode={controller.isSelecting}
    isGridView={controller.isGridView}
    onTap={() => {
      if (controller.isSelecting) controller.toggleNoteSelection(note);
      else navigator.toNamed('/note', { arguments: { noteId: note.id! } });
    }}
    onLongPress={() => controller.toggleNoteSelection(note)}
  />
));

function pairs(notes: readonly NoteModel[]): NoteModel[][] {
  return Array.from({ length: Math.ceil(notes.length / 2) }, (_, index) => notes.slice(index * 2, index * 2 + 2));
}
