/** Two keywords that stand together in at least one note, in the order in which they were first met. */
export interface KeywordPair {
  readonly keyword1: string;
  readonly keyword2: string;
  /** The number of notes that carry both. */
  readonly coOccurrenceCount: number;
  /** That number divided by the number of notes that carry either: 1 when they never stand apart. */
  readonly correlation: number;
}

interface Entry {
  readonly keyword: string;
  notes: number;
  /** By the second keyword. */
  readonly pairs: Map<Entry, Pair>;
}

interface Pair {
  readonly first: Entry;
  readonly second: Entry;
  together: number;
}

/** Takes the keywords of each note. Those with "_" form no pairs. A keyword that a note names twice counts once. */
export function calculateKeywordPairsFromData(notes: readonly (readonly string[])[]): KeywordPair[] {
  const entries = new Map<string, Entry>();
  const pairs: Pair[] = [];
  for (const keywords of notes) {
    const pairing: Entry[] = [];
    for (const keyword of new Set(keywords)) {
      const entry = entries.get(keyword) ?? { keyword, notes: 0, pairs: new Map() };
      entries.set(keyword, entry);
      entry.notes++;
      if (!keyword.includes('_')) pairing.push(entry);
    }
    for (const [index, first] of pairing.entries()) {
      for (const second of pairing.slice(index + 1)) {
        let pair = first.pairs.get(second) ?? second.pairs.get(first);
        if (!pair) {
          pair = { first, second, together: 0 };
          first.pairs.set(second, pair);
          pairs.push(pair);
        }
        pair.together++;
      }
    }
  }
  return pairs.map(({ first, second, together }) => ({
    keyword1: first.keyword,
    keyword2: second.keyword,
    coOccurrenceCount: together,
    correlation: together / (first.notes + second.notes - together),
  }));
}
