/** How the elements of a pasted page look, by their own styles and by those that its head names. */
export class PageStyles {
  /** What the rules say of an element. Written into it, they would cost it what only word processors understand. */
  readonly #ruled = new Map<Element, Map<string, string>>();

  constructor(page: Document) {
    const heads = Array.from(page.querySelectorAll('style'), ({ textContent }) => textContent);
    if (heads.length === 0) return;
    const sheet = new CSSStyleSheet();
    sheet.replaceSync(heads.join('\n').replace(/<!--|-->/g, ''));
    for (const rule of sheet.cssRules) if (rule instanceof CSSStyleRule) this.#apply(rule, page);
  }

  get hasRules(): boolean {
    return this.#ruled.size > 0;
  }

  get(element: HTMLElement, name: string): string {
    return element.style.getPropertyValue(name) || this.#ruled.get(element)?.get(name) || '';
  }

  /** How large the signs of an element are, in pixels. */
  sizeOf(element: HTMLElement | null): number {
    if (!element) return usualSize;
    const size = this.get(element, 'font-size');
    const around = size === 'medium' ? usualSize : this.sizeOf(element.parentElement);
    return pixelsOf(size, around) || around;
  }

  isUnseen(element: HTMLElement): boolean {
    if (element.hidden || this.get(element, 'display') === 'none') return true;
    if (/^(?:hidden|collapse)$/.test(this.get(element, 'visibility'))) return true;
    if (/mso-hide: *all/i.test(element.getAttribute('style') ?? '')) return true;
    if (this.#hasNoSize(element)) return true;
    // Words for those who have the page read out to them stand a second time on it.
    return this.get(element, 'position') === 'absolute' && /^rect\([01]/.test(this.get(element, 'clip'));
  }

  /** Some pages put words between those of an exercise that only a copy shows. */
  #hasNoSize(element: HTMLElement): boolean {
    const isZero = (name: string) => /^0(?:px|pt|em|%)?$/.test(this.get(element, name));
    // Around boxes in a row, the size only takes the blanks between them away.
    if (isZero('font-size')) return element.childElementCount === 0;
    return this.get(element, 'overflow-x') === 'hidden' && (isZero('width') || isZero('height'));
  }

  /** Whether the element begins and ends its own lines. */
  isBlock(element: HTMLElement): boolean {
    const display = this.get(element, 'display');
    if (/^(?:left|right)$/.test(this.get(element, 'float'))) return true;
    if (/^(?:inline|contents|ruby|table-cell)/.test(display)) return false;
    return /^(?:block|flex|grid|flow-root|list-item|table)/.test(display) || blocks.test(element.localName);
  }

  /** Whether the element is a box within a line, and may hold lines itself. */
  isBox(element: HTMLElement): boolean {
    return this.get(element, 'display').startsWith('inline-') && element.childElementCount > 0;
  }

  /** How the element arranges its parts, where these have places of their own instead of following each other. */
  flowOf(element: HTMLElement): 'row' | 'column' | null {
    const [, way] = /^(?:inline-)?(flex|grid)/.exec(this.get(element, 'display')) ?? [];
    if (!way) return null;
    return way === 'grid' || this.get(element, 'flex-direction').startsWith('column') ? 'column' : 'row';
  }

  /** "" where a part stands at the left again within what doesn't. */
  alignmentOf(element: HTMLElement): string | undefined {
    const own = /\bql-align-(\w+)/.exec(element.className)?.[1];
    const align = own ?? (this.get(element, 'text-align') || (element.getAttribute('align') ?? ''));
    if (element.localName === 'center' || align.endsWith('center')) return 'center';
    if (/^(?:left|start)$/.test(align)) return '';
    return /^(?:right|justify)$/.test(align) ? align : undefined;
  }

  /** Whether a paragraph begins further in, by at least the width of a sign. */
  isIndented(element: HTMLElement): boolean {
    const [, length, unit] = /^([\d.]+)(r?em|p[xt])$/.exec(this.get(element, 'text-indent')) ?? [];
    return /^(?:p|div)$/.test(element.localName) && Number(length) >= (unit?.startsWith('p') ? 10 : 1);
  }

  /** Options often stand side by side without any blank between them. */
  isApartFromPrevious(element: HTMLElement): boolean {
    const previous = element.previousSibling;
    return previous instanceof HTMLElement && this.#hasWidth(previous) && this.#hasWidth(element);
  }

  hasLine(element: HTMLElement, side: 'top' | 'bottom' | 'left'): boolean {
    const look = this.get(element, `border-${side}-style`);
    if (look === '' || look === 'none' || /^0(?:px|pt)?$/.test(this.get(element, `border-${side}-width`))) return false;
    return !/^transparent$|^rgba\(.*, 0\)$/.test(this.get(element, `border-${side}-color`));
  }

  #hasWidth(element: HTMLElement): boolean {
    const display = this.get(element, 'display');
    if (display === 'table-cell') return true;
    return /^inline-/.test(display) && widths.some((name) => /[1-9]/.test(this.get(element, name)));
  }

  #apply({ style, selectorText }: CSSStyleRule, page: Document): void {
    const values = heeded.map((name) => [name, style.getPropertyValue(name)] as const).filter(([, value]) => value);
    if (values.length === 0) return;
    for (const element of page.body.querySelectorAll(selectorText)) {
      const ruled = this.#ruled.get(element) ?? new Map<string, string>();
      for (const [name, value] of values) ruled.set(name, value);
      this.#ruled.set(element, ruled);
    }
  }
}

const usualSize = 16;

/** A length beside signs of this size; 0 for a word. */
export function pixelsOf(length: string, size: number): number {
  const [, number, unit] = /^(-?[\d.]+)(px|pt|r?em|%)$/.exec(length) ?? [];
  const units: Readonly<Record<string, number>> = { px: 1, pt: 4 / 3, rem: usualSize, em: size, '%': size / 100 };
  return unit ? Number(number) * units[unit]! : 0;
}

/** Of the rules for a whole page, only what changes the meaning of a text. */
const heeded = [
  'display',
  'visibility',
  'vertical-align',
  'font-size',
  'text-decoration-line',
  'font-weight',
  'font-style',
];

const widths = ['width', 'min-width', 'margin-left', 'margin-right', 'padding-left', 'padding-right'];

const blocks =
  /^(?:address|article|aside|blockquote|body|caption|center|d[dlt]|details|dialog|div|fieldset|fig(?:caption|ure)|footer|form|h[1-6]|header|hgroup|legend|li|main|menu|nav|ol|p|pre|search|section|summary|table|tbody|td|tfoot|th|thead|tr|ul)$/;
