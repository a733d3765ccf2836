import { navigator, type PageHandle } from '@/core/navigator';
import { registry } from '@/core/registry';
import { QuestionDetailController } from './question_detail_controller';
import { QuestionDetailPage } from './question_detail_page';

/** Shows a question that is marked in its note. */
export function openQuestionPage(questionId: number, markedText: string): PageHandle {
  const binding = (page: PageHandle) => {
    registry.put(QuestionDetailController, new QuestionDetailController(page, questionId, markedText));
  };
  return navigator.to(
    { view: QuestionDetailPage, binding },
    { name: 'QuestionDetailPage', transition: 'slide-left', duration: 250 },
  );
}
