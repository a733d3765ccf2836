/*
 * Moves a closing list of answers to the questions above it. The last answer label splits the
 * response in two; below it, ranges and bare letters are first rewritten as single numbered
 * answers, so that one pattern reads them all. The answers are then paired with the questions by
 * position, which works only if both counts agree. Otherwise the response comes back unchanged.
 */
import { answerNames, withoutFrame } from './card_frame';
import { inBothScripts, lineStart } from './labelled_text';

const number = String.raw`(\d{1,2})`;
/** "2.", "第2题：", "(2)" */
const numbered = (numbers: string) =>
  String.raw`(?:第|[(（])?${numbers}[ \t]*[题題]?[)）]?[ \t]*[.．、:：-]?[ \t]*[*【[(（]*`;
/**
 * Group 1 is the number, group 2 the letters; "AC" is one answer with two choices.
 */
const item = String.raw`${numbered(number)}([A-H]{1,8})(?![A-Za-z\d])[*】\])）]*`;
const letters = String.raw`((?:[A-H][ \t,，、]*){2,30})(?![A-Za-z\d])`;
/** "1-3 BCA" */
const range = numbered(String.raw`${number}[ \t]*[-–—~～至到][ \t]*${number}`) + letters;

const name = inBothScripts(
  String.raw`(?:选择题的?)?(?:${answerNames})[*】\])）]*[:：]?[*\s]*(?:选择题[*】]*[:：][*\s]*)?`,
);
/** "正确答案：1. B 2. C" below several questions */
const beginning = new RegExp(`${lineStart}${name}(?=${item}|${range}|${letters})`, 'gm');
const items = new RegExp(String.raw`(?<![^\s,，;；、|*(（])${item}`, 'g');
const ranges = new RegExp(range, 'g');
const lettersAlone = new RegExp(`^${letters}`);
const numberedLine = /^[^\S\n#*]*(?:#{1,6}\s|\*\*)?(\d{1,2})[.．、)）]/gm;
const choiceMark = /^.{0,9}CARD[-_ ]?CHOICE/gim;
const otherMark = /^.{0,9}CARD[-_ ]?(?:QA|CLOZE)/im;
/**
 * Has no "g" flag, since `test` would then start from where the last match ended.
 */
const named = new RegExp(inBothScripts(answerNames));

/** Puts answers that stand together at the end below their questions, where all other models write them. */
export function withAnswersInPlace(response: string): string {
  const label = [...response.matchAll(beginning)].at(-1);
  if (!label) return response;
  const end = label.index + label[0].length;
  const questions = response.slice(0, label.index);
  let listed = response.slice(end);
  // Behind questions with answers of their own, "AC" is that of the last one.
  if (!named.test(questions)) listed = listed.replace(lettersAlone, (signs) => `1-${lettersIn(signs).length} ${signs}`);
  listed = listed.replace(ranges, oneByOne);
  const answers = inOrder(listed.matchAll(items));
  // A single answer is left where it stands.
  const starts = answers.length > 1 ? startsOf(questions, answers.length) : null;
  if (!starts) return response;
  const answered = answers.map(({ index, 0: answer, 2: letter }, place) => {
    const text = questions.slice(starts[place], starts[place + 1]);
    // Cards of another kind behind the question are cut off here and put back below its answer.
    const [own] = text.split(otherMark, 1);
    const question = withoutFrame(own!, false);
    // Whatever follows an answer up to the next one, such as its explanation, moves along with it.
    const reason = listed.slice(index + answer.length, answers[place + 1]?.index).trimEnd();
    return named.test(question) ? text : `${question}\n#ANSWER: ${letter}${reason}\n\n${text.slice(own!.length)}`;
  });
  return [questions.slice(0, starts[0]), ...answered].join('\n\n');
}

const lettersIn = (signs: string) => signs.match(/[A-H]/g)!;

/** "1. B 2. C 3. A" for "1-3 BCA" */
function oneByOne(text: string, first: string, last: string, signs: string): string {
  const answers = lettersIn(signs);
  // "1-3 BC" has two letters for three numbers, so it stays as it is.
  if (answers.length !== Number(last) - Number(first) + 1) return text;
  return answers.map((letter, index) => `${Number(first) + index}. ${letter} `).join('');
}

/** Those that count 1, 2, 3. */
function inOrder(numbers: Iterable<RegExpExecArray>): RegExpExecArray[] {
  const found: RegExpExecArray[] = [];
  // Of 1, 3, 2 it keeps 1 and 2: the 3 comes while 2 is awaited.
  for (const number of numbers) if (Number(number[1]) === found.length + 1) found.push(number);
  return found;
}

/** Where so many questions begin, by their marks or else by their numbers. */
function startsOf(text: string, count: number): number[] | null {
  const candidates = [[...text.matchAll(choiceMark)], inOrder(text.matchAll(numberedLine))];
  return candidates.find(({ length }) => length === count)?.map(({ index }) => index) ?? null;
}
