/*
 * Hands the two shared controllers to the list of newest scores, and opens the entry form by its
 * route. It keeps no state of its own.
 */
import Add from '@mui/icons-material/Add';
import { navigator } from '@/core/navigator';
import { useService } from '@/widgets/navigation/page_context';
import { GradeScoreList } from './grade_score_list';
import { GradeToolController } from './grade_tool_controller';
import styles from './grade_tool_widget.module.css';
import { ScoreController } from './score_controller';

/** The grade book: the newest score of each subject, and the way to enter others. */
export function GradeToolWidget() {
  // The button contains just an icon, so `aria-label` gives it its name for screen readers.
  return (
    <div className={styles.page}>
      <GradeScoreList grades={useService(GradeToolController)} scores={useService(ScoreController)} />
      <button
        type="button"
        className={styles.add}
        aria-label="添加成绩"
        onClick={() => navigator.toNamed('/grade-input')}
      >
        <Add />
      </button>
    </div>
  );
}
