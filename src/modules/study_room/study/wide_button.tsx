import CircularProgress from '@mui/material/CircularProgress';
import type { CSSProperties, ReactNode } from 'react';
import styles from './wide_button.module.css';

interface WideButtonProps {
  icon?: ReactNode;
  label: string;
  color: string;
  /** Shows that it works on something; it takes no taps meanwhile. */
  isBusy?: boolean;
  onTap: () => void;
}

/** A wide button on the night sky. */
export function WideButton({ icon, label, color, isBusy = false, onTap }: WideButtonProps) {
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
