import type { FeatureRegistration } from '@/core/feature_registration';
import { registry } from '@/core/registry';
import { FocusLogProvider } from '@/data/focus/focus_log_provider';
import { FocusSettingsProvider } from '@/data/focus/focus_settings_provider';
import { ensureStore } from '@/data/stores';
import { FocusAssistantController } from './focus_assistant_controller';

export const registration: FeatureRegistration = {
  // The databases open at their first use: no start waits for them, and without them only the sessions are missing.
  controllers: () => {
    const focus = new FocusAssistantController(ensureStore(FocusLogProvider), ensureStore(FocusSettingsProvider));
    registry.put(FocusAssistantController, focus, { permanent: true });
  },
};
