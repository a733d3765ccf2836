/** Mends what models and students write in inline formulas so that the renderer accepts it. */
export function defaultLatexWorkaround(formula: string): string {
  const hasEnvironment = formula.includes('\\begin{') || formula.includes('\\end{');
  const unescaped = hasEnvironment ? formula : formula.replace(/\\([[\]])/g, '$1').replaceAll('\\\\', '\\');
  // Braces that show are written by name, so that those that group can be counted.
  let text = unescaped.replaceAll('\\{', '\\lbrace ').replaceAll('\\}', '\\rbrace ');
  if (text.includes('\\[') && text.includes('\\]')) text = `\\displaystyle ${text.replace(/\\[[\]]/g, '')}`;
  return balanceBraces(text);
}

function balanceBraces(text: string): string {
  const surplus = text.split('}').length - text.split('{').length;
  if (surplus < 0) return text + '}'.repeat(-surplus);
  return surplus > 0 && text.endsWith('}'.repeat(surplus)) ? text.slice(0, -surplus) : text;
}
