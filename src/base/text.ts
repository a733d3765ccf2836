/** The first `length` UTF-16 units of a text, one less where the cut would halve a character. */
export function cutText(text: string, length: number): string {
  if (length <= 0) return '';
  if (text.length <= length) return text;
  return text.slice(0, isLeadingHalf(text.charCodeAt(length - 1)) ? length - 1 : length);
}

/** The text from `start` on, beginning one unit later where `start` lies inside a character. */
export function cutTextStart(text: string, start: number): string {
  const inside = start > 0 && isLeadingHalf(text.charCodeAt(start - 1));
  return text.slice(inside ? start + 1 : Math.max(0, start));
}

const isLeadingHalf = (unit: number) => unit >= 0xd800 && unit <= 0xdbff;
