import { changesBetween, joinVersions, type Pieces, withClosingMarks, wordsAndSigns } from '@/base/text_versions';
import { annotatedLists } from './component_lists';
import { readLiterals } from './literals';
import { MarkdownOperation } from './markup_format';
import { type ParsedMarkdown, parseMarkdown } from './parsed_markdown';
import { shownUnits, unitName } from './shown_units';
import type { TextRange } from './types';

interface Mark {
  /** As `shownUnits` names it. */
  readonly name: string;
}

/** What stands in the note at the beginning or the end of a mark's passage. A question has no sign at its end. */
interface Sign {
  readonly mark: Mark;
  readonly source: string;
  readonly isEnd: boolean;
  /** Its place in the text without signs. */
  readonly at: number;
}

interface Version {
  readonly text: string;
  readonly signs: readonly Sign[];
}

/** The words that a question was asked about, by its id. Its mark tells only where they begin. */
export type QuestionPassages = ReadonlyMap<string, string>;

const mostVersions = 20;

/**
 * The Markdown of a note without the signs of its marks. While it is written on, each mark stays with its passage, and
 * ends with it.
 */
export class MarkedText {
  #version: Version;
  /** What the student composes replaces this one, however often it changes until then. */
  #composedIn: Version | null = null;
  /** What an undo may bring back: the versions from before a passage became shorter. */
  #earlier: readonly Version[] = [];
  #isShortening = false;
  #parsed: ParsedMarkdown | null = null;

  constructor(markdown: string | Version, passages: QuestionPassages = new Map()) {
    this.#version = typeof markdown === 'string' ? readSigns(markdown, passages) : markdown;
  }

  get text(): string {
    return this.#version.text;
  }

