import type { ViewPlace } from '@/markdown_text/selected_text';
import { paragraphNumber } from '../views/span_views';
import { lengthBefore } from '../views/view_points';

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
