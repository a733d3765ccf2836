import { practiceTutorSays } from '@/models/practice_tutor';
import { careAnswer, withQuietLine } from './care';
import { isPersonal, isTelling } from './distress';
import { type Note, type Passage, readNote } from './passages';
import { sumAnswer } from './sums';
import { topicsOf } from './topics';
import { explanation, isWishWord, type Wish, wishOf } from './wishes';
import { between, bulletList, keywords, partsIn, plainText, versesIn, withoutOwnWords } from './words';

const mostPassages = 5;
const mostLines = 12;
/** A selected passage up to this length is a term, which its own sentence may explain. */
const longestTerm = 12;

/** A question about a note, in the words of the student or in those of the application's menu. */
export function noteAnswer(prompt: string, whole: string): string {
  const source = prompt.length < whole.length ? '笔记的开头' : '笔记里';
  const note = between(prompt, '笔记内容：\n', '\n\n用户问题：') ?? '';
  return answerFrom(note, prompt.slice(prompt.lastIndexOf('用户问题：') + 5).trim(), source);
}

/** Quotes what a text says about a question, and adds nothing that the text doesn't say. */
export function answerFrom(text: string, question: string, source = '笔记里'): string {
  const asked = readQuestion(question);
  const answer = careAnswer(asked.words) ?? sumAnswer(asked.words);
  if (answer) return answer;
  const note = readNote(withoutOwnWords(text));
  const [found, ...parts] = asked.isAboutAll ? findInAll(asked, note, source) : findTopic(asked, note, source);
  const own = practiceTutorSays(`我还没有连上真正的 AI，只会在${source}找原句。${found}`);
  const whole = [own, ...parts].join('\n\n');
  const isAnswered = asked.selected || asked.isAboutAll || topicsOf(asked.words).length > 0;
  const isPlaced = isAnswered || (found !== nothing && !isPersonal(asked.words));
  // "总结一下，他又来了" asks for more than the note can say.
  return isPlaced && !partsIn(asked.words).some(isTelling) ? whole : withQuietLine(whole);
}

interface Question {
  /** The part of the note that it is about; empty for the whole note. */
  selected: string;
  words: string;
  /** The words name no topic, such as those of the application's menu, or "讲了什么？" */
  isAboutAll: boolean;
}

function readQuestion(question: string): Question {
  const own = /^关于(?:笔记内容，|以下内容: "([\s\S]*)")([\s\S]*)$/.exec(question);
  if (own || !/^(?:请|作为|基于|针对)/.test(question)) {
    const selected = own?.[1]?.trim() ?? '';
    const words = (own?.[2] ?? question).trim();
    const isAboutWords = wishOf(words) !== null && !keywords(words, 6).every(isWishWord);
    const namesTopic = !topicsOf(words).every(isWishWord) || isAboutWords;
    return { selected, words, isAboutAll: selected === '' && !namesTopic };
  }
  const [whole = '', quoted = ''] = /"([^"]*)"/.exec(question) ?? [];
  const [words] = question.replace(whole, '').split(/\n|请按以下|，包括/, 1);
  const selected = quoted === '笔记内容' ? '' : quoted.trim();
  return { selected, words: words!, isAboutAll: selected === '' };
}

const related = '可能和问题有关的是：';
const nothing = '这次没有找到和问题有关的句子。';
const help = ({ advice }: Wish) => `可以这样试试：${advice}`;

/** What was found, in words for the student, and what stands below them. */
type Finding = [found: string, ...parts: string[]];

function findInAll({ words }: Question, note: Note, source: string): Finding {
  const wish = wishOf(words);
  const isShort = note.passages.length <= mostPassages;
  const fitting = wish && !(wish === explanation && isShort) ? showing(note.passages, wish.shows) : [];
  if (fitting.length > 0) return [related, quote(fitting)];
  const lines = wish === null || wish === explanation ? outline(note) : '';
  return lines
    ? [`${source}写的是：`, lines]
    : [`这次没有找到${(wish ?? explanation).name}。`, help(wish ?? explanation)];
}

function findTopic({ selected, words }: Question, { passages, headings }: Note, source: string): Finding {
  const wish = wishOf(words) ?? explanation;
  const isTerm = selected.length <= longestTerm;
  if (!isTerm && wishOf(words) === null)
    return ['你选的内容是：', pointsOf(readNote(selected).passages) || `- ${selected}`];
  const others = isTerm
    ? passages
    : passages.filter(({ text }) => !selected.includes(bare(text)) && !bare(text).includes(selected));
  const terms = selected ? termsOf(selected) : topicsOf(words.replace(mereName, '$1是什么'));
  const asked = selected
    ? terms
    : terms.length > 0
      ? terms.flatMap((term) => partsOf(term, others))
      : keywords(words, 6);
  const mentioned = mentioning(others, asked.map(mentionOf));
  const isParted = !selected && terms.length === 1 && asked.length === 2;
  const named = isParted ? withoutOtherOwners(mentioned, asked) : mentioned;
  const headed = mentioning(others, asked.map(headingOf));
  const about = named.length > 0 ? named : headed;
  const topic = isTerm ? terms.map((term) => `“${term}”`).join('和') : '';
  if (about.length === 0) {
    const isInTitle = headings.some(({ text }) => terms.some((term) => text.includes(term)));
    const missing = isInTitle ? `这次没有找到${wish.name}。` : `${source}没有找到${topic}。`;
    return [topic ? missing : nothing, help(wish)];
  }
  const [fitting = []] = [showing(named, wish.shows), showing(headed, wish.shows)].filter(({ length }) => length > 0);
  // What explains nothing may still help to understand.
  if (wish === explanation && (about.length <= mostPassages || fitting.length === 0)) return [related, quote(about)];
  if (fitting.length > 0) return [related, quote(fitting)];
  return [`没有找到${wish.name}，不过这里讲到了${topic || '它'}：`, quote(about), help(wish)];
}

