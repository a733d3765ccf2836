/*
 * Sums up the reviews of the current day: a motto, the core figures, the trend of health, the
 * shares of the levels and the reviewed notes. One summary object from the review service feeds
 * everything but the notes, which follow the service themselves. The helpers below turn its
 * numbers into words and bars without keeping any state.
 */
import Button from '@mui/material/Button';
import { observer } from 'mobx-react-lite';
import { yearMonthAndDay } from '@/base/time_texts';
import type { PageDefinition } from '@/core/navigator';
import { ReviewService } from '@/data/review/review_service';
import { DailyReviewSummary } from '@/models/daily_review_summary';
import { MasteryLevel, masteryRules } from '@/models/mastery';
import { AppPage } from '@/widgets/app_page';
import { Figure, FigureCard, Figures, ShareBars } from '@/widgets/figures';
import { usePage, useService } from '@/widgets/navigation/page_context';
import { KnownReviews } from '../known_reviews';
import columnStyles from '../rising_column.module.css';
import { dayColors, describeGain } from './day_colors';
import { HealthTrend } from './health_trend';
import styles from './review_summary_page.module.css';
import { ReviewedNotes } from './reviewed_notes';

/** What today's reviews have brought so far. */
const ReviewSummaryPage = () => (
  <AppPage title="复习总结">
    <KnownReviews>
      <Summary />
    </KnownReviews>
  </AppPage>
);

const Summary = observer(() => {
  const page = usePage();
  const reviews = useService(ReviewService);
  // Without a summary for the day, one is made from no reviews and today's total. The page then
  // shows 0/3, for example, instead of needing a second layout.
  const summary = reviews.dailySummary ?? DailyReviewSummary.fromHealthData([], reviews.todayTotalCount);
  return (
    <div className={columnStyles.column}>
      <header className={styles.head}>
        今日复习成果
        <h2>{mottoOf(summary)}</h2>
        <time>{yearMonthAndDay(summary.date)}</time>
      </header>
      <CoreData summary={summary} />
      <HealthTrend summary={summary} />
      <FigureCard title="掌握程度分布">
        <ShareBars shares={sharesOf(summary)} />
      </FigureCard>
      <ReviewedNotes />
      <Button className={styles.close} variant="outlined" onClick={() => page.close()}>
        关闭
      </Button>
    </div>
  );
});

function CoreData({ summary }: { summary: DailyReviewSummary }) {
  const { reviewedCount, totalCount, averageHealth, totalDuration, averageHealthChange } = summary;
  // The sign goes into the name and the value loses it: a change of -74.2 reads 健康度下降 with 74.2%.
  const { name, value, color } = describeGain(averageHealthChange);
  return (
    <FigureCard title="核心数据">
      <Figures>
        <Figure name="完成笔记" value={`${reviewedCount}/${totalCount}`} />
        <Figure name="平均掌握度" value={`${averageHealth.toFixed(1)}%`} />
        <Figure name="学习时长" value={formatDuration(totalDuration)} />
        <Figure name={`健康度${name}`} value={value} color={color} />
      </Figures>
    </FigureCard>
  );
}

/**
 * Tested from the highest demand down, and the first match wins. The two upper mottos need
 * completion and health together: with everything done and a mean of 70 the second applies, with a
 * mean of 50 the third. The lower ones look at completion alone.
 */
function mottoOf({ completionRate, averageHealth }: DailyReviewSummary): string {
  if (completionRate >= 0.9 && averageHealth >= 80) return '专注有成';
  if (completionRate >= 0.7 && averageHealth >= 60) return '稳步前行';
  if (completionRate >= 0.5) return '坚持学习';
  return completionRate >= 0.3 ? '点滴积累' : '每步都算数';
}

/**
 * The levels run in the reverse of their declared order. The distribution must hold an entry for
 * each level, also for those with no note, since a missing one is not replaced by zero.
 */
const sharesOf = ({ masteryDistribution }: DailyReviewSummary) =>
  Object.values(MasteryLevel)
    .toReversed()
    .map((level) => ({
      name: masteryRules[level].text,
      count: masteryDistribution.get(level)!,
      color: dayColors[level],
    }));

/**
 * Whole units only, the rest is dropped: 59 gives 59秒, 150 gives 2分钟, and 3725 is cut to 62
 * minutes and reads 1小时2分钟.
 */
function formatDuration(seconds: number): string {
  if (seconds < 60) return `${seconds}秒`;
  const minutes = Math.trunc(seconds / 60);
  return minutes < 60 ? `${minutes}分钟` : `${Math.trunc(minutes / 60)}小时${minutes % 60}分钟`;
}

export const page: PageDefinition = { view: ReviewSummaryPage };
