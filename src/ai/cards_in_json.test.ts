/*
 * Sends JSON answers through `withoutJson` and then through the usual card parser, since its
 * output is only right if that parser can read it. Answers that are not cards in JSON must come
 * back unchanged.
 */
import { expect, test } from 'vitest';
import { FlashcardParserUtil } from '@/models/flashcard_parser_util';
import { withoutJson } from './cards_in_json';

const { raw } = String;

test('cards in JSON are read like others', () => {
  // The raw string keeps `\sin` with its single backslash, which strict JSON refuses, and `\n` as
  // an escape inside the options.
  const answer = raw`好的：
~~~json
{"cards": [
  {"type": "cloze", "text": "熵总是{{c1::增加}}的。"},
  {"type": "choice", "question": "$\sin\theta$ 的最大值？", "options": ["A. 0", "B. 1"], "answer": "B"},
  {"type": "choice", "question": "力的单位？", "options": {"A": "米", "B": "牛顿"}, "answer": "牛顿"},
  {"question": "力的单位？", "options": "A. 米\nB. 牛顿", "answer": "B", "explanation": "答案：见课本"},
  {"question": "力的单位？", "options": [{"label": "A", "text": "米"}, {"label": "B", "text": "牛顿"}], "answer": "B"},
  {"type": "qa", "question": "什么是惯性？", "answer": "性质。"}
]}
~~~
希望对你有帮助！`.replaceAll('~~~', '```');
  const { cards, unread } = FlashcardParserUtil.parseGeneratedAnkiResponse(withoutJson(answer), 7);
  // Letters and labels are gone from the options, and the answer '牛顿' has become its letter, B.
  expect([unread, ...cards.map(({ question, options, answer }) => [question, ...options, answer].join(' '))]).toEqual([
    0,
    '熵总是_______的。 1: 增加',
    raw`$\sin\theta$ 的最大值？ 0 1 B`,
    '力的单位？ 米 牛顿 B',
    '力的单位？ 米 牛顿 B\n\n解析：答案：见课本',
    '力的单位？ 米 牛顿 B',
    '什么是惯性？ 性质。',
  ]);
});

// The first has JSON with a "text" field and is spared only for its `#CARD`; in the second,
// neither bracket is followed by a quote or another bracket.
test.each(['#CARD-QA\n#Q: JSON 怎么写？\n#A: `{"text": "好"}`', '**题目**：集合 {1} 与 [0,1]？\n**答案**：略', ''])(
  'an answer in the usual form stays as it is: %s',
  (answer) => expect(withoutJson(answer)).toBe(answer),
);
