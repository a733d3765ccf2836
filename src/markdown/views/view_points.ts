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

/** The character of the paragraph before which as many others stand, or its last one. */
export function characterAt(paragraph: Element, before: number): Range {
  const character = document.createRange();
  character.selectNodeContents(paragraph);
  let left = before;
  const find = (node: Node): boolean => {
    const size = node instanceof Text ? node.length : isEmbed(node) ? 1 : null;
    if (size === null) return !isSkipped(node) && [...node.childNodes].some(find);
    if (size === 0) return false;
    character.selectNode(node);
    if (node instanceof Text) {
      const start = Math.min(left, size - 1);
      character.setStart(node, start);
      character.setEnd(node, start + 1);
    }
    left -= size;
    return left < 0;
  };
  find(paragraph);
  return character;
}

const isEmbed = (node: Node) => node instanceof Element && node.hasAttribute('data-embed');

export function isSkipped(node: Node): boolean {
  if (!(node instanceof Element)) return false;
  // WebKit knows only its own name.
  const { userSelect, webkitUserSelect } = getComputedStyle(node);
  return (userSelect ?? webkitUserSelect) === 'none';
}
