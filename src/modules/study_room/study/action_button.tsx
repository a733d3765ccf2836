import CircularProgress from '@mui/material/CircularProgress';
import type { CSSProperties, ReactNode } from 'react';
import styles from './action_button.module.css';

interface ActionButtonProps {
  icon?: ReactNode;
  label: string;
  color: string;
  /** Shows that it works on something; it takes no taps meanwhile. */
  isBusy?: boolean;
  onTap: () => void;
}

/** A wide button on the night sky. */
export function ActionButton({ icon, label, color, isBusy = false, onTap }: ActionButtonProps) {
  return (
    <button
      type="button"
      className={styles.button}
      style={{ '--color': color } as CSSProperties}
      disabled={isBusy}
      onClick={onTap}
    >
      {isBusy ? <CircularProgress size={20} color="inherit" aria-label={label} /> : icon}
      {label}
    </button>
  );
}
