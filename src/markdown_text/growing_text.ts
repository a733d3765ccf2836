import { undecidedFence } from './fenced_code';
import { readUnpaired, type Sign } from './literals';
import { missingSigns } from './text_styles';

/** What may have arrived in part besides a formula: a command, an entity, a tag, a fence, the head of a table. */
const unfinished = new RegExp(
  [
    String.raw`\\[A-Za-z]*(?:\{[A-Za-z*]*)?`,
    String.raw`&#?\w*`,
    String.raw`<\/?[a-z]*(?:/| [^<>\n]*)?`,
    '(?<![^\\n]) *```[^`\\n]*',
    String.raw`(?<![^\n])(?<!\| *\n) *\|(?: |[^|\n]*\p{Script=Han})[^\n]*(?:\n[ :|]*)?`,
    // An image, and the number of a source
    String.raw`!(?:\[[^\]\n]*(?:\](?:\([^)\s]*)?)?)?|(?:【[^【】\n]*】?)?\[\d*`,
    // An index or a power
    String.raw`[_^](?:\{[^{}\s]*)?`,
    // What stands before the words of a line
    String.raw`(?<![^\n])(?:[ >#*+-]+|\|| *<li>)`,
  ]
    .map((part) => `(?:${part})$`)
    .join('|'),
  'iu',
);
const openTag = /(?:<(?!br>|li>)[a-z]+(?: [^<>\n]*)?>){1,3}([^<\n]*)$/i;
const openAddress = /\]\([^)\s]*$/;
/** They may begin or end something, or become more. */
const lastSigns = /[*~=`]+$/;

/**
 * The text as it will look: without what stands at its end and would show its source until it is whole, and with the
 * signs that close its bold words.
 */
export function withoutHalf(text: string): string {
  const unpaired = readUnpaired(text);
  const last = unpaired.at(-1);
  if (last?.sign === 'fence' && last.end === text.length)
    return text.replace(undecidedFence, '').replace(/\n *`{1,2}$/, '');
  // Only the last signs can belong to it.
  const formula = unpaired.slice(-8).find(({ sign, end }) => beginsFormula(sign, text.slice(end)));
  const whole = text
    .slice(0, formula?.at)
    .replace(lastSigns, '')
    .replace(unfinished, '')
    .replace(openTag, '$1')
    .replace(openAddress, '](…)');
  const missing = missingSigns(whole.slice(whole.lastIndexOf('\n') + 1));
  return missing ? whole.trimEnd() + missing : whole;
}

/** Whether the rest of the text is half a formula. Half a sentence, or a price, is none. */
function beginsFormula(sign: Sign, rest: string): boolean {
  if (sign === '$') {
    if (rest.includes('\n') && !rest.includes('\\begin{')) return false;
    if (/^\d[\d.,]*(?:\s*[\p{Script=Han}，。；：、！？]|\s+[A-Za-z]{2})/u.test(rest)) return false;
    return (
      /\\[A-Za-z]/.test(rest) ||
      !/[\p{Script=Han}，。；：！？]/u.test(rest.replace(/\{[^{}]*\}?|[_^]\p{Script=Han}+/gu, ''))
    );
  }
  return ['$$', '(', '[', '{', 'begin', 'half'].includes(sign) && !/[。！？]/.test(rest);
}
