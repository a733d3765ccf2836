import { cutText, cutTextStart } from '@/base/text';
import { NoteFormat } from '@/models/note_model';
import { notePlainText } from '@/models/note_text';
import { withoutPracticeTutor } from '@/models/practice_tutor';
import { readNote } from './passages';

/** What a message says one after the other. */
export const partsIn = (message: string): string[] =>
  message
    .split(/[，。？！；…,.?!;\n]+|(?<=\p{Script=Han})\s+(?=\p{Script=Han})/u)
    .map((part) => part.trim())
    .filter((part) => /\p{L}/u.test(part));

const longestSentence = 300;
/** What a text is about shows in its beginning. Reading it word by word takes time, and everybody waits. */
const longestRead = 4000;

const segmenter = new Intl.Segmenter('zh', { granularity: 'word' });
const fillers = new Set(
  `一个 一些 一种 一道 一下 一样 一起 一篇 一段 一定 这个 那个 这些 那些 这样 那样 这里 那里 什么 哪些 怎么 怎样 如何 为什么 因为 所以 因此 但是 而且 以及 或者 如果 就是 可以
  需要 应该 能够 进行 通过 使用 我们 你们 他们 它们 自己 没有 不是 还是 已经 正在 非常 比较 其中 之间 之后 之前 以下 以上 内容 笔记 问题 回答 题目 答案 示例 老师 同学
  请问 帮我 解释 说明 举例 讲解 总结 总是 时候 出来 起来 下来 受到 得到 产生 发生 出现 成为 形成 具有 存在 表示 认为 看到 找到 写出 求出 利用 注意 不能 不同 相同 同时
  此时 当时 情况 方面 部分 材料 教材 课本 文章 这篇 主要 影响 基本 类型 经过 生成 例题 步骤 时间 事件 项目 要点 定义 特点 意义 局限 一般 常见 时 关键 条件 状态 只能 原文
  提取 核心 知识点 解析 概述 整理 区别 对比 概念 重点 关系 一切 第一 第二 第三 一次 二次 一遍 一句 例子 例句 语法 作者 原来 原本 本来 适当 某事 某人 及其 好的 公式 属于
  继续 系统 保持 学习 知识 知道 告诉 叫做 称为 今天 今天学 例如 比如 分别 几个 多少
  the and for are was were with that this from have has had you your can not what how why who which will would
  there their they them our his her she him its all any but out get got one two into than then very only also when
  where yesterday`.split(/\s+/),
);

const particles = new Set(
  '的地得是了着过在和与同跟有无不没我你他她它们个这那就也都还又再很要会能可对从到由为以把被让于上下里中等及或其之所而并吗呢吧啊请问将用越大小时只先叫做每各两几半',
);

