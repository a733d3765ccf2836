import { registry } from '@/core/registry';
import { registerChatServices } from '../chat_services';
import { LearningJourneyController } from './learning_journey_controller';

/** The journey's page and its search page share one controller, which ends with the last of them. */
export function registerLearningJourney(): LearningJourneyController {
  registerChatServices();
  registry.lazyPut(LearningJourneyController, () => new LearningJourneyController(), { recreatable: true });
  return registry.find(LearningJourneyController);
}
