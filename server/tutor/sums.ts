import { plainWidth } from '@/base/text';
import type { Real } from '@/models/calculation/arithmetic';
import { evaluateExpression } from '@/models/calculation/evaluate_expression';
import { formatResult } from '@/models/calculation/format_result';
import { practiceTutorSays } from '@/models/practice_tutor';

const longest = 100;
const around =
  /^(?:请问|请|帮我|帮忙|老师|你好|你知道|告诉我|计算|算|一下|一算|那么?|[\s，,：:])+|(?:等于|得|是|=|＝|结果|答案|的|[\s？?。！!，,吗呢啊呀])*(?:几|多少|什么)?[\s？?。！!呢啊呀=＝]*$/g;
const digits = '零一二三四五六七八九';
const units: Readonly<Record<string, number>> = { 十: 10, 百: 100, 千: 1000 };

/** As a student types or says it, and as the calculator reads it. */
const spoken: readonly [RegExp, string | ((...found: string[]) => string)][] = [
  [/(?<![\d.零一二两三四五六七八九十百千万])[零一二两三四五六七八九十百千万]+/g, (found) => String(numberOf(found!))],
  [/(\d+)分之(\d+)/g, '($2/$1)'],
  [/%的/g, '%*'],
  [/(?:的)?平方根/g, '√后'],
  [/([\d.]+)√后/g, 'sqrt($1)'],
  [/(?:√|根号)\(?([\d.]+)\)?/g, 'sqrt($1)'],
  [/的?平方|²/g, '^2'],
  [/的?立方|³/g, '^3'],
  [/的([\d.]+)次方/g, '^$1'],
  [/加上?|＋/g, '+'],
  [/减去?|[－–−]/g, '-'],
  [/乘以?|[×*·]/g, '*'],
  // In "3x-2" the letter is an unknown number.
  [/(?<=[\d)）]\s?)[xX](?=\s?[\d(（])/g, '*'],
  [/除以|÷/g, '/'],
  [/（/g, '('],
  [/）/g, ')'],
  [/\s+/g, ''],
];

/** Answers a sum that stands alone in a question; null where it is none. */
export function sumAnswer(question: string): string | null {
  if (question.length > longest) return null;
  const asked = plainWidth(question).trim().replace(around, '');
  const expression = spoken.reduce((text, [sign, read]) => text.replace(sign, read as string), asked);
  const isSum = /^(?:sqrt|[\d+\-*/^().%!])+$/.test(expression) && /[\d)][+\-*/^%!]|sqrt/.test(expression);
  // A date, a telephone number
  if (!isSum || /^\d+(?:-\d+){2,}$/.test(expression)) return null;
  const result = resultOf(expression, asked);
  const others = practiceTutorSays('算式我会算。别的问题，要等连上真正的 AI 才能回答。');
  return result && `${asked.replace(/\s+/g, '')} ${result}\n\n${others}`;
}

function resultOf(expression: string, asked: string): string | null {
  try {
    const value = evaluateExpression(expression, true);
    const result = formatResult(value);
    if (value.eq(result)) return `= **${result}**`;
    const fraction = fractionOf(value);
    // Nobody at school reads "1.6e+60".
    const about = String(value.toSignificantDigits(6)).replace(/e\+?(-?\d+)$/, ' × 10^{$1}');
    return fraction && fraction !== asked ? `= **${fraction}** ≈ ${about}` : `≈ **${about}**`;
  } catch {
    // What else can't be read was no sum.
    return /\/0+(?:\.0+)?(?![\d.])/.test(expression) ? '没有结果，因为 **0 不能做除数**。' : null;
  }
}

/** "5/6", where the value is one with numbers that a student works with. */
function fractionOf(value: Real): string | null {
  const [top, bottom] = value.toFraction(10_000);
  const isExact = top!.div(bottom!).minus(value).abs().lt(value.abs().times('1e-30'));
  return isExact && bottom!.gt(1) ? `${top}/${bottom}` : null;
}

/** "二十五", "三千零六", and "一百五", which is 150. */
function numberOf(text: string): number {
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
