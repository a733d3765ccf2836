import type { TextScan } from './text_scan';

/** The numbers of a text's items, by the place behind their tags. */
const numbers = new WeakMap<TextScan, ReadonlyMap<number, string>>();

const listTag = /<(?:(\/)?(ol|ul)(?:\s[^<>\n]*?)?|li(?:\s[^<>\n]*)?)>/gi;

/** What an item of "<ol>" counts, told by the place behind its tag. Null in a list without numbers. */
export function numberOfItem(scan: TextScan, place: number): string | null {
  let known = numbers.get(scan);
  if (!known) {
    known = countItems(scan.text);
    numbers.set(scan, known);
  }
  return known.get(place) ?? null;
}

function countItems(text: string): Map<number, string> {
  const found = new Map<number, string>();
  /** The last number in each of the lists that are open; a list without numbers has none. */
  const lists: (number | null)[] = [];
  for (const { 0: tag, 1: isEnd, 2: list, index } of text.matchAll(listTag)) {
    if (isEnd) lists.pop();
    else if (list) lists.push(/^ol$/i.test(list) ? Number(/\sstart="?(\d{1,6})/i.exec(tag)?.[1] ?? 1) - 1 : null);
    else {
      const last = lists.at(-1) ?? null;
      if (last === null) continue;
      lists[lists.length - 1] = last + 1;
      found.set(index + tag.length, String(last + 1));
    }
  }
  return found;
}
