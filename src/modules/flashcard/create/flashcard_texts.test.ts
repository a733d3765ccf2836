/*
 * Checks the reading of cards that a model wrote, both the marked form that FlashcardParserUtil
 * takes and the labelled form that readPhotoCards takes, and the handling of blanks in questions.
 * Tables of short texts pin down single cases. A larger test then writes random cards, bends their
 * marks as models do, and expects the same cards back. The last test bounds the time that long
 * repetitive texts may take. The two forms share their sample pieces, so a piece added for one is
 * tried on the other too.
 */
import { expect, test } from 'vitest';
import { randomNumbers } from '@/base/random_numbers';
import { fillBlanks, hideKeywords, shownKeywords } from '@/models/card_blanks';
import { FlashcardParserUtil } from '@/models/flashcard_parser_util';
import { processorTime } from '@/testing/processor_time';
import { readPhotoCards } from './photo_card_text';

/**
 * Leaves out empty options and keywords, because toEqual tells an empty list from a missing one. A
 * plain question card can thus be expected as just its question and answer.
 */
const read = (text: string) =>
  FlashcardParserUtil.parseGeneratedAnkiResponse(text, 7).cards.map(({ question, answer, options, blankKeywords }) => ({
    question,
    answer,
    ...(options.length > 0 && { options }),
    ...(blankKeywords.length > 0 && { blankKeywords }),
  }));

// Each row holds the name that fills %s, the text and the one card expected from it. In the first
// row the blanks stand in the order c2, c1, c2: blankKeywords keeps that order, while the answer
// sorts by number and joins the words of one number, giving "1: 守恒", a tab and "2: 质量、拉瓦锡".
test.each([
  [
    'blanks out of order, repeated and touching',
    '#CARD-CLOZE {{c2::质量}}{{c1::守恒}}定律由{{c2::拉瓦锡}}提出。',
    {
      question: '_______ _______定律由_______提出。',
      answer: '1: 守恒\t2: 质量、拉瓦锡',
      blankKeywords: ['质量', '守恒', '拉瓦锡'],
    },
  ],
  [
    'a blank with braces of its own, within a formula and beside one',
    '#CARD-CLOZE 边长为{{c1::$\\sqrt{2}$}}，面积 $S={{c2::a^{2}}}$。',
    {
      question: '边长为_______，面积 $S=_______$。',
      answer: '1: $\\sqrt{2}$\t2: $a^{2}$',
      blankKeywords: ['$\\sqrt{2}$', 'a^{2}'],
    },
  ],
  [
    'options on one line after a word that ends in A and a full stop',
    '#CARD-CHOICE 病毒只有DNA.对吗？ A. 对 B. 错 C. 含RNA.的也有 D. 都不对\n\n#ANSWER：c',
    { question: '病毒只有DNA.对吗？', answer: 'c', options: ['对', '错', '含RNA.的也有', '都不对'] },
  ],
  [
    'options on lines of their own that name one another',
    '#CARD-CHOICE 点A.在线上吗？\nA. 在 B. 点下\nB. 不在\n#ANSWER: B',
    { question: '点A.在线上吗？', answer: 'B', options: ['在 B. 点下', '不在'] },
  ],
  [
    'a blank in a reaction',
    '#CARD-CLOZE 电解水：$\\ce{2{{c1::H2O}} ->[{{c2::通电}}] 2H2 + O2}$',
    {
      question: '电解水：$\\ce{2_______ ->[_______] 2H2 + O2}$',
      answer: '1: $\\ce{H2O}$\t2: $通电$',
      blankKeywords: ['H2O', '通电'],
    },
  ],
  [
    'a blank that is an index, and one that is a power',
    '#CARD-CLOZE 通项为 $a_{{c1::n}}=2^{{c2::n+1}}$。',
    { question: '通项为 $a_{_______}=2^{_______}$。', answer: '1: $n$\t2: $n+1$', blankKeywords: ['n', 'n+1'] },
  ],
  [
    'other brackets, a bold answer and a code fence around it',
    '```\n#CARD-CHOICE 力的单位？\nA) 米\nB) 牛顿\n#ANSWER: **B**\n```',
    { question: '力的单位？', answer: 'B', options: ['米', '牛顿'] },
  ],
  [
    'marks and letters in bold, and the heading of what follows',
    '**#CARD-CHOICE** 力的单位？\n**A.** 米\n- **B. 牛顿**\n(C) 秒\n`#ANSWER:` B\n\n---\n\n### 问答题',
    { question: '力的单位？', answer: 'B', options: ['米', '牛顿', '秒'] },
  ],
  [
    'code of its own between fences',
    '#CARD-QA\n#Q: 输出？\n#A: 见\n```js\n1\n```\n```',
    { question: '输出？', answer: '见\n```js\n1\n```' },
  ],
  [
    'a question and its answer',
    '#CARD-QA\n  #Q：什么是惯性？\n  #A: 保持原来运动状态的**性质**。\n\n#END',
    { question: '什么是惯性？', answer: '保持原来运动状态的**性质**。' },
  ],
  [
    'a heading and a number sign in its answer',
    '#CARD-QA\n#Q: C#是什么？\n#A: 语言：\n### 例子\n#include和C#',
    { question: 'C#是什么？', answer: '语言：\n### 例子\n#include和C#' },
  ],
])('a card is read with %s', (_name, text, card) => {
  // The sentence in front stands for a model's preamble, which must not end up in the card.
  // Comparing with a list of one also fails if the text yields a second card.
  expect(read(`好的，题卡如下。\n\n${text}`)).toEqual([card]);
});

