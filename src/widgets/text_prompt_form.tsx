import Button from '@mui/material/Button';
import TextField from '@mui/material/TextField';
import { useRef, useState } from 'react';
import { visibleText } from '@/base/text';
import { Draft } from '@/core/drafts';
import type { OverlayHandle } from '@/core/navigator';
import { DialogFrame } from './dialogs';
import { submitOnEnter } from './submit_on_enter';
import styles from './text_prompt_form.module.css';
import { useCaretAtEnd } from './use_caret_at_end';
import { useStored } from './use_draft';

export interface PromptOptions {
  title: string;
  /** Stands below the title. */
  text?: string;
  label?: string;
  hint?: string;
  initial?: string;
  confirmLabel?: string;
  maxLength?: number;
  /** How many lines a longer text is given. On a phone Enter then begins a new line. */
  lines?: number;
  /** How far the field grows with the text. */
  maxLines?: number;
  /** Judges every answer, also an empty one. Only true closes the dialog; a text is shown as what is wrong. */
  accepts?: (answer: string) => boolean | string | Promise<boolean | string>;
  /** Stores the answer, and judges it as `accepts` does. The draft ends with it. */
  store?: (answer: string) => Promise<boolean | string>;
  /** Holds what is typed until whoever asks has made something of it. */
  draft?: Draft<{ text: string }>;
}

export function TextPromptForm({ dialog, ...options }: PromptOptions & { dialog: OverlayHandle<string> }) {
  const { title, label, hint, maxLength, lines, store, accepts = store, draft } = options;
  useStored(draft?.name);
  // What was typed since the draft was opened is only in a new one.
  const [text, setText] = useState(
    () => (draft ? new Draft(draft.name, draft.stored).initial.text : options.initial) ?? '',
  );
  const [error, setError] = useState('');
  const [isBusy, setBusy] = useState(false);
  const answer = visibleText(text);
  const form = useRef<HTMLFormElement>(null);

  const submit = async () => {
    setBusy(true);
    try {
      let verdict: boolean | string = answer !== '';
      const judge = async () => {
        if (accepts) verdict = await accepts(answer);
        return verdict === true;
      };
      await (draft && store ? draft.save(() => ({ text }), judge) : judge());
      if (verdict === true) dialog.close(answer);
      else setError(verdict || '');
    } finally {
      setBusy(false);
    }
  };
  const cancel = () => {
    // Something new waits for another time. Of a change, the stored text stands there then.
    if (draft?.stored.text) draft.end();
    dialog.close();
  };
  const count = maxLength && `${text.length}/${maxLength}`;
  return (
    <form
      ref={form}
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
            <Button disabled={isBusy} onClick={cancel}>
              取消
            </Button>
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
          onKeyDown={lines === undefined ? undefined : submitOnEnter(() => form.current!.requestSubmit())}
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
          slotProps={{ htmlInput: { maxLength, readOnly: isBusy, 'aria-label': label ?? hint ?? title } }}
        />
      </DialogFrame>
    </form>
  );
}
