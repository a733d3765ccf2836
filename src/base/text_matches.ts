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

const digits = ['0123456789', '₀₁₂₃₄₅₆₇₈₉', '⁰¹²³⁴⁵⁶⁷⁸⁹'] as const;

/** Behind a digit, a small one would make another number: "10³" is not "103". */
export const spelledDigits = /(?<=[a-z)\]])[0-9₀-₉⁰¹²³⁴-⁹]+/gi;

/**
 * A phone's keyboard has no small digits, and texts have them or not: whoever looks for "H2O", "H₂O" or "mc2" means all
 * spellings. The word itself comes first.
 */
export function spellingsOf(word: string): string[] {
  const spelled = digits.map((kind) =>
    word.replace(spelledDigits, (number) =>
      Array.from(number, (sign) => kind[digits.join('').indexOf(sign) % 10]).join(''),
    ),
  );
  return [...new Set([word, ...spelled])];
}

/**
 * Finds the words of a search, taken literally, whatever the case and width of letters, in each spelling; of two that
 * fit, the first in the list. Null when there is nothing to look for. The matches stand in a group of their own.
 */
export function patternOf(words: readonly string[]): RegExp | null {
  const spellings = words.filter(Boolean).flatMap((word) => spellingsOf(plainWidth(word)));
  const literals = spellings.map((word) =>
    word.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&').replace(/[0-9a-z]/gi, (sign) => `[${sign}${fullWidth(sign)}]`),
  );
  return literals.length > 0 ? new RegExp(`(${literals.join('|')})`, 'gi') : null;
}
