/**
 * The first `length` UTF-16 units of a text, one less where the cut would halve a character. The ending stands for what
 * was cut off.
 */
export function cutText(text: string, length: number, ending = ''): string {
  if (length <= 0) return '';
  if (text.length <= length) return text;
  return text.slice(0, isLeadingHalf(text.charCodeAt(length - 1)) ? length - 1 : length) + ending;
}

/** The text from `start` on, beginning one unit later where `start` lies inside a character. */
export function cutTextStart(text: string, start: number): string {
  const inside = start > 0 && isLeadingHalf(text.charCodeAt(start - 1));
  return text.slice(inside ? start + 1 : Math.max(0, start));
}

/**
 * The first `count` signs as a reader sees them, each whole, however many characters it is made of. The ending is as
 * above.
 */
export function cutSigns(text: string, count: number, ending = ''): string {
  let place = 0;
  for (const { index } of signs.segment(text)) {
    if (place++ === count) return text.slice(0, index) + ending;
  }
  return text;
}

/** Not negative, and always the same for the same text. */
export function hashOf(text: string): number {
  let hash = 0;
  for (let index = 0; index < text.length; index++) hash = (Math.imul(hash, 31) + text.charCodeAt(index)) >>> 0;
  return hash;
}

const signs = new Intl.Segmenter('zh', { granularity: 'grapheme' });

const isLeadingHalf = (unit: number) => unit >= 0xd800 && unit <= 0xdbff;
