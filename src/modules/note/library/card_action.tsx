import CircularProgress from '@mui/material/CircularProgress';
import type { ReactNode } from 'react';
import styles from './card_action.module.css';

interface CardActionProps {
  icon: ReactNode;
  text: string;
  /** Takes something away. */
  isRemoval?: boolean;
  isBusy?: boolean;
  onTap: () => void;
}

/** A button at the lower right of a note's card, which can be tapped and pressed long itself. */
export function CardAction({ icon, text, isRemoval, isBusy, onTap }: CardActionProps) {
  return (
    <button
      type="button"
      className={isRemoval ? `${styles.button} ${styles.removal}` : styles.button}
      disabled={isBusy}
      onPointerDown={(event) => event.stopPropagation()}
      onClick={(event) => {
        event.stopPropagation();
        onTap();
      }}
    >
      {isBusy ? <CircularProgress size={14} color="inherit" /> : icon}
      {isBusy ? '处理中...' : text}
    </button>
  );
}
