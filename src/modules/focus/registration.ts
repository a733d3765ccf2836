import type { FeatureRegistration } from '@/core/feature_registration';
import { registry } from '@/core/registry';
import { FocusAssistantController } from './focus_assistant_controller';

export const registration: FeatureRegistration = {
  // The databases open at their first use: no start waits for them, and without them only the sessions are missing.
  controllers: () => registry.find(FocusAssistantController),
  afterStart: async () => (await import('./interrupted_session')).offerInterruptedSession(),
};
