import Checklist from '@mui/icons-material/Checklist';
import Close from '@mui/icons-material/Close';
import Search from '@mui/icons-material/Search';
import Button from '@mui/material/Button';
import IconButton from '@mui/material/IconButton';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import type { RouteName } from '@/core/routes';
import { AppPage } from '@/widgets/app_page';
import { useDoubleTapGuard } from '@/widgets/double_tap_guard';
import { EndedByBack } from '@/widgets/navigation/ended_by_back';
import { SearchField } from '@/widgets/search_field';
import styles from './card_list_page.module.css';
import { FlashcardBottomNav } from './flashcard_bottom_nav';
import type { FollowedCards } from './followed_cards';
import { PickAllButton } from './pick_all_button';

interface SearchableCards {
  readonly list: FollowedCards;
  readonly isSearching: boolean;
  readonly searchQuery: string;
  startSearch(): void;
  setSearchQuery(text: string): void;
  exitSearchMode(): void;
}

interface CardListPageProps {
  controller: SearchableCards;
  title: string;
  searchHint: string;
  /** Stand beside "搜索" while nothing is picked. */
  actions?: ReactNode;
  /** "选题测试" */
  onChooseForTest: () => void;
  /** Stands at the bottom while cards are picked. */
  panel: ReactNode;
  /** The page's own place among the three lists of cards; without it nothing leads to the others. */
  route?: RouteName;
  children: ReactNode;
}

/** The frame of the three lists of cards: the title makes way for a search, the bottom for what is done with picked cards. */
export const CardListPage = observer((props: CardListPageProps) => {
  const { controller, title, searchHint, actions, onChooseForTest, panel, route, children } = props;
  const { list, isSearching, searchQuery, startSearch, setSearchQuery, exitSearchMode } = controller;
  const { picks } = list;
  const { isSelecting: isPicking } = picks;
  // Other buttons stand there a moment after the first tap.
  const guard = useDoubleTapGuard(`${isSearching} ${isPicking}`);

  const buttons = isSearching ? (
    <IconButton color="inherit" aria-label="退出搜索" onClick={exitSearchMode}>
      <Close />
    </IconButton>
  ) : isPicking ? (
    <PickAllButton list={list} />
  ) : (
    <>
      <IconButton color="inherit" aria-label="搜索" title="搜索" onClick={startSearch}>
        <Search />
      </IconButton>
      {actions}
      <Button
        className={styles.choose}
        disabled={list.pages.isEmpty}
        startIcon={<Checklist />}
        onClick={onChooseForTest}
      >
        选题测试
      </Button>
    </>
  );
  return (
    <AppPage
      isFixed
      title={isPicking ? `已选择 ${picks.records.length} 项` : title}
      search={
        isSearching ? (
          <SearchField
            autoFocus
            value={searchQuery}
            onChange={setSearchQuery}
            placeholder={searchHint}
            isClearable={false}
          />
        ) : undefined
      }
      actions={
        <div className={styles.actions} onClickCapture={guard}>
          {buttons}
        </div>
      }
      footer={
        <div onClickCapture={guard}>{isPicking ? panel : route && <FlashcardBottomNav currentRoute={route} />}</div>
      }
    >
      {isSearching && <EndedByBack end={exitSearchMode} />}
      {isPicking && <EndedByBack end={picks.end} />}
      {children}
    </AppPage>
  );
});