/** The segmenter takes more and more time for longer texts, so it gets short ones. */
const stretch = /[^\s，。！？；：、,.!?;:“”"（）()《》]{1,100}/g;
/** A name that no dictionary may take apart: "《岳阳楼记》" */
const workTitle = /《(\p{Script=Han}{2,8})》/gu;

/** They make one term of the word before them: "先行词", "作用力" */
const endings = new Set('词性率式法量力能度体剂液线角学家型层期带');
/** Those that hardly mean anything else: the dictionary knows "浩然", and not "孟浩然". */
const surnames = new Set('刘吴赵孟杜韩柳苏曹陶谢岑贾蒲鲁姚蒋邓冯魏彭欧陆郑');
const isWord = /^(?:\p{Script=Han}{2,5}|[A-Z]{2,5}|[A-Za-z]{4,})$/u;

/** The words of a text. The dictionary misses many school terms and gives them as single characters: these are joined. */
function* words(text: string): Generator<string> {
  for (const [, title] of text.matchAll(workTitle)) yield title!;
  for (const [part] of text.replace(workTitle, ' ').matchAll(stretch)) {
    let word = '';
    let isOfSingles = false;
    for (const { segment } of segmenter.segment(part)) {
      const isSingle = /^\p{Script=Han}$/u.test(segment) && !particles.has(segment);
      const isJoined = isSingle ? isOfSingles || (word.length === 2 && endings.has(segment)) : surnames.has(word);
      if (isJoined) word += segment;
      else {
        if (isWord.test(word)) yield word;
        word = segment;
        isOfSingles = isSingle;
      }
    }
    if (isWord.test(word)) yield word;
  }
}

/** As a student reads it, without the signs of Markdown. */
export const plainText = (text: string): string =>
  notePlainText({ content: text, format: NoteFormat.markdown })
    .replace(/[^\S\n]{2,99}/g, ' ')
    .trim();

/** The sentences of a text, without headings, tables and formulas that stand by themselves. */
export const sentences = (text: string): string[] =>
  readNote(cutText(text, longestRead))
    .passages.filter(({ isBlock }) => !isBlock)
    .map((passage) => plainText(passage.text))
    .filter((sentence) => sentence.length >= 4 && sentence.length <= longestSentence);

/** What a text explains, or prints in bold letters: "惯性是…" */
const emphasized = /\*\*([^*\n]{2,12})\*\*|(?:^|[。！？\s])([^\s，。！？：]{2,8}?)(?:是指|是|指|叫做|分为)/gm;

const pause = String.raw`[，,]\s?`;
/** Two lines of an old poem. Its words are no terms, and whoever learns it learns whole lines. */
const verses = new RegExp(
  String.raw`(?<!\p{Script=Han})(?:(\p{Script=Han}{5})${pause}(\p{Script=Han}{5})|(\p{Script=Han}{7})${pause}(\p{Script=Han}{7}))(?![\p{Script=Han}，,])`,
  'gu',
);

export const versesIn = (text: string): string[] =>
  [...text.matchAll(verses)].flatMap((found) => found.slice(1).filter(Boolean));

/** In a conversation that was kept, who speaks. */
const speaker = /^(?:我|AI|用户|助手)[:：]/gm;

/** The words that say most about a text: those of its headings, what it explains, and what it says often. */
export function keywords(wholeText: string, count: number): string[] {
  const text = cutText(wholeText, longestRead).replace(speaker, '').replace(verses, '');
  const weights = new Map<string, number>();
  const weigh = (part: string, weight: number) => {
    for (const word of words(part)) {
      if (fillers.has(word.toLowerCase())) continue;
      const length = /^\p{Script=Han}/u.test(word) ? Math.min(word.length, 4) : 1;
      weights.set(word, (weights.get(word) ?? 0) + length * weight);
    }
  };
  weigh(plainText(text), 1);
  weigh([...text.matchAll(emphasized)].map(([, bold, explained]) => bold ?? explained).join('，'), 2);
  weigh(
    readNote(text)
      .headings.map((heading) => plainText(heading.text))
      .join('，'),
    2,
  );
  return [...weights]
    .sort(([, one], [, other]) => other - one)
    .slice(0, count)
    .map(([word]) => word);
}

/** The title and the first sentences of a text, up to a length, with no sign of a formula. */
export function summary(text: string, length: number): string {
  const title = plainText(readNote(cutText(text, longestRead)).headings[0]?.text ?? '');
  let result = title && `${title}。`;
  for (const sentence of sentences(text)) {
    if (result && result.length + sentence.length > length) break;
    result += /[。！？!?；;，.…]$/.test(sentence) ? sentence : `${sentence.replace(/[：:、,]$/, '')}。`;
  }
  const plain = (result || plainText(cutText(text, longestSentence))).replace(/[$\\^_{}#]/g, '');
  return shortened(plain, length);
}

/** A text that is too long ends where a reader may pause, and says that there was more. */
export function shortened(text: string, length: number): string {
  if (text.length <= length) return text;
  const start = cutText(text, length - 1);
  const end = Math.max(...['，', '：', '、', '；', ' '].map((sign) => start.lastIndexOf(sign)));
  return `${end > length / 2 ? start.slice(0, end) : start}…`;
}

export const bulletList = (entries: readonly string[]): string => entries.map((entry) => `- ${entry}`).join('\n');

export const numberedList = (entries: readonly string[]): string =>
  entries.map((entry, index) => `${index + 1}. ${entry}`).join('\n');

/** In a conversation that was kept, all that the tutor said below its name. */
const ownTurns = /^(?:AI|助手)[:：]\s*练习助教：[\s\S]*?(?=^(?:我|用户)[:：]|(?![\s\S]))/gm;

/** The student's part of a text: what the tutor has said of itself is nothing to learn. */
export const withoutOwnWords = (text: string): string => withoutPracticeTutor(text.replace(ownTurns, ''));

/** As much of a longer text as is read of it. */
export const startAndEnd = (text: string, start: number, end: number): string =>
  text.length > start + end ? `${cutText(text, start)}\n${cutTextStart(text, text.length - end)}` : text;

/** What stands between two marks; the whole rest where the second is missing. */
export function between(text: string, start: string, end?: string): string | undefined {
  const from = text.indexOf(start);
  if (from < 0) return undefined;
  const rest = text.slice(from + start.length);
  const to = end === undefined ? -1 : rest.lastIndexOf(end);
  return (to < 0 ? rest : rest.slice(0, to)).trim();
}
