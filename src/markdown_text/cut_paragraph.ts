import { TextScan } from './text_scan';
import type { ComponentLists, Found, MarkdownComponent, MarkdownSpan, Nesting } from './types';

/** What stands deeper is shown as plain text. */
const deepest = 100;

export interface CutParagraph {
  readonly spans: readonly MarkdownSpan[];
  readonly questionCount: number;
}

/**
 * Cuts one paragraph into spans. The leftmost construct wins, and of those that begin at one place the first in list
 * order. What no component claims stays as plain text.
 */
export function cutParagraph(text: string, lists: ComponentLists): CutParagraph {
  const cutter = new ParagraphCutter(lists);
  const spans = cutter.cut(text, lists.components, 0, 0);
  return { spans, questionCount: cutter.questionCount };
}

class ParagraphCutter {
  questionCount = 0;
  readonly #lists: ComponentLists;

  constructor(lists: ComponentLists) {
    this.#lists = lists;
  }

  cut(text: string, components: readonly MarkdownComponent[], offset: number, depth: number): MarkdownSpan[] {
    if (text === '') return [];
    if (depth > deepest) return [text];
    const spans: MarkdownSpan[] = [];
    const scan = new TextScan(text);
    const candidates = candidatesOf(components);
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
      const indent = claim.component.isBlock ? indentOf(source) : 0;
      spans.push({ name: claim.component.name, source, offset: offset + at, indent, content: claim.content });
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
    const character = scan.text.charAt(at);
    const nesting = this.#nesting(offset, depth + 1);
    for (const component of components) {
      if (!(isLineStart && component.isBlock) && !component.openings.includes(character)) continue;
      const found = component.read(scan, at, nesting);
      if (found) return { ...found, component };
    }
    return null;
  }

  #nesting(offset: number, depth: number): Nesting {
    const { components, inlineComponents } = this.#lists;
    return {
      inline: (text) => this.cut(text, inlineComponents, offset, depth),
      blocks: (text) => this.cut(text, components, offset, depth),
      nested: (text, list) => ({ text, spans: this.cut(text, this.#lists[list], offset, depth) }),
      countQuestion: () => ++this.questionCount,
    };
  }
}

function indentOf(source: string): number {
  const blanks = /^ */.exec(source)![0].length;
  return blanks < 2 ? 0 : Math.min(blanks, 4);
}

const candidateCache = new WeakMap<readonly MarkdownComponent[], RegExp>();

/** Finds the places where a component of the list may begin. */
function candidatesOf(components: readonly MarkdownComponent[]): RegExp {
  let candidates = candidateCache.get(components);
  if (!candidates) {
    const characters = components.flatMap(({ openings }) => [...openings]).map((character) => `\\${character}`);
    const lineStart = components.some(({ isBlock }) => isBlock) ? '|^' : '';
    candidates = new RegExp(`[${[...new Set(characters)].join('')}]${lineStart}`, 'gm');
    candidateCache.set(components, candidates);
  }
  return candidates;
}
