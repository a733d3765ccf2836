import { cutText, cutTextStart } from '@/base/text';
import { type MatchRun, patternOf, splitAtMatches } from '@/base/text_matches';
import { markdownToPlainText } from '@/markdown_text/markdown_plain_text';
import type { NoteModel } from '@/models/note_model';
import { plainTextOf } from '@/models/note_text';

const previewLength = 200;
const summaryLength = 100;
/** Characters shown before the first match. */
const lead = 20;
const separators = /[\s.,;!?，。；！？]/;

const previews = new WeakMap<NoteModel, string>();

/** The summary, or else the beginning of the content. Computed once for each record: a note may be long. */
export function previewOf(note: NoteModel): string {
  let preview = previews.get(note);
  if (preview === undefined) {
    preview = note.summary
      ? cutText(oneLine(note.summary), summaryLength, '...')
      : cutText(oneLine(cutText(plainTextOf(note), 10 * previewLength)), previewLength, '...');
    previews.set(note, preview);
  }
  return preview;
}

const searchPreviews = new WeakMap<NoteModel, { terms: readonly string[]; runs: MatchRun[] }>();

/**
 * What a search result shows: the summary, or the passage around the first match, with all matches marked. Computed
 * once for each record and list of terms.
 */
export function searchPreviewOf(note: NoteModel, terms: readonly string[]): MatchRun[] {
  const known = searchPreviews.get(note);
  if (known?.terms === terms) return known.runs;
  const passage = note.summary
    ? markdownToPlainText(previewOf(note))
    : aroundFirstMatch(oneLine(plainTextOf(note)), terms);
  const runs = splitAtMatches(oneLine(passage), terms);
  searchPreviews.set(note, { terms, runs });
  return runs;
}

export function aroundFirstMatch(text: string, terms: readonly string[]): string {
  const match = patternOf(terms)?.exec(text);
  if (!match) return cutText(text, previewLength, '...');
  let start = Math.max(0, match.index - lead);
  while (start > 0 && !separators.test(text[start - 1]!)) start--;
  // Words that no separator parts would push the match out of the preview.
  if (match.index + match[0].length - start > previewLength - 3) start = match.index - lead;
  return cutText(start > 0 ? `...${cutTextStart(text, start)}` : text, previewLength, '...');
}

const oneLine = (text: string) => text.replace(/[\r\n]+/g, ' ').trim();
