/*
 * Finds formulas in the comments of a page and puts them into the page as elements that
 * readPageFormulas can read, so it has to run before that. Each comment is parsed as a small
 * document of its own. A field formula is tried first and ends the work on its comment. Otherwise
 * math elements are taken as they are, while m:omath ones are rebuilt as MathML by readParts and
 * readPart, which call each other down the tree.
 */
import { functionNames } from '@/markdown_text/named_characters';
import { withUsualSigns } from '../printed_signs';
import { readFieldFormula } from './field_formulas';
import { create, joined } from './mathml_elements';

/**
 * Word processors write a formula into a comment that only they understand, and show all others a picture of it. Puts
 * the formula in the place of both, as other pages write it.
 */
export function readWordFormulas(page: Document): void {
  // All comments are gathered before the first is replaced, as a walker cannot go on from a node
  // that has left the page.
  const comments = page.createTreeWalker(page.body, NodeFilter.SHOW_COMMENT);
  const sources: Comment[] = [];
  while (comments.nextNode()) {
    const comment = comments.currentNode as Comment;
    if (/<(?:m:omath|(?:mml:)?math)\b|field-begin/i.test(comment.data)) sources.push(comment);
  }
  for (const comment of sources) {
    // Without the condition around it, the markup is parsed as elements, and without its prefix
    // "mml:math" becomes a real math element.
    const html = comment.data.replace(/^\[if[^>]*\]>|<!\[endif\]$/g, '').replace(/<(\/?)mml:/gi, '<$1');
    const { body } = new DOMParser().parseFromString(html, 'text/html');
    for (const script of body.querySelectorAll(':is(sup, sub):not(m\\:omath *)'))
      script.replaceWith(`\\s\\${script.localName === 'sup' ? 'up' : 'do'}(${script.textContent})`);
    const field = readFieldFormula(body.textContent);
    if (field) {
      const formula = create('span');
      formula.dataset.tex = field;
      comment.replaceWith(/^[①-⑳]$/.test(field) ? field : formula);
      continue;
    }
    const formulas = [...body.querySelectorAll('math, m\\:omath')].map((formula) =>
      formula.localName === 'math' ? formula : create('math', ...readParts(formula)),
    );
    // Where no text was found, the comment stays, and with it the picture, which is then all that
    // shows the formula.
    if (!formulas.some(({ textContent }) => textContent.trim())) continue;
    if (body.querySelector('m\\:omathpara')) for (const formula of formulas) formula.setAttribute('display', 'block');
    // This has to come first: once replaced, the comment has no next sibling from which to find
    // the picture.
    removePicture(comment);
    comment.replaceWith(...formulas);
  }
}

/** It stands between "[if !msEquation]" and "[endif]". */
function removePicture({ nextSibling }: Comment): void {
  if (!(nextSibling instanceof Comment && isStart(nextSibling))) return;
  const picture = new Range();
  picture.setStartBefore(nextSibling);
  let depth = 0;
  for (let node: ChildNode | null = nextSibling; node; node = node.nextSibling) {
    // Conditions may be nested: start, start, image, end, end counts 1, 2, 2, 1, 0, and the range
    // closes at 0. If the last end is not among the siblings, nothing is deleted.
    if (node instanceof Comment) depth += isStart(node) ? 1 : /^(?:<!)?\[endif\]/.test(node.data) ? -1 : 0;
    if (depth > 0) continue;
    picture.setEndAfter(node);
    picture.deleteContents();
    return;
  }
}

