import { withoutJson } from '@/ai/cards_in_json';
import { cutText } from '@/base/text';
import { explanations, withoutFrame } from '@/models/card_frame';
import {
  filledPlace,
  type Label,
  labelFinder,
  splitAtLabel,
  splitBeforeLabel,
  textBehind,
} from '@/models/labelled_text';

interface PhotoCardText {
  readonly question: string;
  readonly answer: string;
  readonly tags: readonly string[];
}

interface PhotoCards {
  readonly cards: readonly PhotoCardText[];
  /** How many more were sent, which can't be read. */
  readonly unread: number;
}

const questions = labelFinder('题目', '问题|Question|正面');
const answers = labelFinder('(?:参考)?答案', '解[答析]?|答|Answer|背面');
const knowledge = labelFinder('(?:相关)?知识点|Knowledge Points?');
/** A rule may also stand within a card, such as between answer and explanation. */
const nextCard = /^[^\S\n]*###[^\S\n]*[题題]卡/m;

/** "Q: …" and "A: …", where "A: … B: …" are speakers or options. */
const letters = /^((?:[^\S\n]|[*#>-])*)([QA])(?=\d{0,2}\**[:：])(?![^\n]{0,99}\s{1,9}B[:：])/gm;
const withNames = (answer: string) =>
  answer.replace(letters, (_label, signs, letter) => signs + (letter === 'Q' ? '题目' : '答案'));

const questionLength = 200;

/**
 * Reads the one or two cards that the model writes about a photo. Formulas, tables, empty lines and bold words belong to
 * their card. An answer in another form is one card as a whole. Of an answer that broke off, the unfinished card is left
 * out.
 */
export function readPhotoCards(text: string, { isComplete = true } = {}): PhotoCards {
  const written = withoutJson(text);
  const answer = questions(written).length > 0 ? written : withNames(written);
  const starts = questions(answer);
  const solutions = answers(answer);
  const areApart = starts.length > 1 && starts.length === solutions.length && starts.at(-1)!.end < solutions[0]!.start;
  if (areApart && isComplete) return { cards: pair(answer, starts, solutions), unread: 0 };
  const texts = starts.flatMap((start, index) => {
    const text = textBehind(answer, start, starts[index + 1]?.start);
    const end = nextCard.exec(text);
    const isFinished = isComplete || end !== null || index < starts.length - 1 || isClosed(text);
    return isFinished ? [text.slice(0, end?.index)] : [];
  });
  const cards = texts.flatMap((text, index) => readCard(text, index === starts.length - 1));
  if (cards.length === 0 && isComplete) return { cards: wholeAnswer(written), unread: 0 };
  return { cards, unread: texts.length - cards.length };
}

/** Below its last part, a rule ends the card. */
const isClosed = (text: string): boolean =>
  knowledge(text).some(({ end }) => /^[^\S\n]*-{3,}[^\S\n]*$/m.test(text.slice(end)));

/** The questions stand together, and so do their answers below. */
function pair(text: string, starts: readonly Label[], solutions: readonly Label[]): PhotoCardText[] {
  return starts.map((start, index) => ({
    question: withoutFrame(textBehind(text, start, (starts[index + 1] ?? solutions[0]!).start), false),
    answer: withoutFrame(textBehind(text, solutions[index]!, solutions[index + 1]?.start), index === starts.length - 1),
    tags: [],
  }));
}

function readCard(text: string, isLast: boolean): PhotoCardText[] {
  const [problem, rest] = splitAtLabel(text, answers) ?? ['', ''];
  const [question, explanation] = splitBeforeLabel(problem, explanations).map((part) => withoutFrame(part, false));
  const [label] = knowledge(rest);
  const answer = filledPlace(withoutFrame(rest.slice(0, label?.start), isLast && !label));
  if (!question || !answer) return [];
  const [tagLines, remark] = label ? splitBeforeLabel(textBehind(rest, label), explanations) : ['', ''];
  const [tags] = tagLines.split('\n', 1);
  return [
    {
      question: filledPlace(question),
      answer: [answer, explanation, withoutFrame(remark, isLast)].filter(Boolean).join('\n\n'),
      tags: tags ? Array.from(filledPlace(tags).split('，'), (tag) => tag.trim()) : [],
    },
  ];
}

/** How an answer begins that is no card. */
const refusals = [
  String.raw`(?:I['’]m sorry|Sorry|Unfortunately|I (?:can['’]?t|cannot|am unable))\b`,
  // "请重新上传", "这是一张空白的图片"
  String.raw`[^\n]{0,60}(?:请[您你]?(?:重新|提供|上传|换)|請[您你]?(?:重新|提供|上傳|換)|空白的?[图圖照]|(?:不是|并非)题目)`,
  // "抱歉，我无法识别这张图片"
  '(?:很|非常|十分)?(?:抱歉|对不起|對不起|遗憾)',
  '(?:无法|未能)识别',
  '我?(?:看不[清到见]|没有?(?:看|收)到)',
  // "图片中没有可识别的文本内容，因此…"
  String.raw`[^。\n]{0,30}(?:[图圖]片|照片|[图圖]像|[图圖]中|画面)[^。\n]{0,30}(?:没有|沒有|不包含|未|无法|無法|不能|看不|模糊|不清)`,
];
const refusal = new RegExp(String.raw`^[\s#*]*(?:${refusals.join('|')})`);

function wholeAnswer(text: string): PhotoCardText[] {
  if (text.trim() === '' || refusal.test(text)) return [];
  const question = cutText(text, questionLength, ' ...');
  return [{ question, answer: text, tags: [] }];
}
