/** The kinds of question that can be asked about a text. */
export type AiQuestionTemplate =
  'explain' | 'example' | 'apply' | 'compare' | 'expand' | 'knowledgePoints' | 'mindMap' | 'summarize' | 'freetalk';
