import type { AiQuestionTemplate } from './prompts/ai_question_template';
import { subjectQuestion } from './prompts/subject_questions';

/** Words a question about a selected text, or about the whole note when nothing is selected. */
type QuestionBuilder = (selection: string) => string;

const about =
  (lead: string, wholeNote: string, end = ''): QuestionBuilder =>
  (selection) =>
    selection === '' ? wholeNote : `${lead}"${selection}"${end}`;

/** For notes without a subject, and for what the subject has no wording for. */
export const questionBuilders: Readonly<Record<AiQuestionTemplate, QuestionBuilder>> = {
  explain: about('请解释以下内容的概念和重点: ', '请解释笔记中的核心概念'),
  example: about('请举例说明以下内容: ', '请对笔记内容举例说明'),
  apply: about('请分析以下内容的实际应用场景: ', '请分析笔记内容的实际应用场景'),
  compare: about('请将以下内容与相关概念进行对比分析: ', '请对笔记中的核心概念进行对比分析'),
  expand: about('请对以下内容进行知识拓展，提供更深入的见解: ', '请对笔记内容进行知识拓展'),
  knowledgePoints: about('请将以下内容整理成结构化的知识要点: ', '请将笔记内容整理成结构化的知识要点'),
  mindMap: about('基于以下内容，生成一个思维导图提纲: ', '基于笔记内容，生成一个思维导图提纲'),
  summarize: about('请总结以下内容的关键要点: ', '请总结笔记内容的关键要点'),
  // The student's own question follows.
  freetalk: about('关于以下内容: ', '关于笔记内容，', '，'),
};

/** The question in the words of the subject, named as its tag, where it has some. */
export function getSubjectSpecificFormattedQuestion(
  template: AiQuestionTemplate,
  selection: string,
  subject: string | null = null,
): string {
  const worded = subject === null ? null : subjectQuestion(selection, subject.toLowerCase(), template);
  return worded ?? questionBuilders[template](selection);
}
