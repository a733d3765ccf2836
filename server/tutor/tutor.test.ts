/*
 * Tests the tutor that answers without a real model against the application's own prompt builders
 * and answer parsers, so that both ends of the exchange are checked together. Two helpers send a
 * lone user message, as text or as a photo with text, and the finished string comes back at once.
 * The chat cases call tutorAnswer with a system message as well, which turns the prompt forms off
 * and adds the follow-up questions. Answers are then read as cards, as JSON or by pattern. Some
 * cases feed an answer back in as content, and others limit the processor time spent on huge
 * input.
 */
import { expect, test } from 'vitest';
import { NotePromptTemplates } from '@/ai/prompts/note_prompt_templates';
import { photoCardPrompt } from '@/ai/prompts/photo_card_prompt';
import { PromptTemplates } from '@/ai/prompts/prompt_templates';
import { QuestionPromptTemplates } from '@/ai/prompts/question_prompt_templates';
import { RollingSummary } from '@/ai/rolling_summary';
import { ChatMessage } from '@/models/chat_message';
import { FlashcardType } from '@/models/flashcard_model';
import { FlashcardParserUtil } from '@/models/flashcard_parser_util';
import { drawAnew, welcomeSuggestions } from '@/modules/chat/conversation/welcome_suggestions';
import { readPhotoCards } from '@/modules/flashcard/create/photo_card_text';
import { buildPrompt } from '@/modules/note/editor/note_ai_prompts';
import { processorTime } from '@/testing/processor_time';
import { testWorld } from '@/testing/test_world';
import type { Part } from '../messages';
import { studyTips } from './study_tips';
import { tutorAnswer } from './tutor';
import { typed } from './typing';

const note = `## 牛顿第一定律
一切物体在没有受到外力作用时，总保持静止状态或匀速直线运动状态。
惯性是物体保持原来运动状态的性质，公式是 $F=ma$。
汽车急刹车时，乘客会向前倾 #惯性。方案A. 不受力的物体一定静止。`;
/**
 * Sends no system message, so tutorAnswer doesn't take it for a chat: the beginning of the text
 * picks the form, and no follow-up questions are added.
 */
const ask = (content: string | Part[]) => tutorAnswer([{ role: 'user', content }]);
/**
 * An image sends the request to photoAnswer whatever its text begins with. The size sets the
 * length of the encoded data, so that two photos can differ under the same prompt.
 */
const photo = (text: string, size = 8) =>
  ask([
    { type: 'image_url', image_url: { url: `data:image/png;base64,${'A'.repeat(size)}` } },
    { type: 'text', text },
  ]);
/**
 * Gives the groups of every match without the match itself, one array for each. The pattern needs
 * the g flag, or matchAll throws.
 */
const found = (text: string, pattern: RegExp) => [...text.matchAll(pattern)].map((match) => match.slice(1));

test('flashcards keep to the card format, in the wanted kinds and numbers', () => {
  const cards = (kinds: string[]) =>
    FlashcardParserUtil.parseGeneratedAnkiResponse(ask(QuestionPromptTemplates.getAnkiQuestionsPrompt(note, kinds)), 1)
      .cards;
  const { fillInBlank, multipleChoice, questionAnswer } = FlashcardType;
  // Two cards of each kind are expected, in the order in which the kinds were asked for: blank,
  // blank, choice, choice, question, question.
  const types = cards(['cloze', 'multipleChoice', 'qa']).map(({ type }) => type);
  expect(types).toEqual([fillInBlank, multipleChoice, questionAnswer].flatMap((type) => [type, type]));

  // With one kind asked for, the note has to yield three different questions. The sets shrink on a
  // repeated question or option, so the sizes 3 and 4 fail when one is used twice.
  const choices = cards(['multipleChoice']);
  expect(new Set(choices.map(({ question }) => question)).size).toBe(3);
  for (const { options, answer } of choices) {
    expect(new Set(options).size).toBe(4);
    expect(answer).toMatch(/^[A-D]\n\n解析：练习助教/);
  }
});

