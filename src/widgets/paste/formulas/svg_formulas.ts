/*
 * Rebuilds MathML from a formula drawn as SVG, going by the data-mml-node names on its groups. The
 * search starts at the group named math; without one, or with a part that cannot be rebuilt, the
 * answer is null. Otherwise readParts and readPart call each other down the tree, stepping over
 * groups without a name. The drawing is read and left unchanged.
 */
import { create, joined, wideSpace } from './mathml_elements';

/** The same renderers may draw a formula as a picture, whose groups still have the names of its parts. */
export function readSvgFormula(view: Element): HTMLElement | null {
  const math = view.querySelector('svg [data-mml-node=math]');
  return math && !math.querySelector(unknown) ? create('math', ...readParts(math)) : null;
}

/**
 * One of these anywhere inside refuses the whole formula, so that readFormula goes on to its other
 * sources. The default case of readPart would flatten them instead.
 */
const unknown = '[data-mml-node=merror], [data-mml-node=mmultiscripts], [data-mml-node=menclose]';

const nameOf = (node: Element) => node.getAttribute('data-mml-node');

/**
 * Gives the nearest named groups below a node: an unnamed wrapper is replaced by what it holds, a
 * named one is not entered.
 */
const partsOf = (node: Element): Element[] =>
  [...node.children].flatMap((child) => (nameOf(child) ? [child] : partsOf(child)));

const readParts = (node: Element): HTMLElement[] => partsOf(node).flatMap(readPart);
const readWhole = (node: Element) => joined(readPart(node));

function readPart(node: Element): HTMLElement[] {
  const name = nameOf(node)!;
  const parts = () => partsOf(node).map(readWhole);
  switch (name) {
    case 'mi':
    case 'mn':
    case 'mo':
    case 'mtext':
    case 'ms':
      return [readSign(node, name)];
    case 'mfrac': {
      const fraction = create(name, ...parts());
      // The line is a rect directly in the group. One further down belongs to an inner fraction
      // and must not count.
      if (!node.querySelector(':scope > rect')) fraction.setAttribute('linethickness', '0');
      return [fraction];
    }
    case 'msqrt':
    case 'mroot': {
      // Behind what stands in the root follow its degree and its sign.
      const [inner, degree] = node.children;
      // With partsOf, "x+1" under the root would fall into three parts, and "+" would pass for the
      // degree.
      const root = joined(readParts(inner!));
      return [name === 'msqrt' ? create(name, root) : create(name, root, readWhole(degree!))];
    }
    case 'msubsup':
    case 'munderover': {
      // Beside a sign the upper one comes first, else the lower one.
      const [base, ...scripts] = partsOf(node);
      // Heights grow upwards here: of "translate(500,413)" and "translate(500,-247)" the second
      // comes first, as the lower script, which MathML wants before the upper one.
      scripts.sort((one, other) => heightOf(one) - heightOf(other));
      return [create(name, ...[base!, ...scripts].map(readWhole))];
    }
    case 'msub':
    case 'msup':
    case 'munder':
    case 'mover':
    case 'mrow':
    case 'mtr':
    case 'mlabeledtr':
      return [create(name.replace('labeled', ''), ...parts())];
    case 'mtd':
      return [create(name, ...readParts(node))];
    case 'mtable':
      return readTable(partsOf(node));
    default:
      return readParts(node);
  }
}

const heightOf = (part: Element) => Number(/,([-\d.]+)/.exec(part.getAttribute('transform') ?? '')?.[1]);

function readTable(parts: readonly Element[]): HTMLElement[] {
  // The cut below counts rows, so it holds only while each number comes after the last row.
  const rows = parts.filter((part) => nameOf(part) !== 'mtd');
  // The numbers of equations stand behind the rows.
  const numbers = parts.slice(rows.length).flatMap((number) => [wideSpace(), ...readParts(number)]);
  const isEquation = rows.length === 1 && partsOf(rows[0]!).length === 1;
  return [
    ...(isEquation ? readParts(partsOf(rows[0]!)[0]!) : [create('mtable', ...rows.flatMap(readPart))]),
    ...numbers,
  ];
}

/**
 * MathML slants a single letter in mi by itself, so a plain one must be marked as normal.
 */
const looks: readonly [letters: RegExp, look: string][] = [
  [/^[A-Za-z]$/, 'normal'],
  [/^[\u{1D400}-\u{1D433}]$/u, 'bold'],
  [/^[\u{1D468}-\u{1D49B}]$/u, 'bold-italic'],
];

function readSign(node: Element, name: string): HTMLElement {
  const drawn = Array.from(node.querySelectorAll('[data-c]:not([data-c] *), text'), signOf);
  // One that has grown is put together of several pieces.
  const text = node.querySelector('svg') ? (grown[drawn[0]!] ?? drawn[0]!) : drawn.join('');
  if (/\p{Script=Han}/u.test(text)) return create('mtext', text);
  const sign = create(name, text);
  const look = name === 'mi' && looks.find(([letters]) => letters.test(text));
  if (look) sign.setAttribute('mathvariant', look[1]);
  if (name === 'mo' && text && nameOf(node.parentElement!) !== 'mrow') sign.setAttribute('stretchy', 'false');
  return sign;
}

const signOf = (piece: Element) =>
  piece.localName === 'text'
    ? piece.textContent
    : String.fromCodePoint(Number.parseInt(piece.getAttribute('data-c')!, 16));

/**
 * The first piece alone names a grown sign: "⎛" gives "(". A piece not listed stands for itself.
 */
const grown: Readonly<Record<string, string>> = {
  '⎧': '{',
  '⎫': '}',
  '⎛': '(',
  '⎞': ')',
  '⎡': '[',
  '⎤': ']',
  '–': '‾',
  '\uE150': '⏞',
  '\uE152': '⏟',
};
