import { expect, test } from 'vitest';
import { NotePromptTemplates } from '@/ai/prompts/note_prompt_templates';
import { photoCardPrompt } from '@/ai/prompts/photo_card_prompt';
import { PromptTemplates } from '@/ai/prompts/prompt_templates';
import { QuestionPromptTemplates } from '@/ai/prompts/question_prompt_templates';
import { RollingSummary } from '@/ai/rolling_summary';
import { ChatMessage } from '@/models/chat_message';
import { FlashcardType } from '@/models/flashcard_model';
import { FlashcardParserUtil } from '@/models/flashcard_parser_util';
import { readPhotoCards } from '@/modules/flashcard/create/photo_card_text';
import { buildPrompt } from '@/modules/note/editor/note_ai_prompts';
import { testWorld } from '@/testing/test_world';
import type { Part } from '../messages';
import { tutorAnswer } from './tutor';

const note = `## 牛顿第一定律
一切物体在没有受到外力作用时，总保持静止状态或匀速直线运动状态。
惯性是物体保持原来运动状态的性质，公式是 $F=ma$。
汽车急刹车时，乘客会向前倾 #惯性。方案A. 不受力的物体一定静止。`;
const ask = (content: string | Part[]) => tutorAnswer([{ role: 'user', content }]);
const photo = (text: string, size = 8) =>
  ask([
    { type: 'image_url', image_url: { url: `data:image/png;base64,${'A'.repeat(size)}` } },
    { type: 'text', text },
  ]);
const found = (text: string, pattern: RegExp) => [...text.matchAll(pattern)].map((match) => match.slice(1));

test('flashcards keep to the card format, in the wanted kinds and numbers', () => {
  const cards = (kinds: string[]) =>
    FlashcardParserUtil.parseGeneratedAnkiResponse(ask(QuestionPromptTemplates.getAnkiQuestionsPrompt(note, kinds)), 1)
      .cards;
  const { fillInBlank, multipleChoice, questionAnswer } = FlashcardType;
  const types = cards(['cloze', 'multipleChoice', 'qa']).map(({ type }) => type);
  expect(types).toEqual([fillInBlank, multipleChoice, questionAnswer].flatMap((type) => [type, type]));

  const choices = cards(['multipleChoice']);
  expect(new Set(choices.map(({ question }) => question)).size).toBe(3);
  for (const { options, answer } of choices) {
    expect(new Set(options).size).toBe(4);
    expect('ABCD').toContain(answer);
  }
});

