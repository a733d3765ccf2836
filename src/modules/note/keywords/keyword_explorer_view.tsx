/*
 * Lets the student gather keywords from a cloud, a ranking and a list of pairs, and hands them to
 * the note list as its filter. The binding registers one controller, which the views, the layout
 * button and the footer share, so a keyword picked in one place is selected in the others. The
 * number of the open tab is kept by the page itself and is set both by the tabs and by swiping.
 * The footer appears with the first choice, and the page closes only once the filter was applied.
 */
import Cancel from '@mui/icons-material/Cancel';
import GridView from '@mui/icons-material/GridView';
import RadioButtonChecked from '@mui/icons-material/RadioButtonChecked';
import SellOutlined from '@mui/icons-material/SellOutlined';
import WrapText from '@mui/icons-material/WrapText';
import Button from '@mui/material/Button';
import IconButton from '@mui/material/IconButton';
import Tab from '@mui/material/Tab';
import Tabs from '@mui/material/Tabs';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useDeferredValue, useEffect, useRef, useState } from 'react';
import type { PageDefinition } from '@/core/navigator';
import { registry } from '@/core/registry';
import { AppPage } from '@/widgets/app_page';
import { Chip } from '@/widgets/chips';
import { Failure } from '@/widgets/failure_boundary';
import { LoadingState } from '@/widgets/loading_state';
import { usePage, useService } from '@/widgets/navigation/page_context';
import { SwipePager } from '@/widgets/swipe_pager';
import { TagCloud } from '@/widgets/tag_cloud/tag_cloud';
import { NoteController } from '../shared/note_controller';
import { KeywordExplorerController } from './keyword_explorer_controller';
import styles from './keyword_explorer_view.module.css';
import { KeywordPairList } from './keyword_pair_list';
import { KeywordRanking } from './keyword_ranking';
import { NothingToExplore } from './nothing_to_explore';

/**
 * The NoteController has to be registered before this page opens, as the binding looks it up to
 * build the explorer's own controller.
 */
export const page: PageDefinition = {
  binding: () => {
    registry.put(KeywordExplorerController, new KeywordExplorerController(registry.find(NoteController)));
  },
  view: KeywordExplorerView,
};

/**
 * The order has to match the children of the SwipePager in Content, because both are addressed by
 * the same index. The labels also serve as React keys and so must differ.
 */
const tabs = ['关键词云', '频率分布', '关键词关联'];

function KeywordExplorerView() {
  const controller = useService(KeywordExplorerController);
  const [tab, setTab] = useState(0);
  return (
    <AppPage
      isFixed
      title="关键词探索"
      actions={<LayoutButton controller={controller} />}
      below={
        <Tabs className={styles.tabs} variant="fullWidth" value={tab} onChange={(_, next) => setTab(next)}>
          {tabs.map((label) => (
            <Tab key={label} label={label} />
          ))}
        </Tabs>
      }
      footer={<Selection controller={controller} />}
    >
      <Content controller={controller} tab={tab} onTab={setTab} />
    </AppPage>
  );
}

/** Shows the layout that it leads to. */
const LayoutButton = observer(({ controller }: { controller: KeywordExplorerController }) => (
  <IconButton color="inherit" aria-label="更改布局" title="更改布局" onClick={controller.cycleLayout}>
    {{ wrap: <GridView />, grid: <RadioButtonChecked />, radial: <WrapText /> }[controller.currentLayout]}
  </IconButton>
));

interface ContentProps {
  controller: KeywordExplorerController;
  tab: number;
  onTab: (tab: number) => void;
}

const Content = observer(({ controller, tab, onTab }: ContentProps) => {
  const { isLoading, hasFailed, keywordFrequencies, loadKeywordData } = controller;
  // Loading replaces the whole pager, also when keywords were shown before. The tab survives this,
  // since its number is kept one level up.
  if (isLoading) return <LoadingState />;
  // A failure takes the screen only when there is nothing to show. If a reload fails after an
  // earlier success, the keywords still held stay visible.
  if (hasFailed && keywordFrequencies.length === 0) {
    return <Failure text="关键词没有读取成功" onRetry={() => void loadKeywordData()} />;
  }
  return (
    <SwipePager index={tab} onChanged={onTab}>
      <Cloud controller={controller} />
      <Later>
        <KeywordRanking controller={controller} />
      </Later>
      <Later>
        <KeywordPairList controller={controller} />
      </Later>
    </SwipePager>
  );
});

/** Is drawn while nothing else is to do, so that what stands before it appears sooner. */
function Later({ children }: { children: ReactNode }) {
  // The first render yields null and React then draws the children in a deferred render of lower
  // priority. Later changes of the children are deferred in the same way, so the old content stays
  // until the new one is ready.
  return useDeferredValue(children, null);
}

const Cloud = observer(({ controller }: { controller: KeywordExplorerController }) => {
  // Comes after the loading and failure checks of Content, so an empty list here means that there
  // are no keywords, not that they are still to come.
  if (controller.keywordFrequencies.length === 0) {
    return (
      <NothingToExplore
        controller={controller}
        icon={<SellOutlined />}
        title="没有足够的关键词数据"
        text="请先创建一些带有关键词标签的笔记"
      />
    );
  }
  return (
    <div className={styles.cloud}>
      <TagCloud
        items={controller.generateTagCloudItems()}
        layout={controller.currentLayout}
        minFontSize={14}
        maxFontSize={30}
        spacing={12}
        runSpacing={12}
      />
    </div>
  );
});

/**
 * A CSS variable of the Material theme, so the chips follow the theme's colour without a new
 * render.
 */
const primary = 'var(--mui-palette-primary-main)';

/** Stands below the keywords: above them it would push them away from the finger. */
const Selection = observer(({ controller }: { controller: KeywordExplorerController }) => {
  const page = usePage();
  const chips = useRef<HTMLDivElement>(null);
  const { selectedKeywords } = controller;
  const count = selectedKeywords.length;
  // Brings the last chip into view when the number of choices changes, because a new keyword may
  // land outside the visible part of the row. With "nearest" nothing scrolls if it is visible
  // already. The check for zero is needed as the effect also runs when no chips are drawn.
  useEffect(() => {
    if (count > 0) chips.current?.lastElementChild?.scrollIntoView({ behavior: 'smooth', block: 'nearest' });
  }, [count]);
  // Must stay below the hooks: React needs the same hooks in each render, whether or not something
  // is selected.
  if (count === 0) return null;
  const apply = async () => {
    // On false the page stays open with its selection, so the student can try again.
    if (await controller.applySelectedKeywordsToNoteController()) page.close();
  };
  return (
    <div className={styles.selection}>
      <div className={styles.chosen}>
        已选关键词:
        <div ref={chips} className={styles.chips}>
          {selectedKeywords.map((keyword) => (
            <Chip
              key={keyword}
              color={primary}
              label={`移除 ${keyword}`}
              onTap={() => controller.toggleKeyword(keyword)}
            >
              {keyword} <Cancel />
            </Chip>
          ))}
        </div>
      </div>
      <div className={styles.actions}>
        <Button onClick={controller.clearSelectedKeywords}>清除全部</Button>
        <Button variant="contained" onClick={() => void apply()}>
          筛选笔记
        </Button>
      </div>
    </div>
  );
});
