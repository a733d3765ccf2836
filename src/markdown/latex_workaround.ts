/** Mends what models and students write in inline formulas so that the renderer accepts it. */
export function defaultLatexWorkaround(formula: string): string {
  const hasEnvironment = formula.includes('\\begin{') || formula.includes('\\end{');
  const unescaped = hasEnvironment ? formula : formula.replace(/\\([[\]])/g, '$1').replaceAll('\\\\', '\\');
  let text = nameBraces(unescaped.replace(/(\\[a-zA-Z]+|[_^])?\\text\{([^{}]*)\}/g, plainText));
  if (text.includes('\\[') && text.includes('\\]')) text = `\\displaystyle ${text.replace(/\\[[\]]/g, '')}`;
  return balanceBraces(text);
}

/** Behind a command or an index sign the text stays a group: "^\circ\text{C}", "v_\text{max}". */
const plainText = (_: string, before: string | undefined, text: string) => (before ? `${before}{${text}}` : text);

/** Writes the visible braces by name. The blank keeps a following letter out of the command's name. */
export function nameBraces(text: string): string {
  return text.replaceAll('\\{', '\\lbrace ').replaceAll('\\}', '\\rbrace ');
}

function balanceBraces(text: string): string {
  const surplus = text.split('}').length - text.split('{').length;
  if (surplus < 0) return text + '}'.repeat(-surplus);
  return surplus > 0 && text.endsWith('}'.repeat(surplus)) ? text.slice(0, -surplus) : text;
}
