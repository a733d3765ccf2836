import { labelFinder, lineStart, picture } from './labelled_text';

const noText = /^\s*(?:$|```|-{3,}\s*$|#{2,}\s|#[A-Z]+\s*$)/;
/** What a model says at its end. */
const farewell = new RegExp(
  `^(?:\\s|${picture})*(?:(?:以上|如需|如果[你您还需想要]|共生成).*(?:题卡|卡片|Anki)|希望.*(?:题卡|卡片|有所?帮助)|祝[你您学].{0,12}$)`,
);

const count = '[\\d一二三四五六七八九十]+';
/** "**2.**", "二、选择题（2道）", "【选择题 1】", "第3题", "题卡2：惯性" */
const title = new RegExp(
  String.raw`${lineStart}(?:${count}、)?(?:(?:(?:填空|选择|问答|简答)题\s*(?:${count}|[（(].*[)）])?|第\s*${count}\s*[题道张])[*:：】]*|(?:题目|题卡|卡片)\s*${count}.*)?$`,
);

export const isTitle = (line: string): boolean => title.test(line);

/**
 * A card without what stands between it and the next one: titles, rules, code fences around each card or all of them, and
 * words about the cards. Code of the card's own keeps its end.
 */
export function withoutFrame(card: string): string {
  const lines = card.trim().split('\n');
  const isBetween = (line: string) => noText.test(line) || farewell.test(line) || (lines.length > 1 && isTitle(line));
  while (lines.length > 0 && isBetween(lines.at(-1)!)) lines.pop();
  const isInCode = lines.filter((line) => /^\s*```/.test(line)).length % 2 === 1;
  return lines.join('\n') + (isInCode ? '\n```' : '');
}

/** What models call the answer of any card. */
export const answerNames = 'ANSWER|Answer|(?:正确|参考)?答案';

/** What a model says below a question, and would give away the answer there. */
export const explanations = labelFinder('(?:答案)?解析|详解|EXPLANATION|Explanation');

/** The next mark ends a sentence and an answer. Headings, "C#" and "#include" belong to them. */
export const untilNextMark = (text: string): string => text.split(/^[^\S\n]*#[A-Z]/m, 1)[0]!.trim();