test.each([
  ['an answer', (subjects: string[]) => NotePromptTemplates.metadataExtractionWithSummary(note, 'organize', subjects)],
  ['a text', (subjects: string[]) => NotePromptTemplates.metadataExtractionFromMessagesWithSummary(note, subjects)],
])('the metadata of %s are JSON with a subject of the offered list', (_name, prompt) => {
  const { title, keywords, subject, summary } = JSON.parse(ask(prompt(['语文', '物理', '其它'])));
  // The prompt is a function of the subject list, so the same note can be asked about twice. It
  // belongs to "物理" while that is offered, and falls to "其它", not to "语文", once it isn't.
  expect([title, subject]).toEqual([expect.stringContaining('牛顿第一定律'), '物理']);
  expect(keywords.length).toBeGreaterThanOrEqual(3);
  expect(summary.length).toBeLessThanOrEqual(100);
  // The note itself holds a heading, a formula and a hash tag, so this fails if their signs are
  // copied into the summary.
  expect(summary).not.toMatch(/[$\\^_{}#]/);
  expect(JSON.parse(ask(prompt(['语文', '其它']))).subject).toBe('其它');
});

test.each([
  ['春晓\n春眠不觉晓，处处闻啼鸟。', '春晓', '其它'],
  ['![](a.png)\n惯性是物体的性质。', '惯性是物体的性质', '物理'],
  ['公民的基本权利：平等权、政治权利和自由、人身自由、受教育权。', '公民的基本权利', '政治'],
  ['《出师表》诸葛亮\n先帝创业未半而中道崩殂。', '《出师表》诸葛亮', '语文'],
  ['《民法典》保护公民的财产。', '《民法典》保护公民的财产', '政治'],
  ['environment n. 环境\nprotect v. 保护', 'environment n. 环境', '英语'],
  ['waste 浪费\nreduce 减少', 'waste 浪费', '英语'],
  ['cos 函数的图像', 'cos 函数的图像', '数学'],
  ['Unit 3 My School Day\nI usually get up at six thirty.', 'Unit 3 My School Day', '英语'],
  ['分数的基本性质：分子和分母同时乘一个数，分数的大小不变。', '分数的基本性质', '数学'],
  ['```python\nfor i in range(3):\n    print(i)\n```', 'for i in range(3):', '其它'],
])('the note %j is called %j, of the subject %j', (text, title, subject) => {
  const subjects = ['语文', '数学', '物理', '化学', '政治', '英语', '其它'];
  const described = JSON.parse(ask(NotePromptTemplates.metadataExtractionFromMessagesWithSummary(text, subjects)));
  // The title comes with a mark and a blank before it, and one such run is taken off. Without the
  // mark, "Unit 3 My School Day" would lose its "Unit" here and the case would fail.
  expect([described.title.replace(/^\S+ /, ''), described.subject]).toEqual([title, subject]);
});

test('keywords keep the names of books whole, and leave out who spoke in a conversation', () => {
  const keywordsOf = (text: string) =>
    JSON.parse(ask(NotePromptTemplates.metadataExtractionFromMessagesWithSummary(text, ['语文']))).keywords;
  // The names have to lead the list, in the order of the text and without their brackets.
  expect(keywordsOf('今天读了《岳阳楼记》和《西游记》，很有意思。').slice(0, 2)).toEqual(['岳阳楼记', '西游记']);
  expect(keywordsOf('AI：由△ABC和△DEF全等得出两边相等。')).not.toContain('AI');
});

test('a tip that was added to the notes is called by its question, and what the tutor says of itself is not', () => {
  const titleOf = (question: string) => {
    // Builds the line that a chat message leaves in a note: the speaker, then the whole answer.
    // The title therefore has to be found behind the speaker's label.
    const kept = `AI：${ask(question)}\n`;
    return JSON.parse(ask(NotePromptTemplates.metadataExtractionFromMessagesWithSummary(kept, ['其它']))).title;
  };
  for (const { question } of studyTips) expect(titleOf(question)).toContain(question.replace('？', ''));
  expect(titleOf('谁发明了电话？')).toContain('随手记');
});

test('a chat answer says who speaks and ends with three questions where they are asked for', () => {
  // The system message stands last on purpose: the question is the last message of the user, not
  // the last of all.
  const answer = tutorAnswer([
    { role: 'user', content: '什么是惯性？' },
    { role: 'system', content: '格式必须严格如下：\n\n---\n### 你可能想继续了解：\n1. [第一个问题]' },
  ]);
  expect(answer).toMatch(/^练习助教：/);
  // The section ends at the first blank line, so a blank line between the heading and its
  // questions would leave none to count.
  const section = answer.match(/###\s*你可能想继续了解：[\s\S]*?(?=\n\n|$)/)![0];
  expect(found(section, /\d+\.\s*(.+?)(?=\n|$)/g)).toHaveLength(3);
  expect(ask('什么是惯性？')).not.toContain('###');
});

test('whatever the chat proposes to ask, the tutor has something to say about', () => {
  const proposed = new Set<string>();
  // The suggestions change with each draw, so many draws are gathered in a set. The check on its
  // size shows that drawing anew really brings other questions.
  for (let draw = 0; draw < 200; draw++, drawAnew())
    for (const question of welcomeSuggestions()) proposed.add(question);
  expect(proposed.size).toBeGreaterThan(8);
  for (const { question } of studyTips) proposed.add(question);
  // A dot doesn't match a line break, so the three points must stand on three lines in a row.
  for (const question of proposed) expect(ask(question), question).toMatch(/\n1\. .+\n2\. .+\n3\. /);
  for (const { question, answer } of studyTips) expect(ask(question)).toContain(answer);
});

// Words of school subjects that sound like something else, too.
test.each([
  ['压力和压强有什么区别？', '给**压力**和**压强**各找一句'],
  ['中和反应是什么？', '讲**中和反应**的'],
  ['能量守恒定律是什么？', '讲**能量守恒定律**的'],
  ['什么是一元一次方程', '讲**一元一次方程**的'],
  ['光合作用是什么', '讲**光合作用**的'],
  ['什么是力？', '讲**力**的'],
  ['中考还有多少天？', '还帮不上忙'],
  ['手机被没收了怎么办', '还不会聊天'],
  ['你好的英语是什么', '还帮不上忙'],
  ['那第二条呢', '刚才那个问题只会说这么多'],
  ['三角形内角和是多少度', '讲**三角形内角和**的'],
  ['等差数列的和怎么求', '讲**等差数列的和**的'],
  ['圆的周长和面积怎么算', '讲**圆的周长和面积**的'],
  ['你会不会觉得我很烦', '难过或者害怕的时候'],
])('%j gets no answer that belongs to another question', (question, expected) => {
  // topicsOf shows why these are hard: in "三角形内角和是多少度" the "和" before "是" joins nothing and the
  // topic stays whole, while "压力和压强有什么区别" gives two topics.
  expect(ask(question)).toContain(expected);
});

/**
 * The words after the hash signs are what tutorAnswer looks for to know a chat.
 */
const instruction = { role: 'system', content: '### 你可能想继续了解：' } as const;
const aboutInertia = '惯性是物体保持原来运动状态的性质。\n它只和质量有关，和速度无关，因此不能说“受到惯性”。';

test.each([
  ['请教你一个问题：\n\n月亮为什么会变圆变弯', /讲\*\*月亮\*\*的/],
  ['我有以下问题:\n什么是力？', /讲\*\*力\*\*的/],
  [`请总结这段话：\n\n${aboutInertia}`, /这段文字里写的是：\n\n- 惯性是/],
  [`${aboutInertia}\n惯性和什么有关？`, /> 它只和质量有关/],
  ['请改进以下文字：\n\n我今天很高兴，因为考试得了满分。', /还帮不上忙/],
  ['你好！你是谁？', /我是这个应用自带的/],
  ['今天下雨了，我没带伞\n路上遇到以前的同学，她假装没看见我，我一个人走回家，衣服全湿了', /别一个人扛着/],
  [`1. 下列说法正确的是\nA. 惯性是一种力\nB. ${aboutInertia}`, /^练习助教：我还没有连上真正的 AI，这个还帮不上忙/],
])('the chat message %j is no form, and only a text that is asked about is searched', (content, expected) => {
  // In a chat the forms are not tried. Otherwise "请教你一个问题：" with a blank line after it would fit
  // the pattern of writingHelp, as would "我有以下问题:", and the question would be treated as a writing
  // task.
  expect(tutorAnswer([{ role: 'user', content }, instruction])).toMatch(expected);
});

/**
 * The sentences run over two lines each, so a quotation of one has to join the lines again.
 */
const poem = '春晓\n春眠不觉晓，\n处处闻啼鸟。\n夜来风雨声，\n花落知多少。';
const revolution =
  '# 辛亥革命\n## 时间线\n| 时间 | 事件 |\n|---|---|\n| 1911年 | 武昌起义 |\n## 历史意义\n推翻了清王朝的统治。\n';
/**
 * No sentence gives the formula of "石灰石" directly. The answer has to quote the one that leads to
 * "碳酸钙" and then the one with its formula, but must not offer either for "味精", which the note
 * doesn't name.
 */
const limestone = '石灰石的主要成分是碳酸钙。\n碳酸钙的化学式是 CaCO3。\n食盐的化学式是 NaCl。';
const friction = "动摩擦因数是 $\\mu$。\n权利有很多：平等权、受教育权。\nHe doesn't like math.";

// What a note says is found where a student would find it, and nothing else is.
test.each([
  [revolution, '辛亥革命的意义是什么？', /可能和问题有关的是：\n\n> 推翻了清王朝的统治。$/],
  [revolution, '时间线', /\| 1911年 \| 武昌起义 \|$/],
  [revolution, '什么是光合作用？', /笔记里没有找到“光合作用”。/],
  [revolution, '讲了什么？', /- \*\*辛亥革命\*\*\n {2}- \*\*时间线/],
  [poem, '处处闻啼鸟是什么意思', /> 春眠不觉晓，处处闻啼鸟。$/],
  [friction, 'μ是什么', /> 动摩擦因数是 \$\\mu\$。$/],
  [friction, '权利有哪些？', /> 权利有很多：平等权、受教育权。$/],
  [friction, 'What does he do?', /没有找到/],
  [friction, '1+1等于几', /^1\+1 = \*\*2/],
  [limestone, '石灰石的化学式是什么？', /> 石灰石的主要成分是碳酸钙。\n\n> 碳酸钙的化学式是 CaCO3。$/],
  [limestone, '味精的化学式是什么？', /笔记里没有找到“味精的化学式”/],
  [limestone, '味精的化学式', /笔记里没有找到“味精的化学式”/],
  ['植物需要水。\n碳酸钙的化学式是 CaCO3，不溶于水。', '水的化学式是什么？', /^(?!.*CaCO3)/s],
  ['石灰石\n化学式是 CaCO3，高温下会分解。', '石灰石的化学式是什么？', /> 化学式是 CaCO3/],
  ['长方形\n面积=长×宽\n有四个直角。', '长方形的面积公式是什么？', /> 面积=长×宽$/],
  ['三角形的面积=底×高÷2', '三角形面积公式是什么？', /> 三角形的面积=底×高÷2$/],
  ['abandon 放弃\nability 能力', 'abandon是什么意思', /> abandon 放弃$/],
])('of the note %j, the question %j finds %s', (text, question, expected) => {
  // The lead-in before the question has to come off first. sumAnswer takes a sum that stands
  // alone, so "关于笔记内容，1+1等于几" as a whole would give null, yet "1+1 = **2" is expected.
  expect(ask(QuestionPromptTemplates.getGeneralAnswerPrompt(text, `关于笔记内容，${question}`))).toMatch(expected);
});

test('cards ask for the lines of a poem, and for what is short as a whole; a falsehood is no card', () => {
  // Writes each card as its question and the first line of its answer, which leaves the
  // explanation out of the comparison.
  const cards = (text: string) =>
    FlashcardParserUtil.parseGeneratedAnkiResponse(
      ask(QuestionPromptTemplates.getAnkiQuestionsPrompt(text, ['cloze'])),
      1,
    ).cards.map(({ question, answer }) => `${question} ${answer.split('\n', 1)}`);
  expect(cards(poem)).toEqual(['春眠不觉晓，_______。 1: 处处闻啼鸟', '夜来风雨声，_______。 1: 花落知多少']);
  expect(cards('明天买铅笔')).toEqual(['这里记的是什么？ 明天买铅笔']);
  expect(cards(photo(PromptTemplates.getPromptByType('solve', '历史')))).toEqual([
    '示例题：秦统一后在地方推行什么制度？ **郡县制**',
  ]);
  // The quoted claim is there to be judged and the next line is a task, so exactly one card may
  // come, from the last sentence.
  expect(cards('判断：\n“价格高的商品，价值一定大。”\n已知商品的价格是五元，求商品的价值。\n价格由价值决定。')).toEqual(
    [expect.stringContaining('决定')],
  );
});

test('photos get the sections that the prompt names, and no pretence of having been read', () => {
  const solved = photo(PromptTemplates.getPromptByType('solve', '化学'));
  expect(solved).toMatch(
    /^练习助教：.*看不到照片.*\n\n\*\*题目\*\* 示例题：.*氢气[\s\S]+\*\*解题分析\*\*[\s\S]+\*\*答案\*\*[\s\S]+\*\*知识点\*\*/,
  );
  // Each match has one group, so flat turns the pairs of brackets into a plain list of section
  // names. Further sections are allowed, and their order is not checked here.
  const notes = found(photo(PromptTemplates.getPromptByType('organize', '数学')), /【(.+?)】/g).flat();
  expect(notes).toEqual(expect.arrayContaining(['标题', '原文提取', '数学内容解析', '公式/定理']));
  expect(photo(PromptTemplates.getPromptByType('organize'))).toMatch(
    /^练习助教：.*\n\n【标题】示例：[\s\S]+【原文提取】/,
  );
  expect(photo(PromptTemplates.customPrompt('solve', '只要答案'))).toMatch(/你的要求“只要答案”[\s\S]+\*\*题目\*\*/);
  const cards = photo(photoCardPrompt);
  // Exactly two cards must survive the application's own reader, each with at least one tag.
  expect(readPhotoCards(cards).cards).toEqual([
    expect.objectContaining({ tags: expect.arrayContaining([expect.any(String)]) }),
    expect.objectContaining({ tags: expect.arrayContaining([expect.any(String)]) }),
  ]);
  for (const answer of [solved, cards]) expect(answer).toContain('看不到照片');
  // Same prompt, longer image data: the sample has to depend on the photo, not on the prompt
  // alone.
  expect(photo(photoCardPrompt, 12)).not.toBe(cards);
});

test('a text of a megabyte holds nobody up, whatever it is made of', () => {
  // "，" as in a list of words, a paragraph without an end, signs that begin something and never end it
  for (const run of [
    note,
    '好学',
    'a',
    '1',
    '\n',
    '$ ',
    '**a ',
    '# a\n',
    '|a',
    '【',
    '> ',
    '力是 ',
    '是个',
    '能不能',
    '看不懂',
    '一万',
    '和甲',
    'AI：练习助教：\n',
  ]) {
    // repeat drops the fraction of a count: nine characters go 111,111 times into a million, which
    // makes 999,999.
    const text = run.repeat(1_000_000 / run.length);
    // The short slices sit on the limits of the code: topicsOf gives up above 60 characters and
    // sumAnswer above 100, so these are the longest texts that still reach their patterns.
    for (const prompt of [
      text,
      text.slice(0, 60),
      text.slice(0, 100),
      `总结：${text}`,
      QuestionPromptTemplates.getGeneralAnswerPrompt(text, '什么是惯性？'),
      QuestionPromptTemplates.getAnkiQuestionsPrompt(text, []),
      NotePromptTemplates.metadataExtractionFromMessagesWithSummary(text, ['物理']),
      NotePromptTemplates.generateSummaryPrompt(text),
      buildPrompt('improve', text),
    ]) {
      // Some milliseconds; reading all of it word by word would take minutes.
      expect(
        processorTime(() => ask(prompt)),
        run + prompt.slice(0, 20),
      ).toBeLessThan(300);
    }
  }
});

test('what was asked before holds nobody up either', () => {
  // The cry for help stands at the very beginning, within the part that tutorAnswer reads of a
  // long message. The filler makes 2.6 million characters.
  const earlier = { role: 'user', content: `我不想活了。${'已知'.repeat(1_300_000)}` } as const;
  const chat = { role: 'system', content: '### 你可能想继续了解：' } as const;
  // One object may stand here three times, because earlier messages are told from the question by
  // identity. The last three of them are looked at, so this is the largest load.
  const messages = [chat, earlier, earlier, earlier, { role: 'user', content: '什么是惯性？' } as const];
  expect(processorTime(() => tutorAnswer(messages))).toBeLessThan(100);
  // The question itself is harmless. The number comes from withQuietLine, which is added because
  // an earlier message showed distress.
  expect(tutorAnswer(messages)).toContain('12355');
});

test.each([
  ['春 夏 秋 冬', '春 夏 秋 冬'],
  ['你好 ,世界!  今天   真好', '你好，世界！今天 真好'],
  ['    缩进\n- 水果\n  - 苹果', '    缩进\n- 水果\n  - 苹果'],
  ['代码:\n```\nif x:\n    你好,  x\n```', '代码：\n```\nif x:\n    你好,  x\n```'],
  ['填空:春(    )秋冬', '填空：春(    )秋冬'],
])('a better wording of %j keeps what its blanks mean', (text, expected) => {
  // Takes off the tutor's opening line and the blank line after it, then compares the rest
  // exactly, so that a lost indent or a filled gap in brackets shows.
  expect(ask(buildPrompt('improve', text)).replace(/^练习助教：.*\n\n/, '')).toBe(expected);
});

test('a better wording of a long text is the whole text, and comes in bearable time', async () => {
  // Nine code units, as the emoji counts for two, make 90,000 in all. That is more than the
  // shortened prompt holds, so the answer has to be built from the whole text.
  const text = '今天学了惯性😀。'.repeat(10_000);
  const answer = ask(buildPrompt('improve', text));
  expect(answer.endsWith(`\n\n${text}`)).toBe(true);
  const pieces: string[] = [];
  // A pause of 0 skips the sleeping. With a little over 90,000 characters the growth is 31, and
  // sizes of 1 to 5 times that average 93, which makes nearly a thousand pieces.
  for await (const piece of typed(answer, 0, new AbortController().signal)) pieces.push(piece);
  expect(pieces.join('')).toBe(answer);
  expect(pieces.length).toBeLessThan(1500);
  // Joined pieces would be equal even if an emoji were cut in two, so the ends are checked on
  // their own for the first half of a pair.
  expect(pieces.filter((piece) => /[\uD800-\uDBFF]$/.test(piece))).toEqual([]);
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
  ['a solution', QuestionPromptTemplates.getSolutionAnalysisPrompt(card), /^练习助教：.*\n\n正确答案：\*\*质量/],
  [
    'a mistake',
    QuestionPromptTemplates.getMistakeAnalysisPrompt({ ...card, wrongAnswer: '速度' }),
    /^练习助教：.*\n\n你的答案：速度\n\n正确答案：\*\*质量/,
  ],
  ['possible mistakes', QuestionPromptTemplates.getMistakeAnalysisPrompt(card), /^练习助教：.*\n\n正确答案：\*\*质量/],
  ['a better wording', buildPrompt('improve', '今天学了,惯性'), /^练习助教：.*\n\n今天学了，惯性$/],
  ['an explanation', buildPrompt('explain', note), /解释不了/],
  ['more ideas', buildPrompt('expand', note), /从这几个问题想下去/],
  ['a short version', buildPrompt('summarize', note), /^练习助教：.*\n\n牛顿第一定律。一切物体/],
  ['the next lines', buildPrompt('continue', note), /接着写这几点/],
  ['an opinion', buildPrompt('ask', note), /从这几个问题想下去/],
  ['an answer about the text', buildPrompt('ask', note, '什么是惯性？'), /惯性是物体保持原来运动状态的性质/],
])('%s comes in the asked form', (_name, prompt, expected) => {
  // A prompt whose beginning fits none of the forms goes to freeAnswer, which is how a changed
  // wording would show here.
  expect(ask(prompt)).toMatch(expected);
});

test('what the tutor says of itself becomes no content', () => {
  const solved = photo(PromptTemplates.getPromptByType('solve', '化学'));
  const talk = `我：什么是惯性\n\n\n\nAI：${ask('什么是惯性')}\n`;
  for (const text of [solved, talk, `${note}\n${ask('你好')}`]) {
    for (const prompt of [
      NotePromptTemplates.metadataExtractionWithSummary(text, 'solve', ['物理']),
      NotePromptTemplates.generateSummaryPrompt(text),
      QuestionPromptTemplates.getAnkiQuestionsPrompt(text, []),
      `请为以下对话提供一个简洁的摘要：\n\n用户: 什么是惯性\n助手: ${ask('什么是惯性')}`,
    ]) {
      // Explanations on cards may name the tutor as their source, so those lines are taken out
      // before the search.
      const answer = ask(prompt).replaceAll(/^解析：.*/gm, '');
      expect(answer, prompt).not.toMatch(/助教|真正的|照片|看不到|帮不上/);
    }
  }
});

test('a conversation is summed up, and later brought up to date', async () => {
  const world = await testWorld({ now: new Date(2027, 2, 7) });
  // The tutor stands in for the model and answers the first message that the summary sends.
  const summary = RollingSummary.ofNew({ generateText: async ([question]) => ask(question!.text!) });
  await summary.refresh([ChatMessage.user('什么是惯性', []), ChatMessage.user('惯性是一种性质。', [])]);
  expect(summary.text).toMatch(/^什么是惯性。惯性是/);
  world.passTime(600_001);
  await summary.refresh([ChatMessage.user('什么是质量', [])]);
  // conversationSummary puts the earlier summary before the new lines. If it were not found
  // between its markers, it would count as empty and the first two sentences would be gone.
  expect(summary.text).toBe('什么是惯性。惯性是一种性质。什么是质量。');
});
