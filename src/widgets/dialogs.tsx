import Close from '@mui/icons-material/Close';
import Button from '@mui/material/Button';
import CircularProgress from '@mui/material/CircularProgress';
import IconButton from '@mui/material/IconButton';
import type { ReactNode } from 'react';
import { navigator, type OverlayHandle } from '@/core/navigator';
import styles from './dialogs.module.css';

interface DialogFrameProps {
  title?: ReactNode;
  children?: ReactNode;
  actions?: ReactNode;
}

/** The inner layout that all dialogs share. */
export function DialogFrame({ title, children, actions }: DialogFrameProps) {
  return (
    <div className={styles.frame}>
      {title && <h2 className={styles.title}>{title}</h2>}
      <div className={styles.content}>{children}</div>
      {actions && <div className={styles.actions}>{actions}</div>}
    </div>
  );
}

/** The title of a dialog that can also be closed by a cross. */
export const DialogHeader = ({ title, dialog }: { title: string; dialog: Pick<OverlayHandle, 'close'> }) => (
  <header className={styles.header}>
    <h2>{title}</h2>
    <IconButton aria-label="关闭" onClick={() => dialog.close()}>
      <Close />
    </IconButton>
  </header>
);

interface ConfirmOptions {
  title: string;
  text?: ReactNode;
  confirmLabel?: string;
  cancelLabel?: string;
  /** Marks a step that can't be taken back. */
  isDangerous?: boolean;
  dismissible?: boolean;
}

/** Asks a yes-or-no question; closing the dialog in any other way is a no. */
export async function confirm(options: ConfirmOptions): Promise<boolean> {
  return (await openConfirmation(options).result) === true;
}

/** The same for who may have to close the dialog before it is answered. */
export function openConfirmation(options: ConfirmOptions): OverlayHandle<boolean> {
  const { title, text, confirmLabel = '确定', cancelLabel = '取消', isDangerous, dismissible } = options;
  return navigator.dialog<boolean>(
    (dialog) => (
      <DialogFrame
        title={title}
        actions={
          <>
            <Button onClick={() => dialog.close(false)}>{cancelLabel}</Button>
            <Button
              variant="contained"
              color={isDangerous ? 'error' : 'primary'}
              onClick={() => dialog.close(true)}
              autoFocus
            >
              {confirmLabel}
            </Button>
          </>
        }
      >
        {text}
      </DialogFrame>
    ),
    { dismissible, label: title },
  );
}

/**
 * Covers the page while something must not be interrupted. Close the handle when it is done. With `canCancel` the student
 * may close it before.
 */
export function showBusy(text: string, canCancel = false): OverlayHandle {
  return navigator.dialog(
    (dialog) => (
      <div className={styles.busy}>
        <CircularProgress size={28} aria-hidden />
        <span role="status">{text}</span>
        {canCancel && <Button onClick={() => dialog.close()}>取消</Button>}
      </div>
    ),
    { dismissible: canCancel, closesByTapBeside: false, label: text },
  );
}
