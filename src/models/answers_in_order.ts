import { answerNames } from './card_frame';
import { inBothScripts, lineStart } from './labelled_text';

const item = String.raw`(\d{1,2})[ \t]*[.．、:：)）-]?[ \t]*\**([A-H]{1,8})(?![A-Za-z\d])`;

/** "正确答案：1. B 2. C" below several questions */
const beginning = new RegExp(
  String.raw`${lineStart}(?:${inBothScripts(answerNames)})[*】\])）]*[:：]?[*\s]*(?=${item})`,
  'gm',
);
const items = new RegExp(String.raw`(?<![^\s,，;；、|*(（])${item}`, 'g');
const numbered = /^[^\S\n#*]*(?:#{1,6}\s|\*\*)?(\d{1,2})[.．、)）]/gm;
const choiceMark = /^.{0,9}CARD[-_ ]?CHOICE/gim;
const named = new RegExp(inBothScripts(answerNames));

/** Puts answers that stand together at the end below their questions, where all other models write them. */
export function withAnswersInPlace(response: string): string {
  const label = [...response.matchAll(beginning)].at(-1);
  if (!label) return response;
  const end = label.index + label[0].length;
  const answers = inOrder(response.slice(end).matchAll(items));
  const questions = response.slice(0, label.index);
  const starts = answers.length > 1 ? startsOf(questions, answers.length) : null;
  if (!starts) return response;
  const answered = answers.map(({ index, 0: answer, 2: letter }, place) => {
    const question = questions.slice(starts[place], starts[place + 1]).trimEnd();
    const reason = response.slice(end + index + answer.length, end + (answers[place + 1]?.index ?? response.length));
    return named.test(question) ? question : `${question}\n#ANSWER: ${letter}${reason.trimEnd()}`;
  });
  return [questions.slice(0, starts[0]), ...answered].join('\n\n');
}

/** Those that count 1, 2, 3. */
function inOrder(numbers: Iterable<RegExpExecArray>): RegExpExecArray[] {
  const found: RegExpExecArray[] = [];
  for (const number of numbers) if (Number(number[1]) === found.length + 1) found.push(number);
  return found;
}

/** Where so many questions begin, by their marks or else by their numbers. */
function startsOf(text: string, count: number): number[] | null {
  const candidates = [[...text.matchAll(choiceMark)], inOrder(text.matchAll(numbered))];
  return candidates.find(({ length }) => length === count)?.map(({ index }) => index) ?? null;
}
