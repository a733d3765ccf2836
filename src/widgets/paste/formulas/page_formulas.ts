import { embedClasses } from '@/models/documents/embed_classes';
import type { PageStyles } from '../page_styles';
import { readDrawnFormula } from './drawn_formulas';
import { findSource, formulaText } from './formula_sources';
import { mathmlToLatex } from './mathml_to_latex';
import { readSvgFormula } from './svg_formulas';

/** Puts formulas in the place of what the page drew of them. */
export function readPageFormulas(page: Document, styles: PageStyles): void {
  for (const view of page.querySelectorAll<HTMLElement>(formulaViews)) {
    if (view.isConnected && (!view.matches(mereFormulaText) || formulaText.test(view.getAttribute('alt')!)))
      readFormula(view);
  }
  // From the inside to the outside, as a fraction may hold others.
  const drawn = [...page.querySelectorAll<HTMLElement>('table, [style*="inline-"]')].reverse();
  for (const view of drawn) if (!readScripts(view, styles)) readFraction(view, styles);
  for (const view of page.querySelectorAll<HTMLElement>(
    `:is(sup, sub):has(sup, sub, .${embedClasses['latex-inline']})`,
  )) {
    // A text knows only one height above the line, and one below.
    if (view.isConnected && isShort(view)) view.replaceWith(createFormula(page, readTex(view)));
  }
  for (const view of page.querySelectorAll<HTMLElement>('[style*="border-top"], [style*="overline"]')) {
    if (view.isConnected) readOverline(view, styles);
  }
}

/** Many pages show a formula as a picture, with its source as the text for the blind, or with a hidden MathML before it. */
const formulaPicture = 'img:is([class*="math"], [src*="tex="], [src*="latex"])';
const formulaSource =
  '[role=img][aria-label]:has(.katex), .katex, mjx-container, [data-mathml], [data-tex], [data-latex], math, .ql-formula, ' +
  '.mq-math-mode, .MathJax, .MathJax_CHTML, .MathJax_SVG, :has(+ script[type^="math/tex"])';
const mereFormulaText = `img[alt]:not(${formulaSource}, ${formulaPicture})`;
const hiddenFormula = 'span > math:only-child';
const formulaViews = `${formulaSource}, :is(${formulaPicture}, ${mereFormulaText}):not(:has(> ${hiddenFormula}) + *)`;