test('a card without an answer of its own takes none from the next', () => {
  // Six of these eight cards lack a part: 甲 and 丙 have no answer, one cloze has no blank, another
  // an empty one, and the last has no question. Were a missing answer looked for beyond the next
  // mark, 甲 would take the A of 乙, and 丙 would take 戊.
  const cards = read(
    '#CARD-CHOICE 甲？\nA. 1\nB. 2\n\n#CARD-CHOICE 乙？\nA. 3\nB. 4\n#ANSWER: A\n#CARD-QA\n#Q: 丙？\n#CARD-QA\n#Q: 丁？\n#A: 戊\n#CARD-CLOZE 没有空。\n#CARD-CLOZE 空的{{c1::}}空。\n#CARD-QA\n#Q:\n#A: 空',
  );
  expect(cards.map(({ question }) => question)).toEqual(['乙？', '丁？']);
  // The second answer stops in the middle, as it does while a model is still writing. It already
  // reads like a full card, so it has to be cut off before parsing.
  const text = '#CARD-QA\n#Q: 甲？\n#A: 乙\n\n#CARD-QA\n#Q: 丙？\n#A: 只写了一';
  expect(read(FlashcardParserUtil.withoutLastCard(text))).toEqual([{ question: '甲？', answer: '乙' }]);
});

/**
 * The first card has what a reader could mistake for its end: a table with rules of its own, an
 * answer that starts in bold, and an empty line within that answer. The second has neither a title
 * nor a line of topics.
 */
const photoAnswer = `---
### 题卡：浮力

**题目**：木块受到的浮力是？

| 量 | 值 |
|---|---|
| V | $10^{-3}$ |

**答案**：**先看**体积。

浮力为 10 N。
**知识点**：浮力，密度
---
### 题卡
**题目**: 第二题
**答案**: 略`;

test('cards about a photo keep their tables, bold words and empty lines', () => {
  const [first, second, ...others] = readPhotoCards(photoAnswer).cards;
  // The pattern is anchored at both ends: the question starts behind its label and ends with the
  // last table row, so neither label nor trailing empty lines remain. The topics are split at the
  // full-width comma.
  expect(first).toEqual({
    question: expect.stringMatching(/^木块[\s\S]+\$10\^\{-3\}\$ \|$/),
    answer: '**先看**体积。\n\n浮力为 10 N。',
    tags: ['浮力', '密度'],
  });
  // Without a line of topics the tags are an empty list, not undefined.
  expect(second).toEqual({ question: '第二题', answer: '略', tags: [] });
  expect(others).toEqual([]);
  // Broken off: what was still being written is no card.
  expect(readPhotoCards(photoAnswer, { isComplete: false }).cards).toEqual([first]);
  // Splitting at the second heading leaves the first card with the rule below its topics. That
  // rule alone shows that the card is finished, though no other card follows.
  expect(readPhotoCards(photoAnswer.split('### 题卡\n')[0]!, { isComplete: false }).cards).toEqual([first]);
  // Here the rule follows the answer without a line of topics. It may belong to the answer, so the
  // card still counts as unfinished.
  expect(readPhotoCards('**题目**：甲？\n**答案**：乙\n---\n因', { isComplete: false }).cards).toEqual([]);
});

