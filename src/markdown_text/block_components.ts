import { fencedCode } from './fenced_code';
import { numberOfItem } from './html_lists';
import type { TextScan } from './text_scan';
import type { MarkdownComponent, Nesting, SpanContent } from './types';

export const CodeBlockMd: MarkdownComponent = {
  name: 'CodeBlockMd',
  isBlock: true,
  openings: '',
  read(scan, at) {
    const found = scan.at(fence, at);
    if (!found) return null;
    const [source, language, closed, open] = found;
    const code = unindent((closed ?? open!).replaceAll('```', ''), source.search(/\S/));
    return {
      end: at + source.length,
      content: { kind: 'code', language: language!, code, isClosed: closed !== undefined },
    };
  },
};

const fence = new RegExp(fencedCode, 'my');

/** Code in a list stands as far in as its fence. All other blanks before a line are part of the code. */
const unindent = (code: string, depth: number) =>
  code
    .replace(new RegExp(`^ {0,${depth}}`, 'gm'), '')
    .replace(/^\s*\n/, '')
    .trimEnd();

type Read = (text: string, nesting: Nesting, marker: RegExpExecArray, scan: TextScan) => SpanContent;

/** A construct that fills its line behind a marker. A formula in it may have several lines. */
function line(name: string, marker: RegExp, content: Read): MarkdownComponent {
  return {
    name,
    isBlock: true,
    openings: '',
    read(scan, at, nesting) {
      const found = scan.at(marker, at);
      if (!found) return null;
      const start = at + found[0].length;
      const end = scan.next(lineEnd, start)!.index;
      return { end, content: content(scan.text.slice(start, end).trim(), nesting, found, scan) };
    },
  };
}

const lineEnd = /\n|$/g;

/** Some models leave out the blank. "#include" and "#1" are no headings. */
export const HTag = line('HTag', / *(#{1,6} (?!\n|$)|#{2,6}(?=[^\s#]))/y, (text, nesting, [, hashes]) => ({
  kind: 'heading',
  level: hashes!.trim().length,
  spans: nesting.inline(text),
}));

export const HrLine = line('HrLine', / *(?:---+|\*{3,}|\* \* \*|<hr *\/?>) *(?=\n|$)/y, () => ({ kind: 'rule' }));

export const CheckBoxMd = line('CheckBoxMd', / *\[([x ])\] (?=\S)/y, (text, nesting, [, mark]) => ({
  kind: 'choice',
  isRound: false,
  isChosen: mark === 'x',
  label: nesting.nested(text, 'inlineComponents'),
}));

export const RadioButtonMd = line('RadioButtonMd', / *\(([x ])\) (?=\S)/y, (text, nesting, [, mark]) => ({
  kind: 'choice',
  isRound: true,
  isChosen: mark === 'x',
  label: nesting.nested(text, 'inlineComponents'),
}));

export const UnOrderedList = line(
  'UnOrderedList',
  /[ \t]*(?:[-*] |<li>)(?!\n|$|<\/li>)/y,
  (text, nesting, marker, scan) => ({
    kind: 'listItem',
    number: marker[0].endsWith('>') ? numberOfItem(scan, marker.index + marker[0].length) : null,
    item: nesting.nested(text, 'components'),
  }),
);

export const OrderedList = line('OrderedList', /[ \t]*([0-9]+)\. (?!\n|$)/y, (text, nesting, [, number]) => ({
  kind: 'listItem',
  number: number!,
  item: nesting.nested(text, 'components'),
}));

export const IndentMd = line('IndentMd', / {2,}(?=\S)/y, (text, nesting) => ({
  kind: 'indented',
  spans: nesting.inline(text),
}));

export const LatexMathMultiLine: MarkdownComponent = {
  name: 'LatexMathMultiLine',
  isBlock: true,
  openings: '$\\',
  read(scan, at) {
    const formula = scan.literalAt(at + scan.at(/ */y, at)![0].length);
    return formula?.content.kind === 'formula' && !formula.content.isInline ? formula : null;
  },
};

/** A line of nothing but ">" keeps the quote together, as models write it between two quoted paragraphs. */
const quote = / *>[^\n]+(?:\n *>[^\n]*)*/y;

export const BlockQuote: MarkdownComponent = {
  name: 'BlockQuote',
  isBlock: true,
  openings: '',
  read(scan, at, nesting) {
    const source = scan.at(quote, at)?.[0];
    if (!source) return null;
    const spans = nesting.blocks(source.replace(/^ *> ?/gm, '').trim());
    return { end: at + source.length, content: { kind: 'quote', spans } };
  },
};

/** The quote under the name that the note's registered ids carry. */
export const CustomBlockQuote: MarkdownComponent = { ...BlockQuote, name: 'CustomBlockQuote' };
