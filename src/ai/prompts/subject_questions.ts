import type { AiQuestionTemplate } from './ai_question_template';
import { reviewQuestions, reviewQuestionsWithoutSelection } from './subjects/review';
import type { SubjectQuestions } from './subjects/subject';
import { subjects } from './subjects/subjects';

const questionsByTag = new Map<string, SubjectQuestions>(subjects.map(({ name, questions }) => [name, questions]));
questionsByTag.set('思想政治', questionsByTag.get('政治')!);
questionsByTag.set('复习', reviewQuestions).set('考试复习', reviewQuestions);

/**
 * The question about a selection, worded for the subject tag's name; null where the subject has no wording of its
 * own for this kind of question. An empty selection asks about the whole note.
 */
export function subjectQuestion(selection: string, tagName: string, template: AiQuestionTemplate): string | null {
  const questions = questionsByTag.get(tagName);
  if (questions === reviewQuestions && selection === '') return reviewQuestionsWithoutSelection[template] ?? null;
  return questions?.[template]?.(`"${selection || '笔记内容'}"`) ?? null;
}
