import compare from 'fast-diff';

// Three versions of a text are joined, and have the same names everywhere: the student's `own`, what it was `before`, and
// what it is `now`, since others have changed it too. What that must give stands in `marked_text.test.ts` and
// `joined_documents.test.ts`, and `unsaved_note.test.ts` tries it at random.

/** A text in pieces that stay whole, such as a character, a word of Latin letters or a formula. */
export type Pieces = readonly string[];

/** Stands in a piece between its words and their format. */
export const formatSign = '\u0000';

const wordOrSign = /\.?[A-Za-z\d]+(?:\.+[A-Za-z\d]+)*|(?:[。！？!?；…]+|\.)[”’」』）)*]*|\n+|./gsu;

/** Words and numbers stay whole, and what ends a sentence keeps its closing signs. */
export const wordsAndSigns = (text: string): Pieces => text.match(wordOrSign) ?? [];

/**
 * Of straight quotation marks only the whole text tells which ones close, since they open and close in turns. What ends
 * a sentence keeps these, too.
 */
export function withClosingMarks(pieces: Pieces): Pieces {
  const joined: string[] = [];
  let isQuoted = false;
  for (const piece of pieces) {
    const isMark = piece.startsWith('"');
    const [end = '', ...format] = isMark && isQuoted ? (joined.at(-1)?.split(formatSign) ?? []) : [];
    const closed = [`${end}"`, ...format].join(formatSign);
    if (sentenceEnd.test(end) && closed.endsWith(piece)) joined[joined.length - 1] = closed;
    else joined.push(piece);
    if (isMark || piece.startsWith('\n')) isQuoted = isMark && !isQuoted;
  }
  return joined;
}

/** The pieces of one version from `start` to `end` have become these others. */
interface Change {
  readonly start: number;
  readonly end: number;
  readonly pieces: Pieces;
}

/** The beginning of a piece that ends a sentence or a line. */
const sentenceEnd = /^(?:[。！？!?；…\n]|\.(?!\w))/;

/** How many sentences further on another version of one is still looked for. */
const longestSearch = 100;

/** Within one sentence, comparing takes the square of the length. What is longer counts as changed in one place. */
const longestSentence = 2000;

/** What makes one version the other, from its beginning to its end. */
export function changesBetween(before: Pieces, after: Pieces): Change[] {
  const [sentences, sentencesAfter] = [sentencesOf(before), sentencesOf(after)];
  const changes: Change[] = [];
  let [place, placeAfter, start] = [0, 0, 0];
  for (const [next, nextAfter] of [...pairsOf(sentences, sentencesAfter), [sentences.length, sentencesAfter.length]]) {
    let pieces: Pieces = sentencesAfter.slice(placeAfter, nextAfter).flat();
    if (place === next && pieces.length > 0) changes.push({ start, end: start, pieces });
    // Each sentence goes by itself: in one of them something else may have been written.
    for (; place < next; place++) {
      const end = start + sentences[place]!.length;
      changes.push({ start, end, pieces });
      [start, pieces] = [end, []];
    }
    const [sentence, version] = [sentences[next] ?? [], sentencesAfter[nextAfter] ?? []];
    changes.push(...changesWithin(sentence, version, start));
    start += sentence.length;
    [place, placeAfter] = [next + 1, nextAfter + 1];
  }
  return changes;
}

/**
 * The student's own version, joined with all that has come into the text since. Where both wrote the same words anew the
 * own ones stand, and behind them the sentences that are new in the present one.
 */
export function joinVersions(own: Pieces, before: Pieces, now: Pieces): Pieces {
  const ownChanges = changesBetween(before, own);
  const typed = ownChanges.flatMap(({ pieces }) => sentencesOf(pieces));
  const changesSince = changesBetween(before, now)
    .flatMap((change) => besideOwn(change, ownChanges, before))
    .map((change) => ({ ...change, pieces: withoutKnown(change.pieces, typed) }));
  const stays = before.map(() => true);
  for (const { start, end } of changesSince) stays.fill(false, start, end);
  // The student's words keep their line, also when the one before or behind it was deleted elsewhere.
  for (const { start, end, pieces } of ownChanges) {
    if (pieces.length > 0)
      for (const place of [start - 1, end]) if (before[place]?.startsWith('\n')) stays[place] = true;
  }
  for (const { start, end } of ownChanges) stays.fill(false, start, end);
  const [addedOwn, addedSince] = [ownChanges, changesSince].map((changes) => {
    const places: Pieces[] = [];
    for (const { start, pieces } of changes) places[start] = [...(places[start] ?? []), ...pieces];
    return places;
  });
  const joined: string[] = [];
  let [ownWords, wordsNow]: [string[], string[]] = [[], []];
  const join = () => {
    for (const piece of writtenByBoth(ownWords, wordsNow)) joined.push(piece);
    [ownWords, wordsNow] = [[], []];
  };
  for (let at = 0; at <= before.length; at++) {
    // What stands now in place of the words before is no version of what the student wrote behind them.
    if (addedOwn![at] && ownWords.length === 0) join();
    for (const piece of addedOwn![at] ?? []) ownWords.push(piece);
    for (const piece of addedSince![at] ?? []) wordsNow.push(piece);
    // What both wrote in one place is joined as a whole.
    if (at < before.length && !stays[at]) continue;
    join();
    if (at < before.length) joined.push(before[at]!);
  }
  return joined;
}

