import type { AttributeMap } from 'quill-delta';
import { highlight } from '@/models/documents/highlight';
import type { Blanks } from './line_writer';
import { type PageStyles, pixelsOf } from './page_styles';
import { isSymbolFont } from './symbol_fonts';

/** How a page shows the words within an element. */
export interface TextLook {
  readonly attributes: AttributeMap;
  readonly blanks: Blanks;
  /** The font where its letters draw other signs, or "". */
  readonly font: string;
}

const tags: Readonly<Record<string, AttributeMap>> = {
  b: { bold: true },
  strong: { bold: true },
  i: { italic: true },
  em: { italic: true },
  u: { underline: true },
  ins: { underline: true },
  s: { strike: true },
  strike: { strike: true },
  del: { strike: true },
  sub: { script: 'sub' },
  sup: { script: 'super' },
  mark: { background: highlight },
};

/** The look of what stands in an element, whose surroundings look like `outer`. */
export function lookOf(element: HTMLElement, outer: TextLook, styles: PageStyles): TextLook {
  const isInCode = element.localName === 'code' && !element.closest('pre');
  const own: AttributeMap = { ...tags[element.localName], ...(isInCode && { code: true }) };
  if (element.localName === 'a') {
    const address = element.dataset.address ?? element.getAttribute('href');
    if (address) own.link = address;
  }
  const size = /\bql-size-(\w+)/.exec(element.className)?.[1];
  if (size) own.size = size;
  const isStyled = element.hasAttribute('style') || styles.hasRules;
  if (isStyled) Object.assign(own, styledLook(element, styles));
  // The small end of "95/100" or "9.5" is no power, and neither is the sign of a price.
  if (own.script && /^\s*(?:[/.]\d|[¥￥$€%]\s*$)/.test(element.textContent)) own.script = false;
  const isSame = Object.entries(own).every(([name, value]) => (outer.attributes[name] ?? false) === value);
  const attributes = isSame ? outer.attributes : withoutFalse({ ...outer.attributes, ...own });
  const blanks = element.localName === 'pre' ? 'all' : isStyled ? blanksOf(element, styles) : undefined;
  return { attributes, blanks: blanks ?? outer.blanks, font: fontOf(element) ?? outer.font };
}

/** False for a look that ends here. */
function styledLook(element: HTMLElement, styles: PageStyles): AttributeMap {
  const look: AttributeMap = {};
  const weight = styles.get(element, 'font-weight');
  if (weight) look.bold = /^bold|^[7-9]/.test(weight);
  const slope = styles.get(element, 'font-style');
  if (slope) look.italic = /^(?:italic|oblique)/.test(slope);
  const lines = styles.get(element, 'text-decoration-line');
  if (lines.includes('line-through')) look.strike = true;
  const hasLineBelow = styles.hasLine(element, 'bottom') && !styles.hasLine(element, 'top') && !styles.isBlock(element);
  if ((lines.includes('underline') || hasLineBelow) && !element.closest('a')) look.underline = true;
  // The dots below the characters that an exercise asks for, also as word processors write them.
  const hasDots = /\b(?:dot|circle|sesame)\b/.test(styles.get(element, 'text-emphasis-style'));
  if (hasDots || /text-emphasize: *[a-z]/i.test(element.getAttribute('style') ?? '')) look.underline = true;
  const script = scriptOf(element, styles);
  if (script) look.script = script;
  for (const [name, property] of [
    ['color', 'color'],
    ['background', 'background-color'],
  ] as const) {
    const color = styles.get(element, property);
    // Black on white is how the page looked that a text comes from; in the dark theme it could not be read.
    if (color) look[name] = !isColorless(color) && asHex(color);
  }
  return look;
}

/** Some pages set a power by its size and its place alone. */
function scriptOf(element: HTMLElement, styles: PageStyles): 'sub' | 'super' | null {
  const place = styles.get(element, 'vertical-align');
  if (place === 'sub' || place === 'super') return place;
  if (!styles.get(element, 'font-size') || !/^[-+−\dn]{1,4}$/.test(element.textContent.trim())) return null;
  if (isWholeBlock(element, styles)) return null;
  const beside = element.previousSibling ?? element.nextSibling;
  const sizeBeside = styles.sizeOf(beside instanceof HTMLElement ? beside : element.parentElement);
  const size = styles.sizeOf(element);
  const isMoved = styles.get(element, 'position') === 'relative';
  const height = pixelsOf(place, size) || (isMoved && movedUp(element, size, styles)) || 0;
  // Pages also move ordinary numbers a little, or align them within their line.
  if (height) return Math.abs(height) < 0.15 * sizeBeside ? null : height > 0 ? 'super' : 'sub';
  const isBehindSign = /[\p{Script=Latin}\p{Script=Greek}\d)\]]$/u.test(element.previousSibling?.textContent ?? '');
  if (!isBehindSign || size > 0.9 * sizeBeside) return null;
  return place.endsWith('top') ? 'super' : place.endsWith('bottom') ? 'sub' : null;
}

const movedUp = (element: HTMLElement, size: number, styles: PageStyles) =>
  pixelsOf(styles.get(element, 'bottom'), size) || -pixelsOf(styles.get(element, 'top'), size);

/** In the cells of a spreadsheet, all numbers stand at the bottom. */
function isWholeBlock(element: HTMLElement, styles: PageStyles): boolean {
  if (styles.isBlock(element)) return true;
  const isAlone = [element.previousSibling, element.nextSibling].every((beside) => !beside?.textContent?.trim());
  return isAlone && isWholeBlock(element.parentElement!, styles);
}

const withoutFalse = (look: AttributeMap) => Object.fromEntries(Object.entries(look).filter(([, value]) => value));

const asHex = (color: string) =>
  color.startsWith('rgb(')
    ? `#${partsOf(color)
        .map((part) => Math.round(part).toString(16).padStart(2, '0'))
        .join('')}`
    : color;

const partsOf = (color: string) => color.match(/[\d.]+/g)?.map(Number) ?? [];

function isColorless(color: string): boolean {
  const [red, green, blue, opacity = 1] = partsOf(color);
  if (red === undefined || green === undefined || blue === undefined)
    return /^(?:black|white|windowtext|transparent|inherit|initial|unset|currentcolor)$|^var\(/i.test(color);
  return opacity === 0 || Math.max(red, green, blue) - Math.min(red, green, blue) < 16;
}

function blanksOf(element: HTMLElement, styles: PageStyles): Blanks | undefined {
  const look = styles.get(element, 'white-space-collapse') || styles.get(element, 'white-space');
  if (!look) return undefined;
  if (/^(?:pre-line|preserve-breaks)$/.test(look)) return 'lines';
  return /^(?:pre|break-spaces)/.test(look) ? 'all' : 'folded';
}

function fontOf(element: HTMLElement): string | undefined {
  const style = element.getAttribute('style') ?? '';
  const named =
    /mso-symbol-font-family: *([^;]+)/i.exec(style)?.[1] ??
    (style.includes('mso-') ? undefined : element.style.fontFamily || element.getAttribute('face'));
  if (!named) return undefined;
  const font = named.split(',')[0]!.replace(/["']/g, '').trim();
  return isSymbolFont(font) ? font : '';
}
