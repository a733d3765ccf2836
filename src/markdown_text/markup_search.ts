import type { MarkPlaces } from './mark_places';
import type { TextRange } from './types';

/** Whether the selected place itself lies in the passage of another mark. */
export function isMarkedAlready(places: MarkPlaces, passage: string, { start }: TextRange): boolean {
  return start >= 0 && places.text.startsWith(passage, start) && places.isMarked(start, start + passage.length);
}

/**
 * Where the passage that was selected in the rendered note stands in the source: at the selection, near it, anywhere,
 * or where the text is most alike. The rendered text hides formatting, and offsets can be off.
 */
export function findPassage(places: MarkPlaces, passage: string, selection: TextRange): number | null {
  const { text } = places;
  const { start } = selection;
  const end = start + passage.length;
  if (start >= 0 && selection.end >= 0 && end <= text.length) {
    if (text.startsWith(passage, start) && places.isFree(start, end)) return start;
    const margin = Math.max(20, 3 * passage.length);
    const near = findFree(places, passage, Math.max(0, start - margin), Math.min(text.length, end + margin));
    if (near !== null) return near;
  }
  return findFree(places, passage) ?? findMostAlike(places, passage) ?? findByTokenMatching(places, passage);
}

/** The first occurrence between two offsets around which a mark may stand. */
export function findFree(places: MarkPlaces, passage: string, from = 0, to = places.text.length): number | null {
  const region = to < places.text.length ? places.text.slice(0, to) : places.text;
  for (let at = region.indexOf(passage, from); at >= 0; at = region.indexOf(passage, places.nextFree(at + 1))) {
    if (places.isFree(at, at + passage.length)) return at;
  }
  return null;
}

/**
 * The first window of the passage's length whose set of characters is most like the passage's: shared characters
 * divided by all characters, at least 0.6. Formatting that the view hides makes the source differ by a few characters.
 */
function findMostAlike(places: MarkPlaces, passage: string): number | null {
  const { text } = places;
  const { length } = passage;
  const wanted = new Set<number>();
  for (let at = 0; at < length; at++) wanted.add(passage.charCodeAt(at));
  const counts = new Map<number, number>();
  let shared = 0;
  let best: number | null = null;
  let bestSimilarity = 0;
  for (let end = 1; end <= text.length; end++) {
    const entering = text.charCodeAt(end - 1);
    const present = counts.get(entering) ?? 0;
    counts.set(entering, present + 1);
    if (present === 0 && wanted.has(entering)) shared++;
    const start = end - length;
    if (start > 0) {
      const leaving = text.charCodeAt(start - 1);
      const left = counts.get(leaving)! - 1;
      if (left > 0) counts.set(leaving, left);
      else counts.delete(leaving);
      if (left === 0 && wanted.has(leaving)) shared--;
    }
    const similarity = shared / (counts.size + wanted.size - shared);
    if (start < 0 || similarity < 0.6 || similarity <= bestSimilarity || !places.isFree(start, end)) continue;
    best = start;
    bestSimilarity = similarity;
  }
  return best;
}

/** The place where all longer words of the passage stand closest together, within twice its length of the first. */
function findByTokenMatching(places: MarkPlaces, passage: string): number | null {
  const tokens = [...new Set(passage.split(/\s+/).filter((token) => token.length > 2))];
  const positions = tokens.map((token) => allPositions(places.text, token));
  const [first, ...others] = positions;
  if (!first || positions.some((list) => list.length === 0)) return null;
  const limit = 2 * passage.length;
  const reached = others.map(() => 0);
  let best: number | null = null;
  let bestSpread = places.text.length;
  for (const start of first) {
    let spread = 0;
    for (const [index, list] of others.entries()) {
      while (list[reached[index]!]! <= start - limit) reached[index]!++;
      spread = Math.max(spread, Math.abs((list[reached[index]!] ?? Number.POSITIVE_INFINITY) - start));
      if (spread >= limit) break;
    }
    if ((others.length > 0 && spread >= limit) || spread >= bestSpread) continue;
    if (!places.isFree(start, start + passage.length)) continue;
    best = start;
    bestSpread = spread;
  }
  return best;
}

function allPositions(text: string, wanted: string): number[] {
  const positions: number[] = [];
  for (let at = text.indexOf(wanted); at >= 0; at = text.indexOf(wanted, at + wanted.length)) positions.push(at);
  return positions;
}
