import { fencedCode } from './fenced_code';
import type { MarkdownComponent, Nesting, SpanContent } from './types';

type Read = (groups: RegExpExecArray, nesting: Nesting) => SpanContent;

/** A construct that one expression reads whole, from the start of a line to the end of a line. */
function block(name: string, pattern: RegExp, content: Read): MarkdownComponent {
  return {
    name,
    isBlock: true,
    openings: '',
    read(scan, at, nesting) {
      const groups = scan.at(pattern, at);
      return groups && { end: at + groups[0].length, content: content(groups, nesting) };
    },
  };
}

export const CodeBlockMd = block('CodeBlockMd', new RegExp(fencedCode, 'my'), ([source, language, closed, open]) => ({
  kind: 'code',
  language: language!,
  code: unindent((closed ?? open!).replaceAll('```', ''), source.search(/\S/)),
  isClosed: closed !== undefined,
}));

/** Code in a list stands as far in as its fence. All other blanks before a line are part of the code. */
const unindent = (code: string, depth: number) =>
  code
    .replace(new RegExp(`^ {0,${depth}}`, 'gm'), '')
    .replace(/^\s*\n/, '')
    .trimEnd();

export const HTag = block('HTag', / *(#{1,6}) ([^\n]+)$/my, ([, hashes, text], nesting) => ({
  kind: 'heading',
  level: hashes!.length,
  spans: nesting.inline(text!.trim()),
}));

export const HrLine = block('HrLine', / *---+$/my, () => ({ kind: 'rule' }));

export const CheckBoxMd = block('CheckBoxMd', / *\[([x ])\] (\S[^\n]*)$/my, ([, mark, label], nesting) => ({
  kind: 'choice',
  isRound: false,
  isChosen: mark === 'x',
  label: nesting.nested(label!.trim(), 'inlineComponents'),
}));

export const RadioButtonMd = block('RadioButtonMd', / *\(([x ])\) (\S[^\n]*)$/my, ([, mark, label], nesting) => ({
  kind: 'choice',
  isRound: true,
  isChosen: mark === 'x',
  label: nesting.nested(label!.trim(), 'inlineComponents'),
}));

export const UnOrderedList = block('UnOrderedList', / *[-*] ([^\n]+)$/my, ([, item], nesting) => ({
  kind: 'listItem',
  number: null,
  item: nesting.nested(item!.trim(), 'components'),
}));

export const OrderedList = block('OrderedList', / *([0-9]+)\. ([^\n]+)$/my, ([, number, item], nesting) => ({
  kind: 'listItem',
  number: number!,
  item: nesting.nested(item!.trim(), 'components'),
}));

const displayOpening = / *(\\\[|\\begin)/y;
const displayClosing = /\\\]/g;
const environmentClosing = /\\end\{[^{}\n]*\}/g;

export const LatexMathMultiLine: MarkdownComponent = {
  name: 'LatexMathMultiLine',
  isBlock: true,
  openings: '\\',
  read(scan, at) {
    const opening = scan.at(displayOpening, at);
    if (!opening) return null;
    const isEnvironment = opening[1] !== '\\[';
    const start = at + opening[0].length;
    const closing = scan.next(isEnvironment ? environmentClosing : displayClosing, start);
    if (!closing) return null;
    const end = closing.index + closing[0].length;
    const tex = isEnvironment
      ? scan.text.slice(start - opening[1]!.length, end)
      : scan.text.slice(start, closing.index);
    return { end, content: { kind: 'formula', tex, isInline: false } };
  },
};

const tableLines = / *\|(?:[^\n|]+\|)+ *(?:\n *\|(?:[^\n|]+\|)+ *)+$/my;
const headerSeparator = /^\|.*?\|\n\|-[-\\ |]*?-\|$/m;
const emptyCell = /^(:?--+:?)?$/;

export const TableMd: MarkdownComponent = {
  name: 'TableMd',
  isBlock: true,
  openings: '',
  read(scan, at, nesting) {
    const source = scan.at(tableLines, at)?.[0];
    if (!source) return null;
    const lines = source.split('\n').map((line) => line.trim().split('|').filter(Boolean));
    const columns = lines.reduce((most, cells) => Math.max(most, cells.length), 0);
    const filled = lines.reduce((sum, cells) => sum + cells.length, 0);
    const end = at + source.length;
    // One very long row among thousands of short ones would need more cells than a page can hold.
    if (lines.length * columns > 10 * filled + 1000) return { end, content: { kind: 'indented', spans: [source] } };
    const rows = lines.map((cells) =>
      Array.from({ length: columns }, (_, column) => {
        const text = cells[column]?.trim() ?? '';
        return emptyCell.test(text) ? null : nesting.nested(text, 'inlineComponents');
      }),
    );
    return {
      end: at + source.length,
      content: { kind: 'table', hasHeader: headerSeparator.test(source.trim()), rows },
    };
  },
};

export const IndentMd = block('IndentMd', / {2,}([^\n]+)$/my, ([, text], nesting) => ({
  kind: 'indented',
  spans: nesting.inline(text!.trim()),
}));

/** A line of nothing but ">" keeps the quote together, as models write it between two quoted paragraphs. */
export const BlockQuote = block('BlockQuote', / *>[^\n]+(?:\n *>[^\n]*)*/y, ([source], nesting) => ({
  kind: 'quote',
  spans: nesting.blocks(source.replace(/^ *> ?/gm, '').trim()),
}));

/** The quote under the name that the note's registered ids carry. */
export const CustomBlockQuote: MarkdownComponent = { ...BlockQuote, name: 'CustomBlockQuote' };
