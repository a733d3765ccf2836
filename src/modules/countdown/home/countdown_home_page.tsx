/*
 * Puts the list of countdowns and the menu for adding one on the same page, both fed by the home
 * controller. The list waits for the first load, then shows the focus cards as its header, the
 * upcoming countdowns as rows and the loading state as its footer. Reaching the end asks the
 * controller for more, and the actions of a row go back to it or to the create page.
 */
import { observer } from 'mobx-react-lite';
import type { CountdownModel } from '@/models/countdown_model';
import { ListStates } from '@/widgets/list/list_states';
import { useCatchUp } from '@/widgets/list/use_catch_up';
import { VirtualList } from '@/widgets/list/virtual_list';
import { LoadingState } from '@/widgets/loading_state';
import { useService } from '@/widgets/navigation/page_context';
import { CountdownHomeController } from '../countdown_home_controller';
import { openCreatePage } from '../create/open_create_page';
import { CountdownFabMenu } from './countdown_fab_menu';
import styles from './countdown_home_page.module.css';
import { CountdownListItem } from './countdown_list_item';
import { FocusCarousel } from './focus_carousel';
import { PullToLoadIndicator } from './pull_to_load_indicator';
import { SwipeActionItem } from './swipe_action_item';

/** What the student waits for, and the button that adds to it. Fills whatever place it is given. */
export const CountdownHomePage = observer(() => {
  // The menu closes itself whenever the function it gets for expanding changes. The controller's
  // own function is therefore passed as it is; an inline one would be new on every draw and shut
  // the menu right after it opened.
  const controller = useService(CountdownHomeController);
  return (
    <div className={styles.page}>
      <CountdownList controller={controller} />
      <CountdownFabMenu
        isExpanded={controller.isFabExpanded}
        onExpandChanged={controller.setFabExpanded}
        onTypeSelected={(type) => openCreatePage({ type })}
      />
    </div>
  );
});

const CountdownList = observer(({ controller }: { controller: CountdownHomeController }) => {
  const { home, upcomingCountdowns, hasMoreData, loadMoreCountdowns } = controller;
  const { hasLoaded, hasFailed, isLoading } = home;
  // Has to stay above the return below, as a hook may not be skipped on some draws.
  useCatchUp(home);
  if (!hasLoaded && !hasFailed) return <LoadingState label="正在加载倒数日..." />;
  return (
    <ListStates
      list={{ isEmpty: !hasLoaded, hasLoaded, hasFailed, isLoading: isLoading && !hasLoaded }}
      failure={{ title: '倒数日加载失败' }}
      onRetry={() => home.load('again')}
    >
      <VirtualList
        items={upcomingCountdowns}
        keyOf={({ id }) => id}
        place={home.place}
        onEndReached={loadMoreCountdowns}
        header={
          <>
            <FocusCarousel controller={controller} />
            {upcomingCountdowns.length > 0 && <h2 className={styles.heading}>即将到来</h2>}
          </>
        }
        footer={
          <div className={styles.footer}>
            <PullToLoadIndicator isLoading={isLoading} hasMore={hasMoreData} />
          </div>
        }
      >
        {(countdown) => <Row controller={controller} countdown={countdown} />}
      </VirtualList>
    </ListStates>
  );
});

/**
 * Joins the swipe actions to a row. Editing hands over the countdown along with its type, whereas
 * the menu for adding passes the type alone.
 */
function Row({ controller, countdown }: { controller: CountdownHomeController; countdown: CountdownModel }) {
  return (
    <div className={styles.row}>
      <SwipeActionItem
        title={countdown.title}
        isPinned={countdown.isPinned}
        onPin={() => void controller.switchPin(countdown)}
        onEdit={() => openCreatePage({ type: countdown.type, countdown })}
        onDelete={() => void controller.deleteCountdown(countdown)}
      >
        <CountdownListItem countdown={countdown} />
      </SwipeActionItem>
    </div>
  );
}
