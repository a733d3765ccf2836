import { ChartsTooltipContainer, useAxesTooltip } from '@mui/x-charts/ChartsTooltip';
import type { LineSeries } from '@mui/x-charts/LineChart';
import type { ReactNode } from 'react';
import { dayKey } from '@/base/clock';
import { HealthChart } from '../health_chart';
import { masteryColors } from '../mastery_colors';
import { type CurvePoint, hasDate } from './memory_curve';
import { curveColors } from './memory_curve_colors';
import styles from './memory_curve_plot.module.css';
import { formatDay } from './review_times';

interface PlotProps {
  points: readonly CurvePoint[];
  showsTheory: boolean;
}

/** The curves alone. A touch tells the values of the nearest place. */
export function MemoryCurvePlot({ points, showsTheory }: PlotProps) {
  const lastReview = points.findLastIndex(({ level }) => level);
  const curve = (id: keyof typeof curveColors, healthAt: (point: CurvePoint, index: number) => number | null) => ({
    id,
    data: points.map(healthAt),
    color: curveColors[id],
    area: id !== 'theory',
    shape: 'circle' as const,
    showMark: false,
  });
  const series: LineSeries[] = [
    curve('reviews', ({ health }, index) => (index <= lastReview ? health : null)),
    curve('prediction', ({ health }, index) => (index >= lastReview ? health : null)),
  ];
  if (showsTheory) series.push(curve('theory', ({ theory }) => theory));
  return (
    <div className={styles.plot}>
      <HealthChart
        series={series}
        dots={points.slice(0, lastReview + 1).map(({ health, level }, index) => ({
          value: health,
          color: masteryColors[level!],
          radius: index === lastReview ? 5 : 3.5,
        }))}
        labelOf={(index) => (hasDate(index, points) ? formatDay(points[index]!.date) : null)}
      >
        <ChartsTooltipContainer trigger="axis">
          <TouchedPlace points={points} showsTheory={showsTheory} />
        </ChartsTooltipContainer>
      </HealthChart>
    </div>
  );
}

function TouchedPlace({ points, showsTheory }: PlotProps) {
  const point = points[useAxesTooltip()?.[0]?.dataIndex ?? -1];
  if (!point) return null;
  const { date, health, theory, level } = point;
  return (
    <div className={styles.tooltip}>
      {level ? (
        <Value color={curveColors.reviews} title="实际记忆曲线" date={dayKey(date)}>
          <span style={{ color: masteryColors[level] }}>健康度: {health.toFixed(1)}%</span>
        </Value>
      ) : (
        <Value color={curveColors.prediction} title="预测曲线" date={dayKey(date)}>
          预测健康度: {health.toFixed(1)}%
        </Value>
      )}
      {showsTheory && (
        <Value color={curveColors.theory} title="艾宾浩斯理论曲线" date={formatDay(date)}>
          理论记忆率: {theory.toFixed(1)}%
        </Value>
      )}
    </div>
  );
}

const Value = ({
  color,
  title,
  date,
  children,
}: {
  color: string;
  title: string;
  date: string;
  children: ReactNode;
}) => (
  <p style={{ color }}>
    <strong>{title}</strong>
    <span>{children}</span>
    <small>{date}</small>
  </p>
);
