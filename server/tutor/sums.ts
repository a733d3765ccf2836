import { plainWidth } from '@/base/text';
import type { Real } from '@/models/calculation/arithmetic';
import { evaluateExpression } from '@/models/calculation/evaluate_expression';
import { formatResult } from '@/models/calculation/format_result';
import { practiceTutorSays } from '@/models/practice_tutor';
import { readSum, type Sum } from './typed_sums';

const longest = 100;

/** Words that only ask for a sum, and say nothing of it. Of two that begin alike, the longer one stands first. */
const asking = new RegExp(
  [
    '请问|请|麻烦|帮忙|帮我|帮|给我|告诉我|老师|同学|[你您]好|[你您]|我想(?:知道|问)|我|嗨',
    '能不能|能否|可不可以|可以|能|会不会|会|知不知道|知道|那么?|想|要',
    '算一算|计算|口算|算算|算(?!术)|求|一下子?|出来|出|怎么做?|这道题|这个|这题|题目|算式|式子|快',
    '的?(?:结果|答案|得数|[和差积商](?=是|等))|等于|得|是|多少|什么|几|[=＝]',
    '谢谢|[吗呢啊呀吧哦嘛呗啦]|[，,。？?：:~～…\\n]|(?<![\\d)）])[!！]|\\.(?=\\s*$)|\\p{Extended_Pictographic}',
  ].join('|'),
  'gu',
);
const gap = '\n';

const wantsResult = /等于|[=＝]|算|多少|几/;

/** A date, a telephone number, "5-7" as pages: only who asks wants them reckoned. */
function isNumbering(text: string): boolean {
  const [, from, to] = /^(\d+)-(\d+)$/.exec(text) ?? [];
  return /^\d+([-/])\d+\1\d+$/.test(text) || Number(from) < Number(to);
}

/** Answers a sum that stands alone in a question; null where it is none, or could be meant in two ways. */
export function sumAnswer(question: string): string | null {
  if (question.length > longest) return null;
  const text = plainWidth(question).trim();
  const asked = text.replace(asking, gap).trim();
  const sum = asked.includes(gap) || (!wantsResult.test(text) && isNumbering(asked)) ? null : readSum(asked);
  if (!sum) return null;
  const result = resultOf(sum, asked);
  const others = practiceTutorSays('算式我会算。别的问题，要等连上真正的 AI 才能回答。');
  return result && `${asked.replace(/\s+/g, '')} ${result}\n\n${others}`;
}

function resultOf({ expression, sign }: Sum, asked: string): string | null {
  try {
    const value = evaluateExpression(expression, true);
    const result = formatResult(value);
    const shown = value.isZero() ? '' : sign;
    if (value.eq(result) && !result.includes('e')) return `= **${shown}${result}**`;
    const fraction = fractionOf(value);
    // Nobody at school reads "1.6e+60".
    const about = String(value.toSignificantDigits(6)).replace(/e\+?(-?\d+)$/, ' × 10^{$1}');
    if (fraction && fraction !== asked) return `= **${shown}${fraction}** ≈ ${shown}${about}`;
    return `${value.eq(value.toSignificantDigits(6)) ? '=' : '≈'} **${shown}${about}**`;
  } catch {
    // What else can't be read was no sum.
    return /\/0+(?:\.0+)?(?![\d.])/.test(expression) ? '没有结果，因为 **0 不能做除数**。' : null;
  }
}

const largestDivisor = 10_000;

/** "5/6", where the value is one with numbers that a student works with. */
function fractionOf(value: Real): string | null {
  // Of a number that is almost nothing, the divisor would have millions of digits.
  if (value.abs().times(largestDivisor).lt(1)) return null;
  const [top, bottom] = value.toFraction(largestDivisor);
  const isExact = top!.div(bottom!).minus(value).abs().lt(value.abs().times('1e-30'));
  return isExact && bottom!.gt(1) ? `${top}/${bottom}` : null;
}
