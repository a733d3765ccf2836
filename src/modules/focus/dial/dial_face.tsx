/*
 * Draws a duration as an SVG clock face centred on (0, 0), where one turn is an hour. Full hours
 * stack tinted circles behind the face; the minutes left over set the length of the arc, whose
 * path is counted as 60 units and rotated to begin at twelve. Knob and labels take their angles
 * from the dial's own arithmetic.
 */
import { dialAt } from './dial';
import styles from './dial_face.module.css';

const radius = 164;
const labels = Array.from({ length: 12 }, (_, index) => index * 5);

/** Grows darker with every full hour. */
export function DialFace({ minutes }: { minutes: number }) {
  // 145 minutes give 2 hours, shown as 2h 25.
  const hours = Math.trunc(minutes / 60);
  const [knobX, knobY] = pointAt(minutes, radius - 10);
  return (
    <svg className={styles.dial} viewBox="-170 -170 340 340" aria-hidden>
      <circle className={styles.rim} r={radius} />
      {Array.from({ length: hours }, (_, hour) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: each hour has only its place
        <g key={hour}>
          <circle className={styles.tint} r={radius} opacity={hour === 0 ? 0.12 : 0.08 * (hour + 1)} />
          <circle className={styles.ring} r={Math.max(0, radius - 0.5 * hour)} />
        </g>
      ))}
      <circle className={styles.face} r={0.88 * radius} />
      <circle className={styles.knob} r={15} cx={knobX} cy={knobY} />
      <text className={styles.value}>{hours > 0 ? `${hours}h ${minutes % 60}` : minutes}</text>
      <text className={styles.unit} y={0.2 * radius}>
        min
      </text>
      <circle
        className={styles.arc}
        r={0.94 * radius}
        strokeWidth={0.12 * radius}
        pathLength={60}
        strokeDasharray={`${minutes % 60} 60`}
        transform="rotate(-90)"
      />
      {labels.map((label) => {
        const [x, y] = pointAt(label, radius - 40);
        return (
          <text key={label} className={styles.label} x={x} y={y}>
            {label}
          </text>
        );
      })}
    </svg>
  );
}

function pointAt(minutes: number, distance: number): [x: number, y: number] {
  const { hand } = dialAt(minutes);
  // The sine is negated because y grows downwards in SVG: minute 0 lands at the top, and 75 lands
  // where 15 does.
  return [distance * Math.cos(hand), -distance * Math.sin(hand)];
}
