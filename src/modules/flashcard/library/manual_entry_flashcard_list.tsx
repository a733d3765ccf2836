/*
 * Draws the list of cards made from photos, with a strip above it that names the chosen subject
 * and can clear it. A card's body is a photo and the shortened question; the library card around
 * it handles taps, picking and actions. The question is marked so that a tap on it opens the
 * detail even while cards are picked.
 */
import FilterAltOutlined from '@mui/icons-material/FilterAltOutlined';
import { observer } from 'mobx-react-lite';
import { memo } from 'react';
import { MarkdownStyleProvider } from '@/markdown/markdown_style_provider';
import { type FlashcardModel, FlashcardType } from '@/models/flashcard_model';
import { libraryCardKinds } from '../card_kinds';
import { CardPhoto } from '../card_photo';
import { shortCard } from '../lists/short_card';
import { CardList } from './card_list';
import type { FlashcardSummaryController } from './flashcard_summary_controller';
import { LibraryCard } from './library_card';
import styles from './manual_entry_flashcard_list.module.css';

/**
 * Found while the module loads: the kinds must contain manualEntry, or the import throws. The
 * empty state of the page uses the same colour.
 */
export const photoCardColor = libraryCardKinds.find(({ type }) => type === FlashcardType.manualEntry)!.color;

/** The cards made from own photos. */
export function ManualEntryFlashcardListWidget({ controller }: { controller: FlashcardSummaryController }) {
  return (
    <CardList controller={controller} header={<FilterIndicator controller={controller} />}>
      {(card) => (
        <LibraryCard controller={controller} card={card} color={photoCardColor}>
          <CardBody card={card} />
        </LibraryCard>
      )}
    </CardList>
  );
}

/** Is not drawn again while cards are picked. */
const CardBody = memo(({ card }: { card: FlashcardModel }) => (
  <>
    <CardPhoto card={card} height={150} />
    <div data-opens-detail className={styles.question}>
      {MarkdownStyleProvider.buildQuestionAnswerMarkdown(shortCard(card).question)}
    </div>
  </>
));

/**
 * Draws nothing without a chosen subject. Clearing sets only the subject to null; a search text
 * stays.
 */
const FilterIndicator = observer(({ controller }: { controller: FlashcardSummaryController }) => {
  const { selectedSubjectTag, setSubjectTagFilter } = controller;
  if (!selectedSubjectTag) return null;
  return (
    <div className={styles.filter}>
      <FilterAltOutlined />
      当前筛选: {selectedSubjectTag.name}
      <button type="button" onClick={() => setSubjectTagFilter(null)}>
        清除筛选
      </button>
    </div>
  );
});
