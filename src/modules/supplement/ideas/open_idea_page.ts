import { navigator, type PageHandle } from '@/core/navigator';
import { registry } from '@/core/registry';
import type { WrittenIdea } from '@/markdown/marks/note_screens';
import type { IdeaPageOptions } from './idea_detail_controller';

/** The page's result is a new idea, once it is stored. */
export function openIdeaPage(options: IdeaPageOptions): PageHandle<WrittenIdea> {
  const load = async () => {
    const [{ IdeaDetailPage }, { IdeaDetailController }] = await Promise.all([
      import('./idea_detail_page'),
      import('./idea_detail_controller'),
    ]);
    const binding = (page: PageHandle<WrittenIdea>) => {
      registry.put(IdeaDetailController, new IdeaDetailController(page, options));
    };
    return { view: IdeaDetailPage, binding };
  };
  return navigator.to<WrittenIdea>(load, { name: 'IdeaDetailPage', transition: 'slide-left', duration: 250 });
}
