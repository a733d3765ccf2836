import { observer } from 'mobx-react-lite';
import type { ReactElement, ReactNode } from 'react';
import type { FlashcardModel } from '@/models/flashcard_model';
import { useDoubleTapGuard } from '@/widgets/double_tap_guard';
import { ListEnd } from '@/widgets/list/list_states';
import { VirtualList } from '@/widgets/list/virtual_list';
import styles from './card_list.module.css';
import type { FlashcardSummaryController } from './flashcard_summary_controller';

interface CardListProps {
  controller: FlashcardSummaryController;
  header: ReactNode;
  children: (card: FlashcardModel, index: number) => ReactElement;
}

/** The cards loaded so far, and more of them as the end comes near. */
export const CardList = observer(({ controller, header, children }: CardListProps) => {
  const { flashcards, selectedType, selectedSubjectTag, loadMoreFlashcards } = controller;
  const { place, beginnings } = controller.list.pages;
  // A second tap would take back the filter that the first has set, or meet another one in its place.
  const guard = useDoubleTapGuard(`${selectedType} ${selectedSubjectTag?.id} ${beginnings}`);
  return (
    <VirtualList
      items={flashcards}
      keyOf={(card) => card.id!}
      place={place}
      beginning={beginnings}
      onEndReached={loadMoreFlashcards}
      header={
        <div className={styles.header} onClickCapture={guard}>
          {header}
        </div>
      }
      footer={<ListEnd list={controller.list}>-- 已经到底啦 --</ListEnd>}
    >
      {children}
    </VirtualList>
  );
});
