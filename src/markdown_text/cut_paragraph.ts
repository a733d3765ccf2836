import { namesTag } from './html_tags';
import { TextScan } from './text_scan';
import type { ComponentLists, Found, MarkdownComponent, MarkdownSpan, Nesting, SpanContent } from './types';

/** What stands deeper is shown as plain text. */
const deepest = 100;

export interface CutParagraph {
  readonly spans: readonly MarkdownSpan[];
  readonly questionCount: number;
  /** The list items at its end in which the next paragraph may go on. */
  readonly openItems: readonly ListPlace[];
}

/** How far an item is indented: in blanks, and in levels as a reader sees them. */
interface ListPlace {
  readonly blanks: number;
  readonly level: number;
}

/**
 * Cuts one paragraph into spans. The leftmost construct wins, and of those that begin at one place the first in list
 * order. What no component claims stays as plain text.
 */
export function cutParagraph(text: string, lists: ComponentLists, openItems: readonly ListPlace[] = []): CutParagraph {
  const cutter = new ParagraphCutter(lists, openItems);
  const spans = cutter.cut(text, lists.components, 0, 0);
  return { spans, questionCount: cutter.questionCount, openItems: cutter.openItems };
}

class ParagraphCutter {
  questionCount = 0;
  openItems: readonly ListPlace[];
  readonly #lists: ComponentLists;

  constructor(lists: ComponentLists, openItems: readonly ListPlace[]) {
    this.#lists = lists;
    this.openItems = openItems;
  }

  cut(text: string, components: readonly MarkdownComponent[], offset: number, depth: number): MarkdownSpan[] {
    if (text === '') return [];
    if (depth > deepest) return [text];
    const spans: MarkdownSpan[] = [];
    const scan = new TextScan(text);
    const candidates = beginningsOf(components).places;
    let rest = 0;
    let position = 0;
    while (true) {
      candidates.lastIndex = position;
      const at = candidates.exec(text)?.index;
      if (at === undefined) break;
      const claim = this.#claim(scan, at, components, offset + at, depth);
      if (!claim) {
        position = at + 1;
        continue;
      }
      if (at > rest) spans.push(text.slice(rest, at));
      const source = text.slice(at, claim.end);
      const level = claim.component.isBlock ? this.#levelOf(source, claim.content) : 0;
      spans.push({ name: claim.component.name, source, offset: offset + at, level, content: claim.content });
      rest = claim.end;
      position = claim.end;
    }
    if (rest < text.length) spans.push(text.slice(rest));
    return spans;
  }

  #claim(
    scan: TextScan,
    at: number,
    components: readonly MarkdownComponent[],
    offset: number,
    depth: number,
  ): (Found & { component: MarkdownComponent }) | null {
    const isLineStart = at === 0 || scan.text.charCodeAt(at - 1) === 10;
    const nesting = this.#nesting(offset, depth + 1);
    for (const component of beginningWith(scan.text.charAt(at), isLineStart, components)) {
      const found = component.read(scan, at, nesting);
      if (found) return { ...found, component };
    }
    return null;
  }

  /** Models indent by two, three or four blanks, so only the items above tell the level. */
  #levelOf(source: string, { kind }: SpanContent): number {
    const blanks = blanksBefore(source);
    // One blank more or less makes no new level.
    const outer = blanks < 2 ? [] : this.openItems.filter((item) => item.blanks < blanks - 1);
    const level = blanks < 2 ? 0 : Math.min((outer.at(-1)?.level ?? 0) + 1, deepestLevel);
    if (kind === 'listItem' || kind === 'choice') this.openItems = [...outer, { blanks, level }];
    return level;
  }

  #nesting(offset: number, depth: number): Nesting {
    const { components, inlineComponents } = this.#lists;
    return {
      inline: (text) => this.cut(text, inlineComponents, offset, depth),
      blocks: (text) => this.#cutApart(text, components, offset, depth),
      nested: (text, list) => ({
        text,
        spans: namesTag(text) ? [text] : this.#cutApart(text, this.#lists[list], offset, depth),
      }),
      countQuestion: () => ++this.questionCount,
    };
  }

  /** A text of its own: its lists continue none of those around it. */
  #cutApart(...text: Parameters<ParagraphCutter['cut']>): MarkdownSpan[] {
    const { openItems } = this;
    this.openItems = [];
    const spans = this.cut(...text);
    this.openItems = openItems;
    return spans;
  }
}

const deepestLevel = 8;

/** A tab is as wide as four. */
export const blanksBefore = (source: string): number => /^[ \t]*/.exec(source)![0].replaceAll('\t', '    ').length;

interface Beginnings {
  /** Finds the places where a component of the list may begin. */
  readonly places: RegExp;
  readonly characters: string;
  /** Those that may begin with a character, in a line and at its start. */
  readonly components: Map<string, readonly MarkdownComponent[]>;
}

const knownBeginnings = new WeakMap<readonly MarkdownComponent[], Beginnings>();

function beginningsOf(list: readonly MarkdownComponent[]): Beginnings {
  let beginnings = knownBeginnings.get(list);
  if (!beginnings) {
    const characters = [...new Set(list.flatMap(({ openings }) => [...openings]))].join('');
    const lineStart = list.some(({ isBlock }) => isBlock) ? '|^' : '';
    const places = new RegExp(`[${characters.replace(/./g, '\\$&')}]${lineStart}`, 'gm');
    beginnings = { places, characters, components: new Map() };
    knownBeginnings.set(list, beginnings);
  }
  return beginnings;
}

function beginningWith(
  character: string,
  isLineStart: boolean,
  list: readonly MarkdownComponent[],
): readonly MarkdownComponent[] {
  const { characters, components } = beginningsOf(list);
  const opening = characters.includes(character) ? character : '';
  const key = isLineStart ? `line ${opening}` : opening;
  let found = components.get(key);
  if (!found) {
    const isOpened = ({ openings }: MarkdownComponent) => opening !== '' && openings.includes(opening);
    found = list.filter((component) => (isLineStart && component.isBlock) || isOpened(component));
    components.set(key, found);
  }
  return found;
}