const isStart = ({ data }: Comment) => /^\[if !/.test(data);

/** The elements that say what belongs to a formula. Between them stand others, which only set its look. */
const partsOf = (node: Element): Element[] =>
  [...node.children].flatMap((child) => (child.localName.startsWith('m:') ? [child] : partsOf(child)));

const readParts = (node: Element): HTMLElement[] => partsOf(node).flatMap(readPart);

/**
 * The names are in small letters because the HTML parser lowers them: "m:sSub" arrives as
 * "m:ssub".
 */
function readPart(node: Element): HTMLElement[] {
  const parts = partsOf(node);
  const named = (name: string) => parts.filter(({ localName }) => localName === `m:${name}`);
  // A part that is absent still gives one element, so the places of the others in msubsup or
  // munderover do not shift.
  const read = (name: string) => joined(named(name).flatMap(readParts));
  const properties = parts.find(({ localName }) => localName.endsWith('pr'));
  const property = (name: string) => properties?.querySelector(`m\\:${name}`)?.getAttribute('m:val');
  // Only an absent property brings the usual sign. One that is set but empty stays empty, as for a
  // brace that is open to the right.
  const sign = (name: string, usual: string) => create('mo', property(name) ?? usual);
  const besides = property('pos') === 'top' ? 'mover' : 'munder';
  switch (node.localName.slice(2)) {
    case 'r':
      return readSigns(node, properties?.querySelector('m\\:nor, m\\:sty[m\\:val=p]') != null);
    case 'f': {
      if (property('type') === 'lin') return [read('num'), create('mo', '/'), read('den')];
      const fraction = create('mfrac', read('num'), read('den'));
      if (property('type') === 'noBar') fraction.setAttribute('linethickness', '0');
      return [fraction];
    }
    case 'ssub':
      return [create('msub', read('e'), read('sub'))];
    case 'ssup':
      return [create('msup', read('e'), read('sup'))];
    case 'ssubsup':
      return [create('msubsup', read('e'), read('sub'), read('sup'))];
    case 'spre':
      // These scripts stand before their base, so they hang on an empty mrow: ²³⁵₉₂U becomes that
      // mrow with 92 and 235, then U.
      return [create('msubsup', create('mrow'), read('sub'), read('sup')), read('e')];
    case 'rad': {
      const degree = read('deg');
      // A degree may be there and yet be empty, so its text decides, not its presence.
      return [degree.textContent ? create('mroot', read('e'), degree) : create('msqrt', read('e'))];
    }
    case 'nary':
      return [create('munderover', sign('chr', '∫'), read('sub'), read('sup')), read('e')];
    case 'd': {
      // The separator goes before each part but the first: a and b with no properties give
      // "(a|b)".
      const inner = named('e').flatMap((part, index) => [...(index ? [sign('sepchr', '|')] : []), ...readParts(part)]);
      return [create('mrow', sign('begchr', '('), ...inner, sign('endchr', ')'))];
    }
    case 'limlow':
      return [create('munder', read('e'), read('lim'))];
    case 'limupp':
      return [create('mover', read('e'), read('lim'))];
    case 'acc':
      return [create('mover', read('e'), sign('chr', '^'))];
    case 'bar':
      return [create(besides, read('e'), create('mo', '‾'))];
    case 'groupchr':
      return [create(besides, read('e'), sign('chr', '⏟'))];
    case 'eqarr':
      return [create('mtable', ...named('e').map((line) => create('mtr', create('mtd', ...readParts(line)))))];
    case 'm':
      return [create('mtable', ...named('mr').map((row) => create('mtr', ...partsOf(row).map(readCell))))];
    default:
      // Properties were read above and must not show up as text. Any other element gives way to
      // its contents.
      return node === properties || node.localName.endsWith('pr') ? [] : readParts(node);
  }
}

const readCell = (cell: Element) => create('mtd', ...readParts(cell));

/** Letters are quantities, each on its own, unless they are a name or stand upright. "&" only sets equations in line. */
function readSigns({ textContent }: Element, isUpright: boolean): HTMLElement[] {
  const text = withUsualSigns(textContent);
  // "3.14xy&=" falls into 3.14, xy and "=", with blanks and "&" dropped. Then xy becomes two mi,
  // or a single one if upright.
  return (text.match(/\d[\d.]*|[A-Za-z]+|\p{Script=Han}+|[^\s&]/gu) ?? []).flatMap((sign) => {
    if (/\p{Script=Han}/u.test(sign)) return create('mtext', sign);
    if (/\d/.test(sign)) return create('mn', sign);
    if (!/[A-Za-z]/.test(sign)) return create('mo', sign);
    return isUpright || functionNames.test(sign)
      ? create('mi', sign)
      : Array.from(sign, (letter) => create('mi', letter));
  });
}
