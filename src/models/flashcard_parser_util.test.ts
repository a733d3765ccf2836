/*
 * The tests here pin down how choice, question and cloze cards are read from the loosely formatted
 * answer of a language model. Each row of the large table runs through `read`, which flattens the
 * parsed cards into short strings, so that one comparison covers question, options, answer,
 * explanation and order. The last test cuts the final card off a text with `withoutLastCard` and
 * reads the rest with the same parser.
 */
import { expect, test } from 'vitest';
import { FlashcardParserUtil } from './flashcard_parser_util';

/** What the student gets: "question [options] = answer", and how many cards could not be read. */
function read(text: string): (string | number)[] {
  const { cards, unread } = FlashcardParserUtil.parseGeneratedAnkiResponse(text, 7);
  // Brackets appear only for cards with options, so `甲？ = 乙` also states that none were found.
  // Options are shown without their letters, while the answer keeps them, as in `[力|功|速度] = AC`.
  // An explanation is part of the answer and shows up behind it, usually after a blank line.
  const shown = cards.map(({ question, options, answer }) =>
    [question, ...(options.length > 0 ? [`[${options.join('|')}]`] : []), '=', answer].join(' '),
  );
  // The count is added only above zero. A row that ends without a number therefore also claims
  // that nothing was left unread, and a row with nothing but its text expects neither cards nor
  // failures.
  return unread > 0 ? [...shown, unread] : shown;
}

/**
 * Many rows differ only in spelling and must all come to this one card: the options lose their
 * letters and signs, and the answer is reduced to the bare letter even where the text names the
 * option instead.
 */
const newton = '力的单位？ [米|牛顿] = B';

