/*
 * Builds the page that both lists of the library share: the frame with search and buttons, the
 * subject filter, the list with its failure and empty states, and the panel for picked cards. The
 * page on top supplies the texts, the route and the drawn list. State lives in the controller, and
 * the parts that show it are observers themselves.
 */
import DeleteOutlined from '@mui/icons-material/DeleteOutlined';
import IconButton from '@mui/material/IconButton';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import type { RouteName } from '@/core/routes';
import { useCatchUp } from '@/widgets/list/use_catch_up';
import { CardListPage } from '../lists/card_list_page';
import { ListedCards } from '../lists/listed_cards';
import { FlashcardFilterBar } from './flashcard_filter_bar';
import type { FlashcardSummaryController } from './flashcard_summary_controller';
import { MultiSelectBottomPanel } from './multi_select_bottom_panel';

interface LibraryPageProps {
  controller: FlashcardSummaryController;
  title: string;
  searchHint: string;
  /**
   * Marks the current button of the bottom navigation, which the frame draws only when it has a
   * route.
   */
  route: RouteName;
  /** Says that no card matches search or subject. */
  noneFound: string;
  /** Stands for a library without cards. */
  empty: ReactNode;
  /** The list of the cards. */
  children: ReactNode;
}

const failure = { title: '题卡没有读取成功', text: '题卡仍保存在本机上，请再试一次。' };

/** What the two lists of the library have in common. */
export function LibraryPage({ controller, noneFound, empty, children, ...frame }: LibraryPageProps) {
  useCatchUp(controller.list.pages);
  // Can be called without its object because the controller binds its methods. The mode "test"
  // leaves the panel without a delete button.
  const { startMultiSelectMode } = controller;
  return (
    <CardListPage
      {...frame}
      controller={controller}
      actions={<ChooseForDeletion controller={controller} />}
      onChooseForTest={() => startMultiSelectMode(undefined, 'test')}
      panel={<MultiSelectBottomPanel controller={controller} />}
    >
      <FlashcardFilterBar controller={controller} />
      <ListedCards controller={controller} failure={failure} noneFound={noneFound} empty={empty}>
        {children}
      </ListedCards>
    </CardListPage>
  );
}

/**
 * Follows isEmpty by itself, as the page around it is no observer. Picking starts with no card,
 * and the mode "delete" leaves the panel without a test button.
 */
const ChooseForDeletion = observer(({ controller }: { controller: FlashcardSummaryController }) => (
  <IconButton
    color="inherit"
    aria-label="删除题卡"
    title="删除题卡"
    disabled={controller.list.pages.isEmpty}
    onClick={() => controller.startMultiSelectMode(undefined, 'delete')}
  >
    <DeleteOutlined />
  </IconButton>
));
