interface Count {
  notes: number;
  lastNote: readonly string[] | null;
}

/** Counts the notes of each keyword as it is spelt; spellings that differ only in the case of A to Z count together. */
export function countKeywords(notes: readonly (readonly string[])[]): Map<string, number> {
  const bySpelling = new Map<string, Count>();
  const withoutCase = new Map<string, Count>();
  for (const keywords of notes) {
    for (const keyword of keywords) {
      let count = bySpelling.get(keyword);
      if (!count) {
        count = /[a-z]/i.test(keyword) ? findOrAdd(withoutCase, lowerLatin(keyword)) : { notes: 0, lastNote: null };
        bySpelling.set(keyword, count);
      }
      if (count.lastNote === keywords) continue;
      count.lastNote = keywords;
      count.notes++;
    }
  }
  return new Map(Array.from(bySpelling, ([keyword, count]) => [keyword, count.notes]));
}

function findOrAdd(counts: Map<string, Count>, key: string): Count {
  const count = counts.get(key) ?? { notes: 0, lastNote: null };
  counts.set(key, count);
  return count;
}

const lowerLatin = (text: string) => text.replace(/[A-Z]+/g, (letters) => letters.toLowerCase());
