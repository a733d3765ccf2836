import { cutText } from '@/base/text';
import { between, keywords, plainText, sentences, versesIn, withoutOwnWords } from './words';

interface Fact {
  sentence: string;
  word: string;
  /** Words of the material that the sentence doesn't hold. */
  others: string[];
}

/** Below each answer, where the student reads it. */
const origin = '解析：练习助教按笔记原句出题。';
const asked = (question: string, answer: string) => `#CARD-QA\n#Q: ${question}\n#A: ${answer}\n\n${origin}`;

/** The form in which the answer to a photographed question is kept. */
const solution = /^\*\*题目\*\*[：:]?[^\S\n]*(\S[^\n]*)$[\s\S]{0,5000}?^\*\*答案\*\*[：:]?[^\S\n]*(\S[^\n]*)$/m;

/** Flashcards in the text format of the prompt, made of the sentences and words of its material. */
export function flashcards(prompt: string): string {
  const material = withoutOwnWords(between(prompt, '"""\n', '\n"""') ?? '');
  const [, problem, result] = solution.exec(material) ?? [];
  if (problem && result) return asked(problem, result);
  const facts = factsOf(material);
  // "明天买铅笔" holds no fact, but the student wants to remember it.
  const beginning = facts.length === 0 ? cutText(plainText(cutText(material, 500)), 100, '…') : '';
  if (facts.length === 0) return /\p{L}/u.test(beginning) ? asked('这里记的是什么？', beginning) : '';
  let used = 0;
  const some = (kind: string, write: (fact: Fact, index: number) => string) => {
    const wanted = Number(prompt.match(new RegExp(`### ${kind} \\((\\d+)道\\)`))?.[1] ?? 0);
    // Each kind begins where the one before it has ended, so that not all ask the same.
    const chosen = [...facts.slice(used % facts.length), ...facts].slice(0, Math.min(wanted, facts.length));
    used += chosen.length;
    return chosen.map(write);
  };
  return [
    ...some('填空题', ({ sentence, word }) => `#CARD-CLOZE ${sentence.replace(word, `{{c1::${word}}}`)}\n${origin}`),
    ...some('选择题', choice),
    ...some('问答题', ({ sentence, word }) => asked(questionOf(sentence, word), sentence)),
  ].join('\n\n');
}

/** "图像是一条直线。" tells something of a word, but not what it means. */
const definition =
  /^(?:是指|指的是|是一种|是[^，。]{2,40}的(?:性质|现象|过程|作用|能力|方法|运动|规律|反应|变化|物质|数|量|线|图形)(?=[，。]|$))/;

function questionOf(sentence: string, word: string): string {
  const [line, next] = versesIn(sentence);
  if (next === word) return `“${line}”的下一句是什么？`;
  return sentence.startsWith(word) && definition.test(sentence.slice(word.length))
    ? `什么是${word}？`
    : `关于“${word}”，笔记里是怎么说的？`;
}

function choice({ sentence, word, others }: Fact, index: number): string {
  const options = [...others, '以上都不对', '笔记里没有提到', '无法确定'].slice(0, 3);
  const right = index % 4;
  options.splice(right, 0, word);
  const lines = options.map((option, position) => `${'ABCD'[position]}. ${option}`);
  return `#CARD-CHOICE “${sentence.replace(word, '____')}”中空缺的是什么？\n${lines.join('\n')}\n#ANSWER: ${'ABCD'[right]}\n${origin}`;
}

/** The task of an exercise, what leans on the sentence before, and what is quoted to say that it is wrong. */
const noFact = /^(?:已知|解[：:]|[求填选某能会但这它此]|所以|因此|材料[一二三四])|求[^，。]{1,12}。?$|^[“"][^”"]*[”"]$/;

function factsOf(material: string): Fact[] {
  const known = sentences(material)
    // "经济上：" asks for nothing.
    .map((sentence) => sentence.replace(/^[^：，]{1,6}：(?=.*\p{Script=Han}{6})/u, ''))
    .filter((sentence) => sentence.length >= 8 && /^[^—]*[^？?]$/.test(sentence) && !noFact.test(sentence))
    // A capital A to D with a full stop would read as an option.
    .map((sentence) => sentence.replace(/([A-D])\./g, '$1．'));
  const lines = known.flatMap((sentence) =>
    versesIn(sentence)
      .slice(1, 2)
      .map((word) => ({ sentence, word })),
  );
  const facts: Fact[] = lines.map(({ sentence, word }) => ({
    sentence,
    word,
    others: lines.map((other) => other.word).filter((other) => other !== word),
  }));
  const used = new Set(lines.map(({ sentence }) => sentence));
  const words = keywords(material, 20);
  for (const word of words) {
    // A word that stands there twice would give itself away.
    const free = known.filter((candidate) => candidate.split(word).length === 2 && !used.has(candidate));
    // "惯性是…" asks for the word better than a sentence that only mentions it.
    const sentence = free.find((candidate) => candidate.startsWith(word)) ?? free[0];
    if (sentence === undefined) continue;
    used.add(sentence);
    facts.push({ sentence, word, others: words.filter((other) => !sentence.includes(other)) });
  }
  return facts;
}