/**
 * A change since then that meets one of the student's own takes nothing away, and adds only new sentences and lines. A
 * line stays one, though the student has deleted the line break before it.
 */
function besideOwn(change: Change, ownChanges: readonly Change[], before: Pieces): Change[] {
  const { start, end, pieces } = change;
  if (pieces.length === 0) return ownChanges.some((own) => meet(own, change) && own.pieces.length > 0) ? [] : [change];
  const isLineBreak = (place: number) => before[place]?.startsWith('\n') ?? true;
  const asLine = isLineBreak(start - 1) ? ['\n', ...pieces] : pieces;
  if (!ownChanges.some((own) => meet(own, change))) {
    const isJoined = start > 0 && ownChanges.some((own) => own.start < start && start <= own.end);
    return [isJoined ? { ...change, pieces: asLine } : change];
  }
  if (wordsOf(pieces) === wordsOf(before.slice(start, end))) return [];
  const isLine = asLine !== pieces && (isLineBreak(end) || isBreak(pieces.slice(-1)));
  return isLine || pieces.some((piece) => sentenceEnd.test(piece)) ? [{ start: end, end, pieces: asLine }] : [];
}

const meet = (one: Change, other: Change) => one.start < other.end && other.start < one.end;

const wordsOf = (pieces: Pieces) => pieces.map((piece) => piece.split(formatSign)[0]).join('');

/** Leaves out the sentences that the student has written as well, perhaps before they were saved from another page. */
const withoutKnown = (pieces: Pieces, typed: readonly Pieces[]): Pieces =>
  sentencesOf(pieces)
    .filter((part) => !typed.some((other) => isSentenceLike(part, other) && isWrittenOn(part, other)))
    .flat();

/** The same few words can be written in two places by chance. */
const isSentenceLike = (part: Pieces, other: Pieces) => part.length >= 4 && part.length * 2 >= other.length;

function writtenByBoth(own: Pieces, now: Pieces): Pieces {
  const isBeginning = own.every((piece, place) => piece === now[place]);
  if (isBeginning || (isSentenceLike(own, now) && isWrittenOn(own, now))) return now;
  const sentences = sentencesOf(own);
  const added = sentencesOf(now).filter(
    (part) => isBreak(part) || !sentences.some((sentence) => isWrittenOn(part, sentence)),
  );
  if (added.every(isBreak)) return own;
  // Lines that end before the student's words.
  if (isBreak(added.at(-1)!) && !isBreak(own.slice(-1))) return [...added.flat(), ...own];
  // What was added to a line stays in that line.
  const lineEnd = isBreak(own) ? added.findIndex(isBreak) : 0;
  const lineRest = lineEnd < 0 ? added : added.slice(0, lineEnd);
  return [...lineRest.flat(), ...own, ...added.slice(lineRest.length).flat()];
}

/** Whether the longer one is the shorter with more words in it. */
function isWrittenOn(shorter: Pieces, longer: Pieces): boolean {
  const last = shorter.at(-1);
  // Two sentences often end with the same full stop.
  if (shorter.length > 1 && sentenceEnd.test(last!)) return isWrittenOn(shorter.slice(0, -1), longer);
  let found = 0;
  for (const piece of longer) if (piece === shorter[found]) found++;
  return found === shorter.length;
}

const isBreak = ([first]: Pieces) => first?.startsWith('\n') ?? false;

type Pair = readonly [place: number, placeAfter: number];

/**
 * Most sentences of a text that was written anew are in one version only, and cost nothing. Line breaks are all alike:
 * they tell nothing about their lines.
 */
function sameSentences(before: readonly Pieces[], after: readonly Pieces[]): Pair[] {
  const [texts, textsAfter] = [before, after].map((sentences) => sentences.map((sentence) => sentence.join('')));
  const [known, knownAfter] = [new Set(texts), new Set(textsAfter)];
  const placesIn = (texts: readonly string[], others: ReadonlySet<string>) =>
    texts.flatMap((text, place) => (others.has(text) && !text.startsWith('\n') ? [place] : []));
  const [places, placesAfter] = [placesIn(texts!, knownAfter), placesIn(textsAfter!, known)];
  const pairs: Pair[] = [];
  const [common, commonAfter] = [
    places.map((place) => texts![place]!),
    placesAfter.map((place) => textsAfter![place]!),
  ];
  for (const { kind, at, atAfter, length } of stepsBetween(common, commonAfter)) {
    if (kind !== compare.EQUAL) continue;
    for (let step = 0; step < length; step++) pairs.push([places[at + step]!, placesAfter[atAfter + step]!]);
  }
  return pairs;
}

