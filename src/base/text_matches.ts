import { fullWidth, plainWidth } from './text';

export interface MatchRun {
  readonly text: string;
  readonly isMatch: boolean;
}

/** Splits a text where a searched word begins or ends. An empty text has no runs. */
export function splitAtMatches(text: string, words: readonly string[]): MatchRun[] {
  const pattern = patternOf(words);
  // Splitting at a group puts every match between the texts around it, so at the odd places.
  const pieces = pattern ? text.split(pattern) : [text];
  return pieces.flatMap((piece, index) => (piece ? { text: piece, isMatch: index % 2 === 1 } : []));
}

/**
 * Finds the words of a search, taken literally, whatever the case and width of letters; of two that fit, the first in
 * the list. Null when there is nothing to look for. The matches stand in a group of their own.
 */
export function patternOf(words: readonly string[]): RegExp | null {
  const literals = words.filter(Boolean).map((word) =>
    plainWidth(word)
      .replace(/[\\^$.*+?()[\]{}|]/g, '\\$&')
      .replace(/[0-9a-z]/gi, (sign) => `[${sign}${fullWidth(sign)}]`),
  );
  return literals.length > 0 ? new RegExp(`(${literals.join('|')})`, 'gi') : null;
}
