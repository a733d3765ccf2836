/*
 * Shows the library's list of model-written cards, with counts and active filters above it. The
 * controller is the shared state: the header reads counts and filters from it and sets them
 * through it, and CardList takes the cards to show from it. Both parts of the header are
 * observers, so they follow the controller without the whole widget being drawn again.
 */
import { observer } from 'mobx-react-lite';
import { type CSSProperties, memo } from 'react';
import { type FlashcardModel, FlashcardType } from '@/models/flashcard_model';
import { Chip } from '@/widgets/chips';
import { modelCardKinds } from '../card_kinds';
import { subjectLook } from '../card_subjects';
import { CardAnswer, CardOptions, CardQuestion } from '../card_view';
import { shortCard } from '../lists/short_card';
import styles from './ai_flashcard_list.module.css';
import { CardList } from './card_list';
import type { FlashcardSummaryController } from './flashcard_summary_controller';
import { LibraryCard } from './library_card';

/**
 * Question-and-answer cards have no entry and get an empty label.
 */
const answerLabels: Partial<Record<FlashcardType, string>> = {
  [FlashcardType.fillInBlank]: '答案: ',
  [FlashcardType.multipleChoice]: '正确答案: ',
};

/**
 * Expects every type that is passed in to be listed in modelCardKinds. For another one, find gives
 * undefined, and reading its colour or icon throws.
 */
export const cardKindOf = (type: FlashcardType) => modelCardKinds.find((kind) => kind.type === type)!;

/** The cards that the model wrote. */
export function OptimizedFlashcardListWidget({ controller }: { controller: FlashcardSummaryController }) {
  // Passed to CardList as an element, so the header scrolls as part of the list and its taps go
  // through the guard there.
  const header = (
    <>
      <SummaryHeader controller={controller} />
      <FilterIndicator controller={controller} />
    </>
  );
  return (
    <CardList controller={controller} header={header}>
      {(card, index) => (
        <LibraryCard controller={controller} card={card} color={cardKindOf(card.type).color} hasBar>
          <CardBody card={card} number={index + 1} />
        </LibraryCard>
      )}
    </CardList>
  );
}

/** Is not drawn again while cards are picked. */
const CardBody = memo(({ card, number }: { card: FlashcardModel; number: number }) => {
  // Only the shortened card is drawn. As memo compares the props by reference, a change inside the
  // same card object does not by itself run this again.
  const shown = shortCard(card);
  return (
    <>
      <CardQuestion card={shown} number={number} />
      <CardOptions card={shown} isSolved />
      <CardAnswer card={shown} label={answerLabels[card.type] ?? ''} />
    </>
  );
});

/** How many cards there are of each kind. A tap on a kind leaves only its cards, one on the total brings all back. */
const SummaryHeader = observer(({ controller }: { controller: FlashcardSummaryController }) => {
  // setTypeFilter is taken off the controller and called on its own, so it has to work without its
  // this.
  const { list, selectedType, setTypeFilter } = controller;
  // Kinds without cards get no button. If none is left, the separator goes too, and only the total
  // remains.
  const kinds = modelCardKinds.filter(({ type }) => list.countOf(type) > 0);
  return (
    <div className={styles.summary}>
      <button type="button" aria-pressed={selectedType === null} onClick={() => setTypeFilter(null)}>
        共 <strong>{list.totalCount}</strong> 道题
      </button>
      {kinds.length > 0 && '|'}
      {kinds.map(({ type, name, color }) => (
        <button
          key={type}
          type="button"
          style={{ '--kind': color } as CSSProperties}
          aria-pressed={type === selectedType}
          onClick={() => setTypeFilter(type)}
        >
          {name.slice(0, 2)} <strong>{list.countOf(type)}</strong>
        </button>
      ))}
    </div>
  );
});

const FilterIndicator = observer(({ controller }: { controller: FlashcardSummaryController }) => {
  const { selectedType, selectedSubjectTag: subject, setTypeFilter, setSubjectTagFilter } = controller;
  // Without a filter not even the empty row is drawn.
  if (!selectedType && !subject) return null;
  // Stays null without a type filter, so its chip is left out. The two filters are independent:
  // removing one chip leaves the other filter set.
  const kind = selectedType && cardKindOf(selectedType);
  const look = subject && subjectLook(subject.name);
  return (
    <div className={styles.filters}>
      {kind && (
        <Chip icon={<kind.Icon />} color={kind.color} onRemove={() => setTypeFilter(null)}>
          {kind.name}
        </Chip>
      )}
      {look && (
        <Chip icon={<look.Icon />} color={look.color} onRemove={() => setSubjectTagFilter(null)}>
          {subject.name}
        </Chip>
      )}
    </div>
  );
});
