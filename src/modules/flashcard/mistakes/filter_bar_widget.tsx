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
  const { picks, availableSubjects, selectedSubjectTag, errorTypeFilter } = controller;
  if (picks.isSelecting) return null;
  const subjectOf = (id: number | null) => availableSubjects.find((subject) => subject.id === id);
  return (
    <div className={styles.bar}>
      <ChoiceChips
        choices={[null, ...availableSubjects.map(({ id }) => id)]}
        chosen={selectedSubjectTag?.id ?? null}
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
