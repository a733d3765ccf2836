import type { ViewPlace } from '@/markdown_text/selected_text';
import { paragraphNumber } from '../views/span_views';

/** Where the selection begins and ends in a Markdown view; null when nothing in it is selected. */
export function readPlaces(view: Element, selection: Selection | null): { start: ViewPlace; end: ViewPlace } | null {
  if (!selection || selection.isCollapsed || !view.contains(selection.anchorNode)) return null;
  const range = selection.getRangeAt(0);
  // A selection may reach out of the view; what lies in it counts.
  const paragraphs = [...view.children].filter((paragraph) => range.intersectsNode(paragraph));
  const [first, last] = [paragraphs[0], paragraphs.at(-1)];
  if (!first || !last) return null;
  return {
    start: { paragraph: paragraphNumber(first), offset: lengthBefore(first, range.startContainer, range.startOffset) },
    end: { paragraph: paragraphNumber(last), offset: lengthBefore(last, range.endContainer, range.endOffset, true) },
  };
}

/** How many selectable characters of the paragraph stand before a place of the page, which may lie outside of it. */
function lengthBefore(paragraph: Element, container: Node, offset: number, isEnd = false): number {
  if (!paragraph.contains(container)) return isEnd ? Number.POSITIVE_INFINITY : 0;
  const before = document.createRange();
  before.setStart(paragraph, 0);
  before.setEnd(container, offset);
  const count = (node: Node): number => {
    if (!before.intersectsNode(node)) return 0;
    if (node instanceof Text) return node === container ? offset : node.length;
    if (node instanceof Element) {
      // What is embedded counts as one character and is selected whole.
      if (node.hasAttribute('data-embed')) return isEnd || !node.contains(container) ? 1 : 0;
      if (getComputedStyle(node).userSelect === 'none') return 0;
    }
    return [...node.childNodes].reduce((sum, child) => sum + count(child), 0);
  };
  return count(paragraph);
}
