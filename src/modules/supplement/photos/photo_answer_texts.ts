import { clock } from '@/base/clock';
import { TimeUtils } from '@/base/time_texts';
import { labelFinder, splitAtLabel, textBehind } from '@/models/labelled_text';

const read = (pattern: RegExp, text: string) => pattern.exec(text)?.[1]?.trim() ?? '';

/** The text without the signs at its end, if there are at least so many. */
function withoutEnd(text: string, signs: string, least = 1): string {
  const { length } = text.trimEnd();
  let end = length;
  while (end > 0 && signs.includes(text[end - 1]!)) end--;
  return length - end < least ? text : text.slice(0, end);
}

/** The model separates problem and solution by lines and headings that belong to neither. */
function withoutSeparators(text: string): string {
  const rule = (rest: string) => withoutEnd(rest, '-', 2);
  const headed = withoutEnd(text, '#', 2);
  const unruled = headed === text || rule(headed) === headed ? rule(text) : rule(rule(headed));
  return withoutEnd(withoutEnd(unruled, '#'), '_-—=').trim();
}

const problems = labelFinder('原题|原?题目(?:原文|内容)?');
const solutions = labelFinder('解题[一-龥]{0,6}');
const answers = labelFinder('解析|解答|分析|答案');

/** A photographed problem and its solution; null when the answer doesn't hold both. */
export function readSolvedProblem(answer: string): { question: string; answer: string } | null {
  const [label] = problems(answer);
  const text = label ? textBehind(answer, label) : '';
  const parts = splitAtLabel(text, solutions) ?? splitAtLabel(text, answers);
  const question = parts && withoutSeparators(parts[0]);
  return question && parts[1] ? { question, answer: parts[1] } : null;
}

/** The title of an organised page, and the text that was on the photo. */
export function readOrganizedPage(answer: string): { title: string; ocrText: string } {
  const title =
    read(/【标题】([\s\S]*?)(?=【|$)/, answer) ||
    read(/标题[:：]?\s*([\s\S]*?)(?=内容|【|$)/, answer) ||
    `内容整理 - ${TimeUtils.formatDateTime(clock.now())}`;
  const ocrText =
    read(/【原文】([\s\S]*?)(?=【|$)/, answer) || read(/原文[:：]?\s*([\s\S]*?)(?=内容结构|【|$)/, answer);
  return { title: withoutEnd(title, '_-—').trim(), ocrText: ocrText || '无法提取原文' };
}
