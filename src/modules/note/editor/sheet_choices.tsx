/*
 * Draws a heading and a column of buttons, one for each choice, and passes the value of the tapped
 * one to `onChoose`. It keeps no state and closes nothing itself, so the caller decides what
 * follows a tap.
 */
import ChevronRight from '@mui/icons-material/ChevronRight';
import type SvgIcon from '@mui/material/SvgIcon';
import type { ReactNode } from 'react';
import styles from './sheet_choices.module.css';

export interface SheetChoice<T> {
  /**
   * Serves as the React key as well as the answer, so no two choices of one sheet may share it.
   */
  value: T;
  Icon: typeof SvgIcon;
  title: string;
  text: string;
}

interface SheetChoicesProps<T> {
  icon?: ReactNode;
  title: string;
  choices: readonly SheetChoice<T>[];
  onChoose: (value: T) => void;
}

/** The content of a sheet that offers one thing out of a few. */
export function SheetChoices<T extends string>({ icon, title, choices, onChoose }: SheetChoicesProps<T>) {
  return (
    <>
      <header className={styles.head}>
        {icon}
        <h2>{title}</h2>
      </header>
      <div className={styles.list}>
        {choices.map(({ value, Icon, title, text }) => (
          <button key={value} type="button" className={styles.choice} onClick={() => onChoose(value)}>
            <Icon />
            <span>
              {title}
              <small>{text}</small>
            </span>
            <ChevronRight />
          </button>
        ))}
      </div>
    </>
  );
}
