/*
 * Loads the page and its controller only on navigation, by dynamic imports, and registers a new
 * controller for the page handle that the navigator passes in.
 */
import { navigator, type PageHandle } from '@/core/navigator';
import { registry } from '@/core/registry';

/** Shows a question that is marked in its note. */
export function openQuestionPage(questionId: number, markedText: string): PageHandle {
  const load = async () => {
    const [{ QuestionDetailPage }, { QuestionDetailController }] = await Promise.all([
      import('./question_detail_page'),
      import('./question_detail_controller'),
    ]);
    const binding = (page: PageHandle) => {
      // The controller needs the handle to close its page after a deletion.
      registry.put(QuestionDetailController, new QuestionDetailController(page, questionId, markedText));
    };
    return { view: QuestionDetailPage, binding };
  };
  return navigator.to(load, { name: 'QuestionDetailPage', transition: 'slide-left', duration: 250 });
}
