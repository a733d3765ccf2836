/*
 * Opens the page of one idea through the navigator, with its view and controller imported on
 * demand.
 */
import { navigator, type PageHandle } from '@/core/navigator';
import { registry } from '@/core/registry';
import type { IdeaPageOptions } from './idea_detail_controller';

export function openIdeaPage(options: IdeaPageOptions): PageHandle {
  const load = async () => {
    const [{ IdeaDetailPage }, { IdeaDetailController }] = await Promise.all([
      import('./idea_detail_page'),
      import('./idea_detail_controller'),
    ]);
    // The controller takes the handle of its page, so it can't be made before the navigator passes
    // that in.
    const binding = (page: PageHandle) => {
      registry.put(IdeaDetailController, new IdeaDetailController(page, options));
    };
    return { view: IdeaDetailPage, binding };
  };
  return navigator.to(load, { name: 'IdeaDetailPage', transition: 'slide-left', duration: 250 });
}
