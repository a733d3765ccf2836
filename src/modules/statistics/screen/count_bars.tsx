/*
 * Draws labelled bars in which width and printed percentage both come from a count's share of
 * `total`.
 */
import type { CSSProperties } from 'react';
import styles from './count_bars.module.css';

interface CountBar {
  /**
   * Also the key of the list item, so names must differ within one list.
   */
  readonly name: string;
  readonly count: number;
  readonly color: string;
}

interface CountBarsProps {
  bars: readonly CountBar[];
  /** What a full bar stands for. */
  total: number;
  /** What is counted: "次". */
  unit: string;
}

/** How much of the total each count makes up. */
export function CountBars({ bars, total, unit }: CountBarsProps) {
  return (
    <ul className={styles.bars}>
      {bars.map(({ name, count, color }) => {
        // 4 of 12 gives a bar 33.33…% wide and the text 33.3%. A total of 0 gives 0% instead of
        // NaN.
        const percentage = total > 0 ? (count / total) * 100 : 0;
        return (
          <li key={name} style={{ '--bar': color } as CSSProperties}>
            <span className={styles.name}>{name}</span>
            <span className={styles.track}>
              <i style={{ width: `${percentage}%` }} />
            </span>
            <strong>{percentage.toFixed(1)}%</strong>
            <span className={styles.count}>
              ({count}
              {unit})
            </span>
          </li>
        );
      })}
    </ul>
  );
}
