/*
 * The controller's rows are drawn in one virtual list, where a row is either the title of a
 * section or a card, told apart by whether it has `card`. The rows are worked out from the loaded
 * records, but the numbers in the titles and in the header come from the summary, so they also
 * cover cards that are still to be loaded.
 */
import { observer } from 'mobx-react-lite';
import type { CSSProperties } from 'react';
import type { FlashcardType } from '@/models/flashcard_model';
import { VirtualList } from '@/widgets/list/virtual_list';
import { libraryCardKinds } from '../card_kinds';
import styles from './mistake_book_cards_list_widget.module.css';
import type { MistakeBookController } from './mistake_book_controller';
import { MistakeCardWidget } from './mistake_card_widget';

/** The mistakes in sections, one for each kind of cards. */
export const MistakeBookCardsListWidget = observer(({ controller }: { controller: MistakeBookController }) => {
  const { pages } = controller.list;
  // A title has its kind as key, which is unique only while the records come grouped by kind: a
  // kind that began twice would give two rows one key.
  return (
    <VirtualList
      items={controller.rows}
      keyOf={(row) => ('card' in row ? row.card.id! : row.type)}
      place={pages.place}
      beginning={pages.beginnings}
      header={<Header controller={controller} />}
      className={styles.list}
    >
      {(row) =>
        'card' in row ? (
          <MistakeCardWidget controller={controller} card={row.card} number={row.number} />
        ) : (
          <SectionTitle type={row.type} count={row.count} />
        )
      }
    </VirtualList>
  );
});

function SectionTitle({ type, count }: { type: FlashcardType; count: number }) {
  // Every kind that can occur in the rows needs an entry in `libraryCardKinds`, or the
  // destructuring throws.
  const { name, color, Icon } = libraryCardKinds.find((kind) => kind.type === type)!;
  return (
    <h2 className={styles.title} style={{ '--kind': color } as CSSProperties}>
      <Icon />
      {name} ({count})
    </h2>
  );
}

const Header = observer(({ controller }: { controller: MistakeBookController }) => {
  // `shownQuery` is the text that the summary was read with, not the one being typed, so it fits
  // the count beside it.
  const { list, picks, shownQuery, isFiltered } = controller;
  return (
    <>
      {picks.isSelecting && <p className={styles.hint}>请选择要进行测试的题目</p>}
      {shownQuery && (
        <p className={styles.found}>
          找到 {list.totalCount} 个与"{shownQuery}"相关的错题{isFiltered && '（已应用筛选条件）'}
        </p>
      )}
    </>
  );
});
