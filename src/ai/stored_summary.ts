import { EventService, StudentLeftEvent } from '@/core/event_service';
import { registry } from '@/core/registry';
import { Preferences } from '@/platform/preferences';

/** Names the last conversation with the tutor, also after the process has ended. */
export const conversationKey = 'current_conversation_id';

/** Where the summary of a conversation lies, and when it was made. */
export const summaryKeys = (id: string) => ({ text: `summary_${id}`, time: `summary_timestamp_${id}` });

export function removeSummary(preferences: Preferences, id: string): void {
  for (const key of Object.values(summaryKeys(id))) preferences.remove(key);
}

/**
 * The next student continues no conversation of this one. `QwenProvider` sees to that too, but comes only with the first
 * page that asks the model.
 */
export function endSummaryWithStudent(): void {
  const preferences = registry.find(Preferences);
  registry.find(EventService).on(StudentLeftEvent, () => {
    const id = preferences.getString(conversationKey);
    if (id === null) return;
    removeSummary(preferences, id);
    preferences.remove(conversationKey);
  });
}
