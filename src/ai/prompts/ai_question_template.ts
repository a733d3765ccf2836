/** The kinds of question that can be asked about a text, in the order of their stored numbers. */
export const aiQuestionTemplates = [
  'explain',
  'example',
  'apply',
  'compare',
  'expand',
  'knowledgePoints',
  'mindMap',
  'summarize',
  'freetalk',
] as const;

export type AiQuestionTemplate = (typeof aiQuestionTemplates)[number];
