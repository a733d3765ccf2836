import { splitAtMatches } from '@/base/text_matches';
import { HighlightTextMd } from './inline_components';
import type { MarkdownSpan, NestedText, SpanContent } from './types';

/**
 * Marks the words of a search in a text that is already cut into spans. So a word is found only in what reads as text:
 * formulas, code, links and addresses stay whole.
 */
export function markWords(spans: readonly MarkdownSpan[], words: readonly string[]): MarkdownSpan[] {
  let at = startOf(spans);
  return spans.flatMap((span) => {
    const offset = at;
    if (typeof span === 'string') {
      at += span.length;
      return markText(span, words, offset);
    }
    at += span.source.length;
    return [{ ...span, content: markContent(span.content, words) }];
  });
}

/** Plain text doesn't tell its place, but a construct behind it does. Without one any start will do. */
function startOf(spans: readonly MarkdownSpan[]): number {
  const first = spans[0];
  if (typeof first !== 'string') return first?.offset ?? 0;
  const second = spans[1];
  return typeof second === 'object' ? second.offset - first.length : 0;
}

/** An address that stands in the text as it is. Chinese follows it without a blank. */
const address = /(https?:\/\/[!-~]+)/;

function markText(text: string, words: readonly string[], start: number): MarkdownSpan[] {
  let at = start;
  // Splitting at a group puts the addresses at the odd places.
  const runs = text
    .split(address)
    .flatMap((piece, index) => (index % 2 === 1 ? { text: piece, isMatch: false } : splitAtMatches(piece, words)));
  return runs.map((run) => {
    const offset = at;
    at += run.text.length;
    if (!run.isMatch) return run.text;
    return {
      name: HighlightTextMd.name,
      source: run.text,
      offset,
      level: 0,
      content: { kind: 'highlight', text: run.text },
    };
  });
}

function markContent(content: SpanContent, words: readonly string[]): SpanContent {
  const nested = (text: NestedText): NestedText => ({ ...text, spans: markWords(text.spans, words) });
  switch (content.kind) {
    case 'listItem':
      return { ...content, item: nested(content.item) };
    case 'choice':
      return { ...content, label: nested(content.label) };
    case 'table':
      return { ...content, rows: content.rows.map((cells) => cells.map((cell) => cell && nested(cell))) };
    default:
      return 'spans' in content ? { ...content, spans: markWords(content.spans, words) } : content;
  }
}
