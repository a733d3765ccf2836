import CheckBox from '@mui/icons-material/CheckBox';
import CheckBoxOutlineBlank from '@mui/icons-material/CheckBoxOutlineBlank';
import type { CSSProperties } from 'react';
import styles from './charts.module.css';

export interface LegendEntry {
  readonly name: string;
  readonly color: string;
  readonly isDashed?: boolean;
  /** Takes the line out of the chart and puts it back. */
  readonly choice?: { readonly isShown: boolean; readonly toggle: () => void };
}

/** Says which colour is what: short lines at the right end for lines, dots in centred rows for parts of a whole. */
export function ChartLegend({ entries, marks }: { entries: readonly LegendEntry[]; marks: 'lines' | 'dots' }) {
  return (
    <div className={styles.legend} data-marks={marks}>
      {entries.map(({ name, color, isDashed, choice }) =>
        choice ? (
          <button
            key={name}
            type="button"
            data-dashed={isDashed}
            aria-pressed={choice.isShown}
            style={markColor(choice.isShown ? color : 'var(--mui-palette-text-secondary)')}
            onClick={choice.toggle}
          >
            {choice.isShown ? <CheckBox /> : <CheckBoxOutlineBlank />}
            {name}
          </button>
        ) : (
          <span key={name} data-dashed={isDashed} style={markColor(color)}>
            {name}
          </span>
        ),
      )}
    </div>
  );
}

const markColor = (color: string) => ({ '--mark': color }) as CSSProperties;
