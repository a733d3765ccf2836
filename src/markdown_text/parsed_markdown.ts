import { type CutParagraph, cutParagraph } from './cut_paragraph';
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
  const sources = splitParagraphs(markdown.trim());
  if (isGrowing) sources.push(withoutHalf(sources.pop()!));
  const known = before?.lists === lists ? before.paragraphs : [];
  const paragraphs = sources.map((source, number) =>
    known[number]?.source === source ? known[number] : { number, source, ...cutParagraph(source, lists) },
  );
  return { markdown, lists, paragraphs };
}

/** The paragraphs, each with its place in the text. */
export function placedParagraphs({
  markdown,
  paragraphs,
}: ParsedMarkdown): { paragraph: ParsedParagraph; start: number }[] {
  let next = markdown.length - markdown.trimStart().length;
  return paragraphs.map((paragraph) => {
    const start = next;
    next += paragraph.source.length + 2;
    return { paragraph, start };
  });
}

/** Blank lines in fenced code and in a formula between lines of its own don't end the paragraph. */
const separators = new RegExp(
  [
    String.raw`\n\n`,
    fencedCode.source,
    String.raw`^[^\S\n]*\$\$[^\S\n]*\n[^$]*\$\$`,
    String.raw`^[^\S\n]*\\\[[^\S\n]*\n(?:(?!\\[[\]])[^])*\\\]`,
  ].join('|'),
  'gm',
);

function splitParagraphs(text: string): string[] {
  const paragraphs: string[] = [];
  let start = 0;
  for (const { index, 0: found } of text.matchAll(separators)) {
    if (found !== '\n\n') continue;
    paragraphs.push(text.slice(start, index));
    start = index + 2;
  }
  return [...paragraphs, text.slice(start)];
}
