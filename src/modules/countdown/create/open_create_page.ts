import { navigator } from '@/core/navigator';
import type { CreateArguments, CreatePageHandle } from './countdown_form';

export function openCreatePage(given: CreateArguments): CreatePageHandle {
  return navigator.to<string, CreateArguments>(async () => (await import('./countdown_create_page')).page, {
    arguments: given,
    name: 'countdown_create',
    transition: 'slide-left',
    duration: 300,
  });
}
