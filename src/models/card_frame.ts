import { inBothScripts, labelFinder, lineStart, picture } from './labelled_text';

/** The marks of cards and of their parts. Whatever else begins with "#" is the card's own: "#FF0000", "#include", "# Python" */
const mark = '[^\\S\\n]*[#＃](?:CARD\\b|END\\b|(?:Q|A|ANSWER|QUESTION)\\d{0,2}[^\\S\\n]*(?:[:：]|$))';

const noText = new RegExp(`^(?:\\s*(?:$|\`\`\`|-{3,}\\s*$|#{2,}\\s)|${mark}\\s*$)`);
const farewells = [
  '(?:以上|如需|如果[你您还需想要]|共生成).*(?:题卡|卡片|Anki)',
  '希望.*(?:题卡|卡片|有所?帮助)',
  '祝[你您学].{0,12}$',
];
/** The same words may belong to a card, such as a line of a dialogue, unless they stand apart from it. */
const offers = [
  // "需要我再生成几道吗？"
  '[^#:：]{0,9}(?:需要|想要|想让|要不要|要)我(?:再|继续|接着|帮|为|把|将|给|多|换|补|调).{0,40}[吗呢？?]',
  '(?:如果?|若)?[你您]?还?有.{0,20}(?:告诉|联系|问|发给)我',
  '.{0,9}由 ?AI ?生成',
  '(?:Let me know if|Would you like me to|Do you want me to|I hope th(?:is|ese)) ',
];
const beginningWith = (words: readonly string[]) => new RegExp(`^(?:\\s|${picture})*(?:${words.join('|')})`);
/** What a model says at its end. */
const farewell = beginningWith(farewells);
const offer = beginningWith(offers);

const count = '[\\d一二三四五六七八九十]+';
/** "**2.**", "二、选择题（2道）", "【选择题 1】", "第3题", "题卡2：惯性" */
const title = new RegExp(
  inBothScripts(
    String.raw`${lineStart}(?:${count}、)?(?:(?:(?:填空|选择|问答|简答)题\s*(?:${count}|[（(].*[)）])?|第\s*${count}\s*(?:题|道|张))[*:：】]*|(?:题目|题卡|卡片)\s*${count}.*)?$`,
  ),
);

export const isTitle = (line: string): boolean => title.test(line);

/**
 * A card without what stands between it and the next one: titles, rules, code fences around each card or all of them, and
 * words about the cards. Code of the card's own keeps its end.
 */
export function withoutFrame(card: string): string {
  const lines = card.trim().split('\n');
  const standsApart = () => {
    const above = lines.slice(-9).findLast((line) => !offer.test(line) && !farewell.test(line));
    return above !== undefined && /^\s*(?:-{3,}\s*)?$/.test(above);
  };
  const isBetween = (line: string) =>
    noText.test(line) ||
    farewell.test(line) ||
    (lines.length > 1 && isTitle(line)) ||
    (offer.test(line) && standsApart());
  while (lines.length > 0 && isBetween(lines.at(-1)!)) lines.pop();
  const isInCode = lines.filter((line) => /^(?:[^`]{0,20}[:：])?\s*```/.test(line)).length % 2 === 1;
  return lines.join('\n') + (isInCode ? '\n```' : '');
}

/** What models call the answer of any card. */
export const answerNames = 'ANSWER|Answer|(?:正确|参考)?答案';

/** What a model says below a question, and would give away the answer there. */
export const explanations = labelFinder('(?:答案)?解析|详解|EXPLANATION|Explanation');

const nextMark = new RegExp(`^${mark}`, 'm');

/** The next mark ends a sentence and an answer. */
export const untilNextMark = (text: string): string => text.split(nextMark, 1)[0]!.trim();
