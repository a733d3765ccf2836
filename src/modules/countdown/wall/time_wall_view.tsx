/*
 * Puts the time wall on the screen: the page starts the loading, the controller holds the records,
 * and the grouped rows go through a virtual list. The records come sorted and are cut into year,
 * month and entry rows here, so the controller knows nothing of headings. Filter button, banner
 * and list all observe the same controller, which is how a choice in the filter sheet reaches
 * them.
 */
import FilterList from '@mui/icons-material/FilterList';
import Timeline from '@mui/icons-material/Timeline';
import IconButton from '@mui/material/IconButton';
import { observer } from 'mobx-react-lite';
import { useMemo } from 'react';
import { navigator, type PageDefinition } from '@/core/navigator';
import { registry } from '@/core/registry';
import { AppPage } from '@/widgets/app_page';
import { EmptyState } from '@/widgets/empty_state';
import { ListEnd, ListStates } from '@/widgets/list/list_states';
import { useCatchUp } from '@/widgets/list/use_catch_up';
import { VirtualList } from '@/widgets/list/virtual_list';
import { useService } from '@/widgets/navigation/page_context';
import { CountdownHomeController } from '../countdown_home_controller';
import { AchievementBanner } from './achievement_banner';
import { FilterSheet } from './filter_sheet';
import styles from './time_wall_view.module.css';
import { groupCountdownsByDate } from './timeline';
import { EventCard, MonthNode, YearNode } from './timeline_nodes';

export const page: PageDefinition = {
  view: TimeWallView,
  // Starts the loading without waiting for it; until it ends, ListStates has to show how things
  // stand.
  binding: () => {
    void registry.find(CountdownHomeController).loadTimeWallData();
  },
};

/** Every countdown that is over, the newest first. */
function TimeWallView() {
  const controller = useService(CountdownHomeController);
  return (
    <AppPage isFixed title="时光墙" actions={<FilterButton controller={controller} />}>
      <TimeWall controller={controller} />
    </AppPage>
  );
}

const FilterButton = observer(({ controller }: { controller: CountdownHomeController }) => {
  // Null means no filter. The state is given both as a colour and as aria-pressed, for those who
  // can't see the colour.
  const isFiltered = controller.timeWallFilterType !== null;
  return (
    <IconButton
      className={isFiltered ? styles.filtered : undefined}
      color="inherit"
      aria-label="筛选"
      aria-pressed={isFiltered}
      onClick={() =>
        navigator.sheet((sheet) => <FilterSheet controller={controller} sheet={sheet} />, { label: '筛选条件' })
      }
    >
      <FilterList />
    </IconButton>
  );
});

const TimeWall = observer(({ controller }: { controller: CountdownHomeController }) => {
  // The loading methods are handed to the list as bare functions, so they must work without their
  // controller as this.
  const { timeWall, hasMoreTimeWallData, loadTimeWallData, loadMoreTimeWallData } = controller;
  const { records, summary, place, beginnings } = timeWall;
  // Grouped again only when records is another array; one that is changed in place would leave the
  // old rows. Entries of 2027-03-09, 2027-03-02 and 2026-12-30 become: year 2027, month 3 with 2,
  // two cards, year 2026, month 12 with 1, one card. The second and the third card end the line of
  // their year.
  const rows = useMemo(() => groupCountdownsByDate(records), [records]);
  useCatchUp(timeWall);
  // An empty wall is explained in two ways, depending on whether the summary names a type. The
  // kind of a row is told by its fields: year first, then month, and what remains is an entry.
  return (
    <ListStates
      list={timeWall}
      failure={{ title: '时光墙加载失败' }}
      onRetry={() => timeWall.load('again')}
      empty={
        <EmptyState
          icon={<Timeline />}
          title={summary?.type ? '没有符合筛选条件的倒数日' : '时光墙还没有任何倒数日'}
          text={'完成第一个倒数日\n就能在这里看到美好的回忆'}
        />
      }
    >
      <VirtualList
        items={rows}
        keyOf={({ key }) => key}
        place={place}
        beginning={beginnings}
        onRefresh={loadTimeWallData}
        onEndReached={loadMoreTimeWallData}
        header={<AchievementBanner controller={controller} />}
        footer={<ListEnd list={{ hasMore: hasMoreTimeWallData }}>没有更多数据了</ListEnd>}
      >
        {(row) =>
          'year' in row ? (
            <YearNode year={row.year} />
          ) : 'month' in row ? (
            <MonthNode month={row.month} count={row.count} />
          ) : (
            <EventCard countdown={row.countdown} isLast={row.isLast} />
          )
        }
      </VirtualList>
    </ListStates>
  );
});