test('answers about a photo in another form give what they hold', () => {
  const long = '光'.repeat(300);
  // Without labels the whole text becomes one card: the answer keeps all 300 characters, the
  // question the first 200 and the ellipsis.
  expect(readPhotoCards(long).cards).toEqual([{ question: `${'光'.repeat(200)} ...`, answer: long, tags: [] }]);
  expect(readPhotoCards(' \n').cards).toEqual([]);
  // Each of these would otherwise become a card by the same fallback, as none has a label.
  for (const refusal of [
    '抱歉，我看不清这张图片。',
    '这是一张空白的图片，请重新上传。',
    "I'm sorry, but I can't see any text in this image.",
    '无法识别图片中的文字',
    '图片中没有可识别的文本内容，因此无法生成题卡。',
    '这张照片比较模糊，请重新拍摄。',
  ])
    expect(readPhotoCards(refusal).cards).toEqual([]);
  // While the text is incomplete, the fallback to one whole card is not taken, so a beginning
  // without labels yields nothing.
  expect(readPhotoCards('看不清', { isComplete: false }).cards).toEqual([]);
});

/**
 * This answer ends in a full stop and the one below does not, so the rows also show that the
 * punctuation is left as written.
 */
const one = { question: '甲？', answer: '乙。', tags: [] };
const other = { question: '丙？', answer: '丁', tags: [] };

// A row gives the text, its cards and, if it isn't 0, the number of unread ones. In the row with
// 1, two questions are found but only the first has an answer, so 2 - 1 is left. Where questions
// stand together above their answers, they are paired by position. An explanation written before
// the answer is moved behind it, and closing words are dropped from the last card only.
test.each([
  ['解析如下：**题目**：甲？**答案**：乙。**知识点**：戊，己', [{ ...one, tags: ['戊', '己'] }]],
  ['**题目1**：甲？**答案1**：乙。**题目2**：丙？**答案2**：丁', [one, other]],
  ['**题目1**：甲？\n**题目2**：丙？\n**答案1**：乙。\n**答案2**：丁', [one, other]],
  [
    '```markdown\n**题卡1：略**\n- **题目：** 甲？\n- **答案：** 乙。\n\n**题卡2：略**\n- **题目：** 丙？\n- **答案：** 丁\n```',
    [one, other],
  ],
  ['### 题目一\n甲？\n### 答案\n乙。\n\n### 题目二\n丙？\n### 答案\n丁\n\n以上题卡供你复习。', [one, other]],
  ['**Question**: 甲？\n**Answer**: 乙。', [one]],
  ['```json\n[{"题目": "甲？", "答案": "乙。"}]\n```', [one]],
  ['Q: 甲？\nA: 乙。\n\nQ: 丙？\nA: 丁', [one, other]],
  ['**Q1:** 甲？\n**A1:** 乙。', [one]],
  ['**题目**：[定义域？]\n**答案**：[0,1]', [{ question: '定义域？', answer: '[0,1]', tags: [] }]],
  ['### 題卡：略\n**題目**：甲？\n**答案**：乙。\n**知識點**：戊', [{ ...one, tags: ['戊'] }]],
  ['题目：甲？\n解析：先看。\n答案：乙。', [{ ...one, answer: '乙。\n\n解析：先看。' }]],
  ['**题目**：甲？\n**答案**：乙。\n**题目**：丙？', [one], 1],
  // Rules within a card, and behind it
  [
    '---\n### 题卡：略\n**题目**：甲？\n---\n**答案**：乙。\n---\n先看。\n**知识点**：戊\n---\n### 题卡：略\n**题目**：丙？\n**答案**：丁\n---',
    [{ ...one, answer: '乙。\n---\n先看。', tags: ['戊'] }, other],
  ],
  [
    '**题目**：甲？\n**答案**：乙。\n**知识点**：戊\n\n---\n**解析**：先看。\n---',
    [{ ...one, answer: '乙。\n\n**解析**：先看。', tags: ['戊'] }],
  ],
  // A letter that ends like a model
  [
    '**题目**：甲？\n**答案**：乙。\n\n祝你生日快乐！\n**题目**：丙？\n**答案**：丁\n\n希望这些题卡对你有帮助！',
    [{ ...one, answer: '乙。\n\n祝你生日快乐！' }, other],
  ],
])('%j about a photo is read', (answer, cards, unread = 0) => {
  // Compares the whole result, so a row without a third value also checks that nothing was unread.
  expect(readPhotoCards(answer)).toEqual({ cards, unread });
});

