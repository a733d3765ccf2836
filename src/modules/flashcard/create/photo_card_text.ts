import { cutText } from '@/base/text';

export interface PhotoCardText {
  readonly question: string;
  readonly answer: string;
  readonly tags: readonly string[];
}

const label = (name: string) => String.raw`\*\*${name}(?:\*\*[：:]|[：:]\*\*)`;
const startOfCard = new RegExp(String.raw`^[^\S\n]*${label('题目')}`, 'gm');
const startOfAnswer = new RegExp(String.raw`^[^\S\n]*${label('答案')}`, 'm');
const startOfKnowledge = new RegExp(String.raw`^[^\S\n]*${label('知识点')}`, 'm');
/** Borders of tables have bars beside their dashes. */
const endOfCard = /^[^\S\n]*-{3,}[^\S\n]*$|^[^\S\n]*###[^\S\n]*题卡/m;

const questionLength = 200;

/**
 * Reads the one or two cards that the model writes about a photo. Formulas, tables, empty lines and bold words belong to
 * their card. An answer in another form is one card as a whole. Of an answer that broke off, the unfinished card is left
 * out.
 */
export function readPhotoCards(answer: string, { isComplete = true } = {}): PhotoCardText[] {
  const starts = [...answer.matchAll(startOfCard)];
  const blocks = starts.map((start, index) => {
    const text = answer.slice(start.index + start[0].length, starts[index + 1]?.index);
    const end = endOfCard.exec(text);
    return { text: text.slice(0, end?.index), isFinished: isComplete || end !== null || index < starts.length - 1 };
  });
  const cards = blocks.filter(({ isFinished }) => isFinished).flatMap(({ text }) => readCard(text));
  if (cards.length > 0 || !isComplete) return cards;
  const pairs = pairLabels(answer);
  return pairs.length > 0 ? pairs : wholeAnswer(answer);
}

function readCard(text: string): PhotoCardText[] {
  const answerMark = startOfAnswer.exec(text);
  if (!answerMark) return [];
  const rest = text.slice(answerMark.index + answerMark[0].length);
  const knowledgeMark = startOfKnowledge.exec(rest);
  const question = text.slice(0, answerMark.index).trim();
  const answer = rest.slice(0, knowledgeMark?.index).trim();
  const knowledge = knowledgeMark
    ? rest
        .slice(knowledgeMark.index + knowledgeMark[0].length)
        .trim()
        .split('\n', 1)[0]!
    : '';
  if (!question || !answer) return [];
  return [{ question, answer, tags: knowledge ? knowledge.split('，').map((tag) => tag.trim()) : [] }];
}

/** Labels in the middle of lines: the first question goes with the first answer, and so on. */
function pairLabels(text: string): PhotoCardText[] {
  const questions = [...text.matchAll(/\*\*题目\*\*[：:]\s*([\s\S]*?)(?=\*\*答案|$)/g)];
  const answers = [...text.matchAll(/\*\*答案\*\*[：:]\s*([\s\S]*?)(?=\*\*|---|$)/g)];
  return questions.flatMap((found, index) => {
    const question = found[1]!.trim();
    const answer = answers[index]?.[1]?.trim();
    return question && answer ? [{ question, answer, tags: [] }] : [];
  });
}

/** "抱歉，我无法识别这张图片" is no card. */
const refusal = /^[\s#*]*(?:(?:很|非常|十分)?(?:抱歉|对不起)|(?:无法|未能)识别)/;

function wholeAnswer(text: string): PhotoCardText[] {
  if (text.trim() === '' || refusal.test(text)) return [];
  const question = cutText(text, questionLength, ' ...');
  return [{ question, answer: text, tags: [] }];
}
