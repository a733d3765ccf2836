import { CodeBlockMd, LatexMathMultiLine } from './block_components';
import { annotatedLists } from './component_lists';
import { cutParagraph } from './cut_paragraph';
import { isSurelyFormula } from './formulas';
import { LatexMath } from './inline_components';
import { TableMd } from './table_component';
import { textStyles } from './text_styles';
import type { ComponentLists, Found, MarkdownComponent, MarkdownSpan } from './types';

/**
 * What a student has typed for others to read as it stands: "老师好~~", "# 求平均数" in a program, a tag. Drawn is only
 * what pasted pages bring along and nobody could read: formulas, powers, tables, program text and underlined words.
 */
export const cutTypedText = (text: string): readonly MarkdownSpan[] => cutParagraph(text, typedLists).spans;

type IsDrawn = (found: Found, source: string, text: string) => boolean;

const only = (component: MarkdownComponent, isDrawn: IsDrawn): MarkdownComponent => ({
  ...component,
  read(scan, at, nesting) {
    const found = component.read(scan, at, nesting);
    return found && isDrawn(found, scan.text.slice(at, found.end), scan.text) ? found : null;
  },
});

const isFormula: IsDrawn = ({ content }) => content.kind === 'formula' && isSurelyFormula(content);

/** Bars alone may stand around a number: "|a|". */
const isSeparated: IsDrawn = (_, source) => /^[ |:-]*-[ |:-]*$/m.test(source);

/** A question about a web page names more of it than one tag. */
const aboutTags = /标签|标记|网页|代码|html|<\/?(?!u>)[a-z]/i;

const inLine = [
  only(LatexMathMultiLine, isFormula),
  only(LatexMath, isFormula),
  ...textStyles.flatMap((style) => {
    if (/^(?:Index|Power)Md$/.test(style.name)) return only(style, (_, source) => /^[_^]/.test(source));
    return style.name === 'UnderlineMd'
      ? only(style, (_, source, text) => source.startsWith('<u>') && !aboutTags.test(text))
      : [];
  }),
];

/** Pages are pasted with a bar of a cell written like this. */
const EscapedBar: MarkdownComponent = {
  name: 'EscapedBar',
  isBlock: false,
  openings: '\\',
  read: ({ text }, at) => (text[at + 1] === '|' ? { end: at + 2, content: { kind: 'character', text: '|' } } : null),
};

const typedLists: ComponentLists = {
  components: [
    only(CodeBlockMd, ({ content }) => content.kind === 'code' && content.isClosed),
    only(TableMd, isSeparated),
    ...inLine,
  ],
  inlineComponents: [...inLine, EscapedBar],
};

/** The same text for a place that reads all of it as Markdown, such as a note: it looks there as it was typed. */
export function typedToMarkdown(text: string): string {
  const drawn: string[] = [];
  // Signs around a formula would be a pair, too: "求~~$x$~~".
  const typed = cutTypedText(text).map((span) => {
    if (typeof span === 'string') return span;
    const source = span.source.trim();
    drawn.push(source);
    return span.source.replace(source, () => drawnPart);
  });
  return escapeSigns(typed.join('')).replaceAll(drawnPart, () => drawn.shift()!);
}

/** No text holds this character. */
const drawnPart = '\uFDD0';

/** Escapes the sign with which each construct begins, until none is left: without one, its words may hold others. */
function escapeSigns(text: string): string {
  let result = escapeOnce(text, true, true);
  for (let pass = 0; pass < deepest; pass++) {
    const next = escapeOnce(result, true, false);
    if (next === result) break;
    result = next;
  }
  return result;
}

/** Nobody types more constructs into each other. */
const deepest = 10;

/** Only at first, characters that are escaped already are the student's own. */
function escapeOnce(text: string, isLineStart: boolean, isTyped: boolean): string {
  // Whatever stands before it in its line, a text is no heading.
  const before = isLineStart ? '' : '，';
  const parts = cutParagraph(before + text, annotatedLists).spans.map((span) => {
    if (typeof span === 'string') return span;
    const { source, content } = span;
    const typed = isTyped ? source : source.replaceAll('\\_', '_');
    const isAsTyped = content.kind === 'gap' || (content.kind === 'blank' && content.text === typed);
    if (isAsTyped || (!isTyped && /^(?:\\[^a-z]|&#\d+;)$/i.test(source))) return source;
    if (content.kind === 'table' && !source.startsWith('<'))
      return Array.from(source.split('|'), (cell) => escapeOnce(cell, false, isTyped)).join('\\|');
    const [start, tabs = '', sign = ''] = /^(\t*)( *\d+\. | +|.)/su.exec(source)!;
    const isNumber = /\d/.test(sign);
    // The numbers of a list are read as they stand.
    return tabs + (isNumber ? sign : escaped(sign)) + escapeOnce(source.slice(start.length), isNumber, isTyped);
  });
  // A backslash would take the next sign for its own: that of "&#92;", too.
  const written = parts.map((part, index) =>
    parts[index + 1]?.startsWith('&#') ? part.replace(/(?<!\\)\\+$/, (end) => '&#92;'.repeat(end.length)) : part,
  );
  return written.join('').slice(before.length);
}

function escaped(sign: string): string {
  // An indent would be as wide as any other.
  if (sign.startsWith(' ')) return sign.replaceAll(' ', '\u00A0');
  return /[*_~#`|>+\-.!=$%<&'"]/.test(sign) ? `\\${sign}` : `&#${sign.codePointAt(0)};`;
}
