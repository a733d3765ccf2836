import { MarkdownOperation } from './markup_format';
import { blank } from './text_styles';

/** A highlight avoids formatting signs; every other mark begins behind those that stand at its start. */
export function placeMarkup(
  text: string,
  start: number,
  end: number,
  operation: MarkdownOperation,
): [start: number, end: number] {
  if (operation === MarkdownOperation.highlight) {
    const [from, to] = findPlainWindow(text.slice(start, end));
    return [start + from, start + to];
  }
  let from = start;
  while (from < end && isMarkdownMarker(text, from) && !startsWith(text, from, blank)) from++;
  return [from, end];
}

/**
 * Shrinks the passage from both ends until a part without formatting is left, trying first without its left end, then
 * without its right one. When there is no such part, it is the whole passage.
 */
function findPlainWindow(passage: string): [number, number] {
  const { length } = passage;
  if (!containsMarkdownFormatting(passage)) return [0, length];
  const windowAfter = (steps: number): [number, number] | undefined =>
    (
      [
        [steps + 1, length - steps],
        [steps, length - steps - 1],
      ] as [number, number][]
    ).find((window) => !containsMarkdownFormatting(passage.slice(...window)));
  // Whatever lies inside a plain window is plain too, so the first one can be found by halving.
  let low = 0;
  let high = Math.floor(length / 2);
  while (low < high) {
    const middle = (low + high) >> 1;
    if (windowAfter(middle)) high = middle;
    else low = middle + 1;
  }
  return (length - 2 * low >= 2 && windowAfter(low)) || [0, length];
}

/** Any emphasis, code, link or heading sign; brackets also when they stand alone. */
function containsMarkdownFormatting(text: string): boolean {
  return /[*_`[\]()<>]|~~|#\s/.test(text);
}

/** Whether the character is Markdown syntax where it stands. Brackets that close, and signs inside a line, never are. */
function isMarkdownMarker(text: string, index: number): boolean {
  const sign = text[index];
  if (sign === undefined || !'*_~`#>-+[!'.includes(sign)) return false;
  const previous = text[index - 1];
  const next = text[index + 1];
  if (previous === undefined || previous === '\n') {
    if (sign === '#') return startsWith(text, index, /#+ /y);
    if ('-+*>'.includes(sign) && next === ' ') return true;
    if (sign === '-') return startsWith(text, index, /---+$/my);
  }
  switch (sign) {
    case '*':
    case '_':
      return next === sign || (previous !== sign && hasLoneSign(text, index, sign));
    case '~':
      return next === '~';
    case '`':
      return text.includes('`', index + 1);
    case '!':
      return next === '[' && startsLink(text, index + 2);
    case '[':
      return startsLink(text, index + 1);
    default:
      return false;
  }
}

/** Whether the next or the last sign of this kind, which would form the pair, stands alone too. */
function hasLoneSign(text: string, index: number, sign: string): boolean {
  const after = index + 1 < text.length ? text.indexOf(sign, index + 1) : -1;
  if (after >= 0 && text[after + 1] !== sign) return true;
  const before = index > 0 ? text.lastIndexOf(sign, index - 1) : -1;
  return before >= 0 && text[before - 1] !== sign;
}

function startsLink(text: string, label: number): boolean {
  const end = text.indexOf(']', label);
  const closing = { '(': ')', '[': ']' }[text[end + 1] ?? ''];
  return end >= 0 && closing !== undefined && text.includes(closing, end + 2);
}

function startsWith(text: string, index: number, pattern: RegExp): boolean {
  pattern.lastIndex = index;
  return pattern.test(text);
}
