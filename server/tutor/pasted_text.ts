import { isPersonal } from './distress';
import { isExercise, topicsOf } from './topics';
import { keywords } from './words';

const namesText =
  /(?:[这那]|下面|以下|上面|下列|上述).{0,4}(?:段|篇|文|话|字|内容|材料|诗|笔记)|总结|概括|归纳|提炼|中心思想|原文|课文|文章/;
/** "请改进以下文字：" above some lines, however few */
export const bringsText = (message: string): boolean =>
  /[：:]\s*\n/.test(message) && namesText.test(message.split(/[：:]/, 1)[0]!);

const longestTask = 60;
const shortestText = 40;

interface PastedText {
  readonly task: string;
  readonly text: string;
}

/** "惯性和什么有关？" may stand before or after a text that speaks of it. A student who tells of a bad day brings no text. */
function isAbout({ task, text }: PastedText): boolean {
  if (task.length > longestTask || text.length < shortestText) return false;
  if (namesText.test(task)) return true;
  const words = /[？?]$/.test(task) && !isPersonal(task) ? keywords(task, 6) : [];
  return [...topicsOf(task), ...words].some((word) => text.includes(word));
}

/** "帮我总结下面这段话：…" brings its own text. */
export function pastedText(message: string): PastedText | null {
  if (isExercise(message)) return null;
  const [, first = '', rest = ''] = /^([^\n：:]{2,60})[：:\n]([\s\S]+)$/.exec(message) ?? [];
  const end = Math.max(message.lastIndexOf('\n'), 0);
  const found = [
    { task: first, text: rest.trim() },
    { task: message.slice(end).trim(), text: message.slice(0, end).trim() },
  ];
  return found.find(isAbout) ?? null;
}
