/*
 * Shows three mean scores of one day's summary in a card, first as a rising line with dots, then
 * as a list of figures. Both are drawn from the same points, so curve, dots and text agree.
 */
import type { CSSProperties } from 'react';
import type { DailyReviewSummary } from '@/models/daily_review_summary';
import { LineChart } from '@/widgets/charts/line_chart';
import { FigureCard } from '@/widgets/figures';
import styles from './health_trend.module.css';

/** The mean score before the reviews, now, and when the notes are due again. */
export function HealthTrend({ summary }: { summary: DailyReviewSummary }) {
  // The order here is the order in time and sets the places from left to right.
  const points = [
    { name: '复习前', value: summary.averageHealthBefore, color: 'var(--mui-palette-scheme-tertiary)' },
    { name: '当前', value: summary.averageHealth, color: 'var(--mui-palette-primary-main)' },
    { name: '预计下次', value: summary.averagePredictedHealth, color: 'var(--mui-palette-secondary-main)' },
  ];
  // The line takes bare numbers. Each has the same index as its point, so the dots sit on the
  // curve.
  const values = points.map(({ value }) => value);
  return (
    <FigureCard title="记忆健康趋势">
      <div className={styles.chart}>
        <LineChart
          lines={[{ name: '健康度', values, color: 'var(--mui-palette-primary-main)', hasArea: true }]}
          dots={points.map((point) => ({ ...point, radius: 5 }))}
          max={100}
          rises
        />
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
