import Close from '@mui/icons-material/Close';
import type { CSSProperties, Key, ReactNode } from 'react';
import styles from './chips.module.css';
import { ignoreSecondTap, useDoubleTapGuard } from './double_tap_guard';

interface ChipProps {
  children: ReactNode;
  icon?: ReactNode;
  /** What a tap does, where the text alone doesn't tell. */
  label?: string;
  /** For a choice: whether it is made. */
  isChosen?: boolean;
  /** Tints the chip, a choice only once it is made. */
  color?: string;
  onTap?: () => void;
  /** Adds a cross with an action of its own. Its name begins with "移除", so the chip must hold plain text. */
  onRemove?: () => void;
}

/** A short text that can be tapped, chosen or removed. */
export function Chip({ children, icon, label, isChosen, color, onTap, onRemove }: ChipProps) {
  const look = {
    className: styles.chip,
    'data-tinted': (isChosen ?? color !== undefined) || undefined,
    style: color ? ({ '--chip': color } as CSSProperties) : undefined,
  };
  const guard = useDoubleTapGuard(isChosen);
  const text = <span className={styles.text}>{children}</span>;
  if (!onRemove) {
    return (
      <button
        type="button"
        {...look}
        className={`${styles.chip} touch`}
        aria-label={label}
        aria-pressed={isChosen}
        disabled={!onTap}
        onClickCapture={guard}
        onClick={onTap}
      >
        {icon}
        {text}
      </button>
    );
  }
  return (
    <span {...look}>
      {icon}
      {onTap ? (
        <button type="button" className="touch" aria-label={label} onClick={onTap}>
          {text}
        </button>
      ) : (
        text
      )}
      <button
        type="button"
        className={`${styles.remove} touch`}
        aria-label={`移除${children}`}
        onClick={() => {
          // The next chip slides under the finger.
          ignoreSecondTap();
          onRemove();
        }}
      >
        <Close />
      </button>
    </span>
  );
}

interface ChoiceChipsProps<T extends Key | null> {
  choices: readonly T[];
  chosen: T;
  label: (choice: T) => string;
  /** Tints a choice once it is made. */
  color?: (choice: T) => string | undefined;
  onTap: (choice: T) => void;
}

/**
 * One row of choices that scrolls sideways; at most one is chosen. Where the first of them is null, for everything, any
 * other one narrows a list, and stays in sight.
 */
export function ChoiceChips<T extends Key | null>(props: ChoiceChipsProps<T>) {
  const { choices, chosen, label, color, onTap } = props;
  return (
    <div className={choices[0] === null ? `${styles.row} ${styles.narrowing}` : styles.row}>
      {choices.map((choice) => (
        <Chip key={choice} isChosen={choice === chosen} color={color?.(choice)} onTap={() => onTap(choice)}>
          {label(choice)}
        </Chip>
      ))}
    </div>
  );
}
