/*
 * Lays out the search page: field, options, content and the bar of the group. The binding creates
 * one controller from the arguments of the page, and each part gets it as `search`, reads its
 * observable state and calls its methods. The parts keep next to nothing themselves; only `Field`
 * and `Content` remember something between renders. `Content` chooses between results, a message
 * and suggestions by the last search that has ended.
 */
import Refresh from '@mui/icons-material/Refresh';
import SearchOff from '@mui/icons-material/SearchOff';
import Tune from '@mui/icons-material/Tune';
import Button from '@mui/material/Button';
import IconButton from '@mui/material/IconButton';
import { observer } from 'mobx-react-lite';
import { useRef } from 'react';
import type { PageDefinition, PageOf } from '@/core/navigator';
import { registry } from '@/core/registry';
import { AppPage } from '@/widgets/app_page';
import { ignoreSecondTap } from '@/widgets/double_tap_guard';
import { EmptyState } from '@/widgets/empty_state';
import { LoadingState } from '@/widgets/loading_state';
import { useService } from '@/widgets/navigation/page_context';
import { SearchField } from '@/widgets/search_field';
import { NewestNotes } from './newest_notes';
import { NoteSearchController } from './note_search_controller';
import styles from './note_search_view.module.css';
import { SearchOptions } from './search_options';
import { SearchResults } from './search_results';
import { SearchSuggestions } from './search_suggestions';
import { TargetGroupBar } from './target_group_bar';

export const page: PageDefinition<PageOf<'/note/search'>> = {
  view: NoteSearchView,
  // The view looks this controller up with `useService`, so it has to be registered before the
  // view renders.
  binding: (handle) => {
    registry.put(NoteSearchController, new NoteSearchController(handle.arguments));
  },
};

/** Finds notes again. Opened for a group, it fills the group with what it finds. */
function NoteSearchView() {
  // This component passes the controller on and reads none of its state, so it needs no observer.
  // A change renders just the parts that read it.
  const search = useService(NoteSearchController);
  return (
    <AppPage
      isFixed
      className={styles.page}
      search={<Field search={search} />}
      actions={<OptionsButton search={search} />}
      below={<SearchOptions search={search} />}
      footer={<TargetGroupBar search={search} />}
    >
      <Content search={search} />
    </AppPage>
  );
}

interface SearchPartProps {
  search: NoteSearchController;
}

/**
 * `useRef` keeps the value of the first render, so `autoFocus` does not change once there is text
 * in the field. The field can be cleared as soon as something was searched, whatever is typed in
 * it.
 */
const Field = observer(({ search }: SearchPartProps) => {
  // A search for a tapped keyword needs no keyboard, which would also cover the notes for a group.
  const isFirst = useRef(search.fieldText === '' && !search.targetGroup);
  return (
    <SearchField
      value={search.fieldText}
      onChange={search.changeFieldText}
      onSubmit={(text) => void search.performSearch(text)}
      isClearable={search.searchText !== ''}
      placeholder="搜索笔记、标签或关键词..."
      autoFocus={isFirst.current}
    />
  );
});

/**
 * Stays disabled until there has been a search.
 */
const OptionsButton = observer(({ search }: SearchPartProps) => (
  <IconButton
    color={search.showAdvancedSearch ? 'primary' : 'inherit'}
    aria-label="高级搜索"
    aria-expanded={search.showAdvancedSearch}
    disabled={!search.hasSearched}
    onClick={search.toggleAdvancedSearch}
  >
    <Tune />
  </IconButton>
));

/** What was found stays until the next answer, unless that takes long: typing would make the list flicker. */
const Content = observer(({ search }: SearchPartProps) => {
  const { isSearching, noResults, searchResults, listBeginnings, newestNotes } = search;
  // Null until a render without a running search; till then only the loading state shows.
  const content = useRef<'results' | 'nothing' | 'suggestions' | null>(null);
  // During a search the last choice stands. With results on screen, another typed letter keeps
  // 'results' under the loading state, and only an answer without results turns it to 'nothing'.
  // `noResults` is asked first, because an empty list alone also means that nothing was searched.
  if (!isSearching) content.current = noResults ? 'nothing' : searchResults.length > 0 ? 'results' : 'suggestions';
  // A new value of `listBeginnings` is a new key: React then builds the results afresh and drops
  // the local state of the old list.
  return (
    <div className={styles.content}>
      {content.current === 'results' && <SearchResults key={listBeginnings} search={search} />}
      {content.current === 'nothing' && <NothingFound search={search} />}
      {content.current === 'suggestions' &&
        (newestNotes ? <NewestNotes search={search} list={newestNotes} /> : <SearchSuggestions search={search} />)}
      {isSearching && (
        <div className={styles.searching}>
          <LoadingState label="正在搜索..." />
        </div>
      )}
    </div>
  );
});

function NothingFound({ search }: SearchPartProps) {
  const goBack = () => {
    // Suggestions come up under the finger.
    ignoreSecondTap();
    // Ends the search but leaves the typed text in the field, where it can be corrected.
    search.clearSearch();
  };
  return (
    <div className={styles.message}>
      <EmptyState
        icon={<SearchOff />}
        title="没有找到相关结果"
        text="尝试使用不同的关键词或调整搜索范围"
        action={
          <Button variant="outlined" startIcon={<Refresh />} onClick={goBack}>
            返回
          </Button>
        }
      />
    </div>
  );
}
