import { imagesOf, type Message, textOf } from '../messages';
import { cardAnalysis } from './card_analysis';
import { flashcards } from './cards';
import { careAnswer, withQuietLine } from './care';
import { followUps, freeAnswer } from './free_questions';
import { metadata } from './metadata';
import { noteAnswer } from './note_answers';
import { photoAnswer } from './photos';
import { between, startAndEnd, summary, withoutOwnWords } from './words';
import { writingHelp } from './writing_help';

/** The application's prompts, known by how they begin, and what answers them in the form that they ask for. */
const forms: [RegExp, (prompt: string, whole: string) => string][] = [
  [/^# Anki卡片生成任务/, flashcards],
  [/^(请你作为一名笔记元数据提取专家|作为一个笔记助手)/, metadata],
  [/^# 角色与任务\s+你是一位专业的内容摘要专家/, noteSummary],
  [/^(请为以下对话提供一个简洁的摘要|已有对话摘要)/, conversationSummary],
  [/^# (错题深度分析|题目分析与常见错因|题目解析)任务/, cardAnalysis],
  [/^请记住你是教育问答助手/, noteAnswer],
  [/^(我有以下问题:|请.{2,60}：\n\n)/, writingHelp],
];

/** The tutor reads so much of a request's beginning and end. Everybody else waits while it does. */
const readable = (text: string) => startAndEnd(text, 20_000, 4000);

/**
 * Answers where no real model is connected. It says so wherever the asked form has room for it, and works with the words
 * of the request, so that every road of the application can be walked offline.
 */
export function tutorAnswer(messages: readonly Message[]): string {
  const question = messages.findLast((message) => message.role === 'user');
  const whole = question ? textOf(question).trim() : '';
  const prompt = readable(whole);
  const images = question ? imagesOf(question) : [];
  // Only the chat asks for questions to go on with, and whatever a student writes there is no form.
  const isChat = messages.some((message) => message.role === 'system' && textOf(message).includes('你可能想继续了解'));
  const form = (!isChat && forms.find(([beginning]) => beginning.test(prompt))?.[1]) || freeAnswer;
  const answer = images.length > 0 ? photoAnswer(prompt, images) : form(prompt, whole);
  if (!isChat) return answer;
  // Whoever was in distress a moment ago may ask "还有别的方法吗".
  const earlier = messages.filter((message) => message.role === 'user' && message !== question).slice(-3);
  const isInNeed = earlier.some((message) => careAnswer(readable(textOf(message))) !== null);
  return (isInNeed ? withQuietLine(answer) : answer) + followUps(prompt, answer);
}

function noteSummary(prompt: string): string {
  return summary(withoutOwnWords(between(prompt, '# 笔记内容\n', '\n\n# 摘要要求')!), 140);
}

function conversationSummary(prompt: string): string {
  const earlier = between(prompt, '已有对话摘要: ', '\n\n请根据已有摘要') ?? '';
  const lines = prompt.slice(prompt.lastIndexOf('：\n\n') + 3);
  return summary(withoutOwnWords(`${earlier}\n${lines}`), 145) || '对话刚刚开始。';
}