/** What other sentences would name if they spoke of the selected passage. */
function termsOf(selected: string): string[] {
  if (selected.length <= longestTerm) return [selected];
  const lines = versesIn(selected);
  return lines.length > 0 ? lines : keywords(selected, 8);
}

/**
 * "石灰石的化学式" may be told in two sentences, or below a heading. Only a note that names the first has something to say
 * of the second.
 */
function partsOf(term: string, passages: readonly Passage[]): string[] {
  const name = term.replace(/(?<=..)(?:计算)?公式$/, '');
  const [owner = '', ...owned] = name.split('的');
  if (owned.length === 0 || passages.some(mentionOf(name))) return [name];
  const isThere = passages.some((passage) => mentionOf(owner)(passage) || headingOf(owner)(passage));
  return isThere ? [owner, owned.at(-1)!] : [name];
}

/** Where one sentence names the limestone and another the formula, it may be that of the salt. */
function withoutOtherOwners(passages: readonly Passage[], [owner = '', owned = '']: readonly string[]): Passage[] {
  const known = passages.filter(mentionOf(owner)).map(({ text }) => text);
  return passages.filter((passage) => {
    const place = passage.text.indexOf(`的${owned}`);
    if (place < 2 || headingOf(owner)(passage) || passage.text.slice(0, place).includes(owner)) return true;
    const other = passage.text.slice(place - 2, place);
    return known.some((sentence) => sentence !== passage.text && sentence.includes(other));
  });
}

/** "味精的化学式" asks as much as "味精的化学式是什么". */
const mereName = /^([\p{L}\p{N}]{1,10}的(?:(?!什么|怎|哪|谁|多少|几|吗|呢)[\p{L}\p{N}]){1,8})[^\p{L}]*$/u;

/** A student selects what is seen. */
const bare = (text: string) => text.replace(/[*=~`]/g, '');

type Test = (passage: Passage) => boolean;

/** "does" doesn't stand in "doesn't", but "cat" in "cats". */
function mentionOf(term: string): Test {
  // "\\mu" is read as "μ".
  if (/^\p{Script=Greek}$/u.test(term)) return ({ text }) => plainText(text).includes(term);
  // "三角形面积" stands in "三角形的面积".
  const bareTerm = term.replaceAll('的', '');
  if (!/^[A-Za-z]+$/.test(term)) return ({ text }) => text.replaceAll('的', '').includes(bareTerm);
  const word = new RegExp(`(?<![A-Za-z'])${term}(?:s|es|d|ed|ing)?(?![A-Za-z'])`, 'i');
  return ({ text }) => word.test(text);
}

/** All of a note speaks of its title, but not of each word in it. */
const headingOf =
  (term: string): Test =>
  ({ heading, headings }) =>
    heading.includes(term) || headings.includes(term);

/** The passages that have the most of the asked words, in their order. */
function mentioning(passages: readonly Passage[], tests: readonly Test[]): Passage[] {
  if (tests.length === 0) return [];
  const counts = passages.map((passage) => tests.filter((test) => test(passage)).length);
  const best = counts.reduce((one, other) => Math.max(one, other), 0);
  if (best === 0 || best < tests.length / 3) return [];
  // Where a sentence speaks of both things that were asked about, those that speak of one say less.
  const least = tests.length === 2 ? best : Math.max(best / 2, 1);
  return passages.filter((_passage, index) => counts[index]! >= least);
}

/** A heading promises it for all that stands below. */
function showing(passages: readonly Passage[], signs: RegExp): readonly Passage[] {
  const headed = passages.filter(({ heading }) => signs.test(heading));
  return headed.length > 0 ? headed : passages.filter(({ text }) => signs.test(text));
}

function quote(passages: readonly Passage[]): string {
  return passages
    .slice(0, mostPassages)
    .map(({ text, isBlock }) => (isBlock ? text : `> ${text}`))
    .join('\n\n');
}

const pointsOf = (passages: readonly Passage[]) =>
  bulletList(
    passages
      .filter(({ isBlock }) => !isBlock)
      .slice(0, mostPassages)
      .map(({ text }) => text),
  );

/** The headings, each with its first sentence; of a text without headings, its first sentences. */
function outline({ passages, headings }: Note): string {
  if (headings.length < 2) return pointsOf(passages);
  const top = Math.min(...headings.map(({ depth }) => depth));
  return headings
    .slice(0, mostLines)
    .map(({ depth, text, place }, index) => {
      const first = place < (headings[index + 1]?.place ?? passages.length) ? passages[place] : undefined;
      const isShort = first && !first.isBlock && first.text.length <= 60 && !/[：:]$/.test(first.text);
      const sentence = isShort ? `：${first.text.replaceAll('**', '')}` : '';
      return `${'  '.repeat(depth - top)}- **${text}**${sentence}`;
    })
    .join('\n');
}
