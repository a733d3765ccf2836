import { findFormulas } from '@/markdown_text/formulas';

/** A blank as it stands in the question of a stored card. */
export const storedBlank = '_______';

/** A word that the student has to know, as lists and previews hide it. */
const hiddenWord = ' **________** ';

/** Older cards have one underscore more. Shorter runs are the text's own. */
const cardBlanks = /(?<!_)_{7,8}(?!_)/g;

const latin = String.raw`[\p{Script=Latin}\d]`;

/** The question with each of the words hidden where it still stands: neither in formulas nor in parts of longer words. */
export function hideKeywords(question: string, keywords: readonly string[]): string {
  const words = [...new Set(keywords)].filter((word) => word.trim() !== '').sort((a, b) => b.length - a.length);
  if (words.length === 0) return question;
  const pattern = new RegExp(words.map(wholeWord).join('|'), 'gu');
  let result = '';
  let end = 0;
  for (const formula of findFormulas(question)) {
    result += question.slice(end, formula.start).replace(pattern, hiddenWord);
    result += question.slice(formula.start, formula.end);
    end = formula.end;
  }
  return result + question.slice(end).replace(pattern, hiddenWord);
}

/** "a" is no part of "frac", and "3个" none of "13个"; Chinese words have no such borders. */
function wholeWord(word: string): string {
  const isLatin = new RegExp(latin, 'u');
  const before = isLatin.test(word.at(0)!) ? `(?<!${latin})` : '';
  const after = isLatin.test(word.at(-1)!) ? `(?!${latin})` : '';
  return `${before}${word.replace(/[\\^$.*+?()[\]{}|/]/g, '\\$&')}${after}`;
}

/** The question with its blanks filled in order. Words beyond the blanks, and blanks beyond the words, change nothing. */
export function fillBlanks(question: string, keywords: readonly string[]): string {
  const formulas = findFormulas(question);
  let index = 0;
  return question.replace(cardBlanks, (blank, at: number) => {
    const word = keywords[index++];
    // In "$a________$" the first underscore makes an index of the blank.
    const isIndex = blank.length > storedBlank.length && /[\p{L}\d)}\]]/u.test(question[at - 1] ?? '');
    const isInFormula = isIndex && formulas.some(({ start, end }) => start < at && at < end);
    return word !== undefined && isInFormula ? `_{${word}}` : (word ?? blank);
  });
}

/** What was taken out of a formula is one again, and within "\ce{…}" a chemical one. */
export function asFormula(word: string, before: string): string {
  const start = before.lastIndexOf('\\ce{');
  const braces = (sign: string) => before.slice(start).split(sign).length;
  const isChemical = start >= 0 && braces('{') > braces('}') && /^[ -~]+$/.test(word);
  return isChemical ? `$\\ce{${word}}$` : `$${word}$`;
}

/** The words to show by themselves. */
export function shownKeywords(question: string, keywords: readonly string[]): string[] {
  const formulas = findFormulas(question);
  const blanks = [...question.matchAll(cardBlanks)];
  return keywords.map((word, index) => {
    const place = blanks[index]?.index;
    const formula = place === undefined ? null : formulas.find(({ start, end }) => start < place && place < end);
    return formula ? asFormula(word, question.slice(formula.start, place)) : word;
  });
}