/** Beside the source of a formula lie the many pieces that were drawn. */
function readFormula(view: HTMLElement): void {
  const { mathml, tex, latex } = view.dataset;
  const around = mathml ? new DOMParser().parseFromString(mathml, 'text/html') : view;
  const math =
    view.localName === 'math' ? view : (around.querySelector('math') ?? readDrawnFormula(view) ?? readSvgFormula(view));
  const written =
    tex ||
    latex ||
    (view.matches('.ql-formula') && view.dataset.value) ||
    view.getAttribute('alt') ||
    (view.matches('[role=img]') && view.ariaLabel) ||
    view.querySelector<HTMLElement>('[data-latex]')?.dataset.latex ||
    view.querySelector('.mq-selectable')?.textContent ||
    (view.nextElementSibling instanceof HTMLScriptElement && view.nextElementSibling.text);
  const source =
    written || (math && mathmlToLatex(math)) || sourceOfAddress(view.getAttribute('src') ?? '') || readPieces(view);
  if (!source) {
    // Its pieces would read as another number, and of signs that are mere drawings nothing would be left.
    if (view.matches(inPieces) || !view.textContent.trim()) view.replaceWith(createNotice(view));
    return;
  }
  const isBlock =
    (math?.matches('[display=block], [display=true]') ||
      view.matches('[display=true], .katex-display > *') ||
      /^\s*(?:\$\$|\\\[)/.test(source)) &&
    !view.closest('td, th');
  const formula = createFormula(view.ownerDocument, withoutBounds(source), isBlock);
  // Where its picture follows, that alone could be seen.
  const hidden = view.parentElement!;
  const picture = hidden.nextElementSibling;
  if (view.matches(hiddenFormula) && picture instanceof HTMLImageElement && hidden.textContent === view.textContent) {
    picture.remove();
    hidden.replaceWith(formula);
  } else view.replaceWith(formula);
}

const inPieces = '.katex, mjx-container, .MathJax, .MathJax_CHTML, .MathJax_SVG';

/** Where no source is found, only signs that stand in one line can be read. */
function readPieces(view: HTMLElement): string | undefined {
  if (!view.matches(inPieces)) return undefined;
  const drawn = view.querySelector('.katex-html') ?? view;
  const isSign = /^\s*\S\s*$/u.test(drawn.textContent);
  const isRow = view.matches('.katex') || drawn.querySelector('.mrow, .mjx-mrow');
  const isLine = isSign || (isRow && !drawn.querySelector(inSeveralLines));
  return findSource(view) ?? (isLine ? readTex(drawn).replaceAll(notSign, '\\not ') : undefined);
}

const inSeveralLines =
  '.vlist, .llap, svg, :is([class*=frac], [class*=msu], [class*=sqrt], [class*=root], [class*=munder], [class*=mover], [class*=mtable])';

/** Drawn through the next sign, by a font of its own. */
const notSign = '\uE020';

/** As a picture it counts as more than the plain text says. */
function createNotice({ ownerDocument }: HTMLElement): HTMLElement {
  const picture = ownerDocument.createElement('img');
  picture.alt = '[公式]';
  return picture;
}

const withoutBounds = (source: string) =>
  source.trim().replace(/^(?:(\$\$?)(.+)\1|\\\((.+)\\\)|\\\[(.+)\\\])$/s, '$2$3$4');

/** Services that draw formulas are told them in the address of the picture. */
function sourceOfAddress(address: string): string {
  const source = /(?:[?&]tex=|latex\?)([^&]+)/.exec(address)?.[1] ?? '';
  try {
    return decodeURIComponent(source);
  } catch {
    return source;
  }
}

function createFormula(page: Document, source: string, isBlock = false): HTMLElement {
  const formula = page.createElement('span');
  formula.className = embedClasses[isBlock ? 'latex' : 'latex-inline'];
  formula.dataset.value = source;
  if (!isBlock) return formula;
  const line = page.createElement('div');
  line.append(formula);
  return line;
}

/** Behind SO, "2−" above "4" are the charge and an index. Answers whether it is such a pair. */
function readScripts(view: HTMLElement, styles: PageStyles): boolean {
  if (view instanceof HTMLTableElement || !/\d/.test(styles.get(view, 'vertical-align'))) return false;
  const lines = Array.from(view.childNodes, (node) => {
    if (node instanceof HTMLBRElement) return '\n';
    if (!(node instanceof HTMLElement) || !styles.isBlock(node)) return node.textContent!.trim();
    return styles.hasLine(node, 'bottom') || styles.hasLine(node, 'top') ? '' : `${node.textContent.trim()}\n`;
  });
  const [upper, lower, ...others] = lines.join('').trim().split('\n');
  if (others.length > 0 || ![upper, lower].every((text) => /^[\w+−–-]{1,6}$/.test(text ?? ''))) return false;
  const [power, index] = ['sup', 'sub'].map((name) => view.ownerDocument.createElement(name));
  power!.textContent = upper!;
  index!.textContent = lower!;
  // Before a sign, as with ²³⁵₉₂U, the upper one is read first.
  const isBehind = /[\w)\]]$/.test(view.previousSibling?.textContent ?? '');
  view.replaceWith(...(isBehind ? [index!, power!] : [power!, index!]));
  return true;
}

/** Exercise banks write one thing above another, mostly with a line between the two. */
function readFraction(view: HTMLElement, styles: PageStyles): void {
  const text = view.textContent.trim();
  if (text.length > longestFraction || /[。，；：？！]/.test(text)) return;
  const parts = partsOf(view, styles);
  const [upper, lower] = parts;
  if (!upper || !lower || parts.length > 2) return;
  if ([upper, lower].some(({ textContent }) => notDivided.test(textContent.trim()))) return;
  // All other cells with lines around them are those of a table.
  if (styles.hasLine(upper, 'left') || styles.hasLine(lower, 'bottom')) return;
  const isChinese = /\p{Script=Han}/u.test(text);
  const isTable = view instanceof HTMLTableElement;
  const isInSentence = standsInSentence(view, styles);
  const hasLine = styles.hasLine(upper, 'bottom') || styles.hasLine(lower, 'top');
  // Some banks say only in their own styles that a table has a line.
  const mayHaveLine = isTable && isInSentence && !isChinese;
  if (hasLine ? isChinese && !isInSentence && text.length > 12 : !mayHaveLine) return;
  // Two results, one below the other, are a table like any other.
  if (isTable && !isInSentence && !styles.get(view, 'display').startsWith('inline') && !isWholeAnswer(view)) return;
  const [above, below] = [upper, lower].map((part) => readTex(part).trim());
  const hasTwoLines = styles.hasLine(upper, 'bottom') && styles.hasLine(lower, 'top');
  // Behind a substance, they are the "=" of its reaction, with the conditions above and below.
  if (hasTwoLines && (isChinese || /[△Δ]/.test(text)) && /[A-Za-z\d)↑↓]\s*$/.test(lastTextBefore(view)?.data ?? '')) {
    view.replaceWith(createFormula(view.ownerDocument, `\\xlongequal[${below}]{${above}}`));
  } else if (above && below) view.replaceWith(createFormula(view.ownerDocument, `\\frac{${above}}{${below}}`));
}