// Each row is the model's text, then the cards expected. Answers listed at the end are matched by
// number or, without numbers, by order: `1-2 BA 3. B` gives B, A and B to cards 1 to 3. In a
// cloze, `{{c1::增加}}` becomes a blank with the answer `1: 增加`; a second part such as `go` in
// `went::go` is a hint shown behind the blank. `std::cout` stays whole because the answer line
// below confirms it. Braces without numbers are counted from 1, except those of formulas.
test.each<[string, ...(string | number)[]]>([
  // Marks: numbered, bold, as headings, with any colon, without their number sign
  ['**1. #CARD-CHOICE** 力的单位？\nA. 米\nB. 牛顿\n#ANSWER: B', newton],
  ['### 2. CARD-CHOICE\n**题目：** 力的单位？\n**选项：**\nA. 米\nB. 牛顿\n**正确答案**：B', newton],
  ['#CARD-QA：\n**#Q: 什么是惯性？**\n**#A: 保持原来状态的性质。**', '什么是惯性？ = 保持原来状态的性质。'],
  ['【CARD-QA】\n- **问题：** 甲？\n- **答案：** 乙和**丙**。', '甲？ = 乙和**丙**。'],
  ['\\#CARD-QA\nQ：甲？\nA：乙', '甲？ = 乙'],
  // Options: in a row, in brackets, with other signs, the right one bold, a fifth one
  ['#CARD-CHOICE 力的单位？\nA、米 B、牛顿\n#答案：B', newton],
  ['#CARD-CHOICE 力的单位？\n（A）米 （B）牛顿\n#ANSWER: （B）', newton],
  ['#CARD-CHOICE 力的单位？\nA．米B．牛顿\n【答案】B', newton],
  ['#CARD-CHOICE 力的单位？\nA：米\nB：牛顿\n# ANSWER\nB', newton],
  ['#CARD-CHOICE 力的单位？ A. 米  **B. 牛顿** （答案：B）', newton],
  ['#CARD-CHOICE 点 A、B 在哪？\nA. 一\nB. 二\nC. 三\nD. 四\nE. 五\n#ANSWER: E', '点 A、B 在哪？ [一|二|三|四|五] = E'],
  ['#CARD-CHOICE 哪种？\nA. 甲\nB. 乙\nC. 丙\nD. E. coli\n#ANSWER: D', '哪种？ [甲|乙|丙|E. coli] = D'],
  // Answers: with or as the option's text, several, with a reason
  ['#CARD-CHOICE 力的单位？\nA. 米\nB. 牛顿\n#ANSWER: 牛顿', newton],
  ['#CARD-CHOICE 力的单位？\nA. 米\nB. 牛顿\n#ANSWER: 选B（牛顿）', newton],
  ['#CARD-CHOICE 矢量有？\nA. 力\nB. 功\nC. 速度\n#ANSWER: A、C', '矢量有？ [力|功|速度] = AC'],
  [
    '#CARD-CHOICE 力的单位？\nA. 米\nB. 牛顿\n#ANSWER: B\n**解析**：米是长度的单位。\n\n希望这些题卡对你有帮助！',
    `${newton}\n\n**解析**：米是长度的单位。`,
  ],
  ['#CARD-CHOICE 力的单位？\nA. 米\nB. 牛顿\n#ANSWER: B。因为米是长度的单位。', `${newton}\n\n因为米是长度的单位。`],
  [
    '#CARD-CHOICE\n1. 甲？\nA. 一\nB. 二\n2. 乙？\nA. 三\nB. 四\n\n正确答案：1. B 2. A',
    '1. 甲？ [一|二] = B',
    '2. 乙？ [三|四] = A',
  ],
  [
    '#CARD-CHOICE\n1. 甲？\nA. 一\nB. 二\n\n#CARD-CHOICE\n2. 乙？\nA. 三\nB. 四\n\n**答案：**\n1. B\n2. A',
    '1. 甲？ [一|二] = B',
    '2. 乙？ [三|四] = A',
  ],
  [
    '#CARD-CHOICE\n1. 甲？\nA. 一\nB. 二\n2. 乙？\nA. 三\nB. 四\n\n【參考答案】\n1. B（二才对）\n2. A，三才对',
    '1. 甲？ [一|二] = B\n\n（二才对）',
    '2. 乙？ [三|四] = A\n\n三才对',
  ],
  [
    '#CARD-CHOICE\n1. 甲？\nA. 一\nB. 二\n2. 乙？\nA. 三\nB. 四\n3. 丙？\nA. 五\nB. 六\n\n答案：1-2 BA 3. B',
    '1. 甲？ [一|二] = B',
    '2. 乙？ [三|四] = A',
    '3. 丙？ [五|六] = B',
  ],
  [
    '#CARD-CHOICE 甲？\nA. 一\nB. 二\n#CARD-CHOICE 乙？\nA. 三\nB. 四\n\n**参考答案**\n1～2题：B、A',
    '甲？ [一|二] = B',
    '乙？ [三|四] = A',
  ],
  ...['（1-2）BA', '第1题：B\n第2题：A', '1. 【B】 2. 【A】', 'B A'].map((answers): [string, string, string] => [
    `#CARD-CHOICE 甲？\nA. 一\nB. 二\n\n---\n\n#CARD-CHOICE 乙？\nA. 三\nB. 四\n\n---\n\n### 答案\n${answers}`,
    '甲？ [一|二] = B',
    '乙？ [三|四] = A',
  ]),
  [
    '#CARD-CHOICE 甲？\nA. 一\nB. 二\n#CARD-CHOICE 乙？\nA. 三\nB. 四\n#CARD-QA\n#Q: 丙？\n#A: 丁\n\n**选择题答案：** BA',
    '甲？ [一|二] = B',
    '乙？ [三|四] = A',
    '丙？ = 丁',
  ],
  [
    '#CARD-QA\n#Q: 甲？\n#A: 乙\n#EXPLANATION: 丙\n#CARD-CHOICE 力的单位？\nA. 米\nB. 牛顿\n#ANSWER: B\n#EXPLANATION: 略',
    `${newton}\n\n解析：略`,
    '甲？ = 乙\n解析：丙',
  ],
  // In traditional characters
  ['#CARD-CHOICE\n題目：力的单位？\n選項：\nA. 米\nB. 牛顿\n正確答案：選B', newton],
  ['【問答題】\n#CARD-QA\n問題：什么是惯性？\n參考答案：性质。\n\n【選擇題】', '什么是惯性？ = 性质。'],
  ...['故选B', '正确答案是 B', 'Option B', '（选择 B）'].map((answer): [string, string] => [
    `#CARD-CHOICE 力的单位？\nA. 米\nB. 牛顿\n#ANSWER: ${answer}`,
    newton,
  ]),
  // Full-width signs, small letters, letters without a sign, lists to tick off
  ['＃CARD－CHOICE 力的单位？\nＡ．米\nＢ．牛顿\n＃ANSWER：Ｂ', newton],
  ['#CARD-CHOICE Unit of force?\na) metre\nb) newton\n#ANSWER: b)', 'Unit of force? [metre|newton] = b'],
  ['#CARD-CHOICE 力的单位？\nA 米\nB 牛顿\n#ANSWER: B', newton],
  ['#CARD-CHOICE 力的单位？\n- [ ] A. 米\n- [x] B. 牛顿\n#ANSWER: B', newton],
  // No option tells by itself that it is right
  ['#CARD-CHOICE 力的单位？\nA. 米\nB. 牛顿 ✅\n#ANSWER: B', newton],
  ['#CARD-CHOICE 力的单位？\nA. 米\nB. 牛顿（正确答案）', newton],
  ['#CARD-CHOICE 力的单位？\nA. 米 ❌\nB. 牛顿 ✅', newton],
  ['#CARD-CHOICE Which?\nA. x ✓\nB. y\nC. z ✓', 'Which? [x|y|z] = AC'],
  ['#CARD-CHOICE 光速最快？\nA. ✓\nB. ✗\n#ANSWER: A', '光速最快？ [✓|✗] = A'],
  ['#CARD-CHOICE Which?\nA. x\nB. y\nC. z\n#ANSWER: A and C', 'Which? [x|y|z] = AC'],
  // Blanks: with one or other colons, with a hint, explained below
  ['#CARD-CLOZE 熵总是{{c1:增加}}的。', '熵总是_______的。 = 1: 增加'],
  ['**#CARD-CLOZE She {{C1：：went::go}} home.**', 'She _______（go） home. = 1: went'],
  ['#CARD-CLOZE 用{{c1::std::cout}}输出。\n答案：std::cout', '用_______输出。 = 1: std::cout'],
  ['#CARD-CLOZE 熵{{c1::增加}}。\n解析：见第二定律。', '熵_______。 = 1: 增加\n\n解析：见第二定律。'],
  ['#CARD-CLOZE {{李白}}是{{唐}}代诗人。', '_______是_______代诗人。 = 1: 李白\t2: 唐'],
  ['#CARD-CLOZE 作者是{c1::李白}。', '作者是_______。 = 1: 李白'],
  ['#CARD-CLOZE 熵总是____的。\n#ANSWER: 增加', '熵总是____的。 = 增加'],
  // Braces of a formula and of a program
  [String.raw`#CARD-CLOZE $\frac{{a}}{{b}}$ 读作{{b分之a}}。`, String.raw`$\frac{{a}}{{b}}$ 读作_______。 = 1: b分之a`],
  ['#CARD-CLOZE {{ msg }} 叫____。\n#ANSWER: 插值', '{{ msg }} 叫____。 = 插值'],
  // The whole answer in a fence, titles between the cards
  [
    '```markdown\n**第1题**\n#CARD-QA\n#Q: 甲？\n#A: 乙\n\n**二、选择题（1道）**\n\n#CARD-QA\n#Q: 丙？\n#A: 丁\n```',
    '甲？ = 乙',
    '丙？ = 丁',
  ],
  [
    '`#CARD-CLOZE` 熵{{c1::增加}}。\n\n---\n\n**问答题 1**\n`#CARD-QA`\n`#Q:` 甲？\n`#A:` 乙\n\n【选择题】\n\n✅ 共生成2张卡片。',
    '熵_______。 = 1: 增加',
    '甲？ = 乙',
  ],
  // One mark for several cards, or none
  [
    '好的：\n熵{{c1::增加}}。\n{{c1::力}}的单位是{{c2::牛}}。',
    '熵_______。 = 1: 增加',
    '_______的单位是_______。 = 1: 力\t2: 牛',
  ],
  [
    '#CARD-CHOICE\n1. 甲？\nA. 一\nB. 二\n#ANSWER: A\n2. 乙？\nA. 三\nB. 四\n#ANSWER: B',
    '1. 甲？ [一|二] = A',
    '2. 乙？ [三|四] = B',
  ],
  ['#CARD-QA\n#Q: 甲？\n#A: 1. 乙\n2. 丙\n#Q: 丁？\n#A: 戊', '甲？ = 1. 乙\n2. 丙', '丁？ = 戊'],
  ['好的：\n\nQ1：甲？\nA1：乙\n\nQ2：丙？\nA2：丁', '甲？ = 乙', '丙？ = 丁'],
  // Lists that stand further in, as a whole
  [
    '1. #CARD-QA\n   #Q: 甲？\n   #A:\n   - 乙\n     - 丙\n   - 丁\n\n2. #CARD-QA\n#Q: 戊？\n#A:\n  1. 己\n  2. 庚',
    '甲？ = - 乙\n  - 丙\n- 丁',
    '戊？ = 1. 己\n2. 庚',
  ],
  // What looks like a mark, and is none
  [
    '#CARD-QA\n#Q: 怎样写红色？\n#A: 用\n```css\n#Main { color: #FF0000 }\n```\n#FF0000\n# Python 也行\n#CARD-QA\n#Q: 丙？\n#A: 丁',
    '怎样写红色？ = 用\n```css\n#Main { color: #FF0000 }\n```\n#FF0000\n# Python 也行',
    '丙？ = 丁',
  ],
  [
    '#CARD-QA\n#Q: 甲？\n#A: 乙\n\n以上内容由AI生成。\n如果你还有别的材料，可以发给我。\n需要我再生成几道吗？',
    '甲？ = 乙',
  ],
  ['#CARD-QA\n#Q: 甲？\n#A: 乙\n\n希望对你有帮助！\n\n祝你学习进步！', '甲？ = 乙'],
  ['#CARD-QA\n#Q: 甲？\n#A: 乙\n\n如果想要我继续出题，请随时告诉我。\n加油！', '甲？ = 乙'],
  ['#CARD-CLOZE 熵{{c1::增加}}。\n\n抱歉，材料较少，无法生成更多卡片。', '熵_______。 = 1: 增加'],
  ['#CARD-QA\n#Q: Why?\n#A: Because.\n#TAGS: 英语\n\nHope this helps!', 'Why? = Because.'],
  ['#CARD-QA\n**Q:** 循环？\n**A:** ```py\nf()\n```', '循环？ = ```py\nf()\n```'],
  ['#CARD-QA\n#Q: May I help you 怎么译？\n#A: 需要我帮忙吗？', 'May I help you 怎么译？ = 需要我帮忙吗？'],
  ['#CARD-QA\n#Q: 译成中文。\n#A:\n\n抱歉，我不能出题。', '译成中文。 = 抱歉，我不能出题。'],
  ['#CARD-QA\n#Q: 标签？\n#A: 如：\n#TAG\n#学习', '标签？ = 如：\n#TAG\n#学习'],
  ['#CARD-QA\n#Q: 译成中文。\n#A:\n你好。\n需要我帮忙吗？', '译成中文。 = 你好。\n需要我帮忙吗？'],
  // Letters end much as a model does
  [
    '#CARD-QA\n#Q: 甲？\n#A: 乙\n\n希望这些题卡对你有帮助。\n#CARD-QA\n#Q: Reply.\n#A: Dear Tom,\nThe party is on Sunday.\n\nLet me know if you can come.',
    '甲？ = 乙\n\n希望这些题卡对你有帮助。',
    'Reply. = Dear Tom,\nThe party is on Sunday.\n\nLet me know if you can come.',
  ],
  [
    '#CARD-QA\n#Q: Reply.\n#A: Dear Tom,\n\nLet me know if you need more time.\n\nGood luck!',
    'Reply. = Dear Tom,\n\nLet me know if you need more time.\n\nGood luck!',
  ],
  ['#CARD-QA\n#Q: 写贺卡。\n#A: 小明：\n\n祝你生日快乐！', '写贺卡。 = 小明：\n\n祝你生日快乐！'],
  [
    '#CARD-QA\n#Q: 写信。\n#A: 小明：\n\n如果你有空，请告诉我。\n希望你喜欢这张卡片！',
    '写信。 = 小明：\n\n如果你有空，请告诉我。\n希望你喜欢这张卡片！',
  ],
  [
    '#CARD-QA\n#Q: 循环？\n#A: ```py\nf()\n```\n再见\n\nLet me know if you need more!',
    '循环？ = ```py\nf()\n```\n再见',
  ],
  [
    '#CARD-QA\n#Q: 补全对话：\nA: How are you?\nB: ____\n#A: 答案：Fine.',
    '补全对话：\nA: How are you?\nB: ____ = 答案：Fine.',
  ],
  // What can't be read is counted, and nothing else
  ['#CARD-CHOICE 甲？\nA：1\nB：2\n\n#CARD-QA\n#Q: 丙？\n#A: 丁', '丙？ = 丁', 1],
  ['#CARD-CLOZE 没有空。\n#CARD-QA 只有一句话。', 2],
  ['题卡以 #CARD-QA 开头：\n\n### #CARD-QA 问答题（1道）\n\n#CARD-QA\n#Q: 丙？\n#A: 丁', '丙？ = 丁'],
  ['{\n"text": "熵{{c1::增加}}"\n}'],
  ['抱歉，我无法生成题卡。'],
])('%j', (text, ...cards) => {
  // The whole list is compared, so order matters: a choice card comes before a question card even
  // where the text has them the other way round. Many rows work in pairs. A closing offer of more
  // help is cut after `乙`, yet nearly the same words stay when they end a letter that begins with
  // `Dear Tom,`. Whoever widens a pattern for one row should expect its partner to fail. The text
  // itself serves as the test's title, written as JSON by `%j`, so its line breaks show as `\n`.
  expect(read(text)).toEqual(cards);
});

// The second card stops in the middle of its answer and must go, together with the bold number
// before its mark; no remnant of `**2.` may end up in the answer `乙` of the first card.
test('an answer that broke off keeps its whole cards, however they are marked', () => {
  const whole = '**1. #CARD-QA**\n#Q: 甲？\n#A: 乙';
  expect(read(FlashcardParserUtil.withoutLastCard(`${whole}\n\n**2. #CARD-QA**\n#Q: 丙？\n#A: 只写了一`))).toEqual([
    '甲？ = 乙',
  ]);
  // The last card is dropped even when it looks complete, as the text alone does not tell whether
  // more was to follow. With a single card nothing remains, and the result is an empty string.
  expect(FlashcardParserUtil.withoutLastCard(whole)).toBe('');
});
