import { LaTexFormulaEmbed, LaTexInlineFormulaEmbed } from './embeds';
import { mathmlToLatex } from './mathml_to_latex';

/**
 * Writes into the HTML what its page only showed: formulas, the signs of lists, and cells that reach over others.
 * Nothing leaves the parsed page, which loads and runs nothing.
 */
export function preparePastedHtml(page: Document): void {
  for (const view of page.querySelectorAll<HTMLElement>(formulaViews)) {
    if (view.isConnected) readFormula(page, view);
  }
  for (const block of page.querySelectorAll<HTMLElement>('[style*="mso-list"]')) readWordItem(page, block);
  for (const list of page.querySelectorAll<HTMLOListElement>('ol, ul')) signItems(list);
  for (const table of page.querySelectorAll('table')) spreadCells(table);
}

/** Many pages show a formula as a picture, with its source as the text for the blind, or with a hidden MathML before it. */
const formulaPicture = 'img:is([class*="math"], [src*="tex="], [src*="latex"]):not(:has(math) + *)';
const formulaViews = `.katex, mjx-container, [data-mathml], [data-tex], math, ${formulaPicture}`;

/** Beside the source of a formula lie the many pieces that were drawn. */
function readFormula(page: Document, view: HTMLElement): void {
  const { mathml } = view.dataset;
  const around = mathml ? new DOMParser().parseFromString(mathml, 'text/html') : view;
  const math = view.localName === 'math' ? view : around.querySelector('math');
  const written =
    view.dataset.tex ?? view.getAttribute('alt') ?? view.querySelector('[data-latex]')?.getAttribute('data-latex');
  const latex = written || (math && mathmlToLatex(math));
  if (!latex) {
    // Some renderers draw without any text, and the student would never know that something is missing.
    if (!view.textContent.trim()) view.replaceWith('[公式]');
    return;
  }
  const isBlock = (math ?? view).matches('[display=block], [display=true]') && !view.closest('td, th');
  const formula = page.createElement('span');
  formula.className = isBlock ? LaTexFormulaEmbed.className : LaTexInlineFormulaEmbed.className;
  formula.dataset.value = latex;
  const line = page.createElement('div');
  line.append(formula);
  view.replaceWith(isBlock ? line : formula);
}

/** Word processors write the items of a list as paragraphs, and their signs as text. */
function readWordItem(page: Document, block: HTMLElement): void {
  const style = block.getAttribute('style')!;
  // The editor's own reading of such lists would lose the signs.
  block.setAttribute('style', block.style.cssText);
  const sign = block.querySelector('[style*="mso-list:Ignore" i]');
  if (!sign || !block.matches('p')) return;
  const text = sign.textContent.trim();
  sign.remove();
  const item = page.createElement('li');
  // Bullets are single letters of a font with pictures.
  item.dataset.sign = /^\P{N}$/u.test(text) ? bullet : text;
  const level = Number(/level(\d)/.exec(style)?.[1] ?? 1);
  if (level > 1) item.className = `ql-indent-${level - 1}`;
  item.append(...block.childNodes);
  block.replaceWith(item);
}

export const bullet = '•';

/** Notes the sign that the page showed before each item. The editor's own lists say themselves what they are. */
function signItems(list: HTMLOListElement): void {
  let number = list.start;
  for (const item of list.querySelectorAll<HTMLLIElement>(':scope > li:not([data-list])')) {
    if (item.hasAttribute('value')) number = item.value;
    const look = item.style.listStyleType || list.style.listStyleType || list.type;
    item.dataset.sign = look === 'none' ? '' : list.localName === 'ul' ? bullet : numberSign(number, look);
    number++;
  }
}

function numberSign(number: number, look: string): string {
  if (number < 1 || number > 99) return `${number}.`;
  if (/chinese|ideographic/.test(look)) return `${inChinese(number)}、`;
  let text = String(number);
  if (/alpha|latin|^a$/i.test(look) && number <= 26) text = String.fromCharCode(64 + number);
  if (/roman|^i$/i.test(look)) text = inRoman(number);
  return `${/^(?:lower|[ai]$)/.test(look) ? text.toLowerCase() : text}.`;
}

function inChinese(number: number): string {
  const digits = ['', ...'一二三四五六七八九'];
  const tens = Math.floor(number / 10);
  return `${tens > 1 ? digits[tens] : ''}${tens > 0 ? '十' : ''}${digits[number % 10]}`;
}

function inRoman(number: number): string {
  const strokes = 'I'.repeat(number).replaceAll('IIIII', 'V').replaceAll('VV', 'X');
  return strokes.replaceAll('VIIII', 'IX').replaceAll('IIII', 'IV');
}

/** A merged cell belongs to each of its rows and columns, and says so in each. */
function spreadCells(table: HTMLTableElement): void {
  const rows = [...table.rows];
  for (const [index, row] of rows.entries()) {
    for (let column = 0; column < row.cells.length; column++) {
      const cell = row.cells[column]!;
      const { colSpan, rowSpan } = cell;
      cell.removeAttribute('colspan');
      // Spreadsheets fill the rest of a row with a single empty cell.
      if (cell.nextElementSibling || cell.textContent.trim()) {
        for (let copies = 1; copies < colSpan; copies++) cell.after(cell.cloneNode(true));
      }
      for (const below of rows.slice(index + 1, index + rowSpan)) {
        const copy = cell.cloneNode(true) as HTMLTableCellElement;
        copy.removeAttribute('rowspan');
        below.insertBefore(copy, below.cells[column] ?? null);
      }
    }
    // A table may also only arrange a page.
    if (row.cells.length < 2 || row.querySelector('table, pre')) continue;
    row.dataset.sign = '';
    row.replaceChildren(...row.cells);
  }
}
