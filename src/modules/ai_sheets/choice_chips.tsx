/*
 * Draws a row of buttons and reports taps without keeping state, so the pressed chip changes only
 * when the caller passes another `chosen`.
 */
import styles from './choice_chips.module.css';

interface ChoiceChipsProps<T extends string | null> {
  /**
   * No value may occur twice, because each serves as the React key.
   */
  choices: readonly T[];
  chosen: T;
  label: (choice: T) => string;
  onTap: (choice: T) => void;
}

/** One row of choices that scrolls sideways; at most one is chosen. */
export function ChoiceChips<T extends string | null>({ choices, chosen, label, onTap }: ChoiceChipsProps<T>) {
  return (
    <div className={styles.row}>
      {choices.map((choice) => (
        <button
          key={choice}
          type="button"
          className={styles.chip}
          aria-pressed={choice === chosen}
          onClick={() => onTap(choice)}
        >
          {label(choice)}
        </button>
      ))}
    </div>
  );
}
