import Button from '@mui/material/Button';
import TextField from '@mui/material/TextField';
import { type ReactNode, useState } from 'react';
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
  const { title, text, confirmLabel = '确定', cancelLabel = '取消', isDangerous, dismissible } = options;
  const answer = await navigator.dialog<boolean>(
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
  ).result;
  return answer === true;
}

interface PromptOptions {
  title: string;
  label?: string;
  hint?: string;
  initial?: string;
  confirmLabel?: string;
  maxLength?: number;
}

/** Asks for a short text; undefined when the student cancels. The text comes trimmed and is never empty. */
export function promptText(options: PromptOptions): Promise<string | undefined> {
  return navigator.dialog<string>((dialog) => <TextPrompt dialog={dialog} {...options} />, { label: options.title })
    .result;
}

function TextPrompt({ dialog, ...options }: PromptOptions & { dialog: OverlayHandle<string> }) {
  const [text, setText] = useState(options.initial ?? '');
  const answer = text.trim();
  return (
    <form
      onSubmit={(event) => {
        event.preventDefault();
        if (answer) dialog.close(answer);
      }}
    >
      <DialogFrame
        title={options.title}
        actions={
          <>
            <Button onClick={() => dialog.close()}>取消</Button>
            <Button type="submit" variant="contained" disabled={!answer}>
              {options.confirmLabel ?? '确定'}
            </Button>
          </>
        }
      >
        <TextField
          autoFocus
          fullWidth
          size="small"
          label={options.label}
          placeholder={options.hint}
          value={text}
          onChange={(event) => setText(event.target.value)}
          slotProps={{ htmlInput: { maxLength: options.maxLength } }}
        />
      </DialogFrame>
    </form>
  );
}

/** Covers the page while something must not be interrupted. Close the handle when it is done. */
export function showBusy(text: string): OverlayHandle {
  return navigator.dialog(
    () => (
      <div className={styles.busy} role="status">
        <span className={styles.spinner} />
        {text}
      </div>
    ),
    { dismissible: false, label: text },
  );
}
