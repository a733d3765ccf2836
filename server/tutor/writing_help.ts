import { cutText } from '@/base/text';
import { practiceTutorSays } from '@/models/practice_tutor';
import { quietLine } from './care';
import { distressIn } from './distress';
import { answerFrom } from './note_answers';
import { between, bulletList, summary } from './words';

/** The writing assistant of the editor: an instruction, then the text that it is about. */
export function writingHelp(prompt: string, whole: string): string {
  const question = between(prompt, '我有以下问题:\n', '\n\n请基于以下文档内容');
  if (question !== undefined) return answerFrom(prompt.slice(prompt.lastIndexOf('回答:\n') + 4), question);
  const [instruction = ''] = prompt.split('：\n\n', 1);
  const text = prompt.slice(instruction.length + 3);
  // It may be a diary. Each line has the tutor's name, so that none gets into the text.
  const care = distressIn(text) ? `${practiceTutorSays(quietLine)}\n\n` : '';
  const says = (words: string, rest: string) =>
    `${care}${practiceTutorSays(`我还没有连上真正的 AI，${words}`)}\n\n${rest}`;
  if (instruction.includes('进行简洁的总结')) return says('只会摘出开头的几句：', summary(text, 120));
  // The student may put it in the place of the text, so all of it comes back.
  if (instruction.startsWith('请改进')) return says('只会整理标点和空格：', tidy(whole.slice(instruction.length + 3)));
  if (instruction.includes('继续写作')) return says('不会续写。你可以接着写这几点：', bulletList(next));
  if (instruction.startsWith('请解释')) return says('解释不了这段内容。你可以这样弄懂它：', bulletList(understanding));
  return says('想不出新的观点。你可以从这几个问题想下去：', bulletList(thoughts));
}

const next = ['举一个自己见过的例子', '说明为什么会这样', '和以前学过的内容比一比', '用一句话收尾'];
const understanding = [
  '把不认识的词圈出来，在课本里找到它们的解释',
  '用自己的话把这段内容说一遍',
  '举一个例子，看看说得通不通',
];
const thoughts = ['为什么会这样？', '生活里在哪里见过它？', '它和以前学过的什么有关？', '如果条件变了，结果会怎么样？'];

/** Everybody else waits while the tutor writes. What is longer stays as it is. */
const longestTidied = 200_000;

/** What keeps its blanks and signs: code, formulas, and gaps to be filled. */
const kept = /(```[\s\S]*?(?:```|$)|`[^`\n]*`|\$[^$\n]+\$|[（(][^\S\n]+[）)])/;

/** Chinese signs behind Chinese words, and no more than one blank line or blank in a row. */
function tidy(text: string): string {
  const start = cutText(text, longestTidied);
  const parts = start.split(kept).map((part, index) => (index % 2 === 1 ? part : tidyWords(part)));
  return (parts.join('') + text.slice(start.length)).replace(/^\n+/, '').trimEnd();
}

/** A blank between two words may part the words of a list, and those at the start of a line are its indent. */
const tidyWords = (text: string) =>
  text
    .replace(/(?<=[^\s|]) {2,}(?=[^\s|])/g, ' ')
    .replace(/(?<=\p{Script=Han}) ?([,;:?!])/gu, (_match, sign: string) => '，；：？！'[',;:?!'.indexOf(sign)]!)
    .replace(/(?<=[，。！？；：]) (?=\p{Script=Han})/gu, '')
    .replace(/\n{3,}/g, '\n\n');
