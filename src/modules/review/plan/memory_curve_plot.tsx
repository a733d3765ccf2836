/*
 * Turns the points of a memory curve into the lines, dots, labels and tooltips of a LineChart. The
 * points hold the reviews first and the predicted days after them, and the last point with a level
 * marks the border. Each line has one entry per point, null where it isn't drawn, so that an index
 * means the same place in the lines, the labels and the tooltip.
 */
import type { ReactNode } from 'react';
import { dayKey } from '@/base/clock';
import { slashedDay } from '@/base/time_texts';
import { LineChart } from '@/widgets/charts/line_chart';
import { masteryColors } from '../mastery_colors';
import { type CurvePoint, hasDate } from './memory_curve';
import { curveColors, curveNames } from './memory_curve_colors';
import styles from './memory_curve_plot.module.css';

interface PlotProps {
  points: readonly CurvePoint[];
  showsTheory: boolean;
}

/** The curves alone. A touch tells the values of the nearest place. */
export function MemoryCurvePlot({ points, showsTheory }: PlotProps) {
  // Only reviews carry a level. The test is for truthiness, so a level with the value 0 would be
  // taken for a predicted day. Without points the result is -1.
  const lastReview = points.findLastIndex(({ level }) => level);
  // The first two lines share the value at the last review, so the prediction starts where the
  // reviews end. With 3 reviews and 30 predicted days there are 33 points: the reviews fill places
  // 0 to 2, the prediction 2 to 32.
  const lines = [
    {
      name: curveNames.reviews,
      color: curveColors.reviews,
      values: points.map(({ health }, index) => (index <= lastReview ? health : null)),
      width: 3,
      hasArea: true,
    },
    {
      name: curveNames.prediction,
      color: curveColors.prediction,
      values: points.map(({ health }, index) => (index >= lastReview ? health : null)),
      dashes: '5 4',
      hasArea: true,
    },
    {
      name: curveNames.theory,
      color: curveColors.theory,
      values: points.map(({ theory }) => theory),
      width: 2,
      dashes: '3 3',
    },
  ];
  // Leaving out the theory curve relies on its being the last of the three lines. The dots stop at
  // the last review, so each has a level, and the last one is drawn larger.
  return (
    <LineChart
      lines={showsTheory ? lines : lines.slice(0, 2)}
      dots={points.slice(0, lastReview + 1).map(({ health, level }, index) => ({
        value: health,
        color: masteryColors[level!],
        radius: index === lastReview ? 5 : 3.5,
      }))}
      max={100}
      scale={{ step: 25 }}
      labels={points.map(({ date }) => slashedDay(date))}
      hasLabel={(index) => hasDate(index, points)}
      tooltipOf={(index) => <TouchedPoint point={points[index]!} showsTheory={showsTheory} />}
      rises
    />
  );
}

function TouchedPoint({ point, showsTheory }: { point: CurvePoint; showsTheory: boolean }) {
  // The level decides the wording. The last review lies on both health lines but has a level, so
  // it is told as a review and not as a prediction.
  const { date, health, theory, level } = point;
  return (
    <>
      {level ? (
        <Value color={curveColors.reviews} title={curveNames.reviews} date={dayKey(date)}>
          <span style={{ color: masteryColors[level] }}>健康度: {health.toFixed(1)}%</span>
        </Value>
      ) : (
        <Value color={curveColors.prediction} title={curveNames.prediction} date={dayKey(date)}>
          预测健康度: {health.toFixed(1)}%
        </Value>
      )}
      {showsTheory && (
        <Value color={curveColors.theory} title="艾宾浩斯理论曲线" date={slashedDay(date)}>
          理论记忆率: {theory.toFixed(1)}%
        </Value>
      )}
    </>
  );
}

/**
 * The colour applies to the whole entry; the health of a review overrides it with the colour of
 * its level.
 */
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
  <p className={styles.value} style={{ color }}>
    <strong>{title}</strong>
    <span>{children}</span>
    <small>{date}</small>
  </p>
);
