import { blanksBefore, type CutParagraph, cutParagraph } from './cut_paragraph';
import { fencedCode, withoutMarkdownFences } from './fenced_code';
import { withoutHalf } from './growing_text';
import type { ComponentLists } from './types';

export interface ParsedParagraph extends CutParagraph {
  readonly number: number;
  readonly source: string;
}

/** A Markdown text cut at its blank lines. Empty paragraphs count, but show nothing. */
export interface ParsedMarkdown {
  /** The text as it was read: every character stands where it does in the note. */
  readonly markdown: string;
  readonly lists: ComponentLists;
  readonly paragraphs: readonly ParsedParagraph[];
  readonly settled: SettledStart;
}

/** The start of a text up to a blank line, where it is cut for good: nothing that follows changes its paragraphs. */
interface SettledStart {
  readonly text: string;
  /** How many paragraphs it holds. */
  readonly count: number;
}

interface ParseOptions {
  /**
   * Paragraphs that are the same as in this text are taken over from it as the same objects. So of an answer that
   * streams in only the last one is read again.
   */
  before?: ParsedMarkdown | null;
  /** More text will follow. Half a formula at the end is left out until it is whole. */
  isGrowing?: boolean;
}

export function parseMarkdown(
  text: string,
  lists: ComponentLists,
  { before, isGrowing = false }: ParseOptions = {},
): ParsedMarkdown {
  const markdown = withoutMarkdownFences(text);
  const trimmed = markdown.trim();
  const known = before?.lists === lists ? before : null;
  const start = known && trimmed.startsWith(known.settled.text) ? known.settled : nothingSettled;
  const { sources, settled } = cutAtBlankLines(trimmed, start);
  if (isGrowing) sources.push(withoutHalf(sources.pop()!));
  const paragraphs = known?.paragraphs.slice(0, start.count) ?? [];
  for (const source of sources) {
    const number = paragraphs.length;
    const same = known?.paragraphs[number];
    // What stands at the margin ends the lists above.
    const openItems = source === '' || blanksBefore(source) > 0 ? paragraphs.at(-1)?.openItems : undefined;
    const isSame = same?.source === source && (!openItems || openItems === known!.paragraphs[number - 1]!.openItems);
    paragraphs.push(isSame ? same : { number, source, ...cutParagraph(source, lists, openItems) });
  }
  return { markdown, lists, paragraphs, settled };
}

export interface PlacedParagraph {
  readonly paragraph: ParsedParagraph;
  /** Where it begins in the text. */
  readonly start: number;
}

export function placedParagraphs({ markdown, paragraphs }: ParsedMarkdown): PlacedParagraph[] {
  let next = markdown.length - markdown.trimStart().length;
  return paragraphs.map((paragraph) => {
    const start = next;
    next += paragraph.source.length + 2;
    return { paragraph, start };
  });
}

const nothingSettled: SettledStart = { text: '', count: 0 };

/**
 * Blank lines in fenced code and in a formula between lines of its own don't end the paragraph. As long as the end of
 * such a formula is missing, they do.
 */
const separators = new RegExp(
  [
    String.raw`\n\n`,
    fencedCode.source,
    String.raw`^[^\S\n]*\$\$[^\S\n]*\n[^$]*\$\$`,
    String.raw`^[^\S\n]*\\\[[^\S\n]*\n(?:(?!\\[[\]])[^])*\\\]`,
    String.raw`^[^\S\n]*(?<endless>\$\$|\\\[)[^\S\n]*(?=\n)`,
  ].join('|'),
  'gm',
);

/** The paragraphs behind the settled start, and what is settled now. */
function cutAtBlankLines(text: string, from: SettledStart): { sources: string[]; settled: SettledStart } {
  const sources: string[] = [];
  let start = from.text.length;
  let settledEnd: number | null = null;
  let settledCount = from.count;
  separators.lastIndex = start;
  for (const { index, 0: found, groups } of text.matchAll(separators)) {
    if (groups!.endless) settledEnd ??= start;
    if (found !== '\n\n') continue;
    sources.push(text.slice(start, index));
    start = index + 2;
    if (settledEnd === null) settledCount++;
  }
  sources.push(text.slice(start));
  return { sources, settled: { text: text.slice(0, settledEnd ?? start), count: settledCount } };
}
