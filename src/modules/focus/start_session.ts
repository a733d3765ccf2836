import { log, reasonOf } from '@/base/log';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { FocusMode } from '@/models/focus_log_model';
import { FocusAssistantController } from './focus_assistant_controller';
import { modeTexts, type RunningMode } from './mode_texts';
import { FloatingFocusTimer } from './timer/floating_focus_timer';

let isStarting = false;

/**
 * Begins the session that the student has chosen and shows its clock. Further wishes that come before it runs, while the
 * system asks for a permission, were meant for the same session; no time at all is no wish.
 */
export async function startSession(mode: RunningMode, duration: number, { isAnnounced = true } = {}): Promise<void> {
  if (isStarting || duration <= 0) return;
  isStarting = true;
  const { name } = modeTexts[mode];
  try {
    const focus = registry.find(FocusAssistantController);
    if (!focus.notificationsEnabled) await focus.initializeNotifications();
    const started =
      mode === FocusMode.focus
        ? focus.startFocusMode(duration).then(() => true)
        : focus.startDoNotDisturbMode(duration);
    FloatingFocusTimer.show();
    const isAsMeant = await started;
    const minutes = Math.trunc(duration / 60_000);
    if (isAnnounced && isAsMeant) navigator.snackbar(name, `已开启${minutes}分钟${name}`, { duration: 2000 });
  } catch (error) {
    log('❌ 专注没有开始: ', error);
    navigator.snackbar(name, `开启失败: ${reasonOf(error)}`, { tone: 'error' });
  } finally {
    isStarting = false;
  }
}