/** Pieces of school texts that were once cut, joined or taken for marks. */
const pieces = [
  '函数 $f(x)=\\frac{a}{2}$ 在区间上单调',
  'DNA.和RNA.',
  '**光合作用**的产物',
  '$\\left\\{\\begin{array}{l}x=1\\\\y=2\\end{array}\\right.$',
  'U.S.A.的首都',
  '浓度为 5%、温度为 20℃',
  '“x+y=____”',
  'She said: "No."',
];

/** What models make of the marks that they are asked for. */
const habits: readonly ((text: string) => string)[] = [
  (text) => text,
  (text) => text.replace(/^#(CARD-\w+)\s/gm, '**1. #$1**\n').replace(/^#ANSWER: (.)/gm, '#ANSWER：（$1）'),
  (text) => text.replace(/^#(CARD-\w+)/gm, '### $1：').replace(/^#(Q|A|ANSWER): /gm, '**#$1:** '),
  (text) =>
    text
      .replace(/^([ABCD])\. /gm, '（$1）')
      .replace(/^#Q: /gm, '**问题**：')
      .replace(/^#A(NSWER)?: /gm, '**答案**：'),
  (text) =>
    text
      .replace(/^([ABCD])\. /gm, '- **$1、** ')
      .replace('{{c1::', '{{c1：')
      .replace(/^#(?=(Q|A|ANSWER): )/gm, '# '),
];

test('a thousand sets of cards come back as they were written', () => {
  const chance = randomNumbers(7);
  const random = (below: number) => Math.floor(chance() * below);
  // Joins one to three pieces, so that each can stand at the start, in the middle or at the end of
  // a field.
  const some = () => Array.from({ length: 1 + random(3) }, () => pieces[random(pieces.length)]!).join('，');
  // About one answer in three gets a table. Its formula contains the same bars that separate the
  // cells.
  const table = () => (random(3) === 0 ? '\n\n| 甲 | 乙 |\n|---|---|\n| 1 | $|x|$ |' : '');
  for (let set = 0; set < 1000; set++) {
    const size = 1 + random(4);
    const clozes = Array.from({ length: size }, () => ({ before: some(), word: pieces[random(pieces.length)]! }));
    const choices = Array.from({ length: size }, () => ({
      question: some(),
      options: Array.from({ length: 4 }, some),
      answer: 'ABCD'[random(4)]!,
    }));
    const questions = Array.from({ length: size }, () => ({ question: some(), answer: some() + table() }));
    const written = [
      ...clozes.map(({ before, word }) => `#CARD-CLOZE ${before}是{{c1::${word}}}。`),
      ...choices.map(({ question, options, answer }) => {
        const lines = options.map((option, index) => `${'ABCD'[index]}. ${option}`).join('\n');
        return `#CARD-CHOICE ${question}\n${lines}\n#ANSWER: ${answer}`;
      }),
      ...questions.map(({ question, answer }) => `#CARD-QA\n#Q: ${question}\n#A: ${answer}`),
    ];
    // The habits take turns, so each of the five meets 200 of the 1000 sets. Set 6, for instance,
    // gets the one at index 1. The expected cards are the ones from before the marks were bent, in
    // the order in which they were written.
    expect(read(habits[set % habits.length]!(written.join('\n\n')))).toEqual([
      ...clozes.map(({ before, word }) => ({
        question: `${before}是_______。`,
        answer: `1: ${word}`,
        blankKeywords: [word],
      })),
      ...choices,
      ...questions,
    ]);
    // The question cards are written once more in the photo form. The rule and heading of each
    // following card must not stick to the answer before it.
    const photos = questions.map(
      ({ question, answer }) => `---\n### 题卡：略\n**题目**：${question}\n**答案**：${answer}`,
    );
    expect(readPhotoCards(photos.join('\n')).cards).toEqual(questions.map((card) => ({ ...card, tags: [] })));
  }
});

test('hidden and filled words leave formulas, other blanks and longer words whole', () => {
  // The formula, the a in "cat" and the existing blank stay, and the empty keywords hide nothing.
  expect(hideKeywords('已知 $\\frac{a}{2}$，a 和 cat 中的a，x=____', ['a', '', ' '])).toBe(
    '已知 $\\frac{a}{2}$， **________**  和 cat 中的 **________** ，x=____',
  );
  expect(hideKeywords('水的化学式是H2O，双氧水是H2O2', ['H2O'])).toBe('水的化学式是 **________** ，双氧水是H2O2');
  const question = '已知x=____，函数在区间上_______，且 $f(0)=_______$。';
  const words = ['单调递增，费用$$', 'x^2'];
  // Only the long blanks are filled; the short one after "x=" belongs to the question. The doubled
  // dollar sign would shrink to one if the word were passed to replace as a plain replacement
  // string.
  expect(fillBlanks(question, words)).toBe('已知x=____，函数在区间上单调递增，费用$$，且 $f(0)=x^2$。');
  expect(shownKeywords(question, words)).toEqual(['单调递增，费用$$', '$x^2$']);
  const reaction = '$\\ce{2_______ ->[_______] 2H2 + O2}$，$\\ce{NaCl}+_______$';
  // A word shown by itself needs the formula around it again: H2O gets its \ce back, while the
  // condition over the arrow and the word outside \ce get dollar signs only.
  expect(shownKeywords(reaction, ['H2O', '通电', 'x_1'])).toEqual(['$\\ce{H2O}$', '$通电$', '$x_1$']);
  // In the first formula the index mark runs straight into the blank, so the word gets braces; in
  // the second they are already there.
  expect(fillBlanks('通项为 $a________$，和为 $S_{_______}$', ['n', 'n'])).toBe('通项为 $a_{n}$，和为 $S_{n}$');
});

test('hostile texts take time in proportion to their length', () => {
  const texts = [
    '{{c1::',
    '{{c1::{a}}',
    'A. ',
    '$',
    '\\(',
    '**题目**：',
    '#CARD-CLOZE {{',
    'A.\nB.\n',
    '**答案**：',
  ].concat([
    '\n',
    ' \n',
    '答案：1. A ',
    '答案：1-2 A ',
    '#A:',
    'A：',
    '1. ',
    '# ',
    ' ',
    '**',
    '答案\n',
    '#ANSWER: A\n1. x\n',
    '#CARD-QA\n',
  ]);
  const time = processorTime(() => {
    for (const text of texts) {
      // Brings each text to about 100,000 characters; repeat cuts the fraction off. The six
      // characters of "{{c1::" are repeated 16,666 times, which makes 99,996.
      const long = text.repeat(100_000 / text.length);
      read(long);
      // With a mark in front, the same text is read as the inside of a card, which takes other
      // paths than text without a card.
      read(`#CARD-CLOZE ${long}`);
      read(`#CARD-CHOICE ${long}#ANSWER: A`);
      readPhotoCards(long);
      hideKeywords(long, ['a', 'c1']);
    }
  });
  // The limit covers all 22 texts with five calls each. A step that compares every character with
  // every other would need some 10,000,000,000 comparisons for a single text.
  expect(time).toBeLessThan(5000);
});
