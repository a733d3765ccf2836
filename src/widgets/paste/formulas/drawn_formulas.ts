import { create, joined, wideSpace } from './mathml_elements';

/**
 * Some pages draw each sign of a formula by their style sheet, and a copy of them holds no text. Its elements still name
 * every part as MathML does, and their classes the signs. Null for a formula with parts that are not known here.
 */
export function readDrawnFormula(view: Element): HTMLElement | null {
  const math = view.querySelector('mjx-math');
  return math && !math.querySelector(unknown) ? create('math', ...readParts(math)) : null;
}

const unknown = 'mjx-merror, mjx-mmultiscripts, mjx-mglyph, mjx-semantics';

const readParts = (node: Element): HTMLElement[] => [...node.children].flatMap(readPart);
const readWhole = (node: Element) => joined(readPart(node));

function readPart(node: Element): HTMLElement[] {
  const name = node.localName.slice('mjx-'.length);
  switch (name) {
    case 'mi':
    case 'mn':
    case 'mo':
    case 'mtext':
    case 'ms':
      return [readSign(node, name)];
    case 'mspace':
      return isWide(node as HTMLElement) ? [wideSpace()] : [];
    case 'mfrac': {
      const fraction = create(name, ...placesOf(node));
      if (node.querySelector(':scope > [atop=true]')) fraction.setAttribute('linethickness', '0');
      return [fraction];
    }
    case 'msqrt':
    case 'mroot':
      return [create(name, ...placesOf(node).reverse())];
    case 'msub':
    case 'msup':
    case 'msubsup':
    case 'munder':
    case 'mover':
    case 'munderover':
      return [readScripts(node, name)];
    case 'mtable':
      return readTable(node);
    case 'menclose': {
      const box = create(name, ...readParts(node));
      const isStruck = node.querySelector(':scope > :not(mjx-box)');
      box.setAttribute('notation', isStruck ? 'updiagonalstrike' : 'box');
      return [box];
    }
    case 'mrow':
      return [create(name, ...readParts(node))];
    // They keep room, or draw the sign of a root.
    case 'mphantom':
    case 'surd':
      return [];
    default:
      return readParts(node);
  }
}

/** What stands above, below and within a part, in the order of the page. Around it lie boxes that only arrange it. */
const placesOf = (node: Element): HTMLElement[] =>
  [...node.children].flatMap((child) => {
    if (/^mjx-(?:num|den|base|over|under|root|sqrt)$/.test(child.localName)) return [joined(readParts(child))];
    return /^mjx-(?:frac|dbox|dtable|row|box|munder)$/.test(child.localName) ? placesOf(child) : [];
  });

function readScripts(node: Element, name: string): HTMLElement {
  const scripts = node.querySelector(':scope > mjx-script');
  if (scripts) {
    // The upper one comes first.
    const parts = [...scripts.children].filter(({ localName }) => localName !== 'mjx-spacer').reverse();
    return create(name, readWhole(node.firstElementChild!), ...parts.map(readWhole));
  }
  const places = placesOf(node);
  const above = name === 'munder' ? [] : [places.shift()!];
  return create(name, ...places, ...above);
}

function readTable(node: Element): HTMLElement[] {
  const rows = [...node.querySelectorAll(':scope > mjx-table > mjx-itable > *')];
  // The numbers of equations stand in a table of their own.
  const labels = node.querySelectorAll(':scope > mjx-labels > mjx-itable > *');
  const cells = rows.map((row, index) => {
    const label = labels[index] ? readParts(labels[index]) : [];
    const parts = Array.from(row.children, readParts);
    if (label.length > 0) parts.at(-1)?.push(wideSpace(), ...label);
    return parts;
  });
  if (cells.length === 1 && cells[0]!.length === 1) return cells[0]![0]!;
  const table = create('mtable', ...cells.map((row) => create('mtr', ...row.map((cell) => create('mtd', ...cell)))));
  const columns = Array.from(
    rows[0]?.children ?? [],
    (cell) => /left|right/.exec((cell as HTMLElement).style.textAlign)?.[0] ?? 'center',
  );
  table.setAttribute('columnalign', columns.join(' '));
  const lines = rows
    .slice(1)
    .map(({ firstElementChild: cell }) => (cell as HTMLElement).style.borderTopStyle || 'none');
  table.setAttribute('rowlines', lines.join(' '));
  return [table];
}

const looks = {
  'mjx-ds': 'double-struck',
  'mjx-cal': 'script',
  'mjx-sc': 'script',
  'mjx-b mjx-i': 'bold-italic',
  'mjx-b': 'bold',
  'mjx-n': 'normal',
};

function readSign(node: Element, name: string): HTMLElement {
  const text = textOf(node);
  if (/\p{Script=Han}/u.test(text)) return create('mtext', text);
  const [, look] = Object.entries(looks).find(([classes]) => node.className.includes(classes)) ?? [];
  const isLetter = name === 'mi' && look !== undefined;
  const sign = create(name, isLetter ? text.normalize('NFKC') : text);
  if (isLetter) sign.setAttribute('mathvariant', look);
  const hasGrown = !node.matches('.mjx-n') || node.querySelector('mjx-stretchy-v');
  if (name === 'mo' && text && !hasGrown) sign.setAttribute('stretchy', 'false');
  return sign;
}

const textOf = (node: Element) =>
  Array.from(node.querySelectorAll('mjx-c, mjx-utext, mjx-stretchy-h, mjx-stretchy-v'), signOf).join('');

/** Its place in Unicode is the name of its class: "mjx-c2B" is "+". */
function signOf(drawn: Element): string {
  const code = /\bmjx-c([\dA-F]+)\b/.exec(drawn.className)?.[1];
  if (!code) return drawn.localName === 'mjx-utext' ? drawn.textContent : '';
  // A line above or below is a dash that has grown.
  return code === '2013' && drawn.localName === 'mjx-stretchy-h'
    ? '‾'
    : String.fromCodePoint(Number.parseInt(code, 16));
}

const isWide = ({ style: { width } }: HTMLElement) => Number.parseFloat(width) >= (width.endsWith('px') ? 14 : 1);
