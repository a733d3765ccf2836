/*
 * Shows the messages that the journey's controller has found, in a virtual list that asks for the
 * next page when its end is reached. The component keeps no state of its own: it derives from the
 * controller whether to show messages, an error, the empty state or a loading sign over older
 * results. Ticks and menu entries go back to the controller or to the given actions, and MobX then
 * renders what has changed. In selection mode each row swaps the bubble's menu for a checkbox.
 */
import Button from '@mui/material/Button';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useEffect } from 'react';
import { log } from '@/base/log';
import type { ChatMessage } from '@/models/chat_message';
import { useDoubleTapGuard } from '@/widgets/double_tap_guard';
import { loadFormulaRenderer } from '@/widgets/katex/formula';
import { ListEnd, ListStates } from '@/widgets/list/list_states';
import { useCatchUp } from '@/widgets/list/use_catch_up';
import { VirtualList } from '@/widgets/list/virtual_list';
import { LoadingState } from '@/widgets/loading_state';
import type { LearningJourneyController } from '../learning_journey_controller';
import { ChatBubbleItem, type MessageActions } from './chat_bubble_item';
import { EmptySearchState } from './empty_search_state';
import styles from './search_results_list.module.css';

interface SearchResultsListProps {
  journey: LearningJourneyController;
  actions: MessageActions;
  /** Stands above the messages and scrolls away with them. */
  header?: ReactNode;
}

/**
 * One shared array, so that bubbles get the same reference on each render while messages are
 * picked.
 */
const noWords: readonly string[] = [];

/** Takes the rest of the page's height, scrolls by itself and asks for further pages. */
export const SearchResultsList = observer(({ journey, actions, header }: SearchResultsListProps) => {
  const { searchResults, isCurrent, isSearching, failure } = journey;
  // The guard sits in the capture phase of the wrapper, so it sees a click before the rows and
  // boxes inside do.
  const guard = useDoubleTapGuard(journey.selectionMode);
  useCatchUp(journey.pages);
  // Before the first message comes, so that none grows under the student's eyes.
  useEffect(() => {
    // A failure is only logged; the list is shown all the same.
    loadFormulaRenderer().catch((error) => log('❌ 公式组件加载失败: ', error));
  }, []);

  // After a failed search the messages of the one before would pass for its results, so they count
  // as empty and the error takes their place. If the failure comes while the results are current,
  // as with a further page, they stay.
  const isEmpty = searchResults.length === 0 || (failure !== null && !isCurrent);
  // isLoading is meant for further pages only. While a new search runs over older messages, the
  // sign at the end of this component tells it.
  const list = { isEmpty, hasLoaded: isCurrent, hasFailed: failure !== null, isLoading: isCurrent && isSearching };
  // The end may be reached repeatedly while a page is still on its way, hence the check for a
  // running search. After a failure scrolling doesn't ask again; that is left to the retry.
  const loadMore = () => {
    if (journey.hasMore && !isSearching && failure === null) void journey.performSearch({ loadMore: true });
  };
  return (
    <div className={isEmpty ? styles.empty : styles.list} onClickCapture={guard}>
      {isEmpty && header}
      <ListStates
        list={list}
        failure={{ title: '加载消息时发生错误', text: failure ?? undefined }}
        onRetry={journey.retry}
        empty={
          <EmptySearchState keyword={journey.searchKeyword}>
            <AllDaysButton journey={journey} />
          </EmptySearchState>
        }
      >
        <VirtualList
          items={searchResults}
          keyOf={({ id }) => id}
          header={header}
          footer={
            <ListEnd list={journey}>
              没有更多结果了
              <AllDaysButton journey={journey} />
            </ListEnd>
          }
          beginning={journey.listBeginnings}
          onEndReached={loadMore}
        >
          {(message) => <Row {...{ journey, message, actions }} />}
        </VirtualList>
      </ListStates>
      {!isEmpty && !isCurrent && (
        <div className={styles.searching}>
          <LoadingState />
        </div>
      )}
    </div>
  );
});

interface RowProps {
  journey: LearningJourneyController;
  message: ChatMessage;
  actions: MessageActions;
}

/** While messages are picked, the whole row is the box to tick. */
const Row = observer(({ journey, message, actions }: RowProps) => {
  // While picking, the bubble is inert and gets neither actions nor words to mark, so no menu can
  // open and the row's label is there for the click.
  const isPicking = journey.selectionMode;
  // Outside the selection mode isPicked isn't called, so the row doesn't depend on it then.
  const isPicked = isPicking && journey.isPicked(message);
  return (
    <div className={styles.row} data-picked={isPicked || undefined}>
      {isPicking && (
        <label className={styles.pick}>
          <input
            type="checkbox"
            aria-label="选择消息"
            checked={isPicked}
            onChange={() => journey.handleSearchMessageSelected(message.id, !isPicked)}
          />
        </label>
      )}
      <div className={styles.message} inert={isPicking}>
        <ChatBubbleItem
          message={message}
          actions={isPicking ? undefined : actions}
          onEnterSelection={() => journey.handleSearchMessageSelected(message.id, true)}
          highlightKeywords={isPicking ? noWords : journey.expandedKeywords}
        />
      </div>
    </div>
  );
});

/** What is not found in these days may well stand in others. */
const AllDaysButton = observer(
  ({ journey: { isLimitedToDays, clearDateSelection } }: { journey: LearningJourneyController }) =>
    isLimitedToDays && (
      <Button variant="outlined" onClick={clearDateSelection}>
        清除日期筛选
      </Button>
    ),
);
