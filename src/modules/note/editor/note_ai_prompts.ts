/*
 * Puts an action and its text into the words sent to the model. The text comes last, after a line
 * break. Long texts are shortened for `continue`, which keeps the end, and for `ask` with a
 * question, which keeps the beginning; the prompt then mentions the excerpt.
 */
import { cutText, cutTextStart } from '@/base/text';

export type NoteAiAction = 'explain' | 'improve' | 'expand' | 'summarize' | 'continue' | 'ask';

const longestContinued = 1500;
const longestAskedAbout = 4000;

export function buildPrompt(action: NoteAiAction, content: string, question = ''): string {
  switch (action) {
    case 'explain':
      return `请解释以下概念或内容，提供清晰简洁的解释，直接给出结果：\n\n${content}`;
    case 'improve':
      return `请改进以下文本的表达，使其更加清晰、专业和连贯，直接给出结果，不要添加其他解释：\n\n${content}`;
    case 'expand':
      return `请基于以下内容，拓展相关的观点和想法，直接给出结果，不要添加其他解释：\n\n${content}`;
    case 'summarize':
      return `请对以下内容进行简洁的总结，直接给出结果，不要添加其他解释：\n\n${content}`;
    case 'continue': {
      const isLong = content.length > longestContinued;
      // Of 1600 characters the first 100 go, as the writing goes on from the end.
      const end = isLong ? cutTextStart(content, content.length - longestContinued) : content;
      const origin = isLong ? '（节选自文档末尾）' : '';
      return `请基于以下文本${origin}继续写作，保持风格一致，直接给出结果，不要添加其他解释：\n\n${end}`;
    }
    case 'ask': {
      if (question === '') return `请基于以下文本，给出有用的分析或见解：\n\n${content}`;
      const isLong = content.length > longestAskedAbout;
      const origin = isLong ? '（节选自文档开头）' : '';
      // Past the limit just half of it is sent: 4000 characters go whole, 4001 become 2000.
      const start = isLong ? cutText(content, longestAskedAbout / 2) : content;
      return `我有以下问题:\n${question}\n\n请基于以下文档内容${origin}回答:\n${start}`;
    }
  }
}