  /** Takes the text as it was changed in one place; `cursor` stands behind the change. */
  change(text: string, cursor: number): void {
    const before = this.#composedIn ?? this.#version;
    const known = this.#earlier.find((version) => version.text === text);
    this.#version = known ?? { text, signs: moveSigns(before.signs, [findChange(before.text, text, cursor)]) };
    const isShortening = !known && markedLength(this.#version) < markedLength(before);
    if (isShortening && !this.#isShortening) this.#earlier = [before, ...this.#earlier].slice(0, mostVersions);
    this.#isShortening = isShortening;
  }

  startComposing(): void {
    this.#composedIn = this.#version;
  }

  endComposing(): void {
    this.#composedIn = null;
  }

  /** The text with its marks, without those that would no longer be read as marks where they stand. */
  get markdown(): string {
    const { text, signs } = this.#version;
    if (signs.length === 0) return text;
    const markdown = withSigns(text, signs);
    this.#parsed = parseMarkdown(markdown, annotatedLists, { before: this.#parsed });
    const shown = new Set(shownUnits(this.#parsed));
    const readable = signs.filter(({ mark }) => shown.has(mark.name));
    return readable.length === signs.length ? markdown : withSigns(text, readable);
  }

  /** The place in the text for one in the Markdown. */
  toText(offset: number): number {
    let passed = 0;
    for (const { source, at } of this.#version.signs) {
      if (offset < at + passed) break;
      if (offset < at + passed + source.length) return at;
      passed += source.length;
    }
    return offset - passed;
  }

  /** The place in the Markdown for one in the text. */
  toMarkdown(offset: number): number {
    return this.#version.signs.reduce((sum, { source, at }) => (at <= offset ? sum + source.length : sum), offset);
  }
}

/**
 * The student's own version of a text, joined with all that the note has got since it had `before`: words, and marks
 * around its passages. The marks that the note has lost since are gone.
 */
export function joinMarkdown(own: string, before: string, now: string): string {
  if (own === before) return now;
  if (now === before || now === own) return own;
  const read = (markdown: string) => {
    const { text, signs } = readSigns(markdown, new Map());
    return { signs, pieces: piecesOf(text), names: new Set(signs.map(({ mark }) => mark.name)) };
  };
  const versions = { own: read(own), before: read(before), now: read(now) };
  const joined = joinVersions(versions.own.pieces, versions.before.pieces, versions.now.pieces);
  const had = ({ mark }: Sign) => versions.before.names.has(mark.name);
  const kept = versions.own.signs.filter((sign) => !had(sign) || versions.now.names.has(sign.mark.name));
  const added = versions.now.signs.filter((sign) => !had(sign) && !versions.own.names.has(sign.mark.name));
  const signs = [...carrySigns(kept, versions.own.pieces, joined), ...carrySigns(added, versions.now.pieces, joined)];
  // Where several stand in one place, they stay in the order of the note.
  const order = new Map(
    versions.now.signs.map(({ source, mark, isEnd }, place) => [`${mark.name} ${isEnd} ${source}`, place]),
  );
  const placeOf = ({ source, mark, isEnd }: Sign) => order.get(`${mark.name} ${isEnd} ${source}`) ?? order.size;
  signs.sort((one, other) => one.at - other.at || placeOf(one) - placeOf(other));
  return new MarkedText({ text: joined.join(''), signs }).markdown;
}

/** A passage whose sentence was torn apart is found by its words, if these stand in both texts only once. */
function carrySigns(signs: readonly Sign[], before: Pieces, after: Pieces): readonly Sign[] {
  const [textBefore, text] = [before.join(''), after.join('')];
  const changes = replacementsBetween(before, after);
  const moved = signs.map((sign) => ({ ...sign, at: movePlace(sign.at, sign.isEnd, changes) }));
  const wordsOf = (mark: Mark, version: readonly Sign[], text: string) =>
    text.slice(...version.filter((sign) => sign.mark === mark).map(({ at }) => at));
  const found = moved.map((sign) => {
    const words = wordsOf(sign.mark, signs, textBefore);
    const place = onlyPlaceOf(words, text);
    const isTorn =
      place !== null && wordsOf(sign.mark, moved, text) !== words && onlyPlaceOf(words, textBefore) !== null;
    return isTorn ? { ...sign, at: sign.isEnd ? place + words.length : place } : sign;
  });
  return withoutEnded(found);
}

function onlyPlaceOf(words: string, text: string): number | null {
  const place = text.indexOf(words);
  return place >= 0 && place === text.lastIndexOf(words) ? place : null;
}

/** Where a stretch of a text stands once that has become another one. */
export function followRange(range: TextRange, before: string, now: string): TextRange {
  if (now === before) return range;
  const changes = replacementsBetween(piecesOf(before), piecesOf(now));
  return { start: movePlace(range.start, false, changes), end: movePlace(range.end, true, changes) };
}

/** Formulas, words and numbers change only as a whole, or joining two versions of one would break it. */
function piecesOf(text: string): Pieces {
  const pieces: string[] = [];
  let taken = 0;
  const addUpTo = (end: number) => {
    for (const piece of wordsAndSigns(text.slice(taken, end))) pieces.push(piece);
  };
  for (const { at, end } of readLiterals(text)) {
    if (at < taken) continue;
    addUpTo(at);
    pieces.push(text.slice(at, end));
    taken = end;
  }
  addUpTo(text.length);
  return withClosingMarks(pieces);
}

const marks =
  /hp\^h-(?<start>\d+)\^|hs\^h-(?<end>\d+)\^|q\^(?<question>\d+)\^|(?<prefix>==(?<kind>idea|flashcard|association)\|\|\|)(?<passage>[^|=]+)(?<suffix>(?:\|\|\|(?<id>[^=]+))?==)/g;

function readSigns(markdown: string, passages: QuestionPassages): Version {
  const signs: Sign[] = [];
  const highlights = new Map<string, Mark>();
  const questions: { mark: Mark; at: number; passage: string | undefined }[] = [];
  const shown = new Set(/q\^\d+\^/.test(markdown) ? shownUnits(parseMarkdown(markdown, annotatedLists)) : []);
  let text = '';
  let taken = 0;
  const add = (mark: Mark, source: string, isEnd = false) => signs.push({ mark, source, isEnd, at: text.length });
  for (const { 0: found, index, groups } of markdown.matchAll(marks)) {
    const { start, end, question, prefix, kind, passage, suffix, id = '' } = groups!;
    text += markdown.slice(taken, index);
    taken = index + found.length;
    if (start) {
      const mark = { name: unitName(MarkdownOperation.highlight, start) };
      highlights.set(start, mark);
      add(mark, found);
    } else if (end) {
      const mark = highlights.get(end);
      highlights.delete(end);
      if (mark) add(mark, found, true);
      else text += found;
    } else if (question) {
      const mark = { name: unitName(MarkdownOperation.question, question) };
      if (shown.has(mark.name)) {
        questions.push({ mark, at: text.length, passage: passages.get(question) });
        add(mark, found);
      } else {
        // A square that the student wrote, in a formula, in code or at the end of a line.
        text += found;
      }
    } else {
      const mark = { name: unitName(kind!, id) };
      add(mark, prefix!);
      text += passage;
      add(mark, suffix!, true);
    }
  }
  text += markdown.slice(taken);
  for (const { mark, at, passage } of questions) {
    const isKnown = passage && text.startsWith(passage, at);
    const lineEnd = text.indexOf('\n', at);
    const end = isKnown ? at + passage.length : lineEnd < 0 ? text.length : lineEnd;
    signs.push({ mark, source: '', isEnd: true, at: end });
  }
  return { text, signs: withoutEnded(signs.sort((one, other) => one.at - other.at)) };
}

function lengthsOf(signs: readonly Sign[]): Map<Mark, number> {
  const lengths = new Map<Mark, number>();
  for (const { mark, isEnd, at } of signs) lengths.set(mark, (lengths.get(mark) ?? 0) + (isEnd ? at : -at));
  return lengths;
}

const markedLength = ({ signs }: Version) => [...lengthsOf(signs).values()].reduce((sum, length) => sum + length, 0);

function withoutEnded(signs: readonly Sign[]): Sign[] {
  const lengths = lengthsOf(signs);
  return signs.filter(({ mark }) => lengths.get(mark)! > 0);
}

function withSigns(text: string, signs: readonly Sign[]): string {
  let taken = 0;
  const pieces = signs.map(({ source, at }) => {
    const piece = text.slice(taken, at) + source;
    taken = at;
    return piece;
  });
  return pieces.join('') + text.slice(taken);
}

/** A stretch of a text that was replaced, and how long its replacement is. */
interface Replacement {
  readonly start: number;
  readonly end: number;
  readonly length: number;
}

/** The changes by their places in the text, not among its pieces. */
function replacementsBetween(before: Pieces, after: Pieces): Replacement[] {
  let [passed, place] = [0, 0];
  const placeOf = (count: number) => {
    while (passed < count) place += before[passed++]!.length;
    return place;
  };
  return changesBetween(before, after).map(({ start, end, pieces: added }) => ({
    start: placeOf(start),
    end: placeOf(end),
    length: added.join('').length,
  }));
}

const moveSigns = (signs: readonly Sign[], changes: readonly Replacement[]): readonly Sign[] =>
  withoutEnded(signs.map((sign) => ({ ...sign, at: movePlace(sign.at, sign.isEnd, changes) })));

/**
 * Where a passage then begins or ends. What is written right beside it is no part of it; what takes the place of its
 * beginning, end or whole is.
 */
function movePlace(at: number, isEnd: boolean, changes: readonly Replacement[]): number {
  let shift = 0;
  for (const { start, end, length } of changes) {
    if (at < start) break;
    // Another change may begin where one before the passage ends.
    if (isEnd ? at <= end : at < end) {
      const isReplaced = end > start && at === (isEnd ? end : start);
      return shift + (isReplaced === isEnd ? start + length : start);
    }
    shift += length - (end - start);
  }
  return at + shift;
}

/** Which stretch was replaced. Where several could have been, the cursor tells. */
function findChange(before: string, after: string, cursor: number): Replacement {
  const shorter = Math.min(before.length, after.length);
  let head = 0;
  while (head < shorter && before.charCodeAt(head) === after.charCodeAt(head)) head++;
  let tail = 0;
  const [last, lastAfter] = [before.length - 1, after.length - 1];
  while (tail < shorter && before.charCodeAt(last - tail) === after.charCodeAt(lastAfter - tail)) tail++;
  if (head + tail > shorter) tail = Math.min(tail, Math.max(shorter - head, after.length - cursor));
  const start = Math.min(head, shorter - tail);
  return { start, end: before.length - tail, length: after.length - tail - start };
}
