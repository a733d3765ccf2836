import { cutText } from '@/base/text';

const segmenter = new Intl.Segmenter('zh', { granularity: 'word' });
const fillers = new Set(
  `一个 一些 一种 这个 那个 这些 那些 这样 那样 什么 怎么 怎样 如何 为什么 因为 所以 因此 但是 而且 以及 或者 如果 就是
  可以 需要 应该 能够 进行 通过 使用 我们 你们 他们 它们 自己 没有 不是 还是 已经 正在 非常 比较 其中 之间 之后 之前 以下
  以上 内容 笔记 问题 回答 题目 答案 示例 老师 同学 请问 帮我 解释 说明 举例 讲解 总结
  区别 对比 概念 重点 关系 一切 第一 第二 公式 属于 继续 系统 保持 学习 知识 the and for are was with that this from
  have has you your can not what how`.split(/\s+/),
);

const particles = new Set(
  '的地得是了着过在和与同跟有无不没我你他她它们个这那就也都还又再很要会能可对从到由为以把被让于上下里中等及或其之所而并吗呢吧啊请问将用越大小时只先',
);

/** The words of a text. The dictionary misses many school terms and gives them as single characters: these are joined. */
function* words(text: string): Generator<string> {
  let joined = '';
  for (const { segment } of segmenter.segment(text)) {
    if (/^\p{Script=Han}$/u.test(segment) && !particles.has(segment)) {
      joined += segment;
      continue;
    }
    if (joined.length > 1 && joined.length < 5) yield joined;
    joined = '';
    if (/^(?:\p{Script=Han}{2,}|[A-Za-z]{3,})$/u.test(segment)) yield segment;
  }
  if (joined.length > 1 && joined.length < 5) yield joined;
}

/** A short formula as one would type it: "v = at = 2 × 5". Longer ones say nothing without their signs. */
function typedFormula(source: string): string {
  const typed = source
    .replace(/\\frac\{([^{}]*)\}\{([^{}]*)\}/g, '$1/$2')
    .replace(/\^\{?([23])\}?/g, (_match, power: string) => '²³'['23'.indexOf(power)]!)
    .replace(/\\times/g, '×')
    .replace(/\\(?:text|mathrm)\b|\\[,;: ]/g, '');
  return /\\/.test(typed) || typed.length > 24 ? '' : typed.trim();
}

/** Running text without Markdown signs, section labels and the speakers of a conversation. */
export function plainText(text: string): string {
  return text
    .replace(/\$\$?([^$]*)\$\$?/g, (_match, source: string) => typedFormula(source))
    .replace(/^\s*(?:#{1,6}\s+|>\s*|[-*+]\s+|\d+\.\s+|[-=]{3,}\s*$)/gm, '')
    .replace(/^(?:我|AI|用户|助手)\s*[:：]\s*/gm, '')
    .replace(/【[^】]*】|[*_`~|\\^{}#]/g, '')
    .replace(/[ \t]+/g, ' ')
    .trim();
}

export function sentences(text: string): string[] {
  return plainText(text)
    .split(/(?<=[。！？!?；;])|\n+/)
    .map((sentence) => sentence.trim())
    .filter((sentence) => sentence.length >= 4);
}

/** The words that say most about a text: frequent and long ones, in the order of their weight. */
export function keywords(text: string, count: number): string[] {
  const weights = new Map<string, number>();
  for (const word of words(plainText(text))) {
    if (!fillers.has(word.toLowerCase())) weights.set(word, (weights.get(word) ?? 0) + Math.min(word.length, 4));
  }
  return [...weights]
    .sort(([, one], [, other]) => other - one)
    .slice(0, count)
    .map(([word]) => word);
}

/** What a question is about: a quoted text or two things to compare come first. */
export function topicsOf(question: string): string[] {
  const quoted = question.match(/"([^"\n]{1,12})"/)?.slice(1) ?? [];
  const compared = question
    .replace(/^.*?(?:对比|比较)(?:一下)?/, '')
    .match(/(\p{L}{1,8})[和与跟](\p{L}{1,8}?)(?:的区别|的不同|有什么不同)/u);
  return [...new Set([...quoted, ...(compared?.slice(1) ?? []), ...keywords(question, 2)])];
}

/** The first sentences of a text, up to a length. */
export function summary(text: string, length: number): string {
  let result = '';
  for (const sentence of sentences(text)) {
    if (result && result.length + sentence.length > length) break;
    result += /[。！？!?；;，]$/.test(sentence) ? sentence : `${sentence}。`;
  }
  return cutText(result || plainText(text), length);
}

/** The sentence that shares most with a question. */
export function bestSentence(text: string, question: string): string | undefined {
  const wanted = keywords(question, 12);
  const score = (sentence: string) => wanted.filter((word) => sentence.includes(word)).length;
  return sentences(text).sort((one, other) => score(other) - score(one))[0];
}

/** What stands between two marks; the whole rest where the second is missing. */
export function between(text: string, start: string, end?: string): string | undefined {
  const from = text.indexOf(start);
  if (from < 0) return undefined;
  const rest = text.slice(from + start.length);
  const to = end === undefined ? -1 : rest.lastIndexOf(end);
  return (to < 0 ? rest : rest.slice(0, to)).trim();
}
