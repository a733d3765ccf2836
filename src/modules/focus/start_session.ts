import { when } from 'mobx';
import { firstTap } from '@/base/first_tap';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { tellFailure } from '@/core/tell_failure';
import { FocusMode } from '@/models/focus_log_model';
import { FocusAssistantController } from './focus_assistant_controller';
import { modeTexts, type RunningMode } from './mode_texts';
import { FloatingFocusTimer } from './timer/floating_focus_timer';

const starting = firstTap();

/**
 * Begins the session that the student has chosen and shows its clock. Further wishes that come before it runs, while the
 * system asks for a permission, were meant for the same session; no time at all is no wish.
 */
export async function startSession(mode: RunningMode, duration: number, { isAnnounced = true } = {}): Promise<void> {
  if (duration > 0) await starting(() => start(mode, duration, isAnnounced));
}

async function start(mode: RunningMode, duration: number, isAnnounced: boolean): Promise<void> {
  const { name } = modeTexts[mode];
  const onFailure = (error: unknown) => tellFailure(name, '开启失败: ', error);
  try {
    const focus = registry.find(FocusAssistantController);
    if (!focus.notificationsEnabled) await focus.initializeNotifications();
    const started =
      mode === FocusMode.focus
        ? focus.startFocusMode(duration).then(() => true)
        : focus.startDoNotDisturbMode(duration);
    FloatingFocusTimer.show();
    let hasEnded = false;
    const ended = when(() => !focus.hasTimeLeft).then(() => {
      hasEnded = true;
    });
    const told = started.then((isAsMeant) => {
      const minutes = Math.trunc(duration / 60_000);
      if (isAnnounced && isAsMeant && !hasEnded) {
        navigator.snackbar(name, `已开启${minutes}分钟${name}`, { duration: 2000 });
      }
    }, onFailure);
    // Whatever its start still waits for, a session that the student has ended is over, and the next one may begin.
    await Promise.race([told, ended]);
  } catch (error) {
    onFailure(error);
  }
}
