/*
 * Opens the create page at once as a route and loads its code meanwhile; the handle's result is a
 * string, the id of the countdown.
 */
import { Draft } from '@/core/drafts';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { CountdownRepository } from '../countdown_repository';
import type { CreateArguments, CreatePageHandle } from './countdown_form';

export function openCreatePage(given: CreateArguments): CreatePageHandle {
  const load = async () => {
    const [{ createPage }, { draftNameOf }] = await Promise.all([
      import('./countdown_create_page'),
      import('./countdown_form'),
    ]);
    const earlier = Draft.stored(draftNameOf(given));
    if (!earlier) return createPage(given);
    // The countdown given may be out of date after this wait, so it is read again. If it is no
    // longer stored, the given one is used.
    await earlier;
    const { type, countdown } = given;
    const stored = countdown && (await registry.find(CountdownRepository).getCountdown(countdown.id));
    return createPage({ type, countdown: stored ?? countdown });
  };
  return navigator.to<string, CreateArguments>(load, {
    arguments: given,
    name: 'countdown_create',
    transition: 'slide-left',
    duration: 300,
  });
}
