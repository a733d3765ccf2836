/*
 * Draws a floating control that starts a session on a tap, double tap or long press, and draws
 * nothing while the controller has time left. Until the guide has been confirmed, a tap opens the
 * guide and a double tap is not handled; the confirmation is kept in the preferences and in state.
 * A long press asks for a duration and then a mode, and starts nothing when one is missing.
 */
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { FocusMode } from '@/models/focus_log_model';
import { Preferences } from '@/platform/preferences';
import { FloatingControl } from '@/widgets/floating/floating_control';
import { useService } from '@/widgets/navigation/page_context';
import { showDurationPicker } from '../dial/duration_picker';
import { FocusAssistantController } from '../focus_assistant_controller';
import { startSession } from '../start_session';
import { aboveInputBar, ballLimits } from './ball_place';
import styles from './floating_focus_ball.module.css';
import { showFocusGuide } from './focus_guide';
import { showModeSelection } from './mode_selection';

const quickDuration = 25 * 60_000;
const guideKey = 'focus_assistant_guide_shown';

/** Starts a session with one gesture. While one runs, the floating clock stands in for it. */
export const FloatingFocusBall = observer(() => {
  const { hasTimeLeft } = useService(FocusAssistantController);
  const preferences = useService(Preferences);
  const [isGuideKnown, setGuideKnown] = useState(() => preferences.getBool(guideKey) ?? false);
  // Must stay below the hooks, since React needs the same hooks in the same order at each
  // rendering.
  if (hasTimeLeft) return null;

  const showGuide = async () => {
    if (!(await showFocusGuide())) return;
    preferences.setBool(guideKey, true);
    setGuideKnown(true);
  };
  return (
    <FloatingControl
      name="floatingFocusBall"
      initial={aboveInputBar}
      limits={ballLimits}
      label="免打扰"
      onTap={isGuideKnown ? () => void startSession(FocusMode.doNotDisturb, quickDuration) : () => void showGuide()}
      onDoubleTap={isGuideKnown ? () => void startSession(FocusMode.focus, quickDuration) : undefined}
      onLongPress={() => void startChosen()}
    >
      <span className={styles.ball}>免打扰</span>
    </FloatingControl>
  );
});

async function startChosen(): Promise<void> {
  const duration = await showDurationPicker();
  // Stops at undefined and also at 0, which the dial can return.
  if (!duration) return;
  const mode = await showModeSelection(duration);
  if (mode) await startSession(mode, duration);
}
