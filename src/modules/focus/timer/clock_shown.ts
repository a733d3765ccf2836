import type { PreferencesController } from '@/core/preferences_controller';
import type { FocusAssistantController } from '../focus_assistant_controller';

/** Students who switched the clock of a session off see it in the last minute only. */
export const isClockShown = (
  { isInLastMinute }: FocusAssistantController,
  preferences: PreferencesController,
): boolean => isInLastMinute || preferences.getBoolSetting();
