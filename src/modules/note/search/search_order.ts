import type { NoteModel } from '@/models/note_model';
import { plainTextOf } from '@/models/note_text';

export type SortKey = 'relevance' | 'date' | 'title';

/** The words of a query. Of single characters only a Chinese one says enough to be looked for. */
export function searchTermsOf(query: string): string[] {
  return query.split(/\s+/).filter((word) => word.length > 1 || /[\u4e00-\u9fff]/.test(word));
}

/** The places where a term stands count apart: the title most, and most of all its beginning. */
export function calculateRelevanceScore(note: NoteModel, terms: readonly string[]): number {
  const title = note.title.toLowerCase();
  const content = plainTextOf(note).toLowerCase();
  const keywords = note.keywords.map((keyword) => keyword.toLowerCase());
  const tags = note.tags.map(({ name }) => name.toLowerCase());
  let score = note.isFavorite ? 2 : 0;
  for (const term of terms.map((term) => term.toLowerCase())) {
    if (title.includes(term)) score += 10;
    if (title.startsWith(term)) score += 5;
    if (content.includes(term)) score += 3;
    score += 5 * keywords.filter((keyword) => keyword.includes(term)).length;
    score += 4 * tags.filter((tag) => tag.includes(term)).length;
  }
  return score;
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
  // By character codes, as the library sorts its titles.
  if (sortBy === 'title') return (a: NoteModel, b: NoteModel) => Number(a.title > b.title) - Number(a.title < b.title);
  const scores = new Map(notes.map((note) => [note, calculateRelevanceScore(note, terms)]));
  return (a: NoteModel, b: NoteModel) => scores.get(a)! - scores.get(b)!;
}

const newestLast = (a: NoteModel, b: NoteModel) => a.updateTime.getTime() - b.updateTime.getTime();
