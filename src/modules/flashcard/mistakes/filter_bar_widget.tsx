/*
 * Two rows of chips write a subject and a cause into the controller, whose filter the list
 * follows, so a change of either begins the list again. In both rows null comes first and stands
 * for no restriction. The subjects come from the summary of the list, so until that is read there
 * are none to choose from.
 */
import { observer } from 'mobx-react-lite';
import { ErrorAttributionType } from '@/models/flashcard_model';
import { ChoiceChips } from '@/widgets/chips';
import { errorCauseNames } from '../error_causes';
import styles from './filter_bar_widget.module.css';
import type { MistakeBookController } from './mistake_book_controller';

export const orange = 'light-dark(#a34700, #ffa040)';
const purple = 'light-dark(#9c27b0, #ce93d8)';

/** Narrows the list to one subject and to one cause. */
export const FilterBarWidget = observer(({ controller }: { controller: MistakeBookController }) => {
  const { picks, availableSubjects, selectedSubjectTag: chosen, errorTypeFilter } = controller;
  // Another filter would begin another list and start the picking anew, so the chips are away
  // while cards are picked.
  if (picks.isSelecting) return null;
  // Its last mistake may be gone, and nobody could see why the list is empty.
  const isLost = chosen !== null && !availableSubjects.some(({ id }) => id === chosen.id);
  const subjects = isLost ? [...availableSubjects, chosen] : availableSubjects;
  // The chips carry ids. Null finds no subject, so it gets the label for all subjects, and a tap
  // on it sets the filter to null.
  const subjectOf = (id: number | null) => subjects.find((subject) => subject.id === id);
  return (
    <div className={styles.bar}>
      <ChoiceChips
        choices={[null, ...subjects.map(({ id }) => id)]}
        chosen={chosen?.id ?? null}
        label={(id) => subjectOf(id)?.name ?? '全部学科'}
        color={() => orange}
        onTap={(id) => controller.setSubjectFilter(subjectOf(id) ?? null)}
      />
      <div className={styles.causes}>
        <ChoiceChips
          choices={[null, ...Object.values(ErrorAttributionType)]}
          chosen={errorTypeFilter}
          label={(type) => (type ? errorCauseNames[type] : '全部错误类型')}
          color={() => purple}
          onTap={controller.setErrorTypeFilter}
        />
      </div>
    </div>
  );
});
