import CircularProgress from '@mui/material/CircularProgress';
import { observer } from 'mobx-react-lite';
import type { ReactElement, ReactNode } from 'react';
import type { FlashcardModel } from '@/models/flashcard_model';
import { VirtualList } from '@/widgets/list/virtual_list';
import styles from './card_list.module.css';
import type { FlashcardSummaryController } from './flashcard_summary_controller';

interface CardListProps {
  controller: FlashcardSummaryController;
  header: ReactNode;
  children: (card: FlashcardModel, index: number) => ReactElement;
}

/** The cards loaded so far, and more of them as the end comes near. */
export const CardList = observer(({ controller, header, children }: CardListProps) => (
  <VirtualList
    items={controller.flashcards}
    keyOf={(card) => card.id!}
    place={controller.list.pages.place}
    beginning={controller.list.pages.beginnings}
    onEndReached={controller.loadMoreFlashcards}
    header={<div className={styles.header}>{header}</div>}
    footer={<Footer controller={controller} />}
  >
    {children}
  </VirtualList>
));

const Footer = observer(({ controller }: { controller: FlashcardSummaryController }) => (
  <p className={styles.end}>{controller.list.hasMore ? <CircularProgress size={20} /> : '-- 已经到底啦 --'}</p>
));
