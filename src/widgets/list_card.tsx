import Check from '@mui/icons-material/Check';
import ChevronRight from '@mui/icons-material/ChevronRight';
import CircularProgress from '@mui/material/CircularProgress';
import type { ReactNode } from 'react';
import { useDoubleTapGuard } from './double_tap_guard';
import styles from './list_card.module.css';

/** Cards one below the other, on a page or in a sheet. */
export function CardStack({ children }: { children: ReactNode }) {
  return <div className={styles.stack}>{children}</div>;
}

/** A card of rows that belong together. */
export function ListCard({ title, children }: { title?: string; children: ReactNode }) {
  return (
    <section className={styles.card}>
      {title && <h2 className={styles.title}>{title}</h2>}
      {children}
    </section>
  );
}

interface ListItemProps {
  icon: ReactNode;
  title: string;
  /** A second line. */
  text?: string;
  /** For what is turned on and off: shows a check mark while it is on. Without it, the row has an arrow. */
  isOn?: boolean;
  /** Shows that its work goes on and takes no taps. */
  isBusy?: boolean;
  onTap: () => void;
}

/** A row of a card that leads somewhere or does something. */
export function ListItem({ icon, title, text, isOn, isBusy, onTap }: ListItemProps) {
  return (
    <button
      type="button"
      className={styles.item}
      aria-pressed={isOn}
      disabled={isBusy}
      onClickCapture={useDoubleTapGuard(isOn)}
      onClick={onTap}
    >
      {icon}
      <span className={styles.texts}>
        {title}
        {text && <small>{text}</small>}
      </span>
      {isBusy ? (
        <CircularProgress size={20} />
      ) : isOn === undefined ? (
        <ChevronRight color="disabled" />
      ) : (
        <Check color="primary" />
      )}
    </button>
  );
}
