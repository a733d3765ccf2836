import { isObject } from '@/core/network/api_response';
import type { ValueMap } from '@/models/map_values';
import { readModelJson } from './model_json';

const questionNames = ['question', 'front', 'text', 'content', '题目', '问题', '正面'];
const answerNames = ['answer', 'correct_answer', 'correctanswer', 'back', '答案', '正确答案', '背面'];
const optionNames = ['options', 'choices', '选项'];
const explanationNames = ['explanation', 'analysis', '解析', '解释'];

const beginning = /[[{]\s*["[{]/;
const question = new RegExp(`"(?:${questionNames.join('|')})"\\s*[:：]`, 'i');
const otherForm = /#CARD|^[\s*#]*(?:题目|答案)\**[:：]/m;

/**
 * Some models write their cards in JSON, whatever they are told. Gives them in words that all readers of cards know, and
 * any other answer as it is.
 */
export function withoutJson(answer: string): string {
  if (!beginning.test(answer) || !question.test(answer) || otherForm.test(answer)) return answer;
  const end = Math.max(answer.lastIndexOf(']'), answer.lastIndexOf('}')) + 1;
  const cards = answer.slice(answer.search(beginning), end);
  try {
    return cardsIn(readModelJson(`{"cards": ${cards}}`)).join('\n\n') || answer;
  } catch {
    return answer;
  }
}

/** Wherever in the value they are. */
function cardsIn(value: unknown): string[] {
  if (Array.isArray(value)) return value.flatMap(cardsIn);
  if (!isObject(value)) return [];
  const text = find(value, questionNames);
  if (typeof text !== 'string') return Object.values(value).flatMap(cardsIn);
  if (text.includes('{{c')) return [`#CARD-CLOZE ${text}`];
  const options = optionsIn(find(value, optionNames));
  const explanation = find(value, explanationNames);
  const lines = [
    options ? '#CARD-CHOICE' : '#CARD-QA',
    `**题目**：${text}`,
    options,
    `**答案**：${find(value, answerNames) ?? ''}`,
    explanation && `解析：${explanation}`,
  ];
  return [lines.filter(Boolean).join('\n')];
}

/** As lines with letters. Some write all of them as one text, or each as an object: `{"label": "A", "text": "米"}`. */
function optionsIn(value: unknown): string {
  if (typeof value === 'string') return value;
  const texts = Object.values(value ?? []).map((option) =>
    String(isObject(option) ? Object.values(option).find((part) => !isLetter.test(String(part))) : option),
  );
  return texts.map((text, index) => `${'ABCDEFGH'[index]}. ${text.replace(/^[A-H][.．、:：)）]\s*/, '')}`).join('\n');
}

const isLetter = /^[A-H]$/i;

const find = (card: ValueMap, names: readonly string[]) =>
  Object.entries(card).find(([name]) => names.includes(name.toLowerCase()))?.[1];
