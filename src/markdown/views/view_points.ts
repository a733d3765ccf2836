/** How many selectable characters of the paragraph stand before a place of the page, which may lie outside of it. */
export function lengthBefore(paragraph: Element, container: Node, offset: number, isEnd = false): number {
  if (!paragraph.contains(container)) return isEnd ? Number.POSITIVE_INFINITY : 0;
  const before = document.createRange();
  before.setStart(paragraph, 0);
  before.setEnd(container, offset);
  const count = (node: Node): number => {
    if (!before.intersectsNode(node)) return 0;
    if (node instanceof Text) return node === container ? offset : node.length;
    // What is embedded counts as one character and is selected whole.
    if (isEmbed(node)) return isEnd || !node.contains(container) ? 1 : 0;
    return isSkipped(node) ? 0 : [...node.childNodes].reduce((sum, child) => sum + count(child), 0);
  };
  return count(paragraph);
}

/** The place of the page before which as many selectable characters of the paragraph stand, or the paragraph's end. */
export function pointAt(paragraph: Element, length: number): Range {
  const point = document.createRange();
  let left = length;
  const find = (node: Node): boolean => {
    const size = node instanceof Text ? node.length : isEmbed(node) ? 1 : null;
    if (size === null) return !isSkipped(node) && [...node.childNodes].some(find);
    if (left > size) {
      left -= size;
      return false;
    }
    if (node instanceof Text) point.setStart(node, left);
    else point.selectNode(node);
    return true;
  };
  if (!find(paragraph)) {
    point.selectNodeContents(paragraph);
    point.collapse(false);
  }
  return point;
}

const isEmbed = (node: Node) => node instanceof Element && node.hasAttribute('data-embed');
const isSkipped = (node: Node) => node instanceof Element && getComputedStyle(node).userSelect === 'none';
