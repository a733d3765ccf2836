import { findFormulas } from '@/markdown_text/formulas';
import { asFormula, storedBlank } from './card_blanks';
import { answerNames, explanations, untilNextMark } from './card_frame';
import { labelFinder, splitAtLabel, splitBeforeLabel } from './labelled_text';

interface Blank {
  number: number;
  start: number;
  end: number;
  text: string;
  hint: string;
}

/** Some models say the words once more. */
const repetition = labelFinder(answerNames);

/** Reads a sentence with blanks. What the model explains below it stands below the answer. */
export function readCloze(written: string) {
  const block = withNumbers(written);
  const blanks = readBlanks(untilNextMark(block));
  if (blanks.length === 0 || blanks.some(({ text }) => text.trim() === '')) return null;
  const lastEnd = blanks.at(-1)!.end;
  const [rest, explanation] = splitBeforeLabel(block.slice(lastEnd), explanations);
  const [tail, words] = splitAtLabel(rest, repetition) ?? [rest, ''];
  const isRepeated = blanks.every(({ text }) => words.includes(text.trim()));
  const sentence = untilNextMark(block.slice(0, lastEnd) + (isRepeated ? tail : rest));
  const formulas = findFormulas(sentence);
  const numbered = new Map<number, string[]>();
  let question = '';
  let end = 0;
  for (const { number, start, text, hint, end: blankEnd } of blanks) {
    const formula = formulas.find((formula) => formula.start < start && blankEnd < formula.end);
    // An index or a power stays one, whatever is filled in. Blanks that touch would read as one.
    const isIndex = formula && /[_^]/.test(sentence[start - 1]!);
    const blank = isIndex ? `{${storedBlank}}` : start === end && start > 0 ? ` ${storedBlank}` : storedBlank;
    question += sentence.slice(end, start) + blank + (hint && `（${hint}）`);
    end = blankEnd;
    numbered.set(number, [
      ...(numbered.get(number) ?? []),
      formula ? asFormula(text, sentence.slice(formula.start, start)) : text,
    ]);
  }
  const answers = [...numbered].sort(([a], [b]) => a - b).map(([number, texts]) => `${number}: ${texts.join('、')}`);
  return {
    question: question + sentence.slice(end),
    answer: [answers.join('\t'), explanation].filter(Boolean).join('\n\n'),
    blankKeywords: blanks.map(({ text }) => text),
  };
}

/**
 * Some models forget half of the signs: "{{李白}}", "{c1::李白}". Formulas have such braces, too, and so have programs, whose
 * blank is a line.
 */
function withNumbers(block: string): string {
  if (/\{\{c\d|_{3}/i.test(block)) return block;
  const formulas = findFormulas(block);
  let number = 0;
  return block.replace(/\{c(\d+)::([^{}\n]+)\}|\{\{([^{}\n]+)\}\}/gi, (braces, given, numbered, text, place) => {
    if (given) return `{{c${given}::${numbered}}}`;
    return formulas.some(({ start, end }) => start < place && place < end) ? braces : `{{c${++number}::${text}}}`;
  });
}

/**
 * Blanks such as "{{c1::质量}}" and "{{c1::质量::提示}}". Formulas bring braces of their own, so the first "}}" is not
 * always the end.
 */
function readBlanks(sentence: string): Blank[] {
  const openings = [...sentence.matchAll(/\{\{c(\d+)[:：]{1,2}/gi)];
  return openings.flatMap((opening, index) => {
    const from = opening.index + opening[0].length;
    const [line] = sentence.slice(from, openings[index + 1]?.index).split('\n', 1);
    const hidden = hiddenText(line!);
    if (hidden === null) return [];
    // "std::cout" has no hint.
    const [text, hint = ''] = hidden.split(/(?<!\bstd)[:：]{2}(?=[^:：]+$)/);
    return [
      {
        number: Number(opening[1]),
        start: opening.index,
        end: from + hidden.length + 2,
        text: text!,
        hint: hint.trim(),
      },
    ];
  });
}

function hiddenText(rest: string): string | null {
  let depth = 0;
  for (let at = 0; at < rest.length; at++) {
    if (depth === 0 && rest.startsWith('}}', at)) return rest.slice(0, at);
    if (rest[at] === '{') depth++;
    else if (rest[at] === '}') depth--;
  }
  const first = rest.indexOf('}}');
  return first < 0 ? null : rest.slice(0, first);
}
