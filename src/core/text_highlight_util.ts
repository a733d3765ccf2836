import type { CSSProperties } from 'react';

export interface TextRun {
  readonly text: string;
  readonly style: CSSProperties;
}

const plainStyle: CSSProperties = {
  color: '#2C3E50',
  fontSize: 16,
  letterSpacing: 0.3,
  wordSpacing: 0.5,
  lineHeight: 1.5,
};
const highlightedStyle: CSSProperties = {
  ...plainStyle,
  backgroundColor: '#FFF9C4',
  fontWeight: 700,
  fontStyle: 'italic',
};

/** Marks the words of a search. Words are taken literally and in either case; of two that fit, the first in the list. */
export const TextHighlightUtil = {
  highlightText(text: string, keywords: readonly string[]): TextRun[] {
    if (!text) return [{ text, style: plainStyle }];
    return splitAtMatches(text, keywords).map((run) => ({
      text: run.text,
      style: run.isMatch ? highlightedStyle : plainStyle,
    }));
  },

  /** Wraps every match as "==hl:match==". Views cannot read such a mark around a "=", so that match stays as it is. */
  highlightMarkdown(text: string, keywords: readonly string[]): string {
    const pattern = patternOf(keywords);
    return pattern ? text.replace(pattern, (match) => (match.includes('=') ? match : `==hl:${match}==`)) : text;
  },

  containsKeywords(text: string, keywords: readonly string[]): boolean {
    const lowerCased = text.toLowerCase();
    return keywords.some((keyword) => keyword && lowerCased.includes(keyword.toLowerCase()));
  },
};

export interface MatchRun {
  readonly text: string;
  readonly isMatch: boolean;
}

/** Splits a text where a keyword begins or ends. An empty text has no runs. */
export function splitAtMatches(text: string, keywords: readonly string[]): MatchRun[] {
  const pattern = patternOf(keywords);
  // Splitting at a group puts every match between the texts around it, so at the odd places.
  const pieces = pattern ? text.split(pattern) : [text];
  return pieces.flatMap((piece, index) => (piece ? { text: piece, isMatch: index % 2 === 1 } : []));
}

/** Null when there is nothing to look for. The matches stand in a group of their own. */
export function patternOf(keywords: readonly string[]): RegExp | null {
  const literals = keywords.filter(Boolean).map((keyword) => keyword.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&'));
  return literals.length > 0 ? new RegExp(`(${literals.join('|')})`, 'gi') : null;
}
