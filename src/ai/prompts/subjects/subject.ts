import type { AiQuestionTemplate } from '../ai_question_template';

/** Words a question about `x`, the selected text in quotes. */
export type SubjectQuestions = Partial<Record<AiQuestionTemplate, (x: string) => string>>;

/** How the model is asked to solve the questions of a photographed page. */
interface SolvingPrompt {
  role: string;
  /** The pictures that the instruction is for, where they are not called "<label>题目". */
  scope?: string;
  /** Pictures without a question may be answered with humour. */
  isPlayful?: boolean;
  questionTypes?: string;
  analysis: string;
  knowledge: string;
  boldParts: string;
  requirements: string;
  handling?: string;
}

/** Everything that is worded for one school subject. */
export interface Subject {
  key: string;
  name: string;
  /** What the subject is called inside a sentence, where that is not its name. */
  label?: string;
  solving: SolvingPrompt;
  /** The sections of an organized page, from its key points on. */
  organizing: string;
  questions: SubjectQuestions;
}
