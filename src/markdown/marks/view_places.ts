import type { ViewPlace } from '@/markdown_text/selected_text';
import { paragraphNumber } from '../views/span_views';
import { isSkipped, lengthBefore } from '../views/view_points';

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

/** Whether words outside of the view are selected, too. Three clicks select up to the first of them. */
export function isMoreSelected(view: Element, selection: Selection): boolean {
  const range = selection.getRangeAt(0);
  const texts = document.createTreeWalker(range.commonAncestorContainer, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) {
    const text = texts.currentNode as Text;
    if (view.contains(text) || !range.intersectsNode(text) || text.data.trim() === '') continue;
    const isOnlyReached = text === range.endContainer && range.endOffset === 0;
    if (!isOnlyReached && !isSkipped(text.parentElement!)) return true;
  }
  return false;
}
