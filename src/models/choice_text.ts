import { answerNames, explanations } from './card_frame';
import { inBothScripts, type Label, labelFinder, splitAtLabel, splitBeforeLabel, textBehind } from './labelled_text';

/** "A：" without a number sign is an option. */
const answers = labelFinder(`(?<=#)A|${answerNames}|正确选项`);
/** Whatever is said below the answer has a name: "解析：", "易错点：" */
const remarks = labelFinder('[一-龥]{2,6}|EXPLANATION|Explanation');

/** "选项：" */
const titleOfOptions = new RegExp(inBothScripts(String.raw`^[*【]*选项[】*:：]*[^\S\n]*$`), 'm');

const letters = 'ABCDEFGH';

/** The forms of an option's letter, from the surest to the most doubtful. */
const forms: readonly ((letter: string) => string)[] = [
  // on a line of its own: "A.", "- **A、**", "（A）", "- [ ] A."
  (letter) => String.raw`^(?:[^\S\n]|[*+>\-(（]|\[[ xX]\])*${letter}\**[.．、)）]`,
  // in a row, where it is no part of a word
  (letter) => String.raw`(?<![\p{Script=Latin}\d.(（∠])(?:\*\*)?${letter}(?:\*\*)?[.．]`,
  (letter) => String.raw`(?<![\p{Script=Latin}\d.(（∠])(?:\*\*)?${letter}(?:\*\*)?\)`,
  // "（A）米 （B）牛顿", and "A：" on a line of its own
  (letter) => String.raw`(?:\*\*)?[(（]${letter}[)）]`,
  (letter) => String.raw`^(?:[^\S\n]|[*+>-])*${letter}\**[:：]`,
  // "点 A、B 和 C" names no options
  (letter) => String.raw`(?<=^|[\s。？！?!:：])(?:\*\*)?${letter}(?:\*\*)?[、:：](?![^\S\n]*[A-H][\s、])`,
  (letter) => String.raw`(?<![\p{Script=Latin}\d、，和与点])${letter}[、:：]`,
  // "a) metre", and "A 米" on lines of their own
  (letter) => String.raw`^[^\S\n]*${letter.toLowerCase()}[.)）]`,
  (letter) => String.raw`^[^\S\n]*(?:\*\*)?${letter}(?:\*\*)?(?=[^\S\n])`,
];
/** Beyond D, a letter stands apart: "D. 维生素E." and "D. E. coli" are the last option. */
const apart = String.raw`(?<=^|\s)(?<![^\p{L}][D-G]\**[.．、)）:：]\**\s*)`;
const patterns = forms.map((form) =>
  [...letters].map((letter) => new RegExp((letter > 'D' ? apart : '') + form(letter), 'gmu')),
);

/** Reads a question with its options. What the model explains stands below the letter of the right one. */
export function readChoice(block: string) {
  const [body, answer] = splitAtLabel(block, answers) ?? [block, ''];
  const [line] = answer.split('\n', 1);
  const places = placesOfOptions(body, lettersIn(named.exec(line!)?.[1]));
  const written = places.map((place, index) => textBehind(body, place, places[index + 1]?.start));
  const right = line || tickedLetters(written);
  if (!right) return null;
  // Verdicts and bold letters would give the right option away.
  const options = written.map((option) => option.replace(verdict, '').replace(/^\*\*([^*]+)\*\*$/, '$1'));
  const [last, explanation] = splitBeforeLabel(options.at(-1) ?? '', explanations);
  if (explanation) options.splice(-1, 1, last);
  const [, remark] = splitBeforeLabel(answer.slice(line!.length), remarks);
  return {
    question: body.slice(0, places[0]?.start).replace(titleOfOptions, '').trim(),
    options,
    answer: [...rightOptions(right, options), explanation, remark].filter(Boolean).join('\n\n'),
  };
}

/** "牛顿 ✅", "牛顿（正确答案）", "米 ❌" */
const verdict = /(?<=\S)\s*[（(]?([✓✔☑✅✗✘❌❎]\uFE0F?|(?:正确|错误)(?:答案|选项)?(?=[)）]))[)）]?$/u;

const tickedLetters = (options: readonly string[]) =>
  [...letters].filter((_, index) => /^(?:正确|[✓✔☑✅])/.test(verdict.exec(options[index] ?? '')?.[1] ?? '')).join('');

/** By the surest form that has the right option: the question may name letters, too. */
function placesOfOptions(body: string, right: string): Label[] {
  const least = Math.max(2, ...[...right.toUpperCase()].map((letter) => letters.indexOf(letter) + 1));
  const found = patterns.map((form) => placesInOrder(body, form));
  return found.find(({ length }) => length >= least) ?? found.find(({ length }) => length > 1) ?? [];
}

function placesInOrder(body: string, form: readonly RegExp[]): Label[] {
  const places: Label[] = [];
  for (const pattern of form) {
    // The question comes first.
    pattern.lastIndex = places.at(-1)?.end ?? 1;
    const found = pattern.exec(body);
    if (!found) break;
    places.push({ start: found.index, end: found.index + found[0].length });
  }
  return places;
}

/** What models say before the letter: "故选B", "正确答案是B", "Option B" */
const leads = inBothScripts('[故应]?选(?:项|择)?|正确|答案|[是为為]|[Oo]ption|[Aa]nswer');
/** "B", "（B）", "选B", "A、C", "A and C", "B. 牛顿" */
const named = new RegExp(
  String.raw`^(?:[^\p{L}\d]|${leads})*((?:[A-H](?:[\s、,，;；/&和与及]|and\s+(?=[A-H](?![A-Za-z])))*)+|[a-h])(?![A-Za-z\d])(?:[选選]?[项項])?`,
  'u',
);
const lettersIn = (right = '') => right.replace(/and|[^A-H]/gi, '');

/** What stands between the letter and the reason for it. */
const signsBefore = /^(?:\*\*(?=[\s，,。:：])|[\s.．、,，:：;；。—–)）】\]-])+/;

/** The letters, whether the line names them or the text of an option, and what else the line says. */
function rightOptions(line: string, options: readonly string[]): string[] {
  const text = bare(line);
  const byText = /^[A-H]$/i.test(text) ? -1 : options.findIndex((option) => bare(option) === text);
  if (byText >= 0) return [letters[byText]!];
  const found = named.exec(line);
  if (!found) return [line];
  const right = lettersIn(found[1]);
  const rest = line.slice(found[0].length);
  const isOption = bare(rest) === bare(options[letters.indexOf(right.toUpperCase())] ?? '');
  if (isOption || !/\p{L}/u.test(rest)) return [right];
  // "A. 力；C. 速度" names a second one.
  return /[^\p{L}\d][A-H][.．、)）]/u.test(rest) ? [line] : [right, rest.replace(signsBefore, '').trim()];
}

/** To compare what a line says with an option. */
const bare = (text: string) =>
  text.replace(/[\s*`]/g, '').replace(/^[(（【[.．、:：,，]+|(?<![)）】\].。．])[)）】\].。．]+$/g, '');
