/** The keywords of one note. */
export interface KeywordNoteData {
  readonly id: number | null;
  readonly title: string;
  readonly keywords: readonly string[];
}

/** Two keywords that stand together in at least one note, in the order in which they were first met. */
export interface KeywordPair {
  readonly keyword1: string;
  readonly keyword2: string;
  /** The number of notes that carry both. */
  readonly coOccurrenceCount: number;
  /** That number divided by the number of notes that carry either: 1 when they never stand apart. */
  readonly correlation: number;
}

/** Keywords with "_" form no pairs. A keyword that a note names twice counts once. */
export function calculateKeywordPairsFromData(notes: readonly KeywordNoteData[]): KeywordPair[] {
  const counts = new Map<string, number>();
  const pairs = new Map<string, { keyword1: string; keyword2: string; together: number }>();
  for (const note of notes) {
    const keywords = [...new Set(note.keywords)];
    for (const keyword of keywords) counts.set(keyword, (counts.get(keyword) ?? 0) + 1);
    const pairing = keywords.filter((keyword) => !keyword.includes('_'));
    for (const [index, keyword1] of pairing.entries()) {
      for (const keyword2 of pairing.slice(index + 1)) {
        const key = `${keyword1}_${keyword2}`;
        const pair = pairs.get(key) ?? pairs.get(`${keyword2}_${keyword1}`);
        if (pair) pair.together++;
        else pairs.set(key, { keyword1, keyword2, together: 1 });
      }
    }
  }
  return Array.from(pairs.values(), ({ keyword1, keyword2, together }) => ({
    keyword1,
    keyword2,
    coOccurrenceCount: together,
    correlation: together / (counts.get(keyword1)! + counts.get(keyword2)! - together),
  }));
}
