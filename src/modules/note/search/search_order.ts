import { searchedText } from '@/base/text';
import { patternOf } from '@/base/text_matches';
import type { SearchScope } from '@/data/note/note_queries';
import type { NoteModel } from '@/models/note_model';
import { plainTextOf } from '@/models/note_text';
import { inTitleOrder } from '@/models/title_order';

export type SortKey = 'relevance' | 'date' | 'title';

/** The words of a query. Of single characters only a Chinese one says enough to be looked for. */
export function searchTermsOf(query: string): string[] {
  return searchedText(query)
    .split(/\s+/)
    .filter((word) => word.length > 1 || /[\u4e00-\u9fff]/.test(word));
}

/** The places where a term stands count apart: the title most, and most of all its beginning. */
export function calculateRelevanceScore(note: NoteModel, terms: readonly string[]): number {
  const content = plainTextOf(note);
  let score = note.isFavorite ? 2 : 0;
  for (const pattern of terms.flatMap((term) => patternOf([term]) ?? [])) {
    const isFound = (text: string) => text.search(pattern) >= 0;
    if (isFound(note.title)) score += 10;
    if (note.title.search(pattern) === 0) score += 5;
    if (isFound(content)) score += 3;
    score += 5 * note.keywords.filter(isFound).length;
    score += 4 * note.tags.filter(({ name }) => isFound(name)).length;
  }
  return score;
}

/** The notes that hold each word of a search, or a synonym of it, in one of the chosen places. */
export function withAllWords(
  notes: readonly NoteModel[],
  words: readonly (readonly string[])[],
  scope: SearchScope,
): NoteModel[] {
  const patterns = words.flatMap((terms) => patternOf(terms) ?? []);
  return notes.filter((note) => {
    const places = [
      ...(scope.searchTitle ? [note.title] : []),
      ...(scope.searchKeywords ? note.keywords : []),
      ...(scope.searchTags ? note.tags.map(({ name }) => name) : []),
      ...(scope.searchContent ? [plainTextOf(note)] : []),
    ];
    return patterns.every((pattern) => places.some((text) => text.search(pattern) >= 0));
  });
}

interface SearchOrder {
  sortBy: SortKey;
  isAscending: boolean;
  /** What the relevance is measured by. */
  terms: readonly string[];
}

/** Among equals the latest change comes first. */
export function sortFoundNotes(notes: readonly NoteModel[], order: SearchOrder): NoteModel[] {
  const compare = comparisonFor(notes, order);
  const direction = order.isAscending ? 1 : -1;
  return notes.toSorted((a, b) => direction * compare(a, b) || newestLast(b, a));
}

function comparisonFor(notes: readonly NoteModel[], { sortBy, terms }: SearchOrder) {
  if (sortBy === 'date') return newestLast;
  if (sortBy === 'title') {
    const places = new Map(inTitleOrder(notes).map((note, place) => [note, place]));
    return (a: NoteModel, b: NoteModel) => places.get(a)! - places.get(b)!;
  }
  const scores = new Map(notes.map((note) => [note, calculateRelevanceScore(note, terms)]));
  return (a: NoteModel, b: NoteModel) => scores.get(a)! - scores.get(b)!;
}

const newestLast = (a: NoteModel, b: NoteModel) => a.updateTime.getTime() - b.updateTime.getTime();
