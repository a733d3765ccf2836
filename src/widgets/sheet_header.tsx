import Close from '@mui/icons-material/Close';
import IconButton from '@mui/material/IconButton';
import type { ReactNode } from 'react';
import type { OverlayHandle } from '@/core/navigator';
import styles from './sheet_header.module.css';

interface SheetHeaderProps {
  icon?: ReactNode;
  title: string;
  /** Stands below the title. */
  text?: ReactNode;
  /** Further buttons. */
  children?: ReactNode;
  /** What the cross closes. */
  sheet: Pick<OverlayHandle, 'close'>;
}

/** The head of a bottom sheet. It stays while what follows it scrolls. */
export function SheetHeader({ icon, title, text, children, sheet }: SheetHeaderProps) {
  return (
    <header className={styles.header}>
      {icon}
      <div className={styles.content}>
        <div className={styles.texts}>
          <h2>{title}</h2>
          {text}
        </div>
        {children}
      </div>
      <IconButton aria-label="关闭" onClick={() => sheet.close()}>
        <Close />
      </IconButton>
    </header>
  );
}
