/*
 * Lists scores in the student's order and connects the rows to their actions. Whether the list is
 * loading, failed or empty is judged by the ScoreController, while the rows and their order come
 * from the GradeToolController. A tap opens the scores of the subject, a swipe asks before
 * deleting, and a drag ends in reorderScores.
 */
import AssessmentOutlined from '@mui/icons-material/AssessmentOutlined';
import { observer } from 'mobx-react-lite';
import { navigator } from '@/core/navigator';
import type { ScoreModel } from '@/models/score_model';
import { confirm } from '@/widgets/dialogs';
import { EmptyState } from '@/widgets/empty_state';
import { ListStates } from '@/widgets/list/list_states';
import { SortedItems } from '@/widgets/list/sorted_items';
import { GradeScoreItem } from './grade_score_item';
import styles from './grade_score_list.module.css';
import type { GradeToolController } from './grade_tool_controller';
import type { ScoreController } from './score_controller';
import { openSubjectScores } from './subject_score_detail_sheet';

interface GradeScoreListProps {
  grades: GradeToolController;
  scores: ScoreController;
}

/** The newest score of each subject. Held for a moment, a row can be moved to another place. */
export const GradeScoreList = observer(({ grades, scores }: GradeScoreListProps) => {
  // The ids, the rows and the positions in move all come from this one array, so they agree with
  // what is on the screen.
  const { sortedScores } = grades;

  // Told by ids which row was moved and whose place it takes, it looks up both positions.
  const move = (...ids: readonly [moved: number, other: number]) => {
    const [from, to] = ids.map((id) => sortedScores.findIndex((score) => score.id === id));
    // Moving down, the target is passed one higher: from 0 to the place of 2 gives 0 and 3. Moving
    // up it stays: from 2 to the place of 0 gives 2 and 0.
    grades.reorderScores(from!, to! > from! ? to! + 1 : to!);
  };
  // A score can be listed although its subject isn't found; the row then shows a substitute name,
  // and a tap gives a message instead of the sheet.
  const showHistory = (score: ScoreModel) => {
    const subject = grades.subjectOf(score);
    if (subject) openSubjectScores(subject, grades, scores);
    else navigator.snackbar('错误', '无法找到学科信息', { tone: 'error' });
  };
  const askAndDelete = async (score: ScoreModel) => {
    const isSure = await confirm({
      title: '删除确认',
      text: '确定要删除这条成绩记录吗？',
      confirmLabel: '删除',
      isDangerous: true,
    });
    // Awaited, so that the row's onDelete doesn't settle before the deletion has.
    if (isSure) await scores.deleteScore(score);
  };
  const empty = (
    <EmptyState icon={<AssessmentOutlined />} title="还没有成绩记录" text={'点击右下角的"+"按钮开始记录'} />
  );
  return (
    <ListStates list={scores} failure={{ title: '加载成绩记录失败' }} onRetry={scores.loadScores} empty={empty}>
      <SortedItems ids={sortedScores.map(({ id }) => id!)} onMoved={move} className={styles.list}>
        {sortedScores.map((score) => (
          <GradeScoreItem
            key={score.id}
            score={score}
            grades={grades}
            onTap={() => showHistory(score)}
            onDelete={() => askAndDelete(score)}
          />
        ))}
      </SortedItems>
    </ListStates>
  );
});
