/*
 * Puts the statistics screen together and says when its figures are fetched. Entering the page,
 * pulling it down and the retry button all lead to `refreshPage` of one controller. That
 * controller also holds the period, the loading and failure flags and the figures; the view
 * observes them and swaps the figures for a loading state meanwhile. The cards below get the
 * controller itself and read from it what they need.
 */
import { observer } from 'mobx-react-lite';
import { type ReactNode, useRef } from 'react';
import type { DestinationPage } from '@/core/navigation_controller';
import type { PageDefinition } from '@/core/navigator';
import { registry } from '@/core/registry';
import { AppPage } from '@/widgets/app_page';
import { Failure } from '@/widgets/failure_boundary';
import { Figure, FigureCard, Figures } from '@/widgets/figures';
import { PullToRefresh } from '@/widgets/list/pull_to_refresh';
import { useCatchUp } from '@/widgets/list/use_catch_up';
import { LoadingState } from '@/widgets/loading_state';
import { useService } from '@/widgets/navigation/page_context';
import { DateRangeSelector } from '../period/date_range_selector';
import { ShareButton } from '../sharing/share_button';
import { StatisticsController } from '../statistics_controller';
import { colors } from './colors';
import { FocusDetails, FocusTrend } from './focus_stats_section';
import styles from './statistics_view.module.css';
import { FlashcardsCard, MistakesCard, NotesCard } from './subject_cards';

/** What the student did in a day, a week or a month. */
const StatisticsView = observer(() => {
  const statistics = useService(StatisticsController);
  useCatchUp(statistics);
  // One element for two users: the page attaches its scrolling content to the ref, and the pull
  // gesture works on that same element.
  const scroller = useRef<HTMLDivElement>(null);
  // The loading state takes over from the sign of the pull.
  const refresh = async () => void statistics.refreshPage();
  // While loading, neither failure nor figures are shown, so old numbers never stand under a new
  // period. Afterwards a failure appears above the figures instead of replacing them.
  return (
    <AppPage title="我的数据" actions={<ShareButton />} contentRef={scroller}>
      <PullToRefresh scroller={scroller} onRefresh={refresh}>
        <div className={styles.blocks}>
          {/* The tabs stay in their place, so that fast fingers find them. */}
          <div className={styles.selector}>
            <DateRangeSelector statistics={statistics} />
          </div>
          <p className={styles.period}>数据时间: {statistics.getDateRangeText()}</p>
          {statistics.hasFailed && !statistics.isLoading && (
            <Failure text="部分数据加载失败，下面的数字可能不完整" onRetry={refreshPage} />
          )}
          {statistics.isLoading ? <LoadingState /> : <AllFigures statistics={statistics} />}
        </div>
      </PullToRefresh>
    </AppPage>
  );
});

/**
 * Called outside of rendering too, where hooks don't work, so it asks the registry at the time of
 * the call. It has to be declared above `page`, which reads it as soon as the module is evaluated.
 */
const refreshPage = () => void registry.find(StatisticsController).refreshPage();

/**
 * `satisfies` checks the object against both types and still keeps its own narrower type.
 */
export const page = {
  view: StatisticsView,
  binding: refreshPage,
  onEnter: refreshPage,
} satisfies PageDefinition & DestinationPage;

/**
 * Needs no observer: it reads nothing from the controller, and each card tracks what it reads
 * itself.
 */
function AllFigures({ statistics }: { statistics: StatisticsController }) {
  return (
    <>
      <CoreData statistics={statistics} />
      <div className={styles.focus}>
        <FocusTrend statistics={statistics} />
        <FocusDetails statistics={statistics} />
      </div>
      <div className={styles.subjects}>
        <NotesCard statistics={statistics} />
        <FlashcardsCard statistics={statistics} />
        <MistakesCard statistics={statistics} />
      </div>
    </>
  );
}

/**
 * An observer of its own, so a change that touches just these four figures needn't draw the charts
 * again.
 */
const CoreData = observer(({ statistics }: { statistics: StatisticsController }) => (
  <div className={styles.core}>
    <FigureCard title="关键数据">
      <Figures>
        <Figure name="专注时长" value={oneLine(statistics.getFormattedFocusTime())} color={colors.orange} />
        <Figure name="专注次数" value={oneLine(statistics.focusCount)} color={colors.blue} />
        <Figure name="笔记数量" value={oneLine(statistics.totalNotes)} color={colors.green} />
        <Figure name="题卡数量" value={oneLine(statistics.totalFlashcards)} color={colors.purple} />
      </Figures>
    </FigureCard>
  </div>
));

const oneLine = (value: ReactNode) => <span className={styles.value}>{value}</span>;
