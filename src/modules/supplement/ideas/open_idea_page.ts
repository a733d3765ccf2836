import { navigator, type PageHandle } from '@/core/navigator';
import { registry } from '@/core/registry';

/** A new idea about a passage of a note, or one that is stored. */
export type IdeaPageOptions =
  { noteId: number; passage: string } | { ideaId: number; passage?: string; isEditing?: boolean };

/** The page's result is the id of a new idea, once it is stored. */
export function openIdeaPage(options: IdeaPageOptions): PageHandle<number> {
  const load = async () => {
    const [{ IdeaDetailPage }, { IdeaDetailController }] = await Promise.all([
      import('./idea_detail_page'),
      import('./idea_detail_controller'),
    ]);
    const binding = (page: PageHandle<number>) => {
      registry.put(IdeaDetailController, new IdeaDetailController(page, options));
    };
    return { view: IdeaDetailPage, binding };
  };
  return navigator.to<number>(load, { name: 'IdeaDetailPage', transition: 'slide-left', duration: 250 });
}
