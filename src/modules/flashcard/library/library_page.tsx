import CloudOff from '@mui/icons-material/CloudOff';
import DeleteOutlined from '@mui/icons-material/DeleteOutlined';
import SearchOff from '@mui/icons-material/SearchOff';
import Button from '@mui/material/Button';
import IconButton from '@mui/material/IconButton';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import type { RouteName } from '@/core/routes';
import { EmptyState } from '@/widgets/empty_state';
import { LoadingState } from '@/widgets/loading_state';
import { CardListPage } from './card_list_page';
import { FlashcardFilterBar } from './flashcard_filter_bar';
import type { FlashcardSummaryController } from './flashcard_summary_controller';
import styles from './library_page.module.css';
import { MultiSelectBottomPanel } from './multi_select_bottom_panel';
import { useCatchUp } from './use_catch_up';

interface LibraryPageProps {
  controller: FlashcardSummaryController;
  title: string;
  searchHint: string;
  route: RouteName;
  /** Says that no card matches search or subject. */
  noneFound: string;
  /** Stands for a library without cards. */
  empty: ReactNode;
  /** The list of the cards. */
  children: ReactNode;
}

/** What the two lists of the library have in common. */
export function LibraryPage({ controller, noneFound, empty, children, ...frame }: LibraryPageProps) {
  useCatchUp(controller);
  const { startMultiSelectMode } = controller;
  return (
    <CardListPage
      {...frame}
      controller={controller}
      actions={
        <IconButton
          color="inherit"
          aria-label="删除题卡"
          title="删除题卡"
          onClick={() => startMultiSelectMode(undefined, 'delete')}
        >
          <DeleteOutlined />
        </IconButton>
      }
      onChooseForTest={() => startMultiSelectMode(undefined, 'test')}
      panel={<MultiSelectBottomPanel controller={controller} />}
    >
      <FlashcardFilterBar controller={controller} />
      <Cards controller={controller} noneFound={noneFound} empty={empty}>
        {children}
      </Cards>
    </CardListPage>
  );
}

type CardsProps = Pick<LibraryPageProps, 'controller' | 'noneFound' | 'empty' | 'children'>;

/** The cards, or why there are none. */
const Cards = observer(({ controller, noneFound, empty, children }: CardsProps) => {
  const { flashcards, hasLoaded, hasFailed, isLoading, isNarrowed, reload, clearFilters } = controller;
  const retry = <Button onClick={reload}>重试</Button>;
  if (flashcards.length > 0) {
    return (
      <>
        {hasFailed && (
          <div className={styles.notice} role="alert">
            题卡没有读取成功{retry}
          </div>
        )}
        {children}
      </>
    );
  }
  if (hasFailed && !isLoading) {
    return (
      <EmptyState icon={<CloudOff />} title="题卡没有读取成功" text="题卡仍保存在本机上，请再试一次。" action={retry} />
    );
  }
  if (hasFailed || !hasLoaded) return <LoadingState />;
  if (!isNarrowed) return empty;
  return (
    <EmptyState
      icon={<SearchOff />}
      title={noneFound}
      text="尝试使用其他关键词或清除筛选条件"
      action={<Button onClick={clearFilters}>清除筛选</Button>}
    />
  );
});
