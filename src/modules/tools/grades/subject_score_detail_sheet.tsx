/*
 * Opens a sheet for one subject, with a trend chart above and the list of its scores below.
 * openSubjectScores passes both controllers and the sheet's own handle to an observer component,
 * so it follows the observable state it reads while it is open. The list keeps the order of the
 * history, newest first, and the chart gets a reversed copy. With privacy mode on, a button to
 * show the scores takes the place of the chart, while the list stays and is told to hide its
 * figures.
 */
import VisibilityOffOutlined from '@mui/icons-material/VisibilityOffOutlined';
import Button from '@mui/material/Button';
import { observer } from 'mobx-react-lite';
import { slashedDay, yearMonthAndDay } from '@/base/time_texts';
import { navigator, type OverlayHandle } from '@/core/navigator';
import { formatScore, type ScoreModel } from '@/models/score_model';
import type { TagModel } from '@/models/tag_model';
import { LineChart } from '@/widgets/charts/line_chart';
import { EmptyState } from '@/widgets/empty_state';
import { SheetHeader } from '@/widgets/sheet_header';
import type { GradeToolController } from './grade_tool_controller';
import type { ScoreController } from './score_controller';
import { ExamTypeChip, ScoreText } from './score_marks';
import styles from './subject_score_detail_sheet.module.css';

const blue = '#3B82F6';
const white = '#fff';

interface SubjectScoreDetailSheetProps {
  subject: TagModel;
  grades: GradeToolController;
  scores: ScoreController;
  sheet: OverlayHandle;
}

export function openSubjectScores(subject: TagModel, grades: GradeToolController, scores: ScoreController): void {
  navigator.sheet(
    (sheet) => <SubjectScoreDetailSheet subject={subject} grades={grades} scores={scores} sheet={sheet} />,
    { heights: [0.9], label: subject.name },
  );
}

/** How the scores of a subject have changed, and all of them. */
const SubjectScoreDetailSheet = observer(({ subject, grades, scores, sheet }: SubjectScoreDetailSheetProps) => {
  // Index 0 must be the newest, since it gets the mark "最新". The chart uses toReversed, which
  // copies; reversing in place would also turn the list round. The id is asserted, so a subject
  // without one must not get this far.
  const history = scores.getSubjectHistoryScores(subject.id!);
  return (
    <>
      <SheetHeader title={subject.name} text="成绩趋势分析" sheet={sheet} />
      <div className={styles.content}>
        <section className={styles.trend}>
          <h3>成绩趋势</h3>
          <div className={styles.chart}>
            {grades.isPrivacyMode ? (
              <EmptyState
                icon={<VisibilityOffOutlined />}
                title="成绩已隐藏"
                action={<Button onClick={grades.togglePrivacyMode}>显示成绩</Button>}
              />
            ) : (
              <Trend scores={history.toReversed()} />
            )}
          </div>
        </section>
        <h3 className={styles.title}>
          历史记录<span>{history.length}条</span>
        </h3>
        <ol className={styles.history}>
          {history.map((score, index) => (
            <li key={score.id}>
              <div className={styles.exam}>
                <div className={styles.marks}>
                  <ExamTypeChip score={score} />
                  {index === 0 && <span className={styles.newest}>最新</span>}
                </div>
                {yearMonthAndDay(score.examDateTime)}
                {score.remark && <p className={styles.remark}>{score.remark}</p>}
              </div>
              <ScoreText score={score} isHidden={grades.isPrivacyMode} hasPercentage />
            </li>
          ))}
        </ol>
      </div>
    </>
  );
});

/** Percentages, since full scores differ. The oldest comes first. */
function Trend({ scores }: { scores: readonly ScoreModel[] }) {
  const dayOf = ({ examDateTime }: ScoreModel) => slashedDay(examDateTime);
  // The chart matches values, labels and tooltips by index, so all three come from the same array
  // in the same order.
  const values = scores.map(({ percentage }) => percentage);
  // Many would run into each other.
  const radius = Math.min(4, 80 / scores.length);
  // Up to 20 scores the dots keep the radius 4, as 80 / 20 = 4; with 40 scores it is 2. Without
  // scores the division gives Infinity and the radius stays 4, with no dot to use it. The line
  // shows percentages but the tooltip the score itself: 120 of 150 stands at 80%.
  return (
    <LineChart
      lines={[{ name: '成绩', values, color: blue, hasArea: true }]}
      dots={values.map((value) => ({ value, color: white, ring: blue, radius }))}
      max={100}
      scale={{ step: 20, unit: '%' }}
      labels={scores.map(dayOf)}
      frame="grid"
      tooltipOf={(index) => (
        <>
          {formatScore(scores[index]!.score)}分
          <br />
          {dayOf(scores[index]!)}
        </>
      )}
    />
  );
}
