import { PieChart } from '@mui/x-charts/PieChart';
import { ChartLegend } from './chart_legend';
import styles from './charts.module.css';

export interface PieChartProps {
  /** Counts by name, in the order in which they are drawn, from the top clockwise. */
  parts: ReadonlyMap<string, number>;
}

const palette = [
  '#3f51b5',
  '#e91e63',
  '#4caf50',
  '#ff9800',
  '#9c27b0',
  '#2196f3',
  '#009688',
  '#ffeb3b',
  '#795548',
  '#607d8b',
];
const size = 180;
const radius = size / 2;
const hole = radius * 0.4;

export function PiePlot({ parts }: PieChartProps) {
  const entries = Array.from(parts, ([name, count], index) => ({
    name,
    count,
    color: palette[index % palette.length]!,
  }));
  return (
    <div className={styles.pie}>
      <PieChart
        width={size}
        height={size}
        margin={0}
        series={[
          {
            data: entries.map(({ name, count, color }) => ({ id: name, label: name, value: count, color })),
            innerRadius: hole,
            outerRadius: radius,
            paddingAngle: 2,
          },
        ]}
        hideLegend
        skipAnimation
      >
        <Labels parts={parts} />
      </PieChart>
      <ChartLegend
        marks="dots"
        entries={entries.map(({ name, count, color }) => ({ name: `${name}: ${count}`, color }))}
      />
    </div>
  );
}

interface Label {
  readonly text: string;
  /** Its middle, from the centre of the ring. */
  readonly x: number;
  readonly y: number;
  readonly width: number;
}

const lineHeight = 12;
/** Smaller parts have no room for a text, or only for their percentage. */
const leastLabeled = 0.03;
const leastNamed = 0.05;

/** Writes into the parts how much of the whole they are and, below it, their names. */
function Labels({ parts }: PieChartProps) {
  const total = [...parts.values()].reduce((sum, count) => sum + count, 0);
  let before = 0;
  const places = Array.from(parts, ([name, count]) => {
    const angle = ((before + count / 2) / total) * 2 * Math.PI;
    before += count;
    const middle = (hole + radius) / 2;
    return { name, share: count / total, x: Math.sin(angle) * middle, y: -Math.cos(angle) * middle };
  })
    .filter(({ share }) => share >= leastLabeled)
    .sort((a, b) => b.share - a.share);
  const percentages = places.map(({ share, x, y }): Label => {
    const text = `${(share * 100).toFixed(1)}%`;
    return { text, x, y: share < leastNamed ? y : y - lineHeight / 2, width: text.length * 7 };
  });
  const names = places
    // A longer one would reach beyond the ring.
    .filter(({ name, share }) => share >= leastNamed && name.length <= 5)
    .map(({ name, x, y }): Label => ({ text: name, x, y: y + lineHeight / 2, width: name.length * 10 }));
  return (
    <g className={styles.shares} transform={`translate(${radius} ${radius})`}>
      {withoutOverlaps([...percentages, ...names]).map(({ text, x, y }) => (
        <text key={`${text} ${x}`} x={x} y={y}>
          {text}
        </text>
      ))}
    </g>
  );
}

/** Of labels that would cover one another the first one stays. */
function withoutOverlaps(labels: readonly Label[]): Label[] {
  const shown: Label[] = [];
  for (const label of labels) {
    const isCovered = shown.some(
      ({ x, y, width }) => Math.abs(x - label.x) < (width + label.width) / 2 && Math.abs(y - label.y) < lineHeight,
    );
    if (!isCovered) shown.push(label);
  }
  return shown;
}
