/*
 * Supplies the wording for revision notes in two sets that cover the same four kinds of question:
 * functions that build a sentence around a selection, and finished sentences for the whole note.
 */
import type { AiQuestionTemplate } from '../ai_question_template';
import type { SubjectQuestions } from './subject';

/** Notes filed under revision instead of a subject. */
export const reviewQuestions: SubjectQuestions = {
  // x arrives with its quotation marks, so none are added.
  example: (x) =>
    `请分析${x}相关的典型题型和解题方法，包括题型特点、解题思路、常用技巧和易错点提醒。提供针对性的训练建议。`,
  expand: (x) => `请分析${x}中的常见易错点和解题陷阱，指出错误原因，提供正确思路和方法，帮助有效避免类似错误。`,
  knowledgePoints: (x) =>
    `请对${x}进行考点整理，提炼核心知识点和重要考点，按照知识体系结构化排列，并标注各考点的重要程度和考查频率。`,
  summarize: (x) =>
    `请对${x}进行高效复习总结，使用简明扼要的语言概括核心内容，提炼关键公式、定理、方法，便于快速记忆和理解。`,
};

/** What is asked about the whole note. */
export const reviewQuestionsWithoutSelection: Partial<Record<AiQuestionTemplate, string>> = {
  example: '请分析笔记内容相关的典型题型，提供解题思路和技巧指导。',
  expand: '请分析笔记内容中的常见易错点，提供正确思路和避错方法。',
  knowledgePoints: '请整理笔记中的重要考点，按照知识体系进行结构化梳理，标注重要程度。',
  summarize: '请对笔记内容进行高效复习总结，提炼核心要点，便于快速记忆。',
};
