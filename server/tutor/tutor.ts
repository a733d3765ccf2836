import { cutText } from '@/base/text';
import { imagesOf, type Message, textOf } from '../messages';
import { analysis, noteAnswer, studyAdvice, writingHelp } from './answers';
import { flashcards } from './cards';
import { photoAnswer } from './photos';
import { subjectOf } from './samples';
import { between, keywords, plainText, sentences, summary } from './words';

/** The application's prompts, known by how they begin, and what answers them in the form that they ask for. */
const forms: [RegExp, (prompt: string) => string][] = [
  [/^# Anki卡片生成任务/, flashcards],
  [/^(请你作为一名笔记元数据提取专家|作为一个笔记助手)/, metadata],
  [
    /^# 角色与任务\s+你是一位专业的内容摘要专家/,
    (prompt) => summary(between(prompt, '# 笔记内容\n', '\n\n# 摘要要求')!, 140),
  ],
  [/^(请为以下对话提供一个简洁的摘要|已有对话摘要)/, conversationSummary],
  [/^# (错题深度分析|题目分析与常见错因|题目解析)任务/, analysis],
  [/^请记住你是教育问答助手/, noteAnswer],
  [/^(我有以下问题:|请.{2,60}：\n\n)/, writingHelp],
];

/**
 * Answers where no real model is connected. It says so wherever the asked form has room for it, and works with the words
 * of the request, so that every road of the application can be walked offline.
 */
export function tutorAnswer(messages: readonly Message[]): string {
  const question = messages.findLast((message) => message.role === 'user');
  const prompt = question ? textOf(question).trim() : '';
  const images = question ? imagesOf(question) : [];
  const form = forms.find(([beginning]) => beginning.test(prompt))?.[1] ?? studyAdvice;
  const answer = images.length > 0 ? photoAnswer(prompt, images) : form(prompt);
  const instructions = messages.filter((message) => message.role === 'system').map(textOf);
  return instructions.some((text) => text.includes('你可能想继续了解')) ? answer + followUps(prompt) : answer;
}

function followUps(prompt: string): string {
  const [word = '这个话题'] = keywords(prompt, 1).map((entry) => cutText(entry, 8));
  return `\n\n---\n### 你可能想继续了解：\n1. ${word}是什么意思？\n2. ${word}有哪些例子？\n3. 怎样记住${word}？`;
}

function metadata(prompt: string): string {
  const content =
    between(prompt, '以下是需要提取元数据的内容：\n\n', '\n\n请按以下JSON格式') ??
    between(prompt, '内容：\n', '\n\n请提取以下信息') ??
    '';
  const offered = prompt.match(/(?:选择一个）|可选学科)：(.*)/)?.[1]?.split('、') ?? [];
  const sample = subjectOf(content);
  const subject = offered.find((name) => name === sample?.subject) ?? offered.at(-1) ?? '其它';
  const heading = content.match(/(?:【标题】|\*\*题目\*\*)\s*(.+)/)?.[1] ?? sentences(content)[0] ?? content;
  return JSON.stringify(
    {
      title: `${sample?.emoji ?? '📝'} ${cutText(plainText(heading).replace(/[\s。！？；：，]+$/, ''), 16)}`,
      keywords: keywords(content, 4),
      subject,
      summary: prompt.includes('"summary"') ? summary(content, 95) : undefined,
    },
    null,
    2,
  );
}

function conversationSummary(prompt: string): string {
  const earlier = between(prompt, '已有对话摘要: ', '\n\n请根据已有摘要') ?? '';
  const lines = prompt.slice(prompt.lastIndexOf('：\n\n') + 3);
  return summary(`${earlier}\n${lines}`, 145) || '对话刚刚开始。';
}
