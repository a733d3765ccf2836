import { clock } from '@/base/clock';
import { TimeUtils } from '@/base/time_texts';
import { labelFinder, splitAtLabel, textBehind } from '@/models/labelled_text';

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
const answers = labelFinder('解[析答]?|分析|答案');

/** A photographed problem and its solution; null when the answer doesn't hold both. */
export function readSolvedProblem(answer: string): { question: string; answer: string } | null {
  const [label] = problems(answer);
  const text = label ? textBehind(answer, label) : '';
  const parts = splitAtLabel(text, solutions) ?? splitAtLabel(text, answers);
  const question = parts && withoutSeparators(parts[0]);
  return question && parts[1] ? { question, answer: parts[1] } : null;
}

const titles = labelFinder('标题');
const originals = labelFinder('原文(?:提取|内容)?');
/** The names of sections are longer than what stands in brackets within a text: "【甲】", "【材料一】". */
const nextSection = /^[^\S\n]*(?:[*#]+[^\S\n]*)?【[^】\n]{4,}】|^[^\S\n]*(?:#+[^\S\n]|内容结构)/m;

/** The title of an organised page, and the text that was on the photo. */
export function readOrganizedPage(answer: string): { title: string; ocrText: string } {
  const partOf = (find: typeof titles, end: RegExp) => {
    const [label] = find(answer);
    return label ? textBehind(answer, label).split(end, 1)[0]!.trim() : '';
  };
  const title = withoutEnd(partOf(titles, /\n|【原文/), '_-—').trim();
  return {
    title: title || `内容整理 - ${TimeUtils.formatDateTime(clock.now())}`,
    ocrText: partOf(originals, nextSection) || '无法提取原文',
  };
}