type Words = ReadonlySet<string>;

/** The sentences and line breaks that both versions have, though perhaps with other words in them. */
function pairsOf(before: readonly Pieces[], after: readonly Pieces[]): readonly Pair[] {
  const [words, wordsAfter] = [before, after].map((sentences) => sentences.map(wordsIn));
  const same = sameSentences(before, after);
  const alike = [...withVersions(same, words!, wordsAfter!, areAlike)];
  return [...withVersions(alike, words!, wordsAfter!, areBreaks)];
}

/** These pairs, and between them the versions of one sentence. */
function* withVersions(
  pairs: readonly Pair[],
  before: readonly Words[],
  after: readonly Words[],
  isVersion: (words: Words, others: Words) => boolean,
): Generator<Pair> {
  let [place, placeAfter] = [0, 0];
  for (const [next, nextAfter] of [...pairs, [before.length, after.length] as const]) {
    for (; place < next; place++) {
      const last = Math.min(nextAfter, placeAfter + longestSearch);
      let version = placeAfter;
      while (version < last && !isVersion(before[place]!, after[version]!)) version++;
      if (version === last) continue;
      yield [place, version];
      placeAfter = version + 1;
    }
    if (next < before.length) yield [next, nextAfter];
    [place, placeAfter] = [next + 1, nextAfter + 1];
  }
}

const wordsIn = (sentence: Pieces): Words => new Set(sentence.filter((piece) => !sentenceEnd.test(piece)));

/** Line breaks have no words. */
const areBreaks = (words: Words, others: Words) => words.size === 0 && others.size === 0;

function areAlike(words: Words, others: Words): boolean {
  const [fewer, more] = words.size < others.size ? [words, others] : [others, words];
  let common = 0;
  for (const word of fewer) if (more.has(word)) common++;
  return fewer.size > 0 && common * 2 >= fewer.size;
}

function changesWithin(sentence: Pieces, version: Pieces, start: number): Change[] {
  if (sentence.length + version.length > longestSentence) return changeInOnePlace(sentence, version, start);
  const changes: { start: number; end: number; pieces: string[] }[] = [];
  let isNew = true;
  for (const { kind, at, atAfter, length } of stepsBetween(sentence, version)) {
    if (kind !== compare.EQUAL) {
      if (isNew) changes.push({ start: start + at, end: start + at, pieces: [] });
      const change = changes.at(-1)!;
      if (kind === compare.DELETE) change.end += length;
      else change.pieces.push(...version.slice(atAfter, atAfter + length));
    }
    isNew = kind === compare.EQUAL;
  }
  return changes;
}

function changeInOnePlace(sentence: Pieces, version: Pieces, start: number): Change[] {
  let [head, end, endAfter] = [0, sentence.length, version.length];
  while (head < end && head < endAfter && sentence[head] === version[head]) head++;
  while (end > head && endAfter > head && sentence[end - 1] === version[endAfter - 1])
    [end, endAfter] = [end - 1, endAfter - 1];
  const isSame = head === end && head === endAfter;
  return isSame ? [] : [{ start: start + head, end: start + end, pieces: version.slice(head, endAfter) }];
}

/** How one list becomes the other. Only characters can be compared, so each text stands for one; none is half of one. */
function stepsBetween(before: readonly string[], after: readonly string[]) {
  const codes = new Map<string, string>();
  const encode = (texts: readonly string[]) => {
    for (const text of texts) {
      const place = 0x3400 + codes.size;
      if (!codes.has(text)) codes.set(text, String.fromCharCode(place < 0xd800 ? place : place + 0x800));
    }
    return texts.map((text) => codes.get(text)).join('');
  };
  let [next, nextAfter] = [0, 0];
  return compare(encode(before), encode(after)).map(([kind, { length }]) => {
    const step = { kind, at: next, atAfter: nextAfter, length };
    if (kind !== compare.INSERT) next += length;
    if (kind !== compare.DELETE) nextAfter += length;
    return step;
  });
}

/** Line breaks stand apart from their line. */
function sentencesOf(pieces: Pieces): Pieces[] {
  const sentences: Pieces[] = [];
  let start = 0;
  for (let next = 1; next <= pieces.length; next++) {
    const isEnd = sentenceEnd.test(pieces[next - 1]!) && !isNumbering(pieces, next - 1);
    if (next < pieces.length && !isEnd && !pieces[next]!.startsWith('\n')) continue;
    sentences.push(pieces.slice(start, next));
    start = next;
  }
  return sentences;
}

/** "3." at the beginning of a line is no sentence: two lines with the same number are still two. */
const isNumbering = (pieces: Pieces, at: number) =>
  pieces[at]!.startsWith('.') && /^\d+(?!\w)/.test(pieces[at - 1] ?? '') && (pieces[at - 2] ?? '\n').startsWith('\n');
