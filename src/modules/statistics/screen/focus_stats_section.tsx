/*
 * Shows the student's focus sessions in two cards: the daily minutes as a line against a target,
 * and the outcome of the sessions by mode. Both cards are MobX observers that read the statistics
 * controller while rendering, so a change there draws them again. The target comes from another
 * controller, which the trend asks to load when it mounts. The details hand the counts of each
 * mode down to a pair of bars.
 */
import HourglassEmpty from '@mui/icons-material/HourglassEmpty';
import { observer } from 'mobx-react-lite';
import { useEffect } from 'react';
import { FocusAssistantController } from '@/modules/focus/focus_assistant_controller';
import { ChartLegend } from '@/widgets/charts/chart_legend';
import { LineChart } from '@/widgets/charts/line_chart';
import { EmptyState } from '@/widgets/empty_state';
import { FigureCard } from '@/widgets/figures';
import { useService } from '@/widgets/navigation/page_context';
import type { ModeCounts } from '../focus_figures';
import type { StatisticsController } from '../statistics_controller';
import { colors } from './colors';
import { CountBars } from './count_bars';
import styles from './focus_stats_section.module.css';

/**
 * Shared by chart and legend, so that the two can't drift apart.
 */
const lineColor = '#ff9800';
const targetColor = 'rgb(255 82 82 / 0.8)';

/** The daily minutes against what the student wants to reach. */
export const FocusTrend = observer(({ statistics }: { statistics: StatisticsController }) => {
  const focus = useService(FocusAssistantController);
  // An effect may return nothing but a cleanup function, so `void` drops whatever `load` returns.
  useEffect(() => void focus.load(), [focus]);
  const { dailyTarget } = focus;
  // Dates and minutes come from the same array in the same order; the tooltip relies on one index
  // meaning one day in both.
  const dates = statistics.focusTrendData.map(({ date }) => date);
  // Days still to come keep their place, and stay empty.
  const minutes = statistics.focusTrendData.map((day) => day.minutes);
  // The scale ends a fifth above the higher of target and longest day: a target of 45 with days of
  // 20, 60 and null gives 72, as `Number(null)` counts as 0. A null day gets neither dot nor
  // tooltip.
  return (
    <FigureCard title="专注时长趋势">
      <div className={styles.chart}>
        <LineChart
          lines={[{ name: '实际时长', values: minutes, color: lineColor, width: 3, hasArea: true }]}
          dots={minutes.map((value) =>
            value === null ? null : { value, color: lineColor, ring: lineColor, radius: 2 },
          )}
          max={1.2 * Math.max(dailyTarget, ...minutes.map(Number))}
          scale={{}}
          labels={dates}
          frame="axes"
          target={{ value: dailyTarget, text: `目标: ${dailyTarget}`, color: targetColor }}
          tooltipOf={(index) => (minutes[index] === null ? null : `${dates[index]}: ${minutes[index]}分钟`)}
        />
      </div>
      <ChartLegend
        marks="lines"
        entries={[
          { name: '实际时长', color: lineColor },
          { name: '目标时长', color: targetColor },
        ]}
      />
    </FigureCard>
  );
});

/** How many sessions were brought to their end. */
export const FocusDetails = observer(({ statistics }: { statistics: StatisticsController }) => {
  const { completionRate, focusCount, focusMode, disturbMode } = statistics;
  // The rate is shown in any case; with a `focusCount` of 0 the empty state replaces both modes.
  return (
    <FigureCard title="专注模式详情">
      <p className={styles.rate}>
        完成率: <strong style={{ color: colorOfRate(completionRate) }}>{completionRate.toFixed(1)}%</strong>
      </p>
      {focusCount > 0 ? (
        <>
          <Sessions
            mode="专注模式"
            counts={focusMode}
            color="var(--mui-palette-primary-main)"
            barColors={[colors.green, colors.redAccent]}
          />
          <Sessions
            mode="勿扰模式"
            counts={disturbMode}
            color="var(--mui-palette-secondary-main)"
            barColors={[colors.teal, colors.orange]}
          />
        </>
      ) : (
        <EmptyState icon={<HourglassEmpty />} title="暂无专注记录" />
      )}
    </FigureCard>
  );
});

interface SessionsProps {
  mode: string;
  counts: ModeCounts;
  color: string;
  /** Of those completed, and of those canceled. */
  barColors: readonly [string, string];
}

/**
 * Both bars are measured against `count`, not against completed plus canceled. Of 4 sessions with
 * 2 completed and 1 canceled they show 50.0% and 25.0%, and the rest is left unsaid.
 */
function Sessions({ mode, counts, color, barColors }: SessionsProps) {
  const { count, completed, canceled } = counts;
  return (
    <>
      <h3 className={styles.mode} style={{ color }}>
        {mode}({count}次)
      </h3>
      <CountBars
        total={count}
        unit="次"
        bars={[
          { name: '完成', count: completed, color: barColors[0] },
          { name: '取消', count: canceled, color: barColors[1] },
        ]}
      />
    </>
  );
}

/**
 * The bounds are tested from the top down and belong to the better colour, so exactly 70 is light
 * green. The unrounded rate decides: 89.96 is printed as 90.0% and is still light green.
 */
function colorOfRate(rate: number): string {
  if (rate >= 90) return colors.green;
  if (rate >= 70) return colors.lightGreen;
  if (rate >= 50) return colors.amber;
  return rate >= 30 ? colors.orange : 'var(--mui-palette-error-main)';
}
