/*
 * Lists the newest notes as candidates for the group being filled, page by page as the reader
 * scrolls. The rows are the same FoundNote that search results use, given the search's target
 * group. Without any notes the search suggestions stand here instead.
 */
import { observer } from 'mobx-react-lite';
import type { NoteModel } from '@/models/note_model';
import type { ListPages } from '@/widgets/list/list_pages';
import { ListEnd, ListStates } from '@/widgets/list/list_states';
import { useCatchUp } from '@/widgets/list/use_catch_up';
import { VirtualList } from '@/widgets/list/virtual_list';
import type { NoteSearchController } from './note_search_controller';
import { FoundNote } from './search_results';
import styles from './search_results.module.css';
import { SearchSuggestions } from './search_suggestions';

/**
 * The controller's own newestNotes is null when no group is being filled, so the list is asked for
 * separately and is certain to exist.
 */
interface NewestNotesProps {
  search: NoteSearchController;
  list: ListPages<NoteModel>;
}

/** What a group can be filled with before anything is searched for. */
export const NewestNotes = observer(({ search, list }: NewestNotesProps) => {
  useCatchUp(list);
  // A retry begins again from the top, while reaching the end adds to what is already there.
  return (
    <ListStates
      list={list}
      failure={{ title: '笔记没有读取成功' }}
      onRetry={() => list.load('restart')}
      empty={<SearchSuggestions search={search} />}
    >
      <VirtualList
        items={list.records}
        keyOf={(note) => note.id!}
        place={list.place}
        beginning={list.beginnings}
        onEndReached={() => void list.load('more')}
        footer={<ListEnd list={list}>已经到底啦</ListEnd>}
      >
        {(note) => (
          <div className={styles.row}>
            <FoundNote note={note} group={search.targetGroup} />
          </div>
        )}
      </VirtualList>
    </ListStates>
  );
});
