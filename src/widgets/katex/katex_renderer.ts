import katex from 'katex';
import { describeError } from '@/base/log';
import 'katex/contrib/mhchem';
import 'katex/dist/katex.min.css';
import { asLines, mendFormula, schoolMacros } from './mend_formula';

/** The HTML of a formula, ready for React, or why the formula can't be read. */
export type RenderedFormula = { readonly __html: string } | { readonly error: string };

const cache = new Map<string, RenderedFormula>();
let cachedLength = 0;
const longestCache = 10_000_000;

/** Nobody reads more in one formula, and its HTML is a hundred times as long. */
const longestFormula = 5000;

/** Equal formulas give the same object, so that React leaves what is already on the page alone. */
export function renderFormula(tex: string, isInline: boolean): RenderedFormula {
  const key = `${isInline ? 'i' : 'd'}${tex}`;
  let formula = cache.get(key);
  if (!formula) {
    formula = tex.length > longestFormula ? { error: 'The formula is too long' } : render(tex, isInline);
    if (cachedLength > longestCache) {
      cache.clear();
      cachedLength = 0;
    }
    cachedLength += key.length + ('error' in formula ? 0 : formula.__html.length);
    cache.set(key, formula);
  }
  return formula;
}

function render(tex: string, isInline: boolean): RenderedFormula {
  // What can't be read as one line may be several.
  const readings = /\\\\|&/.test(tex) ? [tex, asLines(tex)] : [tex];
  let reason = '';
  for (const reading of readings) {
    try {
      const html = katex.renderToString(mendFormula(reading, isInline), {
        displayMode: !isInline,
        output: 'html',
        strict: 'ignore',
        trust: false,
        maxExpand: 1000,
        // A formula may define more, which must not reach the next one.
        macros: { ...schoolMacros },
      });
      return { __html: html };
    } catch (error) {
      reason ||= describeError(error);
    }
  }
  return { error: reason };
}
