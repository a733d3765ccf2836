import { type CSSProperties, Suspense } from 'react';
import type { DailyReviewSummary } from '@/models/daily_review_summary';
import { lazyPart } from '@/widgets/failure_boundary';
import { FigureCard } from '@/widgets/figures';
import { LoadingState } from '@/widgets/loading_state';
import styles from './health_trend.module.css';

const HealthChart = lazyPart(async () => (await import('../health_chart')).HealthChart);

/** The mean score before the reviews, now, and when the notes are due again. */
export function HealthTrend({ summary }: { summary: DailyReviewSummary }) {
  const points = [
    { name: '复习前', value: summary.averageHealthBefore, color: 'var(--mui-palette-scheme-tertiary)' },
    { name: '当前', value: summary.averageHealth, color: 'var(--mui-palette-primary-main)' },
    { name: '预计下次', value: summary.averagePredictedHealth, color: 'var(--mui-palette-secondary-main)' },
  ];
  const values = points.map(({ value }) => value);
  return (
    <FigureCard title="记忆健康趋势">
      <div className={styles.chart}>
        <Suspense fallback={<LoadingState />}>
          <HealthChart
            series={[{ data: values, color: 'var(--mui-palette-primary-main)', area: true, showMark: false }]}
            dots={points.map((point) => ({ ...point, radius: 5 }))}
          />
        </Suspense>
      </div>
      <dl className={styles.points}>
        {points.map(({ name, value, color }) => (
          <div key={name} style={{ '--point': color } as CSSProperties}>
            <dt>{name}</dt>
            <dd>{value.toFixed(1)}%</dd>
          </div>
        ))}
      </dl>
    </FigureCard>
  );
}
