import { clock } from '@/base/clock';
import { TimeUtils } from '@/base/time_texts';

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

/** A photographed problem and its solution; null when the answer doesn't hold both. */
export function readSolvedProblem(answer: string): { question: string; answer: string } | null {
  const problem =
    read(/【题目】([\s\S]*?)(?=【解题】|$)/, answer) || read(/题目[:：]?\s*([\s\S]*?)(?=解题|【解题】|$)/, answer);
  const solution = read(/【解题】([\s\S]*)$/, answer) || read(/解题[:：]?\s*([\s\S]*)$/, answer);
  const question = withoutSeparators(problem);
  return question && solution ? { question, answer: solution } : null;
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
