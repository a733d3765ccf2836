/*
 * Opens a dialog with a single text field and gives the caller a handle that closes with the
 * trimmed input. The typed text lives in the component's state; both the button and the Enter key
 * lead to `confirm`, which may ask `accepts` before it closes the dialog. Cancelling closes it
 * without a text.
 */
import Button from '@mui/material/Button';
import TextField from '@mui/material/TextField';
import { useState } from 'react';
import { navigator, type OverlayHandle } from '@/core/navigator';
import { DialogFrame } from '@/widgets/dialogs';

interface TextDialogOptions {
  title: string;
  /** Stands below the title. */
  text?: string;
  label?: string;
  hint: string;
  initial?: string;
  confirmLabel?: string;
  /** Answers whether the dialog can close with this text. */
  accepts?: (text: string) => boolean | Promise<boolean>;
}

/** Asks for one line of text. It comes trimmed; the button takes an empty one too. */
export function openTextDialog(options: TextDialogOptions): OverlayHandle<string> {
  return navigator.dialog<string>((dialog) => <TextDialog dialog={dialog} options={options} />, {
    label: options.title,
  });
}

function TextDialog({ dialog, options }: { dialog: OverlayHandle<string>; options: TextDialogOptions }) {
  const { title, text: explanation, label, hint, initial = '', confirmLabel = '确定', accepts } = options;
  const [input, setInput] = useState(initial);
  const confirm = async () => {
    // Trimmed once, so `accepts` judges the same string that the caller gets: ' ab ' is checked
    // and returned as 'ab'.
    const text = input.trim();
    // After a no the dialog stays open with the input as typed, ready to be corrected.
    if (!accepts || (await accepts(text))) dialog.close(text);
  };
  return (
    <form
      onSubmit={(event) => {
        // Keeps the browser from submitting the form itself, which would load the page anew.
        event.preventDefault();
        // Enter does nothing for blank input such as '  '.
        if (input.trim() !== '') void confirm();
      }}
    >
      <DialogFrame
        title={title}
        actions={
          <>
            <Button onClick={() => dialog.close()}>取消</Button>
            <Button variant="contained" onClick={confirm}>
              {confirmLabel}
            </Button>
          </>
        }
      >
        {explanation}
        <TextField
          autoFocus
          fullWidth
          size="small"
          margin="dense"
          label={label}
          placeholder={hint}
          value={input}
          onChange={(event) => setInput(event.target.value)}
          slotProps={{ htmlInput: { 'aria-label': label ?? hint } }}
        />
      </DialogFrame>
    </form>
  );
}
