import type { ReactNode } from 'react';
import type { ComponentLists, MarkContent } from '@/markdown_text/types';

/** The settings of one Markdown view. Keep the object: every paragraph renders again with a new one. */
export interface TutorMarkdownConfig extends ComponentLists {
  readonly latexBuilder?: (formula: string, isInline: boolean) => ReactNode;
  readonly codeBuilder?: (language: string, code: string, isClosed: boolean) => ReactNode;
  readonly highlightBuilder?: (text: ReactNode) => ReactNode;
  readonly imageBuilder?: (address: string) => ReactNode;
  /** Question marks are numbered through the whole text, from 1; all others have 0. */
  readonly markBuilder?: (mark: MarkContent, passage: ReactNode, questionNumber: number) => ReactNode;
  readonly selectable?: boolean;
}
