import katex from 'katex';
import 'katex/contrib/mhchem';
import 'katex/dist/katex.min.css';

/** The HTML of a formula, ready for React, or why the formula can't be read. */
export type RenderedFormula = { readonly __html: string } | { readonly error: string };

const cacheLimit = 5000;
const cache = new Map<string, RenderedFormula>();

/** Equal formulas give the same object, so that React leaves what is already on the page alone. */
export function renderFormula(tex: string, isInline: boolean): RenderedFormula {
  const key = `${isInline ? 'i' : 'd'}${tex}`;
  let formula = cache.get(key);
  if (!formula) {
    formula = render(tex, isInline);
    if (cache.size >= cacheLimit) cache.delete(cache.keys().next().value!);
    cache.set(key, formula);
  }
  return formula;
}

function render(tex: string, isInline: boolean): RenderedFormula {
  try {
    const html = katex.renderToString(tex, {
      displayMode: !isInline,
      output: 'html',
      strict: 'ignore',
      trust: false,
      maxExpand: 1000,
      macros: {},
    });
    return { __html: html };
  } catch (error) {
    return { error: error instanceof Error ? error.message : String(error) };
  }
}
