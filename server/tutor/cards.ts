import { between, keywords, sentences } from './words';

interface Fact {
  sentence: string;
  word: string;
}

/** Flashcards in the text format of the prompt, made of the sentences and words of its material. */
export function flashcards(prompt: string): string {
  const material = between(prompt, '"""\n', '\n"""') ?? '';
  const facts = factsOf(material);
  const wanted = (kind: string) => Number(prompt.match(new RegExp(`### ${kind} \\((\\d+)道\\)`))?.[1] ?? 0);
  const some = (kind: string, write: (fact: Fact, index: number) => string) => facts.slice(0, wanted(kind)).map(write);
  return [
    '以下题卡由内置练习助教根据材料中的句子生成，没有接入真正的模型。',
    ...some('填空题', ({ sentence, word }) => `#CARD-CLOZE ${sentence.replace(word, `{{c1::${word}}}`)}`),
    ...some('选择题', (fact, index) => choice(fact, index, facts)),
    ...some('问答题', ({ sentence, word }) => `#CARD-QA\n#Q: 关于“${word}”，材料是怎么说的？\n#A: ${sentence}`),
  ].join('\n\n');
}

function choice({ sentence, word }: Fact, index: number, facts: readonly Fact[]): string {
  const others = facts.map((fact) => fact.word).filter((other) => other !== word);
  const options = [...others, '以上都不对', '材料没有提到', '无法确定'].slice(0, 3);
  const right = index % 4;
  options.splice(right, 0, word);
  const lines = options.map((option, position) => `${'ABCD'[position]}. ${option}`);
  return `#CARD-CHOICE “${sentence.replace(word, '____')}”中空缺的是哪个词？\n${lines.join('\n')}\n#ANSWER: ${'ABCD'[right]}`;
}

function factsOf(material: string): Fact[] {
  // A capital A to D with a full stop would read as an option.
  const known = sentences(material).map((sentence) => sentence.replace(/([A-D])\./g, '$1．'));
  const used = new Set<string>();
  const facts: Fact[] = [];
  for (const word of keywords(material, 20)) {
    const containing = known.filter((sentence) => sentence.includes(word));
    const sentence = containing.find((candidate) => !used.has(candidate)) ?? containing[0];
    if (sentence === undefined) continue;
    used.add(sentence);
    facts.push({ sentence, word });
  }
  return facts;
}
