export interface Sum {
  /** As the calculator reads it. */
  readonly expression: string;
  /** "±" where the result stands for two numbers. */
  readonly sign: '' | '±';
}

const digits = '零一二三四五六七八九';
const units: Readonly<Record<string, number>> = { 十: 10, 百: 100, 千: 1000 };
const superscripts = '⁰¹²³⁴⁵⁶⁷⁸⁹';

/** As a student types or says it, and as the calculator reads it. "/" and "÷" stay apart until it is clear what they mean. */
const spoken: readonly [RegExp, string | ((...found: string[]) => string)][] = [
  [/(?<![\d.零一二两三四五六七八九十百千万])[零一二两三四五六七八九十百千万]+/g, (found) => String(numberOf(found!))],
  [/＋|加上?/g, '+'],
  [/[－–−]|减去?/g, '-'],
  [/[×·]|乘以?/g, '*'],
  // In "3x-2" the letter is an unknown number.
  [/(?<=[\d)）])[xX](?=[\d(（])/g, '*'],
  [/除以/g, '÷'],
  [/（/g, '('],
  [/）/g, ')'],
  [/％/g, '%'],
  [/负([\d.]+)/g, '(-$1)'],
  [/(\d+)分之(\d+)/g, '($2/$1)'],
  [/%的/g, '%*'],
  [/(?<!\d)³√/g, '∛'],
  [
    /⁻?[⁰¹²³⁴⁵⁶⁷⁸⁹]+(?!√)/g,
    (found) =>
      `^(${[...found!]
        .map((sign) => superscripts.indexOf(sign))
        .join('')
        .replace('-1', '-')})`,
  ],
  [/(?:√|根号)(?:([\d.]+)|\()/g, (_found, number) => (number ? `sqrt(${number})` : 'sqrt(')],
  [/∛(?:([\d.]+)|\()/g, (_found, number) => (number ? `cbrt(${number})` : 'cbrt(')],
  // Who says "-3的平方" means the whole number, who writes "-3²" doesn't.
  [/(?<![\d)%!])-([\d.]+)(?=的?[平立]方|的\(?-?[\d.]+\)?次)/g, '(-$1)'],
  [/的?平方(?!根)/g, '^2'],
  [/的?立方(?!根)/g, '^3'],
  [/的\(?(-?[\d.]+)\)?次[方幂]/g, '^($1)'],
];

const roots: Readonly<Record<string, [name: string, sign: Sum['sign']]>> = {
  平方根: ['sqrt', '±'],
  算术平方根: ['sqrt', ''],
  立方根: ['cbrt', ''],
};

/** What could be meant in two ways, or is no school sum. */
const unclear = new RegExp(
  [
    // "1. 2+3", "(2) 3+4" and "7%3"
    String.raw`\d\.(?!\d)|[)%!]\d`,
    // Two signs, and powers of powers
    String.raw`--|\^(?:-?[\d.]+|\([^()]*\))\^`,
    // "6÷2(1+2)", "2/3²", "4^1/2", "3÷1/2", "1/2/3/4"
    String.raw`[/÷][\d.]+(?:\(|sqrt|cbrt)|/[\d.]+\^|\^[\d.]+/|(?<!/\d+)÷\d+/\d|(?:\d/\d+){2}/`,
    // "200+10%", but not "1-20%"
    String.raw`(?<!%|(?<![\d.])1)[-+][\d.]+%`,
    // "0^0", and an exclamation: "3+5!"
    String.raw`(?<![\d.])0\)?\^\(?0(?![\d.])|!$`,
  ].join('|'),
);

/** Null for whatever isn't one clear sum. */
export function readSum(text: string): Sum | null {
  // "3 1/2", "12 5+3", the item "- 2+3", and "根号3加1"
  if (
    /[\d.)）%零一二两三四五六七八九十百千万]\s+[\d.(（√零一二两三四五六七八九十百千万]|^-\s|根号[^(（]*[加减]/.test(
      text,
    )
  )
    return null;
  const read = spoken.reduce((rest, [sign, meant]) => rest.replace(sign, meant as string), text.replace(/\s+/g, ''));
  const [, radicand, root] = /^(\(?-?[\d./]+\)?|\([^()]+\))的?(算术平方根|平方根|立方根)$/.exec(read) ?? [];
  const [name, sign] = roots[root ?? ''] ?? ['', '' as const];
  const sum = name ? `${name}(${radicand})` : read;
  if (!/^(?:sqrt|cbrt|[\d+\-*/÷^().%!])+$/.test(sum) || !/[\d)%!][+\-*/÷^%!]|[sc][qb]rt/.test(sum)) return null;
  if (unclear.test(sum)) return null;
  const withFractions = sum.includes('÷') ? sum.replace(/(?<![\d./])\d+\/\d+(?![\d./])/g, '($&)') : sum;
  return { expression: withFractions.replaceAll('÷', '/'), sign };
}

/** "二十五", "三千零六", and "一百五", which is 150. Not a number: "三七二十一". */
function numberOf(text: string): number {
  if (/[十百千万]/.test(text) && /[一二两三四五六七八九]{2}/.test(text)) return Number.NaN;
  let sum = 0;
  let digit = 0;
  let place = 1;
  for (const sign of text.replaceAll('两', '二')) {
    const unit = units[sign];
    if (unit) {
      sum += (digit || 1) * unit;
      digit = 0;
      place = unit / 10;
    } else if (sign === '万') {
      sum = (sum + digit * place || 1) * 10_000;
      digit = 0;
      place = 1000;
    } else {
      digit = digit * 10 + digits.indexOf(sign);
      if (sign === '零') place = 1;
    }
  }
  return sum + digit * place;
}
