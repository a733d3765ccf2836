import { NavigationController } from '@/core/navigation_controller';
import { registry } from '@/core/registry';
import { destinations } from './destinations';

export class InitialBinding {
  async dependencies(): Promise<void> {
    registry.put(NavigationController, new NavigationController(destinations), { permanent: true });
  }
}
