/*
 * Draws one score as a row that can be tapped, swiped aside to delete it, or dragged to another
 * place. Dragging comes from useSortable, swiping from SwipedRow around the button, and what a tap
 * or a swipe leads to is decided by the list through its callbacks. Subject name and privacy mode
 * are read from the GradeToolController.
 */
import { type AnimateLayoutChanges, defaultAnimateLayoutChanges, useSortable } from '@dnd-kit/sortable';
import Delete from '@mui/icons-material/Delete';
import DragHandle from '@mui/icons-material/DragHandle';
import { observer } from 'mobx-react-lite';
import { nearDashedDay } from '@/base/time_texts';
import type { ScoreModel } from '@/models/score_model';
import { SwipedRow } from '@/widgets/list/swiped_row';
import styles from './grade_score_list.module.css';
import type { GradeToolController } from './grade_tool_controller';
import { ExamTypeChip, ScoreText } from './score_marks';

interface GradeScoreItemProps {
  score: ScoreModel;
  grades: GradeToolController;
  onTap: () => void;
  /**
   * Settles after the question has been answered, and with a yes after the deletion; a no settles
   * it too, with the score still there.
   */
  onDelete: () => Promise<void>;
}

/** The rows below a deleted one move up to its place. */
const closesGaps: AnimateLayoutChanges = (change) =>
  change.isSorting || change.wasDragging ? defaultAnimateLayoutChanges(change) : true;

/** A row that can be tapped, drawn aside to delete it, and moved. */
export const GradeScoreItem = observer(({ score, grades, onTap, onDelete }: GradeScoreItemProps) => {
  // The id must be the one that the list gives to SortedItems for this score, so only stored
  // scores, which have an id, can be shown.
  const { setNodeRef, attributes, listeners, transform, transition, isDragging } = useSortable({
    id: score.id!,
    animateLayoutChanges: closesGaps,
    transition: { duration: 300, easing: 'ease' },
  });
  // Rows move up and down only, so the sideways part is dropped. The shift is set as translate
  // instead of transform, and the transition has to name the same property: "transform 300ms ease"
  // becomes "translate 300ms ease". Without that, rows would jump.
  const style = {
    translate: transform ? `0 ${transform.y}px` : undefined,
    transition: transition?.replace('transform', 'translate'),
  };
  // The outer element is the one measured and moved, while the button inside listens for the drag.
  // It takes only the description from the attributes, as it is a real button already.
  return (
    <div ref={setNodeRef} className={isDragging ? `${styles.row} ${styles.lifted}` : styles.row} style={style}>
      <SwipedRow color="#EF4444" icon={<Delete />} label="删除" onSwiped={onDelete}>
        <button
          type="button"
          className={styles.item}
          aria-describedby={attributes['aria-describedby']}
          onClick={onTap}
          {...listeners}
        >
          <span className={styles.texts}>
            <span className={styles.subject}>{grades.subjectOf(score)?.name ?? '未知学科'}</span>
            <span className={styles.exam}>
              <ExamTypeChip score={score} />
              {nearDashedDay(score.examDateTime)}
            </span>
          </span>
          <ScoreText score={score} isHidden={grades.isPrivacyMode} />
          <DragHandle className={styles.handle} />
        </button>
      </SwipedRow>
    </div>
  );
});
