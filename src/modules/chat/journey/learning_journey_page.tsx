/*
 * Defines the page of past messages: day bar at the top, list in the middle, and at the bottom the
 * bar for picked messages. The binding creates one controller and asks for today's messages; the
 * view gets that controller and hands it to its parts, which observe it themselves. A tap on a day
 * thus changes the controller, and the parts that read the change draw again.
 */
import Search from '@mui/icons-material/Search';
import IconButton from '@mui/material/IconButton';
import { observer } from 'mobx-react-lite';
import { useMemo } from 'react';
import { navigator, type PageDefinition } from '@/core/navigator';
import { registry } from '@/core/registry';
import { FocusAssistantController } from '@/modules/focus/focus_assistant_controller';
import { FocusAssistantMenu } from '@/modules/focus/focus_assistant_menu';
import { AppPage } from '@/widgets/app_page';
import { useService } from '@/widgets/navigation/page_context';
import { DateSelectionBar } from './date_selection_bar';
import { daysInFigures } from './journey_days';
import { JourneySelectionBar } from './journey_selection_bar';
import { LearningJourneyController } from './learning_journey_controller';
import styles from './learning_journey_page.module.css';
import { messageActions, titleOfAll } from './message_operations';
import { SearchResultsList } from './messages/search_results_list';

export const page: PageDefinition = {
  view: LearningJourneyPage,
  binding: () => {
    // Registered first, since the view looks the controller up. Today is asked for here, not in
    // the view, so drawing again does not reset the chosen days.
    registry.put(LearningJourneyController, new LearningJourneyController()).showToday();
    // Not awaited: the page need not wait for the focus figures.
    void registry.find(FocusAssistantController).refreshFocusStats();
  },
};

/** What the student and the tutor said to each other, day by day. */
function LearningJourneyPage() {
  const journey = useService(LearningJourneyController);
  // Kept the same between renders, so the list does not receive new actions each time.
  const actions = useMemo(() => messageActions(journey), [journey]);
  return (
    <AppPage
      isFixed
      className={styles.page}
      title="历史消息"
      actions={
        <>
          <FocusAssistantMenu />
          <IconButton
            color="inherit"
            aria-label="搜索"
            title="搜索"
            onClick={() => navigator.toNamed('/history/search')}
          >
            <Search />
          </IconButton>
        </>
      }
      below={<DateSelectionBar journey={journey} />}
      footer={<JourneySelectionBar journey={journey} noteTitle={titleOfAll} />}
    >
      <SearchResultsList journey={journey} actions={actions} header={<Summary journey={journey} />} />
    </AppPage>
  );
}

/**
 * Days and count come from what was found, not from what is chosen, so they match the list while
 * the next search is still running. Until there is a list, or when reading the chosen days failed,
 * the paragraph stays but is empty. Reading it in this small observer spares the page a redraw.
 */
const Summary = observer(({ journey: { found } }: { journey: LearningJourneyController }) => (
  <p className={styles.summary}>
    {found && (
      <>
        {daysInFigures(found.search)} ，共计 <strong>{found.count}</strong> 条
      </>
    )}
  </p>
));
