import { ChartsReferenceLine } from '@mui/x-charts/ChartsReferenceLine';
import { ChartsTooltipContainer, useAxesTooltip } from '@mui/x-charts/ChartsTooltip';
import { useDrawingArea, useXScale, useYScale } from '@mui/x-charts/hooks';
import { LineChart } from '@mui/x-charts/LineChart';
import type { CSSProperties, ReactNode } from 'react';
import { textIn } from '../theme/color_utils';
import styles from './charts.module.css';

interface ChartLine {
  readonly name: string;
  /** One for each place, null where the line is not drawn. */
  readonly values: readonly (number | null)[];
  readonly color: string;
  readonly width?: number;
  /** As in SVG: "5 4". */
  readonly dashes?: string;
  /** Fills the ground below the line faintly. */
  readonly hasArea?: boolean;
}

interface ChartDot {
  readonly value: number;
  readonly color: string;
  readonly ring?: string;
  readonly radius?: number;
}

export interface LineChartProps {
  lines: readonly ChartLine[];
  /** Mark the first places, but those without one. */
  dots?: readonly (ChartDot | null)[];
  /** The values reach from 0 to this one. */
  max: number;
  /** What is written on the left. Without it there is nothing around the lines. */
  scale?: {
    /** From one label to the next; without it the chart finds round numbers. */
    readonly step?: number;
    readonly unit?: string;
  };
  /** What is written below each place. Without `hasLabel` as many are as there is room for. */
  labels?: readonly string[];
  hasLabel?: (index: number) => boolean;
  frame?: 'axes' | 'grid';
  /** A dashed line across the chart. */
  target?: { readonly value: number; readonly text: string; readonly color: string };
  /** What a touch tells of the nearest place; null for nothing. */
  tooltipOf?: (index: number) => ReactNode;
  /** The lines grow out of the ground when they are first drawn. */
  rises?: boolean;
}

const labelHeight = 26;
/** A rim of the card's colour, so that it can be read where it lies above a line. */
const overLines = {
  stroke: 'light-dark(#fff, var(--mui-palette-scheme-surfaceContainerHigh))',
  strokeWidth: 3,
  paintOrder: 'stroke',
};
const dotMargin = 8;
const sideMargin = 18;

export function LinePlot(props: LineChartProps) {
  const { lines, dots = [], max, scale, labels, hasLabel, frame, target, tooltipOf, rises } = props;
  const lineOf = new Map(lines.map((line) => [line.name, line]));
  return (
    <div
      className={styles.chart}
      data-frame={frame}
      data-rises={rises}
      style={{ '--below': `${labels ? labelHeight : dotMargin}px` } as CSSProperties}
    >
      <LineChart
        series={lines.map(({ name, values, color, hasArea }) => ({
          id: name,
          data: values,
          color,
          area: hasArea,
          curve: 'linear',
          showMark: false,
        }))}
        xAxis={[
          {
            data: lines[0]!.values.map((_, index) => index),
            scaleType: 'point',
            position: labels ? 'bottom' : 'none',
            height: labelHeight,
            disableLine: frame !== 'axes',
            disableTicks: true,
            tickLabelInterval: hasLabel ?? 'auto',
            tickLabelMinGap: 10,
            valueFormatter: (index: number) => labels?.[index] ?? '',
          },
        ]}
        yAxis={[
          {
            min: 0,
            // The scale is as wide as the label at its end, and only whole numbers have one. Without any height, nothing
            // would stand in its middle.
            max: Math.max(1, Math.ceil(max)),
            position: scale ? 'left' : 'none',
            width: 'auto',
            tickInterval: scale?.step ? steps(max, scale.step) : 'auto',
            valueFormatter: (value: number) => (Number.isInteger(value) ? `${value}${scale?.unit ?? ''}` : ''),
            disableLine: frame !== 'axes',
            disableTicks: true,
          },
        ]}
        grid={{ horizontal: frame === 'grid' }}
        margin={{
          top: dotMargin,
          right: sideMargin,
          bottom: labels ? 0 : dotMargin,
          left: scale ? 0 : sideMargin,
        }}
        hideLegend
        skipAnimation
        slotProps={{
          tooltip: { trigger: 'none' },
          line: ({ seriesId }) => {
            const { width = 2.5, dashes } = lineOf.get(String(seriesId)) ?? {};
            return { style: { strokeWidth: width, strokeDasharray: dashes } };
          },
        }}
        axisHighlight={{ x: tooltipOf ? 'line' : 'none' }}
      >
        {frame === 'grid' && <Border />}
        {target && (
          <ChartsReferenceLine
            y={target.value}
            label={target.text}
            labelAlign="end"
            lineStyle={{ stroke: target.color, strokeDasharray: '5 5' }}
            labelStyle={{ fill: textIn(target.color), fontSize: '0.625rem', fontWeight: 700, ...overLines }}
          />
        )}
        <Dots dots={dots} />
        {tooltipOf && (
          <ChartsTooltipContainer trigger="axis">
            <TouchedPlace tooltipOf={tooltipOf} />
          </ChartsTooltipContainer>
        )}
      </LineChart>
    </div>
  );
}

const steps = (max: number, step: number) =>
  Array.from({ length: Math.floor(max / step) + 1 }, (_, index) => index * step);

function Border() {
  const { left, top, width, height } = useDrawingArea();
  return <rect className={styles.border} x={left} y={top} width={width} height={height} />;
}

function Dots({ dots }: { dots: readonly (ChartDot | null)[] }) {
  const x = useXScale<'point'>();
  const y = useYScale<'linear'>();
  return (
    <g className={styles.dots} style={{ '--ground': `${y(0)}px` } as CSSProperties}>
      {dots.map((dot, index) => {
        if (!dot) return null;
        const { value, color, ring, radius = 4 } = dot;
        // biome-ignore lint/suspicious/noArrayIndexKey: its place is all that a dot has
        return <circle key={index} cx={x(index)} cy={y(value)} r={radius} style={{ fill: color, stroke: ring }} />;
      })}
    </g>
  );
}

function TouchedPlace({ tooltipOf }: { tooltipOf: (index: number) => ReactNode }) {
  const index = useAxesTooltip()?.[0]?.dataIndex;
  const text = index === undefined ? null : tooltipOf(index);
  return text && <div className={styles.tooltip}>{text}</div>;
}
