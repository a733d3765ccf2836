/*
 * Shows how well a note is remembered: a legend, the curves and two figures below them.
 * `memoryCurve` turns the review history into points, which go to the plot together with the
 * switch for the theory curve. That switch is the only state held here, and the legend toggles it.
 * Without any review an empty state takes the place of it all.
 */
import Timeline from '@mui/icons-material/Timeline';
import { observer } from 'mobx-react-lite';
import { useMemo, useState } from 'react';
import { masteryRules } from '@/models/mastery';
import type { MemoryHealth } from '@/models/memory_health';
import { ChartLegend } from '@/widgets/charts/chart_legend';
import { EmptyState } from '@/widgets/empty_state';
import { masteryColors } from '../mastery_colors';
import { memoryCurve } from './memory_curve';
import styles from './memory_curve_chart.module.css';
import { curveColors, curveNames } from './memory_curve_colors';
import { MemoryCurvePlot } from './memory_curve_plot';

/** How well the note was known at each review, and how it will be forgotten after the last one. */
export const MemoryCurveChart = observer(({ memoryHealth }: { memoryHealth: MemoryHealth }) => {
  const { reviewHistory, score, masteryLevel } = memoryHealth;
  // Worked out again only when the history is another array; a change inside the same array would
  // leave the old points.
  const points = useMemo(() => memoryCurve(reviewHistory), [reviewHistory]);
  const [showsTheory, setShowsTheory] = useState(true);
  // Counts on the history being stored with the oldest review first. `memoryCurve` doesn't, as it
  // sorts a copy for itself.
  const first = reviewHistory[0];
  // Stands below the hooks, which have to run in the same order at each drawing, with or without
  // reviews.
  if (!first) {
    return <EmptyState icon={<Timeline />} title="暂无记忆健康数据" text="完成复习后将显示记忆健康趋势" />;
  }
  return (
    <div className={styles.chart}>
      <ChartLegend
        marks="lines"
        entries={[
          { name: curveNames.reviews, color: curveColors.reviews },
          { name: curveNames.prediction, color: curveColors.prediction, isDashed: true },
          {
            name: curveNames.theory,
            color: curveColors.theory,
            isDashed: true,
            choice: { isShown: showsTheory, toggle: () => setShowsTheory(!showsTheory) },
          },
        ]}
      />
      <div className={styles.plot}>
        <MemoryCurvePlot points={points} showsTheory={showsTheory} />
      </div>
      <dl className={styles.figures}>
        <Health name="当前健康度" value={score} color={masteryColors[masteryLevel]} />
        <Health
          name="首次记录"
          value={masteryRules[first.masteryLevel].scoreAfterReview}
          color={masteryColors[first.masteryLevel]}
        />
      </dl>
    </div>
  );
});

/**
 * One decimal is always written, so 80 reads 80.0%.
 */
const Health = ({ name, value, color }: { name: string; value: number; color: string }) => (
  <div>
    <dt>{name}</dt>
    <dd style={{ color }}>{value.toFixed(1)}%</dd>
  </div>
);
