import { useXScale, useYScale } from '@mui/x-charts/hooks';
import { LineChart, type LineSeries } from '@mui/x-charts/LineChart';
import type { CSSProperties, ReactNode } from 'react';
import styles from './health_chart.module.css';

interface Dot {
  readonly value: number;
  readonly color: string;
  readonly radius: number;
}

interface HealthChartProps {
  series: readonly LineSeries[];
  /** Mark the first places. */
  dots: readonly Dot[];
  /** What is written below a place, null for nothing. Without it the chart has no axes. */
  labelOf?: (index: number) => string | null;
  children?: ReactNode;
}

const labelHeight = 26;
const dotMargin = 8;

/** Curves of health in per cent over places that are equally far apart. They rise from the ground. */
export function HealthChart({ series, dots, labelOf, children }: HealthChartProps) {
  const places = series[0]!.data!.map((_, index) => index);
  const below = labelOf ? labelHeight : dotMargin;
  return (
    <div className={styles.chart} style={{ '--below': `${below}px` } as CSSProperties}>
      <LineChart
        series={series}
        xAxis={[
          {
            data: places,
            scaleType: 'point',
            position: labelOf ? 'bottom' : 'none',
            height: labelHeight,
            disableLine: true,
            disableTicks: true,
            tickLabelInterval: (index: number) => labelOf?.(index) != null,
            valueFormatter: (index: number) => labelOf?.(index) ?? '',
          },
        ]}
        yAxis={[
          {
            min: 0,
            max: 100,
            position: labelOf ? 'left' : 'none',
            width: 30,
            tickInterval: [0, 25, 50, 75, 100],
            disableLine: true,
            disableTicks: true,
          },
        ]}
        margin={{ top: dotMargin, right: 18, bottom: labelOf ? 0 : dotMargin, left: labelOf ? 0 : 18 }}
        hideLegend
        skipAnimation
        slotProps={{ tooltip: { trigger: 'none' } }}
      >
        <Dots dots={dots} />
        {children}
      </LineChart>
    </div>
  );
}

function Dots({ dots }: { dots: readonly Dot[] }) {
  const x = useXScale<'point'>();
  const y = useYScale<'linear'>();
  return (
    <g className={styles.dots} style={{ '--ground': `${y(0)}px` } as CSSProperties}>
      {dots.map(({ value, color, radius }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: its place is all that a dot has
        <circle key={index} cx={x(index)} cy={y(value)} r={radius} style={{ fill: color }} />
      ))}
    </g>
  );
}
