import { registry } from '@/core/registry';
import { CountdownRepository } from '@/data/countdown/countdown_repository';
import { ensureStore } from '@/data/stores';
import { CountdownHomeController } from './countdown_home_controller';
import { AwesomeNotificationService } from './reminders/awesome_notification_service';

/**
 * Registers what all countdown screens share, once. Every page and view of the feature calls it first, and each start a
 * moment after the first page, which waits for none of it.
 */
export function registerCountdownServices(): void {
  const repository = ensureStore(CountdownRepository);
  registry.ensure(AwesomeNotificationService, () => new AwesomeNotificationService(), { permanent: true });
  registry.lazyPut(CountdownHomeController, () => new CountdownHomeController(repository), { recreatable: true });
}
