import SearchOff from '@mui/icons-material/SearchOff';
import Button from '@mui/material/Button';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { EmptyState } from '@/widgets/empty_state';
import { ListStates } from '@/widgets/list/list_states';
import { textIn } from '@/widgets/theme/color_utils';
import type { FollowedCards } from './followed_cards';

interface NarrowedCards {
  readonly list: FollowedCards;
  /** Whether the filters may have left cards out of the list on the screen. */
  readonly isNarrowed: boolean;
  clearFilters(): void;
}

interface ListedCardsProps {
  controller: NarrowedCards;
  /** What a list says that can't be read. */
  failure: { title: string; text: string };
  /** Says that the filters leave no card. */
  noneFound: string;
  /** The colour of the way back to all cards. */
  color?: string;
  /** Stands in when there is no card at all. */
  empty: ReactNode;
  /** The list of the cards. */
  children: ReactNode;
}

/** The cards, or why there are none. */
export const ListedCards = observer((props: ListedCardsProps) => {
  const { controller, failure, noneFound, color, empty, children } = props;
  const { pages } = controller.list;
  const nothingFound = (
    <EmptyState
      icon={<SearchOff />}
      title={noneFound}
      text="尝试使用其他关键词或清除筛选条件"
      action={
        <Button style={{ color: color && textIn(color) }} onClick={controller.clearFilters}>
          清除筛选
        </Button>
      }
    />
  );
  return (
    <ListStates
      list={pages}
      failure={failure}
      onRetry={() => pages.load('again')}
      empty={controller.isNarrowed ? nothingFound : empty}
    >
      {children}
    </ListStates>
  );
});
