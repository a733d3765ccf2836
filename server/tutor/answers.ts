import { cutText } from '@/base/text';
import { subjectOf } from './samples';
import { bestSentence, between, keywords, sentences, summary, topicsOf } from './words';

const notice = '（内置练习助教的回答，没有接入真正的模型。）';

/** An answer to a question about a note, out of the note's own sentences. */
export function noteAnswer(prompt: string): string {
  const note = between(prompt, '笔记内容：\n', '\n\n用户问题：') ?? '';
  const question = prompt.slice(prompt.lastIndexOf('用户问题：') + 5).trim();
  return `${fromText(note, question)}\n\n${notice}`;
}

/** A free question. Without a model there is no knowledge to answer from, but there is a way to study. */
export function studyAdvice(question: string): string {
  const [topic = '这个问题', other = '学过的内容'] = topicsOf(question);
  return `我是内置的练习助教，还没有接入真正的模型，不能真正解答，但可以陪你理清思路：

1. **说定义**：用自己的话写出**${topic}**是什么。
2. **找联系**：想一想它和**${other}**有什么关系。
3. **做检验**：合上书举一个例子，再对照课本。${extra(question, topic, other)}`;
}

/** The analysis of a flashcard under the headings that the prompt lists. */
export function analysis(prompt: string): string {
  const task = prompt.split('## 题目信息')[1]?.split('\n## ')[0] ?? '';
  const right = prompt.match(/正确答案(?:: |\n+)(.+)/)?.[1]?.trim() ?? '';
  const wrong = prompt.match(/用户答案: (.+)/)?.[1]?.trim();
  const [topic = '题目'] = keywords(task, 1);
  const hints = [
    `题目的关键词是**${topic}**，先说清它的含义。`,
    wrong ? `把你的答案“${wrong}”和正确答案“${right}”逐词对照。` : `正确答案是**${right}**，想一想它为什么成立。`,
    `回到笔记里讲**${topic}**的段落，再读一遍。`,
    '合上答案，按自己的步骤重做一次。',
    '明天再做一道同类的题。',
  ];
  const headings = [...prompt.matchAll(/^\d\. ([^：:\n]+)$/gm)].map(([, heading]) => heading);
  const sections = headings.slice(0, hints.length).map((heading, index) => `### ${heading}\n- ${hints[index]}`);
  return [...(sections.length ? sections : hints), notice].join('\n\n');
}

/** The writing assistant of the editor: an instruction, then the text that it is about. */
export function writingHelp(prompt: string): string {
  const question = between(prompt, '我有以下问题:\n', '\n\n请基于以下文档内容');
  if (question !== undefined)
    return `${fromText(prompt.slice(prompt.lastIndexOf('回答:\n') + 4), question)}\n\n${notice}`;
  const [instruction = ''] = prompt.split('：\n\n', 1);
  const text = prompt.slice(instruction.length + 3);
  if (instruction.includes('总结')) return summary(text, 120);
  if (instruction.includes('改进')) return tidy(text);
  const [topic = '这段内容', other = '前面的内容'] = keywords(text, 2);
  if (instruction.includes('继续写作'))
    return `接下来看**${topic}**。它和**${other}**的联系，可以用一个例子来说明。${notice}`;
  return `- **${topic}**是这段内容的中心。\n- 可以把它和**${other}**放在一起比较。\n- 试着补充一个自己的例子。\n\n${notice}`;
}

function fromText(text: string, question: string): string {
  const [topic = '笔记', other = '相关内容'] = topicsOf(question);
  const sections = [...question.matchAll(/^\d+\. ([^：\n]{2,12})：/gm)].map(([, name]) => name);
  const known = sentences(text);
  if (sections.length > 0 && known.length > 0) {
    return sections
      .slice(0, 4)
      .map((name, index) => `${index + 1}. **${name}**：${known[index % known.length]}`)
      .join('\n');
  }
  const found = bestSentence(text, question);
  const answer = found ? `关于**${topic}**，笔记里写着：${cutText(found, 90)}` : `笔记里没有提到**${topic}**。`;
  return answer + extra(question, topic, other);
}

/** A table for a comparison, a formula for a subject that has one. */
function extra(question: string, one: string, other: string): string {
  if (/对比|比较|区别|不同/.test(question)) {
    return `\n\n| 方面 | ${one} | ${other} |\n| --- | --- | --- |\n| 定义 | 待补充 | 待补充 |\n| 例子 | 待补充 | 待补充 |`;
  }
  const sample = subjectOf(question);
  return sample?.formula ? `\n\n${sample.subject}公式示例：\n\n$$${sample.formula}$$` : '';
}

const tidy = (text: string) =>
  text
    .replace(/[ \t]+/g, ' ')
    .replace(/(?<=\p{Script=Han}) ?([,;:?!])/gu, (_match, sign: string) => '，；：？！'[',;:?!'.indexOf(sign)]!)
    .replace(/\n{3,}/g, '\n\n')
    .trim();
