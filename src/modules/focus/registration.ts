import type { FeatureRegistration } from '@/core/feature_registration';
import { registry } from '@/core/registry';
import { FocusLogProvider } from '@/data/focus/focus_log_provider';
import { FocusSettingsProvider } from '@/data/focus/focus_settings_provider';
import { DatabaseFactory } from '@/platform/database/database';
import { FocusAssistantController } from './focus_assistant_controller';

const permanent = { permanent: true };

export const registration: FeatureRegistration = {
  // The databases open at their first use: no start waits for them, and without them only the sessions are missing.
  controllers: () => {
    const factory = registry.find(DatabaseFactory);
    const logs = registry.put(FocusLogProvider, new FocusLogProvider(factory), permanent);
    const settings = registry.put(FocusSettingsProvider, new FocusSettingsProvider(factory), permanent);
    registry.put(FocusAssistantController, new FocusAssistantController(logs, settings), permanent);
  },
};
