import { log } from '@/base/log';
import { type MarkupScan, Place } from './markup_scan';
import type { TextRange } from './types';

/** How far the surroundings of a passage reach into its context, on either side. */
const contextMargin = 20;

/** Whether the selected place itself lies in the passage of another mark. */
export function isMarkedAlready(scan: MarkupScan, passage: string, { start }: TextRange): boolean {
  const isMarked = (offset: number) => scan.places[offset] === Place.marked;
  return start >= 0 && scan.text.startsWith(passage, start) && isMarked(start) && isMarked(start + passage.length);
}

/**
 * Where the passage that was selected in the rendered note stands in the source: at the selection, near it, in the
 * given context, anywhere, or where the text is most alike. The rendered text hides formatting, and offsets can be off.
 */
export function findPassage(
  scan: MarkupScan,
  passage: string,
  selection: TextRange,
  hash: number | null,
): number | null {
  const { text } = scan;
  const { start } = selection;
  const end = start + passage.length;
  if (start >= 0 && selection.end >= 0 && end <= text.length) {
    if (text.startsWith(passage, start) && scan.isFree(start, end)) return start;
    const margin = Math.max(20, 3 * passage.length);
    const near = findFree(scan, passage, Math.max(0, start - margin), Math.min(text.length, end + margin));
    if (near !== null) return near;
  }
  const inContext = hash === null ? null : findTextWithContextHash(scan, passage, hash);
  return inContext ?? findTextWithContext(scan, passage);
}

/** The first occurrence between two offsets around which a mark may stand. */
export function findFree(scan: MarkupScan, passage: string, from = 0, to = scan.text.length): number | null {
  const region = to < scan.text.length ? scan.text.slice(0, to) : scan.text;
  for (let at = region.indexOf(passage, from); at >= 0; at = region.indexOf(passage, at)) {
    if (scan.isFree(at, at + passage.length)) return at;
    do at++;
    while (scan.places[at]);
  }
  return null;
}

function findTextWithContext(scan: MarkupScan, passage: string): number | null {
  return findFree(scan, passage) ?? findMostAlike(scan, passage) ?? findByTokenMatching(scan, passage);
}

/** Identifies an occurrence by what stands around it, for callers that know no offset. */
export function contextHash(text: string, start: number, length: number): number {
  let hash = 0;
  for (let at = Math.max(0, start - contextMargin); at < Math.min(text.length, start + length + contextMargin); at++) {
    hash = (Math.imul(hash, 31) + text.charCodeAt(at)) | 0;
  }
  return hash;
}

function findTextWithContextHash(scan: MarkupScan, passage: string, hash: number): number | null {
  for (let at = findFree(scan, passage); at !== null; at = findFree(scan, passage, at + 1)) {
    if (contextHash(scan.text, at, passage.length) === hash) return at;
  }
  log('未找到匹配的上下文哈希值');
  return null;
}

/**
 * The first window of the passage's length whose set of characters is most like the passage's: shared characters
 * divided by all characters, at least 0.6. Formatting that the view hides makes the source differ by a few characters.
 */
function findMostAlike(scan: MarkupScan, passage: string): number | null {
  const { text } = scan;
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
    if (start < 0 || similarity < 0.6 || similarity <= bestSimilarity || !scan.isFree(start, end)) continue;
    best = start;
    bestSimilarity = similarity;
  }
  return best;
}

/** The place where all longer words of the passage stand closest together, within twice its length of the first. */
function findByTokenMatching(scan: MarkupScan, passage: string): number | null {
  const tokens = [...new Set(passage.split(/\s+/).filter((token) => token.length > 2))];
  const positions = tokens.map((token) => allPositions(scan.text, token));
  const [first, ...others] = positions;
  if (!first || positions.some((list) => list.length === 0)) return null;
  const limit = 2 * passage.length;
  const reached = others.map(() => 0);
  let best: number | null = null;
  let bestSpread = scan.text.length;
  for (const start of first) {
    let spread = 0;
    for (const [index, list] of others.entries()) {
      while (list[reached[index]!]! <= start - limit) reached[index]!++;
      spread = Math.max(spread, Math.abs((list[reached[index]!] ?? Number.POSITIVE_INFINITY) - start));
      if (spread >= limit) break;
    }
    if ((others.length > 0 && spread >= limit) || spread >= bestSpread) continue;
    if (!scan.isFree(start, start + passage.length)) continue;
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

/** Where a range of the earlier text lies in the later one, as far as the change between them does not touch it. */
export function followRange(range: TextRange, earlier: string, later: string): TextRange {
  if (earlier === later) return range;
  let tail = earlier.length;
  const shift = later.length - earlier.length;
  while (tail > 0 && tail + shift > 0 && earlier[tail - 1] === later[tail + shift - 1]) tail--;
  const move = (offset: number) => (offset >= tail ? offset + shift : offset);
  return { start: move(range.start), end: move(range.end) };
}
