import { dayKey } from '@/base/clock';
import { navigator } from '@/core/navigator';
import { offerPatiently } from '@/core/patient_offer';
import { registry } from '@/core/registry';
import { today } from '@/core/today';
import { FocusLogProvider } from '@/data/focus/focus_log_provider';
import { FocusAssistantController } from './focus_assistant_controller';
import { keptSession } from './kept_session';
import type { RunningMode } from './mode_texts';
import { startSession } from './start_session';

const minute = 60_000;

/**
 * Tells what was recorded of the session that the phone has ended with the application, and offers on the same day to go
 * on with it. An application that ends again meanwhile comes back to it.
 */
export async function offerInterruptedSession(): Promise<void> {
  const kept = keptSession();
  const { id, path } = kept.initial;
  if (id === 0) return;
  const session = await registry.find(FocusLogProvider).getLog(id);
  // The student may have begun another one already.
  if (!session?.endTime) return;
  const { mode, endTime, setDuration, focusedMinutes } = session;
  const rest = setDuration - focusedMinutes * minute;
  const canGoOn = rest >= minute && dayKey(endTime) === today.key;
  const focus = registry.find(FocusAssistantController);
  const recorded = focusedMinutes > 0 ? `已记录${focusedMinutes}分钟` : '不到1分钟，不计时长';
  const isWanted = await offerPatiently(`上次专注被中断，${recorded}`, {
    label: canGoOn ? '继续' : undefined,
    // Nothing lies above the main page.
    isFree: () => navigator.entries.length === 1,
    isOver: () => focus.hasTimeLeft,
  });
  if (focus.hasTimeLeft) return;
  kept.end();
  if (!isWanted) return;
  if (path) navigator.toPath(path, { arguments: { remainingTime: rest } });
  else await startSession(mode as RunningMode, rest);
}
