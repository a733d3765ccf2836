import { inBothScripts, labelFinder, lineStart, picture } from './labelled_text';

/** The marks of cards and of their parts. Whatever else begins with "#" is the card's own: "#FF0000", "#include", "# Python" */
const mark =
  '[^\\S\\n]*[#＃](?:CARD\\b|END\\b|(?:Q|A|ANSWER|QUESTION)\\d{0,2}[^\\S\\n]*(?:[:：]|$)|TAGS?[^\\S\\n]*[:：])';

const noText = new RegExp(`^(?:\\s*(?:$|\`\`\`|-{3,}\\s*$|#{2,}\\s)|${mark}\\s*$)`);
const farewells = [
  '(?:以上|如需|共生成).*(?:题卡|卡片|Anki)',
  // "希望你喜欢这张卡片" ends a letter.
  '(?:如果|希望).*(?:题卡|些卡片|更多卡片|Anki)',
];
const material = '(?:材料|资料|内容|笔记|图片|帮助|(?<!问)题)';
/** The same words may belong to a card, such as a line of a dialogue, unless they stand apart from it. */
const offers = [
  '.{0,60}(?:题卡|(?:[Tt]hese|[Mm]ore|[Yy]our) [Ff]lash ?cards)',
  // "需要我再生成几道吗？"
  '[^#:：]{0,9}(?:需要|想要|想让|要不要|要)我.{0,20}(?:生成|出几?道?题|出几道|讲解|整理|补充|调整).{0,40}[吗呢？?]',
  // "如果你还有别的材料，可以发给我。"
  `(?:如果?|若)?[你您]?(?:还|(?:有|需要?|想要?)(?:其[他它]|更多|别的)).{0,20}${material}.{0,20}(?:[诉系问给]我|随时|欢迎)`,
  `欢迎.{0,9}(?:其[他它]|更多|别的).{0,9}${material}`,
  // "如果想要我继续出题，请随时告诉我。"
  '(?:如果?|若)?[你您]?(?:想|需要|希望).{0,9}(?:出题|生成|讲解).{0,20}(?:[诉系]我|随时)',
  // With "我的建议" in it, it ends a letter.
  '希望(?:能|会|可以)?对[你您](?:的.{1,9})?有所?帮助',
  '.{0,9}由 ?AI ?生成',
  // "抱歉，材料较少，无法生成更多卡片。"
  '(?:很|非常)?抱歉.{0,60}(?:(?:生成|更多).{0,9}(?:卡片|题)|出题)',
  '(?:I )?[Hh]ope (?:this|these|it|they) helps?\\b',
  String.raw`(?:Let me know if|Would you like me to|Do you want me to|I hope|If you|Feel free).*(?:\b(?:these|more) cards|\bmore (?:questions|material|help)|\bneed (?:any )?more(?! \w)|Anki)`,
];
/** Also ends many a letter, so it counts only below one of the others. */
const wishes = ['祝[你您].{0,12}$', '加油.{0,9}$', '(?:Good luck|Happy (?:studying|learning)).{0,20}$'];
const beginningWith = (words: readonly string[]) => new RegExp(`^(?:\\s|${picture})*(?:${words.join('|')})`);
/** What a model says behind its last card. */
const farewell = beginningWith(farewells);
const offer = beginningWith(offers);
const wish = beginningWith(wishes);

const count = '[\\d一二三四五六七八九十]+';
/** "**2.**", "二、选择题（2道）", "【选择题 1】", "第3题", "题卡2：惯性" */
const title = new RegExp(
  inBothScripts(
    String.raw`${lineStart}(?:${count}、)?(?:(?:(?:填空|选择|问答|简答)题\s*(?:${count}|[（(].*[)）])?|第\s*${count}\s*(?:题|道|张))[*:：】]*|(?:题目|题卡|卡片)\s*${count}.*)?$`,
  ),
);

export const isTitle = (line: string): boolean => title.test(line);

/**
 * A card without what stands between it and the next one: titles, rules, and code fences around each card or all of them.
 * Code of the card's own keeps its end. Only behind the last card does a model speak of the cards: a letter ends in much
 * the same words.
 */
export function withoutFrame(card: string, isLast: boolean): string {
  const lines = card.trim().split('\n');
  const standsApart = () => {
    const above = lines.slice(-9).filter((line) => ![offer, farewell, wish].some((words) => words.test(line)));
    // What "#A:" announces is the answer, whatever it says.
    const isAnnounced = /[:：]\**\s*$/.test(above.findLast((line) => line.trim() !== '') ?? '');
    return above.length > 0 && !isAnnounced && /^\s*(?:-{3,}\s*)?$/.test(above.at(-1)!);
  };
  const isGoodbye = (line: string) => farewell.test(line) || (offer.test(line) && standsApart());
  const isWish = (line: string) =>
    wish.test(line) && isGoodbye(lines.slice(-9).findLast((above) => !/^\s*$/.test(above) && !wish.test(above)) ?? '');
  const isBetween = (line: string) =>
    noText.test(line) || (lines.length > 1 && isTitle(line)) || (isLast && (isGoodbye(line) || isWish(line)));
  while (lines.length > 0 && isBetween(lines.at(-1)!)) lines.pop();
  const isInCode = lines.filter((line) => /^(?:[^`]{0,20}[:：])?[*\s]*```/.test(line)).length % 2 === 1;
  return lines.join('\n') + (isInCode ? '\n```' : '');
}

/** What models call the answer of any card. */
export const answerNames = 'ANSWER|Answer|(?:正确|参考)?答案';

/** What a model says below a question, and would give away the answer there. */
export const explanations = labelFinder('(?:答案)?解析|详解|EXPLANATION|Explanation');

const nextMark = new RegExp(`^${mark}`, 'm');

/** The next mark ends a sentence and an answer. */
export const untilNextMark = (text: string): string => text.split(nextMark, 1)[0]!.trim();
