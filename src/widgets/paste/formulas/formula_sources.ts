import { formulaToText } from '@/markdown_text/formula_text';

/** "$x$", "\(x\)" and "\frac{1}{2}". */
export const formulaText = /^\s*(?:\$[^$]+\$|\$\$.+\$\$|\\\(.+\\\)|\\\[.+\\\])\s*$|\\[A-Za-z]+ *\{/s;

/**
 * The source of a formula that a page has drawn in many pieces, without MathML. Each page keeps it in another attribute
 * around them, or in what is read out to the blind.
 */
export function findSource(view: HTMLElement): string | undefined {
  const signs = signsOf((view.querySelector('.katex-html') ?? view).textContent);
  const isSource = (text: string) => /[\\^_']/.test(text) && signsOf(formulaToText(text)) === signs;
  const hidden = view.querySelector('.katex-mathml')?.textContent.trim() ?? '';
  const values = attributesAround(view);
  return values.find(isSource) ?? values.find((value) => formulaText.test(value)) ?? behindSigns(hidden, isSource);
}

function attributesAround(view: HTMLElement): string[] {
  const text = view.textContent.trim();
  const values: string[] = [];
  for (let around: Element | null = view; around?.textContent.trim() === text; around = around.parentElement)
    values.push(...Object.values((around as HTMLElement).dataset as Record<string, string>));
  return values;
}

/** Without its tags, MathML is the signs of a formula, with the source right behind them. Some pages keep only that. */
function behindSigns(text: string, isSource: (text: string) => boolean): string | undefined {
  const written = text.replaceAll('−', '-');
  for (let at = 0; at < text.length; at++) {
    // It begins as the formula does, with a sign that can be typed.
    const mayBegin = /[\\{]/.test(written[at]!) || (written[at] === written[0] && /[!-~\p{L}]/u.test(written[at]!));
    if (mayBegin && isSource(text.slice(at))) return text.slice(at);
  }
  return undefined;
}

/** In whatever order they stand: a fraction is drawn from below. */
const signsOf = (text: string) => [...text.normalize('NFKD').replace(/[^\p{L}\p{N}]|\p{Lm}/gu, '')].sort().join('');
