import { type Edit, EditedText, lastUpTo } from './edited_text';
import { fencedCode } from './fenced_code';
import { TextScan } from './text_scan';

/** A paragraph as the components read it: formulas stand between "\[" and "\]" or between "\(" and "\)". */
export interface NormalisedText {
  readonly text: string;
  readonly hasInlineFormula: boolean;
  /** Where a position stands in the Markdown of the paragraph. */
  toSource(position: number): number;
}

// An even run of backslashes before a dollar sign belongs to the delimiter.
const displayed = /(?<!\\)(?:\\\\)*\$\$(.*?)(?<!\\)(?:\\\\)*\$\$/dgs;
const inText = /(?<!\\)(?:\\\\)*\$(?!\$)(.*?)(?<!\\)(?:\\\\)*\$(?!\$)/dgs;

/** No formula reaches over these: fenced code, which stays as it is, and lines of blanks. */
const barriers = new RegExp(`${fencedCode.source}|\\n[^\\S\\n]+\\n`, 'gm');

/**
 * In a Markdown text without any inline formula, "\$" is a dollar sign, and two dollar signs without a partner, as they
 * arrive before the rest of a formula, are not shown.
 */
export function normalise(source: string, hasNoFormula = false): NormalisedText {
  if (!source.includes('$')) {
    return { text: source, hasInlineFormula: source.includes('\\('), toSource: (position) => position };
  }
  const parts: { start: number; at: number; text: EditedText }[] = [];
  let length = 0;
  let hasInlineFormula = false;
  const add = (start: number, text: EditedText) => {
    parts.push({ start, at: length, text });
    length += text.text.length;
  };
  const addProse = (start: number, end?: number) => {
    const text = new EditedText(source.slice(start, end));
    text.apply(bracketEdits(text.text, displayed, '\\[', '\\]'));
    text.apply(bracketEdits(text.text, inText, '\\(', '\\)'));
    hasInlineFormula ||= text.text.includes('\\(');
    if (hasNoFormula) {
      text.apply([...text.text.matchAll(/(?<!\\)\$\$/g)].map(({ index }) => edit(index, index + 2, '\\(\\)')));
      text.apply(escapedDollars(text.text));
    }
    add(start, text);
  };
  let position = 0;
  for (const { index, 0: barrier } of source.matchAll(barriers)) {
    addProse(position, index);
    add(index, new EditedText(barrier));
    position = index + barrier.length;
  }
  addProse(position);
  return {
    text: parts.map(({ text }) => text.text).join(''),
    hasInlineFormula,
    toSource(position) {
      const { start, at, text } = lastUpTo(parts, position)!;
      return start + text.toSource(position - at);
    },
  };
}

const edit = (start: number, end: number, text: string): Edit => ({ start, end, text });

function bracketEdits(text: string, pattern: RegExp, opening: string, closing: string): Edit[] {
  return [...text.matchAll(pattern)].flatMap(({ indices }) => {
    const [[start, end], [innerStart, innerEnd]] = indices as [[number, number], [number, number]];
    return [edit(start, innerStart, opening), edit(innerEnd, end, closing)];
  });
}

const squareEnd = /[\]\n]/g;
const roundEnd = /[)\n]/g;

/** Backslashes before dollar signs go, except between brackets or parentheses of one line. */
function escapedDollars(text: string): Edit[] {
  if (!text.includes('\\$')) return [];
  const scan = new TextScan(text);
  const tokens = /[[(]|\\\$/g;
  const edits: Edit[] = [];
  for (let token = tokens.exec(text); token; token = tokens.exec(text)) {
    if (token[0] === '\\$') {
      edits.push(edit(token.index, token.index + 2, '$'));
      continue;
    }
    const closing = scan.next(token[0] === '[' ? squareEnd : roundEnd, token.index + 1);
    if (closing && closing[0] !== '\n') tokens.lastIndex = closing.index + 1;
  }
  return edits;
}
