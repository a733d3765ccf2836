/*
 * Turns the prompt about a flashcard into steps for the student, without claiming to explain the
 * card. Both answers are cut out of the prompt, choice letters are widened to the text of their
 * option, and whether the student gave an answer decides between steps for comparing and steps for
 * understanding.
 */
import { practiceTutorSays } from '@/models/practice_tutor';
import { between, numberedList, withoutOwnWords } from './words';

/** Helps with a flashcard's question: what is right is known, why it is right the student finds out. */
export function cardAnalysis(prompt: string): string {
  // The first layout has the student's answer below the right one, the second a heading of its
  // own. Of "1: 惯性" only "惯性" is kept, since a single blank needs no number, while "1: 力\t2: 牛顿"
  // becomes "1: 力，2: 牛顿".
  const answer = between(prompt, '- 正确答案: ', '\n- 用户答案: ') ?? between(prompt, '## 正确答案\n', '\n\n\n') ?? '';
  // "1: 力\t2: 牛顿" fills two blanks.
  const [right = ''] = withoutOwnWords(answer)
    .replace(/^1: (?!.*\t)/, '')
    .replaceAll('\t', '，')
    .split('\n', 1);
  const wrong = /^- 用户答案: (.+)/m.exec(prompt)?.[1]?.trim();
  // With "B. 牛顿" in the prompt, "b" becomes "B. 牛顿". The test for a single letter comes first, so
  // that no free text gets into the pattern. An answer without a matching option stays as it is.
  const named = (letter: string) => {
    const option = /^[A-H]$/i.test(letter) && new RegExp(`^${letter}\\. (.+)`, 'im').exec(prompt)?.[1];
    return option ? `${letter.toUpperCase()}. ${option}` : letter;
  };
  const lines = [wrong && `你的答案：${named(wrong)}`, right && `正确答案：**${named(right)}**`].filter(Boolean);
  const steps = wrong
    ? [
        '把两个答案放在一起，找出不一样的地方。',
        '回到笔记或课本里讲这一点的那一段，找到能说明正确答案的一句话。',
        '用一句话写下这次错在哪里：没看清题、不会，还是记混了。',
        '明天再做一遍这道题，做对了才算过关。',
      ]
    : [
        '遮住答案再读一遍题，圈出题目给的条件和要问的东西。',
        '回到笔记或课本里讲这一点的那一段，找到能说明答案的一句话。',
        '合上书，说一遍为什么是这个答案。',
      ];
  return [
    practiceTutorSays('我还没有连上真正的 AI，讲不了这道题，但可以陪你把它弄懂。'),
    lines.join('\n\n'),
    numberedList(steps),
  ]
    .filter(Boolean)
    .join('\n\n');
}
