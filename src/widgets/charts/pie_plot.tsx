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
        // The legend says it all.
        disableKeyboardNavigation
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
/** So far a text may reach beyond its part without looking misplaced. */
const slack = 1;
/** Smaller parts have no room for a text, or only for their percentage. */
const leastLabeled = 0.03;
const leastNamed = 0.05;

/** Writes into the parts how much of the whole they are and, where there is room, their names below it. */
function Labels({ parts }: PieChartProps) {
  const total = [...parts.values()].reduce((sum, count) => sum + count, 0);
  let before = 0;
  const places = Array.from(parts, ([name, count]) => {
    const angle = ((before + count / 2) / total) * 2 * Math.PI;
    before += count;
    return { name, share: count / total, angle };
  });
  const shown: Label[] = [];
  const isFree = (label: Label) => !shown.some((other) => covers(other, label));
  for (const { name, share, angle } of places.sort((a, b) => b.share - a.share)) {
    const middle = (hole + radius) / 2;
    const [x, y] = [Math.sin(angle) * middle, -Math.cos(angle) * middle];
    const text = `${(share * 100).toFixed(1)}%`;
    const percentage = { text, x, y, width: text.length * 7 };
    const both = [
      { ...percentage, y: y - lineHeight / 2 },
      { text: name, x, y: y + lineHeight / 2, width: name.length * 10 },
    ];
    if (share >= leastNamed && both.every((label) => isFree(label) && isWithin(label, share, angle))) {
      shown.push(...both);
    } else if (share >= leastLabeled && isFree(percentage)) shown.push(percentage);
  }
  return (
    <g className={styles.shares} transform={`translate(${radius} ${radius})`}>
      {shown.map(({ text, x, y }) => (
        <text key={`${text} ${x}`} x={x} y={y}>
          {text}
        </text>
      ))}
    </g>
  );
}

const covers = (a: Label, b: Label) =>
  Math.abs(a.x - b.x) < (a.width + b.width) / 2 && Math.abs(a.y - b.y) < lineHeight;

/** Whether the text lies in the part of the ring around this angle. */
function isWithin({ x, y, width }: Label, share: number, angle: number): boolean {
  const [right, below] = [width / 2 - slack, lineHeight / 2 - slack];
  const corners = [x - right, x + right].flatMap((x) => [y - below, y + below].map((y) => ({ x, y })));
  return corners.every(({ x, y }) => {
    const distance = Math.hypot(x, y);
    const turned = Math.abs(Math.atan2(x, -y) - angle) % (2 * Math.PI);
    return distance > hole && distance < radius && Math.min(turned, 2 * Math.PI - turned) <= share * Math.PI;
  });
}