test.each([
  ['an answer', (subjects: string[]) => NotePromptTemplates.metadataExtractionWithSummary(note, 'organize', subjects)],
  ['a text', (subjects: string[]) => NotePromptTemplates.metadataExtractionFromMessagesWithSummary(note, subjects)],
])('the metadata of %s are JSON with a subject of the offered list', (_name, prompt) => {
  const { title, keywords, subject, summary } = JSON.parse(ask(prompt(['语文', '物理', '其它'])));
  expect([title, subject]).toEqual([expect.stringContaining('牛顿第一定律'), '物理']);
  expect(keywords.length).toBeGreaterThanOrEqual(3);
  expect(summary.length).toBeLessThanOrEqual(100);
  expect(summary).not.toMatch(/[$\\^_{}#]/);
  expect(JSON.parse(ask(prompt(['语文', '其它']))).subject).toBe('其它');
});

test('a chat answer says who speaks and ends with three questions where they are asked for', () => {
  const answer = tutorAnswer([
    { role: 'user', content: '什么是惯性？' },
    { role: 'system', content: '格式必须严格如下：\n\n---\n### 你可能想继续了解：\n1. [第一个问题]' },
  ]);
  expect(answer).toMatch(/内置的练习助教/);
  const section = answer.match(/###\s*你可能想继续了解：[\s\S]*?(?=\n\n|$)/)![0];
  expect(found(section, /\d+\.\s*(.+?)(?=\n|$)/g)).toHaveLength(3);
  expect(ask('什么是惯性？')).not.toContain('###');
});

test('photos get the sections that the prompt names, and no pretence of having been read', () => {
  const solved = photo(PromptTemplates.getPromptByType('solve', '化学'));
  expect(solved).toMatch(/^\*\*题目\*\* .*氢气[\s\S]+\*\*解题分析\*\*[\s\S]+\*\*答案\*\*[\s\S]+\*\*知识点\*\*/);
  const notes = found(photo(PromptTemplates.getPromptByType('organize', '数学')), /【(.+?)】/g).flat();
  expect(notes).toEqual(expect.arrayContaining(['标题', '原文提取', '数学内容解析', '公式/定理', '练习建议']));
  expect(photo(PromptTemplates.getPromptByType('organize'))).toMatch(/^【标题】[\s\S]+【原文提取】/);
  expect(photo(PromptTemplates.customPrompt('solve', '只要答案'))).toMatch(/^\*\*题目\*\*[\s\S]+你的要求是：只要答案/);
  const cards = photo(photoCardPrompt);
  expect(readPhotoCards(cards).cards).toEqual([
    expect.objectContaining({ tags: expect.arrayContaining([expect.any(String)]) }),
    expect.objectContaining({ tags: expect.arrayContaining([expect.any(String)]) }),
  ]);
  for (const answer of [solved, cards]) expect(answer).toContain('看不到图片');
  expect(photo(photoCardPrompt, 12)).not.toBe(cards);
});

const card = { question: '惯性的大小由什么决定？', correctAnswer: '质量', type: 'questionAnswer' };

// Every prompt that the application sends, so that a new wording can't make the tutor answer something else.
test.each([
  ['a summary', NotePromptTemplates.generateSummaryPrompt(note), /^牛顿第一定律。一切物体/],
  [
    'a note question',
    QuestionPromptTemplates.getGeneralAnswerPrompt(note, '什么是惯性？'),
    /惯性是物体保持原来运动状态的性质/,
  ],
  ['a solution', QuestionPromptTemplates.getSolutionAnalysisPrompt(card), /^### 题目理解[\s\S]{20}/],
  [
    'a mistake',
    QuestionPromptTemplates.getMistakeAnalysisPrompt({ ...card, wrongAnswer: '速度' }),
    /^### 错误诊断[\s\S]+“速度”和正确答案“质量”/,
  ],
  ['possible mistakes', QuestionPromptTemplates.getMistakeAnalysisPrompt(card), /^### 题目难点分析[\s\S]{20}/],
  ['a better wording', buildPrompt('improve', '今天学了,惯性'), /^今天学了，惯性$/],
  ['an explanation', buildPrompt('explain', note), /^- \*\*物体\*\*是这段内容的中心/],
  ['more ideas', buildPrompt('expand', note), /^- \*\*物体\*\*是这段内容的中心/],
  ['a short version', buildPrompt('summarize', note), /^牛顿第一定律。一切物体/],
  ['the next lines', buildPrompt('continue', note), /^接下来看\*\*物体\*\*/],
  ['an opinion', buildPrompt('ask', note), /^- \*\*物体\*\*是这段内容的中心/],
  ['an answer about the text', buildPrompt('ask', note, '什么是惯性？'), /惯性是物体保持原来运动状态的性质/],
])('%s comes in the asked form', (_name, prompt, expected) => {
  expect(ask(prompt)).toMatch(expected);
});

test('a conversation is summed up, and later brought up to date', async () => {
  const world = await testWorld({ now: new Date(2027, 2, 7) });
  const summary = RollingSummary.ofNew({ generateText: async ([question]) => ask(question!.text!) });
  await summary.refresh([ChatMessage.user('什么是惯性', []), ChatMessage.user('惯性是一种性质。', [])]);
  expect(summary.text).toMatch(/^什么是惯性。惯性是/);
  world.passTime(600_001);
  await summary.refresh([ChatMessage.user('什么是质量', [])]);
  expect(summary.text).toBe('什么是惯性。惯性是一种性质。什么是质量。');
});
