/**
 * The first `length` UTF-16 units of a text, one less where the cut would halve a character. The ending stands for what
 * was cut off.
 */
export function cutText(text: string, length: number, ending = ''): string {
  if (length <= 0) return '';
  if (text.length <= length) return text;
  const cut = text.slice(0, isLeadingHalf(text.charCodeAt(length - 1)) ? length - 1 : length);
  return ending ? withoutLooseEnd(cut) + ending : cut;
}

/** Before an ellipsis stand neither other dots nor the number of an item that was cut off: "4....". */
export const withoutLooseEnd = (text: string): string =>
  text.replace(/(?:(?:^|\s)\d{1,3}[.)、]|[.\s])\s*$/, '').trimEnd();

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
  signs ??= new Intl.Segmenter('zh', { granularity: 'grapheme' });
  let place = 0;
  for (const { index } of signs.segment(text)) {
    if (place++ === count) return text.slice(0, index) + ending;
  }
  return text;
}

/** What a student has typed as a name: without blanks around it, and without signs that nobody sees. */
export function visibleText(typed: string): string {
  return typed.replace(invisibleSigns, '$1').trim();
}

/** What a search looks for. Letters and digits are plain ones, with which `holdsTerm` and `patternOf` find both kinds. */
export function searchedText(typed: string): string {
  return plainWidth(visibleText(typed));
}

/** Whether a student would take two names for one. What is stored may hold invisible signs. */
export function isSameName(one: string, other: string): boolean {
  return searchedText(one).toLowerCase() === searchedText(other).toLowerCase();
}

/** A Chinese keyboard can write Latin letters and digits as wide as Chinese signs. The text keeps its length. */
export function plainWidth(text: string): string {
  return text.replace(/[０-９Ａ-Ｚａ-ｚ]/g, (sign) => String.fromCharCode(sign.charCodeAt(0) - widening));
}

export function fullWidth(text: string): string {
  return text.replace(/[0-9A-Za-z]/g, (sign) => String.fromCharCode(sign.charCodeAt(0) + widening));
}

/** Not negative, and always the same for the same text. */
export function hashOf(text: string): number {
  let hash = 0;
  for (let index = 0; index < text.length; index++) hash = (Math.imul(hash, 31) + text.charCodeAt(index)) >>> 0;
  return hash;
}

const widening = 0xfee0;

/** They come along with what is pasted from a chat. Those within an emoji, in the group, make it what it is. */
const invisibleSigns =
  /(\p{Extended_Pictographic}(?:\p{Emoji_Modifier}|[\uFE0F\u{E0020}-\u{E007F}]|\u200D(?=\p{Extended_Pictographic}))*|\uFE0F(?=\u20E3))|\p{Default_Ignorable_Code_Point}|[^\P{Cc}\s]/gu;

/** Made when it is first needed: that takes its time, and the start of the application does without. */
let signs: Intl.Segmenter | undefined;

const isLeadingHalf = (unit: number) => unit >= 0xd800 && unit <= 0xdbff;
