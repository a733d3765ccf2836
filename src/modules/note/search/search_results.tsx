import CheckCircle from '@mui/icons-material/CheckCircle';
import Sort from '@mui/icons-material/Sort';
import { observer } from 'mobx-react-lite';
import { navigator } from '@/core/navigator';
import { CustomPopupMenuButton } from '@/widgets/custom_popup_menu_button';
import { VirtualList } from '@/widgets/list/virtual_list';
import { NoteCard } from '../library/note_card';
import { GroupActionButton } from './group_action_button';
import type { NoteSearchController } from './note_search_controller';
import { sortKeys, sortNames } from './search_options';
import styles from './search_results.module.css';

export const SearchResults = observer(({ search }: { search: NoteSearchController }) => {
  const { searchResults, expandedKeywords, targetGroup } = search;
  return (
    <>
      <header className={styles.head}>
        <div className={styles.texts}>
          <p>搜索范围: {expandedKeywords.join(', ')}</p>
          <strong>{searchResults.length} 条结果</strong>
        </div>
        <SortMenu search={search} />
      </header>
      <VirtualList items={searchResults} keyOf={(note) => note.id!} footer={<div className={styles.end} />}>
        {(note) => (
          <div className={styles.row}>
            <NoteCard
              note={note}
              isSearchResult
              searchTerms={expandedKeywords}
              hasMenu={!targetGroup}
              action={targetGroup && <GroupActionButton noteId={note.id!} group={targetGroup} />}
              onTap={() => navigator.toNamed('/note', { arguments: { noteId: note.id! } })}
              onLongPress={() => {}}
            />
          </div>
        )}
      </VirtualList>
    </>
  );
});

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
