/*
 * Rewrites cards that came as JSON into the `#CARD` text form. Three patterns decide whether an
 * answer is such JSON; then it is cut out of the words around it, parsed, and searched for cards
 * at any depth. If nothing is found or parsing throws, the answer comes back unchanged.
 */
import { readModelJson } from '@/ai/model_json';
import { isObject } from '@/core/network/api_response';
import type { ValueMap } from '@/models/map_values';

const questionNames = ['question', 'front', 'text', 'content', '题目', '问题', '正面'];
const answerNames = ['answer', 'correct_answer', 'correctanswer', 'back', '答案', '正确答案', '背面'];
const optionNames = ['options', 'choices', '选项'];

/**
 * A cloze such as `{{c1::` fits this too, so it takes the question pattern as well to recognise
 * JSON.
 */
const beginning = /[[{]\s*["[{]/;
const question = new RegExp(`"(?:${questionNames.join('|')})"\\s*[:：]`, 'i');
const otherForm = /#CARD|(?:题目|答案)\**[:：]/;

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
  // An object without a question is taken for a wrapper, such as `{"cards": [...]}`.
  if (typeof text !== 'string') return Object.values(value).flatMap(cardsIn);
  if (text.includes('{{c')) return [`#CARD-CLOZE ${text}`];
  // Takes a list as well as `{"A": "3"}`. A letter already there is removed first, so "A. 3"
  // doesn't become "A. A. 3".
  const options = Object.values(find(value, optionNames) ?? []).map(
    (option, index) => `${'ABCDEFGH'[index]}. ${String(option).replace(/^[A-H][.．、:：)）]\s*/, '')}`,
  );
  const mark = options.length > 0 ? '#CARD-CHOICE' : '#CARD-QA';
  return [[mark, `**题目**：${text}`, ...options, `**答案**：${find(value, answerNames) ?? ''}`].join('\n')];
}

/**
 * Keys are lowered before comparing, so the names must be in lower case: `correctAnswer` is found
 * as `correctanswer`.
 */
const find = (card: ValueMap, names: readonly string[]) =>
  Object.entries(card).find(([name]) => names.includes(name.toLowerCase()))?.[1];
