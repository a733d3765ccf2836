/*
 * Sets up and shows the search page of the learning journey. The binding gives the page a
 * controller of its own, which starts with the days chosen in the journey, and a TypedSearch that
 * feeds it from the field. Typing leads through TypedSearch to the controller, whose observable
 * results then update the summary, the list and the bars. When the page's result arrives, the
 * journey's own controller is sent back to today.
 */
import CalendarMonth from '@mui/icons-material/CalendarMonth';
import { observer } from 'mobx-react-lite';
import { useMemo } from 'react';
import type { PageDefinition, PageOf } from '@/core/navigator';
import { registry } from '@/core/registry';
import { AppPage } from '@/widgets/app_page';
import { Chip } from '@/widgets/chips';
import { useService } from '@/widgets/navigation/page_context';
import { SearchField } from '@/widgets/search_field';
import { DateSelectionBar } from './date_selection_bar';
import { dayName, daysText } from './journey_days';
import { JourneySelectionBar } from './journey_selection_bar';
import { LearningJourneyController } from './learning_journey_controller';
import journeyStyles from './learning_journey_page.module.css';
import { messageActions } from './message_operations';
import { SearchResultsList } from './messages/search_results_list';
import styles from './search_page.module.css';
import { TypedSearch } from './typed_search';

export const page: PageDefinition<PageOf<'/history/search'>> = {
  view: SearchPage,
  binding: (handle) => {
    // Has to come before the put below, which registers another controller under the same class.
    // It is null when no journey is open, and the search then starts without a chosen day.
    const journey = registry.findOrNull(LearningJourneyController);
    // A list of its own: what was found stays in sight until the page has moved out.
    const search = registry.put(LearningJourneyController, new LearningJourneyController());
    // Bound to the page's own controller, so typing leaves the journey's list alone.
    registry.put(TypedSearch, new TypedSearch(search));
    search.selectDays(journey?.selectedDate ?? null, journey?.selectedEndDate);
    // However the student leaves, the journey shows today again.
    void handle.result.then(() => journey?.showToday());
  },
};

/** Finds questions and answers by their words, in the days that the journey showed or in all. */
function SearchPage() {
  const journey = useService(LearningJourneyController);
  // The same object for as long as the controller stays, so the rows, which compare their props,
  // aren't rendered again because of it.
  const actions = useMemo(() => messageActions(journey), [journey]);
  return (
    <AppPage
      isFixed
      className={journeyStyles.page}
      search={<Field journey={journey} />}
      below={<DateSelectionBar journey={journey} />}
      footer={<JourneySelectionBar journey={journey} noteTitle={() => '搜索结果摘录'} />}
    >
      <SearchResultsList journey={journey} actions={actions} header={<Summary journey={journey} />} />
    </AppPage>
  );
}

interface JourneyProps {
  journey: LearningJourneyController;
}

/**
 * The field can be cleared even when it is empty, as long as a day is chosen, because clear drops
 * the days as well.
 */
const Field = observer(({ journey }: JourneyProps) => {
  // The methods may be taken off the object because TypedSearch binds them to itself.
  const { text, change, submit, clear } = useService(TypedSearch);
  return (
    <SearchField
      value={text}
      onChange={change}
      onSubmit={submit}
      onClear={clear}
      isClearable={text !== '' || journey.selectedDate !== null}
      placeholder="搜索关键词..."
      autoFocus
    />
  );
});

const shownSynonyms = 5;

const Summary = observer(({ journey }: JourneyProps) => {
  // The sentence takes its words, days and count from found, not from the field, so it doesn't
  // change with each typed letter. The chip follows the chosen days; with a single day the missing
  // end is dropped and no "至" appears.
  const { found, selectedDate, selectedEndDate, clearDateSelection } = journey;
  return (
    <div className={styles.summary}>
      {found && (
        <p>
          {found.search.text && (
            <>
              与关键字 "<b>{found.search.text}</b>"{' '}
            </>
          )}
          {found.search.firstDay && `在${daysText(found.search)} `}
          匹配的消息条数 <strong>{found.count}</strong> 条
        </p>
      )}
      {selectedDate && (
        <Chip icon={<CalendarMonth />} onRemove={clearDateSelection}>
          {[selectedDate, selectedEndDate].flatMap((day) => (day ? dayName(day) : [])).join(' 至 ')}
        </Chip>
      )}
      <Synonyms journey={journey} />
    </div>
  );
});

const Synonyms = observer(({ journey: { found } }: JourneyProps) => {
  // What the search added to the typed words: for the word a and the keywords a, b, c these are b
  // and c. Of six synonyms five are named, followed by " 等".
  const synonyms = found?.keywords.filter((word) => !found.search.words.includes(word)) ?? [];
  if (synonyms.length === 0) return null;
  return (
    <p>
      已包含同义词：{synonyms.slice(0, shownSynonyms).join('、')}
      {synonyms.length > shownSynonyms && ' 等'}
    </p>
  );
});
