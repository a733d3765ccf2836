/**
 * Signs that printed pages hold in place of the usual ones: radicals for whole characters, letters that touch each
 * other, the slanted letters of formulas, places where a word may be divided. They look alike, and no search finds them.
 * Others must stay as they are: made plain as well, 10³ would be 103.
 */
export function withUsualSigns(text: string): string {
  if (!printedSigns.test(text)) return text;
  return text
    .replace(/\u00AD(?:\r?\n)?/g, '')
    .replace(
      /[\u210E\u2E80-\u2FD5\uFB00-\uFB06\u{1D400}-\u{1D7FF}]/gu,
      (sign) => radicals.get(sign) ?? sign.normalize('NFKC'),
    );
}

export const printedSigns = /[\u00AD\u210E\u2E80-\u2FD5\uFB00-\uFB06\u{1D400}-\u{1D7FF}]/u;

/** Unicode knows the characters of these only in a list beside its tables. */
const radicals = new Map(
  (
    '⺁厂⺊卜⺒巳⺓幺⺜日⺝月⺠民⺧牛⺩王⺬示⺮竹⺶羊⺼肉⺽臼⻁虎⻄西⻅见⻆角⻉贝⻋车⻑長⻓长⻔门⻗雨⻘青⻙韦⻚页⻛风⻜飞' +
    '⻝食⻢马⻣骨⻤鬼⻥鱼⻦鸟⻧卤⻨麦⻩黄⻫斉⻬齐⻭歯⻮齿⻯竜⻰龙⻱龜⻲亀'
  )
    .match(/../g)!
    .map((pair) => [pair.charAt(0), pair.charAt(1)]),
);
