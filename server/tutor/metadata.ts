import { cutText } from '@/base/text';
import { subjectOf } from './samples';
import { studyTips } from './study_tips';
import { between, keywords, plainText, sentences, shortened, summary, withoutOwnWords } from './words';

const usualSubject = '其它';
/** Letters are narrower than characters. */
const longestTitle = (text: string) => (/\p{Script=Han}/u.test(text) ? 17 : 32);

/** The title, the keywords, the subject and the summary of a new note, as JSON. */
export function metadata(prompt: string): string {
  const text =
    between(prompt, '以下是需要提取元数据的内容：\n\n', '\n\n请按以下JSON格式') ??
    between(prompt, '内容：\n', '\n\n请提取以下信息') ??
    '';
  const content = withoutOwnWords(text) || savedTip(text);
  const offered = prompt.match(/(?:选择一个）|可选学科)：(.*)/)?.[1]?.split('、') ?? [];
  const title = titleOf(content);
  const { subject, emoji } = subjectOf(content.replace(/```[^`]*(?:```|$)/g, ''), offered) ?? {
    subject: usualSubject,
    emoji: '📝',
  };
  return JSON.stringify(
    {
      title: `${emoji} ${title}`,
      keywords: keywordsOf(content, title.replace(/^示例：/, '')),
      subject: offered.includes(subject) ? subject : usualSubject,
      summary: prompt.includes('"summary"') ? summary(content, 95) : undefined,
    },
    null,
    2,
  );
}

/** A tip that was kept by itself is called by the question that it answers. */
function savedTip(text: string): string {
  const tip = studyTips.find(({ answer }) => text.includes(answer.split('\n')[0]!));
  return tip ? `${tip.question}\n\n${tip.answer}` : '';
}

const knowledge = /(?:\*\*知识点\*\*|【知识(?:点|网络)】)[：:]?[^\S\n]*([^\n]+)/;

/** What a solution names as its knowledge, or else a short title, says it best. */
function keywordsOf(content: string, title: string): string[] {
  const named = knowledge.exec(content)?.[1]?.split(/[、，,；;]/) ?? [];
  const names = named.map((name) => plainText(name)).filter((name) => name.length > 1 && name.length <= 12);
  if (names.length > 1) return names.slice(0, 4);
  const isName = /^\p{Script=Han}{2,8}$/u.test(title) && !/什么|怎|如何|哪|谁|吗|是/.test(title);
  const words = keywords(content, 8);
  return isName ? [title, ...words.filter((word) => !title.includes(word))].slice(0, 4) : words.slice(0, 4);
}

/** The heading, a short first line, or else the beginning of the first sentence. */
function titleOf(content: string): string {
  const firstLine = /^[\p{L}《“][^\n。！？，：；|]{1,19}(?=\n)/u.exec(content)?.[0];
  const heading =
    /(?:【标题】|\*\*题目\*\*)[^\S\n]*(.+)/.exec(content)?.[1] ?? /^#{1,6}[^\S\n]+(.+)/m.exec(content)?.[1];
  const lines = plainText(cutText(heading ?? firstLine ?? (sentences(content)[0] || content), 200)).split('\n');
  const title = lines.find((line) => /[\p{L}\p{N}]/u.test(line)) ?? '随手记';
  const named = /^([^：:，。]{4,17})[：:]/.exec(title)?.[1];
  const whole = title.replace(/[\s。！？；：，]{1,9}$/, '');
  const length = longestTitle(whole);
  return whole.length > length && named ? named : shortened(whole, length);
}
