import { fencedCode } from './fenced_code';
import { cutParagraph } from './generate';
import { type NormalisedText, normalise } from './normalised_text';
import type { ComponentLists, MarkdownSpan } from './types';

export interface ParsedParagraph {
  readonly number: number;
  readonly source: string;
  readonly normalised: NormalisedText;
  readonly spans: readonly MarkdownSpan[];
  readonly questionCount: number;
}

/** A Markdown text cut at its blank lines. Empty paragraphs count, but show nothing. */
export interface ParsedMarkdown {
  readonly markdown: string;
  readonly lists: ComponentLists;
  readonly hasInlineFormula: boolean;
  readonly paragraphs: readonly ParsedParagraph[];
}

/**
 * Paragraphs that are the same as in the text parsed before are taken over from it as the same objects. So of an
 * answer that streams in only the last one is read again.
 */
export function parseMarkdown(markdown: string, lists: ComponentLists, before?: ParsedMarkdown | null): ParsedMarkdown {
  const sources = splitParagraphs(markdown.trim());
  const known = sources.map((source, number) => {
    const paragraph = before?.lists === lists ? before.paragraphs[number] : undefined;
    return paragraph?.source === source ? paragraph : null;
  });
  const texts = sources.map((source, number) => known[number]?.normalised ?? normalise(source));
  const hasInlineFormula = texts.some((text) => text.hasInlineFormula);
  const paragraphs = sources.map((source, number) => {
    const paragraph = known[number];
    if (paragraph && hasInlineFormula === before?.hasInlineFormula) return paragraph;
    const normalised = paragraph || !hasInlineFormula ? normalise(source, !hasInlineFormula) : texts[number]!;
    return { number, source, normalised, ...cutParagraph(normalised.text, lists) };
  });
  return { markdown, lists, hasInlineFormula, paragraphs };
}

const separators = new RegExp(`\\n\\n|${fencedCode.source}`, 'gm');

/** Blank lines in fenced code don't end the paragraph. */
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
