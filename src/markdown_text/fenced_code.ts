/**
 * Fenced code: the rest of the opening line is the language, the code ends at a line of backticks or with the text.
 * Groups: language, code of a closed block, code of an open one.
 */
export const fencedCode = /^ *```+([^`\n]*)\n(?:([\s\S]*?)^[^\S\n]*```+[^\S\n]*$|([\s\S]*))/m;

const fenceLine = /(?<!\n)\n*^ *(`{3,})([^`\n]*)$(?=(\n*))/gm;

/**
 * Models put a note, or the whole answer, into a fence for Markdown. That is no program text: the lines of the fence turn
 * into blank ones, so that everything else is read as always and keeps its place.
 */
export function withoutMarkdownFences(text: string): string {
  if (!/^ *```+(?:markdown|md) *$/im.test(text)) return text;
  /** The backticks of the fence that is open. */
  let fence = '';
  let isCode = false;
  return text.replace(fenceLine, (line, ticks: string, rest: string, after: string) => {
    const language = rest.trim().toLowerCase();
    if (isCode) {
      isCode = language !== '';
      return line;
    }
    const isEdge = fence ? language === '' && ticks.startsWith(fence) : /^(?:markdown|md)$/.test(language);
    isCode = !isEdge;
    if (!isEdge) return line;
    fence = fence ? '' : ticks;
    // Paragraphs are parted by pairs of line breaks. One too many would stand on top of the next.
    const blank = '\n'.repeat(line.length);
    return (line.length + after.length) % 2 === 0 ? blank : ` ${blank.slice(1)}`;
  });
}
