import { readUnpaired, type Sign } from './literals';

/** What may have arrived in part besides a formula: a command, an entity, a tag, a fence, the head of a table. */
const unfinished = new RegExp(
  [
    String.raw`\\[A-Za-z]*(?:\{[A-Za-z*]*)?`,
    String.raw`&#?\w*`,
    String.raw`<\/?[a-z]*`,
    '(?<![^\\n]) *```[^`\\n]*',
    String.raw`(?<![^\n])(?<!\| *\n) *\| [^\n]*(?:\n[ :|]*)?`,
  ]
    .map((part) => `(?:${part})$`)
    .join('|'),
  'i',
);
const openTag = /<(?!br>)[a-z]+>([^<\n]*)$/i;

/** The text without what stands at its end and has not arrived whole. For a moment it would show its source. */
export function withoutHalf(text: string): string {
  const unpaired = readUnpaired(text);
  if (unpaired.at(-1)?.sign === 'fence') return text;
  // Only the last signs can belong to it.
  const formula = unpaired.slice(-8).find(({ sign, end }) => beginsFormula(sign, text.slice(end)));
  return text.slice(0, formula?.at).replace(unfinished, '').replace(openTag, '$1');
}

/** Whether the rest of the text is half a formula. Half a sentence, or a price, is none. */
function beginsFormula(sign: Sign, rest: string): boolean {
  if (sign === '$') {
    if (rest.includes('\n') && !rest.includes('\\begin{')) return false;
    if (/^\d[\d.,]*(?:\s*[\p{Script=Han}，。；：、！？]|\s+[A-Za-z]{2})/u.test(rest)) return false;
    return /\\[A-Za-z]/.test(rest) || !/[\p{Script=Han}，。；：！？]/u.test(rest.replace(/\{[^{}]*\}?/g, ''));
  }
  return ['$$', '(', '[', '{', 'begin', 'half'].includes(sign) && !/[。！？]/.test(rest);
}
