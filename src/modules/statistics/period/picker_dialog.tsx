import type { ReactNode } from 'react';
import { navigator, type OverlayHandle } from '@/core/navigator';
import { DialogHeader } from '@/widgets/dialogs';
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
        <DialogHeader title={title} dialog={dialog} />
        {hint && <p>{hint}</p>}
        {children(dialog)}
      </div>
    ),
    { label: title },
  );
}
