import Close from '@mui/icons-material/Close';
import Button from '@mui/material/Button';
import CircularProgress from '@mui/material/CircularProgress';
import IconButton from '@mui/material/IconButton';
import TextField from '@mui/material/TextField';
import { type ReactNode, useState } from 'react';
import { visibleText } from '@/base/text';
import { Draft } from '@/core/drafts';
import { navigator, type OverlayHandle } from '@/core/navigator';
import styles from './dialogs.module.css';
import { useCaretAtEnd } from './use_caret_at_end';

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

interface PromptOptions {
  title: string;
  /** Stands below the title. */
  text?: string;
  label?: string;
  hint?: string;
  initial?: string;
  confirmLabel?: string;
  maxLength?: number;
  /** How many lines a longer text is given. Enter then begins a new line. */
  lines?: number;
  /** How far the field grows with the text. */
  maxLines?: number;
  /** Judges every answer, also an empty one. Only true closes the dialog; a text is shown as what is wrong. */
  accepts?: (answer: string) => boolean | string | Promise<boolean | string>;
  /** Holds what is typed until whoever asks has made something of it. */
  draft?: Draft<{ text: string }>;
}

/**
 * Asks for a text; undefined when the student cancels. It comes as `visibleText`, and empty only where `accepts` allows
 * it.
 */
export function promptText(options: PromptOptions): Promise<string | undefined> {
  return navigator.dialog<string>((dialog) => <TextPrompt dialog={dialog} {...options} />, { label: options.title })
    .result;
}

function TextPrompt({ dialog, ...options }: PromptOptions & { dialog: OverlayHandle<string> }) {
  const { title, label, hint, maxLength, lines, accepts, draft } = options;
  // What was typed since the draft was opened is only in a new one.
  const [text, setText] = useState(
    () => (draft ? new Draft(draft.name, draft.stored).initial.text : options.initial) ?? '',
  );
  const [error, setError] = useState('');
  const [isBusy, setBusy] = useState(false);
  const answer = visibleText(text);

  const submit = async () => {
    setBusy(true);
    try {
      const verdict = accepts ? await accepts(answer) : answer !== '';
      if (verdict === true) dialog.close(answer);
      else setError(verdict || '');
    } finally {
      setBusy(false);
    }
  };
  const count = maxLength && `${text.length}/${maxLength}`;
  return (
    <form
      className={styles.prompt}
      onSubmit={(event) => {
        event.preventDefault();
        if (!isBusy) void submit();
      }}
    >
      <DialogFrame
        title={title}
        actions={
          <>
            <Button onClick={() => dialog.close()}>取消</Button>
            <Button type="submit" variant="contained" disabled={!accepts && !answer} loading={isBusy}>
              {options.confirmLabel ?? '确定'}
            </Button>
          </>
        }
      >
        {options.text}
        <TextField
          autoFocus
          inputRef={useCaretAtEnd()}
          fullWidth
          size="small"
          margin={options.text ? 'dense' : 'none'}
          multiline={lines !== undefined}
          minRows={lines}
          maxRows={options.maxLines ?? (lines && lines + 2)}
          label={label}
          placeholder={hint}
          value={text}
          error={error !== ''}
          helperText={
            (error || count) && (
              <span className={styles.below}>
                <span role="alert">{error}</span>
                {count}
              </span>
            )
          }
          onChange={({ target: { value } }) => {
            setText(value);
            setError('');
            draft?.keep(() => ({ text: value }));
          }}
          slotProps={{ htmlInput: { maxLength, 'aria-label': label ?? hint ?? title } }}
        />
      </DialogFrame>
    </form>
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
