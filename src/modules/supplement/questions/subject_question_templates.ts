import type SvgIcon from '@mui/material/SvgIcon';
import type { AiQuestionTemplate } from '@/ai/prompts/ai_question_template';
import type { TagModel } from '@/models/tag_model';
import { generalMenu, type QuestionMenu, reviewMenu, subjectMenus } from './subject_question_menus';

export interface QuestionMenuItem {
  template: AiQuestionTemplate;
  Icon: typeof SvgIcon;
  title: string;
  subtitle: string;
  /** The student words the question. */
  needsInput: boolean;
  /** Whose words the question takes, where not those of the subject for its template. */
  wording?: AiQuestionTemplate | 'general';
}

export const SubjectQuestionTemplates = {
  /** The questions that are offered about a note, or about a passage selected in it. */
  getQuestionItemsBySubject: (hasSelection: boolean, subjectTag: TagModel | null): QuestionMenuItem[] =>
    menuItems(menuOf(subjectTag?.name ?? ''), hasSelection),
};

export function menuItems(menu: QuestionMenu, hasSelection: boolean): QuestionMenuItem[] {
  const place = hasSelection ? 'selection' : 'note';
  return menu
    .filter(([, , , , options]) => (options?.only ?? place) === place)
    .map(([title, template, Icon, text, options]) => ({
      template,
      Icon,
      title,
      subtitle: text.replace('X', hasSelection ? '所选内容' : '笔记内容'),
      needsInput: template === 'freetalk',
      wording: options?.wording,
    }));
}

function menuOf(subject: string): QuestionMenu {
  if (/复习|考试/.test(subject)) return reviewMenu;
  return subjectMenus.get(subject) ?? generalMenu;
}
