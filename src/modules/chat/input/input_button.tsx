/*
 * Draws the button beside the field, whose look and action are both chosen by the state. While
 * speech is being recognised a spinner takes its place, which can't be tapped. The guard around
 * them gets each click in the capture phase, before the button does.
 */
import CircularProgress from '@mui/material/CircularProgress';
import { useDoubleTapGuard } from '@/widgets/double_tap_guard';
import { actionButtonStyles } from '../styles/chat_styles';
import { ActionButton } from './action_button';
import styles from './chat_input.module.css';

/** What the button beside the input field does. */
export type InputState = 'canSubmitPrompt' | 'canCancelPrompt' | 'canStt' | 'isRecording' | 'canCancelStt';

/**
 * The keys also decide which actions a caller must pass, so a new look here demands an action from
 * ChatInput.
 */
const looks = {
  canSubmitPrompt: actionButtonStyles.submit,
  canCancelPrompt: actionButtonStyles.stop,
  canStt: actionButtonStyles.record,
  isRecording: actionButtonStyles.stop,
};

/** How long a tap may still have been meant for what stood there before. */
const hesitation = 400;

interface InputButtonProps {
  state: InputState;
  actions: Record<keyof typeof looks, () => void>;
}

export function InputButton({ state, actions }: InputButtonProps) {
  return (
    <div className={styles.action} onClickCapture={useDoubleTapGuard(state, hesitation)}>
      {state === 'canCancelStt' ? (
        <CircularProgress size={28} color="inherit" aria-label="正在识别语音" />
      ) : (
        <ActionButton style={looks[state]} size={40} onTap={actions[state]} />
      )}
    </div>
  );
}
