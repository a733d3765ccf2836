import { ListNumbers } from '@/models/list_numbers';
import type { PageStyles } from './page_styles';

export const bullet = '•';
export const tick = '☑';
export const noTick = '☐';

/** The sign that the page showed before each item. */
export function itemSigns(list: HTMLElement, styles: PageStyles): Map<HTMLLIElement, string> {
  const signs = new Map<HTMLLIElement, string>();
  const step = list.hasAttribute('reversed') ? -1 : 1;
  let number = list instanceof HTMLOListElement ? list.start : 1;
  if (step < 0 && !list.hasAttribute('start')) number = list.querySelectorAll(':scope > li').length;
  const first = number;
  const ownNumbers = new ListNumbers();
  for (const item of list.children) {
    if (!(item instanceof HTMLLIElement)) continue;
    if (item.hasAttribute('value')) number = item.value;
    const look =
      styles.get(item, 'list-style-type') || styles.get(list, 'list-style-type') || (list.getAttribute('type') ?? '');
    const kind = ownKinds[item.dataset.list ?? ''];
    if (kind) {
      const depth = indentOf(item);
      const ownNumber = ownNumbers.next(depth) + (depth === 0 ? first - 1 : 0);
      const ownLook = look && look !== 'none' ? look : ownLooks[depth % ownLooks.length]!;
      signs.set(item, kind === 'ordered' ? numberSign(ownNumber, ownLook) : bullet);
      ownNumbers.pass({ list: kind }, depth);
      continue;
    }
    signs.set(item, signOf(list, number, look));
    number += step;
  }
  return signs;
}

/** Editors have items of all kinds and depths in one list, and draw their signs themselves. */
const ownKinds: Readonly<Record<string, 'ordered' | 'bullet'>> = {
  ordered: 'ordered',
  number: 'ordered',
  bullet: 'bullet',
  checked: 'bullet',
  unchecked: 'bullet',
  done: 'bullet',
  todo: 'bullet',
};
const ownLooks = ['decimal', 'lower-alpha', 'lower-roman'];

/** How much further in than its list an editor has set a line. */
export const indentOf = ({ className }: HTMLElement) => Number(/\bql-indent-(\d)\b/.exec(className)?.[1] ?? 0);

function signOf(list: HTMLElement, number: number, look: string): string {
  if (look === 'none') return '';
  if (list.localName === 'ol' && !/^(?:disc|circle|square)$/.test(look)) return numberSign(number, look);
  return /^decimal|alpha|latin|roman|chinese|ideographic/.test(look) ? numberSign(number, look) : bullet;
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
  const ones = ['', 'I', 'II', 'III', 'IV', 'V', 'VI', 'VII', 'VIII', 'IX'];
  const tens = ['', 'X', 'XX', 'XXX', 'XL', 'L', 'LX', 'LXX', 'LXXX', 'XC'];
  return `${tens[Math.floor(number / 10)]}${ones[number % 10]}`;
}

/** Whether an item is done or still to be done, if it is one of those. */
export function readTask(item: HTMLLIElement): string | null {
  const boxes = item.querySelectorAll<HTMLElement>('input[type=checkbox], [role=checkbox]');
  const [box] = boxes;
  // Several are the options of a question.
  const isOwn = boxes.length === 1 && box!.closest('li') === item && !wordsBefore(box!, item);
  const state =
    item.dataset.list ??
    item.dataset.checked ??
    (item.matches('[role=checkbox]') ? item.ariaChecked : null) ??
    item.parentElement!.dataset.checked ??
    (isOwn ? String(box!.matches('[checked], [aria-checked=true]')) : '');
  return /^(?:checked|done|true)$/.test(state) ? tick : /^(?:unchecked|todo|false)$/.test(state) ? noTick : null;
}

function wordsBefore(place: Node, around: Element): string {
  const before = new Range();
  before.setStart(around, 0);
  before.setEndBefore(place);
  return before.toString().trim();
}

interface WordItem {
  readonly sign: string;
  readonly depth: number;
}

/** Word processors write the items of a list as paragraphs, and their signs as text. */
export function readWordItem(block: HTMLElement): WordItem | null {
  const style = block.getAttribute('style') ?? '';
  if (!style.includes('mso-list')) return null;
  const sign = block.querySelector('[style*="mso-list:Ignore" i]');
  if (!sign) return null;
  const text = sign.textContent.trim();
  if (block.localName !== 'p') {
    // A heading keeps its number as text.
    sign.textContent = text.replace(/[!-~]$/, '$& ');
    return null;
  }
  sign.remove();
  const level = Number(/level(\d)/.exec(style)?.[1] ?? 1);
  // Bullets are single letters of a font with pictures.
  return { sign: /^\P{N}$/u.test(text) ? bullet : text, depth: level - 1 };
}
