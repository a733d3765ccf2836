/**
 * Fenced code: the rest of the opening line is the language, the code ends at a line of backticks or with the text.
 * Groups: language, code of a closed block, code of an open one.
 */
export const fencedCode = /^ *```+([^`\n]*)\n(?:([\s\S]*?)^[^\S\n]*```+[^\S\n]*$|([\s\S]*))/m;

const fenceLine = /(?<!\n)\n*^ *(`{3,})([^`\n]*)$(?=(\n*))/gm;

const markdownNames = /^(?:markdown|md|latex|tex|math)$/;

/** Bold words or formulas, or Chinese words below a heading. In program text, a comment may look like a heading. */
const markdownSigns = [
  /^ *(?:[-*] |\d+\. )?\*\*[^*\n]+\*\*/m,
  /^ *#{1,6} .*\n\s*(?:[-*] |\d+\. )?\p{Script=Han}/mu,
  /^ *\$\$|\$[^$\n]*\\[a-z]{2}[^$\n]*\$/m,
];

/** The beginning of a fence without a language, as long as nothing tells what it holds. */
export const undecidedFence = /^ *`{3,} *\n(?:\s*^ *#.*$)*\s*(?:^ *(?:[-*]|\d+\.?)? ?(?:\*\*?[^*\n]*\*?)?)?(?![\s\S])/m;

/**
 * Models put a note, or the whole answer, into a fence for Markdown or without a name. That is no program text: the lines
 * of the fence turn into blank ones, so that everything else is read as always and keeps its place. Around a formula, they
 * turn into its signs.
 */
export function withoutMarkdownFences(text: string): string {
  if (!text.includes('```') || !/^ *```+(?:markdown|md|latex|tex|math)? *$/im.test(text)) return text;
  /** The backticks of the fence that is open. */
  let fence = '';
  let isFormula = false;
  let isCode = false;
  return text.replace(fenceLine, (line, ticks: string, rest: string, after: string, at: number) => {
    const language = rest.trim().toLowerCase();
    if (isCode) {
      isCode = language !== '';
      return line;
    }
    const content = () => text.slice(at + line.length).split(/^ *```/m, 1)[0]!;
    const holdsMarkdown = () => markdownSigns.some((sign) => sign.test(content()));
    const isNamed = markdownNames.test(language);
    const isEdge = fence ? language === '' && ticks.startsWith(fence) : isNamed || (language === '' && holdsMarkdown());
    isCode = !isEdge;
    if (!isEdge) return line;
    if (!fence) isFormula = /^(?:latex|tex|math)$/.test(language) && !/\$|\\[[(]/.test(content());
    fence = fence ? '' : ticks;
    if (isFormula) return line.replace(/`.*/, (signs) => '$$'.padEnd(signs.length));
    // Paragraphs are parted by pairs of line breaks. One too many would stand on top of the next.
    const blank = '\n'.repeat(line.length);
    return (line.length + after.length) % 2 === 0 ? blank : ` ${blank.slice(1)}`;
  });
}
