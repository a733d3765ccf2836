/*
 * Draws the subjects as tiles above an add button, with the total of the form in the header. The
 * form's controller holds all state: a click on a tile selects its subject there, and the tiles
 * and the header are drawn again when the values they read change. Without subjects, an empty
 * state offers the same `onAdd`.
 */
import Add from '@mui/icons-material/Add';
import School from '@mui/icons-material/School';
import Button from '@mui/material/Button';
import { observer } from 'mobx-react-lite';
import type { TagModel } from '@/models/tag_model';
import { EmptyState } from '@/widgets/empty_state';
import type { GradeInputController } from './grade_input_controller';
import styles from './grade_subjects.module.css';
import { subjectIcon } from './subject_icons';

interface GradeSubjectsProps {
  input: GradeInputController;
  subjects: readonly TagModel[];
  onAdd: () => void;
}

/** One tile for each subject, with what has been typed for it. */
export const GradeSubjects = observer(({ input, subjects, onAdd }: GradeSubjectsProps) => {
  const { totalScore } = input;
  return (
    <section className={styles.card}>
      <header className={styles.header}>
        <h2>选择学科</h2>
        总分：{totalScore}
      </header>
      {subjects.length === 0 ? (
        <EmptyState icon={<School />} title="暂无学科" action={<Button onClick={onAdd}>添加学科</Button>} />
      ) : (
        <div className={styles.tiles}>
          {subjects.map((subject) => (
            <SubjectTile key={subject.id} input={input} subject={subject} />
          ))}
          <button type="button" className={`${styles.tile} ${styles.add}`} onClick={onAdd}>
            <Add />
            添加
          </button>
        </div>
      )}
    </section>
  );
});

/**
 * An observer of its own, which also memoizes: a new total draws the list again, but not the tiles
 * whose props and observed values are unchanged.
 */
const SubjectTile = observer(({ input, subject }: { input: GradeInputController; subject: TagModel }) => {
  // An empty text means that nothing is typed: the icon shows, and `undefined` makes React leave
  // out `data-scored`.
  const text = input.scoreTextOf(subject.id);
  // The selected tile shows the raw text, so that "9." keeps its point while typing goes on.
  // Elsewhere whole numbers are tidied: "9." becomes 9 and "007" becomes 7, but "99.50" stays.
  const isSelected = input.selectedSubjectId === subject.id;
  const Icon = subjectIcon(subject.name);
  return (
    <button
      type="button"
      className={styles.tile}
      aria-pressed={isSelected}
      data-scored={text !== '' || undefined}
      onClick={() => input.selectSubject(subject)}
    >
      {text === '' ? <Icon /> : <strong>{!isSelected && Number.isInteger(Number(text)) ? Number(text) : text}</strong>}
      <span translate="no" className={styles.name}>
        {subject.name}
      </span>
    </button>
  );
});
