/*
 * Lists the found notes below a head with the searched words, the count and a sort menu. The list
 * relies on the order in the controller: notes with all words stand first, `completeResults` says
 * how many they are, and the rest follow. `FoundNote` gives a card its tap and either a menu or a
 * group button.
 */
import CheckCircle from '@mui/icons-material/CheckCircle';
import Sort from '@mui/icons-material/Sort';
import { observer } from 'mobx-react-lite';
import { navigator } from '@/core/navigator';
import type { NoteModel } from '@/models/note_model';
import { CustomPopupMenuButton } from '@/widgets/custom_popup_menu_button';
import { VirtualList } from '@/widgets/list/virtual_list';
import type { GroupMembers } from '../group/group_members';
import { NoteCard } from '../library/note_card';
import { GroupActionButton } from './group_action_button';
import type { NoteSearchController } from './note_search_controller';
import { sortKeys, sortNames } from './search_options';
import styles from './search_results.module.css';

export const SearchResults = observer(({ search }: { search: NoteSearchController }) => {
  const { searchResults, completeResults, expandedKeywords, targetGroup } = search;
  // With 5 results of which 2 are complete, `others` is 3: the head counts 2 with all words, and
  // the line about the other 3 stands above the row with index 2. When all 5 are complete, the
  // head simply says 5 and no line appears.
  const others = searchResults.length - completeResults;
  return (
    <>
      <header className={styles.head}>
        <div className={styles.texts}>
          <p>搜索范围: {expandedKeywords.join(', ')}</p>
          <strong>{others > 0 ? `${completeResults} 条包含全部关键词` : `${searchResults.length} 条结果`}</strong>
        </div>
        <SortMenu search={search} />
      </header>
      <VirtualList items={searchResults} keyOf={(note) => note.id!} footer={<div className={styles.end} />}>
        {(note, index) => (
          <div className={styles.row}>
            {others > 0 && index === completeResults && <p className={styles.others}>{others} 条只包含部分关键词</p>}
            <FoundNote note={note} group={targetGroup} isSearchResult searchTerms={expandedKeywords} />
          </div>
        )}
      </VirtualList>
    </>
  );
});

interface FoundNoteProps {
  note: NoteModel;
  /** The group that is being filled. */
  group: GroupMembers | null;
  isSearchResult?: boolean;
  searchTerms?: readonly string[];
}

/**
 * A card has either its menu or, while a group is being filled, the button that adds or removes
 * the note. The id serves both the button and the page that a tap opens, so the note must be a
 * saved one.
 */
export const FoundNote = ({ note, group, ...look }: FoundNoteProps) => (
  <NoteCard
    {...look}
    note={note}
    hasMenu={!group}
    action={group && <GroupActionButton noteId={note.id!} group={group} />}
    onTap={() => navigator.toNamed('/note', { arguments: { noteId: note.id! } })}
    onLongPress={() => {}}
  />
);

/**
 * The check mark is hidden rather than left out for the other keys, so it keeps its room and the
 * texts stay aligned.
 */
const SortMenu = observer(({ search }: { search: NoteSearchController }) => (
  <CustomPopupMenuButton
    icon={<Sort />}
    text={sortNames[search.sortBy]}
    label="排序方式"
    itemBuilder={() =>
      sortKeys.map((key) => ({
        text: sortNames[key],
        icon: <CheckCircle color="primary" visibility={key === search.sortBy ? 'visible' : 'hidden'} />,
        onSelected: () => search.setSortBy(key),
      }))
    }
  />
));