const longestFraction = 100;

/** Pages also set the day of a notice above its month, the end of a lesson below its start, and prices below each other. */
const notDivided = /[:¥￥]|\d月|(?<![\d.])0\d|(?:19|20)\d\d[-./](?:0\d|1[0-2])$/;

/** Without its line, "√2x" would be another number, and the complement of a set the set itself. */
function readOverline(view: HTMLElement, styles: PageStyles): void {
  const text = readTex(view).trim();
  const hasLine = styles.hasLine(view, 'top') && !styles.hasLine(view, 'bottom') && !styles.hasLine(view, 'left');
  const isOverlined = hasLine || styles.get(view, 'text-decoration-line').includes('overline');
  if (!isOverlined || styles.isBlock(view) || !text || !isShort(view)) return;
  const sign = lastTextBefore(view);
  const isRoot = sign?.data.trimEnd().endsWith('√');
  // Above words, a line is mere decoration, as above a total. Behind a point it marks the digits that repeat.
  const isTotal = hasLine && /^[\d.,]+$/.test(text) && !/\.\d*$/.test(sign?.data ?? '');
  if (!isRoot && (isTotal || /\p{Script=Han}/u.test(text))) return;
  if (isRoot) sign!.data = sign!.data.trimEnd().slice(0, -1);
  view.replaceWith(createFormula(view.ownerDocument, `\\${isRoot ? 'sqrt' : 'overline'}{${text}}`));
}

/** Longer than this, it is no part of a formula. */
const isShort = ({ textContent }: Element) => textContent.length <= 40;

function lastTextBefore(view: Element): Text | null {
  const around = view.parentElement;
  let node: Node | null = view.previousSibling;
  if (!node && around?.localName === 'span') return lastTextBefore(around);
  while (node && !(node instanceof Text)) node = node.lastChild;
  return node;
}

/** The only cells of the rows, or the lines of a box. */
function partsOf(view: HTMLElement, styles: PageStyles): HTMLElement[] {
  if (!(view instanceof HTMLTableElement)) return linesOfBox(view, styles);
  return view.querySelector('tr > :nth-child(2)') ? [] : [...view.querySelectorAll<HTMLElement>('td, th')];
}

/** The lines, where a box holds nothing else. */
export function linesOfBox(box: HTMLElement, styles: PageStyles): HTMLElement[] {
  const isSeen = (node: Node) =>
    node instanceof HTMLElement
      ? !styles.isUnseen(node) && (node.textContent.trim() || (node.textContent && styles.hasLine(node, 'top')))
      : node.textContent!.trim();
  const parts = [...box.childNodes].filter(isSeen);
  const areLines = styles.flowOf(box) === 'column';
  const isLine = (part: Node) => part instanceof HTMLElement && (areLines || styles.isBlock(part));
  return parts.every(isLine) ? (parts as HTMLElement[]) : [];
}

/** Whether words stand in the same line. */
function standsInSentence(view: HTMLElement, styles: PageStyles): boolean {
  const isBeside = (node: Node | null) =>
    node instanceof Text
      ? node.data.trim() !== ''
      : node instanceof HTMLElement && node.localName !== 'br' && !styles.isBlock(node);
  if (isBeside(view.previousSibling) || isBeside(view.nextSibling)) return true;
  const around = view.parentElement;
  return around !== null && !styles.isBlock(around) && standsInSentence(around, styles);
}

/** An answer to choose may be nothing but a fraction. */
const isWholeAnswer = (view: HTMLElement) =>
  view.closest('li, label, button, [class*=option]')?.textContent.trim() === view.textContent.trim();

function readTex(node: Node): string {
  if (node instanceof Text) {
    return node.data
      .replace(/\s+/g, ' ')
      .replace(/[%#&$_{}]/g, '\\$&')
      .replace(/\p{Script=Han}+/gu, '\\text{$&}');
  }
  if (!(node instanceof HTMLElement)) return '';
  if (node.className === embedClasses['latex-inline']) return node.dataset.value!;
  if (node instanceof HTMLImageElement) return node.alt;
  const text = Array.from(node.childNodes, readTex).join('');
  return node.localName === 'sup' ? `^{${text}}` : node.localName === 'sub' ? `_{${text}}` : text;
}
