/*
 * Draws a row of chips that narrows the card list by subject: one for all subjects, then one per
 * subject with its card count. A tap hands the subject, or null, to the controller.
 */
import { observer } from 'mobx-react-lite';
import { ChoiceChips } from '@/widgets/chips';
import styles from './flashcard_filter_bar.module.css';
import type { FlashcardSummaryController } from './flashcard_summary_controller';

const blue = 'light-dark(#1565c0, #90caf9)';

/** Narrows the list to one subject. */
export const FlashcardFilterBar = observer(({ controller }: { controller: FlashcardSummaryController }) => {
  const { subjects: found, selectedSubjectTag: chosen, setSubjectTagFilter, isSearching, picks } = controller;
  // What narrows the list is in sight, also when nothing is found.
  const isLost = chosen !== null && !found.some(({ subject }) => subject.id === chosen.id);
  // With 物理 (3) found and a chosen 化学 that has no cards, the row reads 物理 (3), 化学 (0).
  const subjects = isLost ? [...found, { subject: chosen, count: 0 }] : found;
  if ((isSearching && !chosen) || picks.isSelecting || subjects.length === 0) return null;
  // The id null matches no subject, so it gets the label for all subjects and a tap on it sets
  // null.
  const entryOf = (id: number | null) => subjects.find(({ subject }) => subject.id === id);
  const labelOf = (id: number | null) => {
    const entry = entryOf(id);
    return entry ? `${entry.subject.name} (${entry.count})` : '全部学科';
  };
  return (
    <div className={styles.bar}>
      <ChoiceChips
        choices={[null, ...subjects.map(({ subject }) => subject.id)]}
        chosen={chosen?.id ?? null}
        label={labelOf}
        color={() => blue}
        onTap={(id) => setSubjectTagFilter(entryOf(id)?.subject ?? null)}
      />
    </div>
  );
});
