/*
 * Lets the student choose between two modes for a duration already picked, and resolves to the
 * chosen one. Each mode becomes a button drawn from the shared mode texts; pressing it closes the
 * dialog with that mode, while the cancel button closes it with nothing. No session is started
 * here: that is left to the caller.
 */
import Button from '@mui/material/Button';
import type { CSSProperties } from 'react';
import { navigator } from '@/core/navigator';
import { FocusMode } from '@/models/focus_log_model';
import { DialogFrame } from '@/widgets/dialogs';
import { modeTexts, type RunningMode } from '../mode_texts';
import styles from './choices.module.css';

const title = '选择模式';
const modes: readonly RunningMode[] = [FocusMode.focus, FocusMode.doNotDisturb];

/** Undefined when the student backs out. */
export function showModeSelection(duration: number): Promise<RunningMode | undefined> {
  // Whole minutes for display: 1,500,000 ms gives 25, and 90,000 ms would give 1.
  const minutes = Math.trunc(duration / 60_000);
  return navigator.dialog<RunningMode>(
    (dialog) => (
      <DialogFrame
        title={title}
        actions={
          <Button fullWidth onClick={() => dialog.close()}>
            取消
          </Button>
        }
      >
        <div className={styles.modes}>
          {modes.map((mode) => {
            const { name, text, Icon, color } = modeTexts[mode];
            return (
              <button
                key={mode}
                type="button"
                style={{ '--mode': color } as CSSProperties}
                onClick={() => dialog.close(mode)}
              >
                <Icon />
                <span>
                  {name}
                  <small>{text}</small>
                </span>
                <em>{minutes}分钟</em>
              </button>
            );
          })}
        </div>
      </DialogFrame>
    ),
    { label: title },
  ).result;
}
