import Close from '@mui/icons-material/Close';
import IconButton from '@mui/material/IconButton';
import type { ReactNode } from 'react';
import { navigator, type OverlayHandle } from '@/core/navigator';
import styles from './picker_dialog.module.css';

interface PickerDialogOptions {
  title: string;
  /** Stands below the title. */
  hint?: string;
  children: (dialog: OverlayHandle) => ReactNode;
}

/** A dialog for one choice from a calendar. Closing it in any other way changes nothing. */
export function openPicker({ title, hint, children }: PickerDialogOptions): void {
  navigator.dialog(
    (dialog) => (
      <div className={styles.dialog}>
        <header>
          <h2>{title}</h2>
          <IconButton aria-label="关闭" onClick={() => dialog.close()}>
            <Close />
          </IconButton>
        </header>
        {hint && <p>{hint}</p>}
        {children(dialog)}
      </div>
    ),
    { label: title },
  );
}
