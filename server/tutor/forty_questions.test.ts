/*
 * Puts a fixed table of questions to the tutor, most of them through the application's own prompt
 * builders, and compares all the answers as one text with a saved file. The table is filled while
 * the module loads, so an error in a builder or in the tutor stops the whole file before the test
 * begins. A change to a prompt template, to the school notes or to the tutor can show up as a
 * difference in the saved text.
 */
import { expect, test } from 'vitest';
import { NotePromptTemplates } from '@/ai/prompts/note_prompt_templates';
import { photoCardPrompt } from '@/ai/prompts/photo_card_prompt';
import { PromptTemplates } from '@/ai/prompts/prompt_templates';
import { QuestionPromptTemplates } from '@/ai/prompts/question_prompt_templates';
import { subjectQuestion } from '@/ai/prompts/subject_questions';
import { questionBuilders } from '@/ai/question_builders';
import { notes } from '@/markdown_text/school_notes';
import { buildPrompt } from '@/modules/note/editor/note_ai_prompts';
import type { Part } from '../messages';
import { tutorAnswer } from './tutor';

/** As a student types it. */
const inertia = `牛顿第一定律
一切物体在没有受到外力作用时，总保持静止状态或匀速直线运动状态。
惯性是物体保持原来运动状态的性质，只和质量有关，和速度无关。
汽车急刹车时，乘客会向前倾，就是因为惯性。
注意：不能说“物体受到惯性”。`;
const balancing = '化学方程式配平\n先数两边的原子，再从最复杂的化学式配起，最后检查一遍所有的原子数目。';

/**
 * Takes plain text or a list of parts, and sends it as the only message, without an earlier turn
 * or a system message.
 */
const ask = (content: string | Part[]) => tutorAnswer([{ role: 'user', content }]);
const askAbout = (note: string, question: string) =>
  ask(QuestionPromptTemplates.getGeneralAnswerPrompt(note, question));
/**
 * The words of the freetalk builder come before the student's own, so the tutor has to find the
 * question behind them.
 */
const askFreely = (note: string, question: string) => askAbout(note, questionBuilders.freetalk('') + question);
/**
 * The subjects to choose from are fixed here. Some of the texts handed in are themselves answers
 * of the tutor, from a photo or a chat, so a change to those answers can also change the title,
 * tags and subject found for them.
 */
const describe = (text: string) =>
  ask(NotePromptTemplates.metadataExtractionFromMessagesWithSummary(text, ['数学', '物理', '化学', '其它']));
/**
 * One message of two parts, the picture first and the words after it, so these rows also cover
 * content that is a list and not a string.
 */
const photo = (text: string) =>
  ask([
    { type: 'image_url', image_url: { url: 'data:image/png;base64,AAAAAAAA' } },
    { type: 'text', text },
  ]);
const cards = (note: string, kind: string) => ask(QuestionPromptTemplates.getAnkiQuestionsPrompt(note, [kind]));
/**
 * The right answer is a letter, and B is the second option, "牛顿". The row below adds the wrong
 * answer A, "米", so the analysis has two letters to widen to the text of their options.
 */
const choice = { question: '力的单位是什么？', correctAnswer: 'B', type: 'multipleChoice', options: ['米', '牛顿'] };
/**
 * Even a single blank has its answer numbered, as "1: 惯性". With no tab behind it, cardAnalysis
 * drops the number and shows only the word.
 */
const blank = { question: '_______的大小只和质量有关。', correctAnswer: '1: 惯性', type: 'fillInBlank' };
/**
 * Taken off their object, both are called without it, so they work here only as long as neither of
 * them uses "this".
 */
const { getMistakeAnalysisPrompt, getSolutionAnalysisPrompt } = QuestionPromptTemplates;

/** Two for each form of question that the application has. */
const questions: Record<string, [question: string, answer: string][]> = {
  '问一问：算式': ['1+1等于几？', '二十五乘以四是多少'].map((question) => [question, ask(question)]),
  '问一问：打招呼': ['你好', '你是谁？'].map((question) => [question, ask(question)]),
  '问一问：学习方法': ['如何提高英语口语水平？', '明天要考试了，好紧张'].map((question) => [question, ask(question)]),
  '问一问：知识': ['什么是惯性？', '光合作用和呼吸作用有什么区别？'].map((question) => [question, ask(question)]),
  '问一问：别的': ['给我讲个笑话', '为什么天是蓝的？'].map((question) => [question, ask(question)]),
  '问一问：照片': ['这道题怎么做？', '帮我看看'].map((question) => [question, photo(question)]),
  '笔记：自己的问题': ['惯性和速度有关吗？', '什么是光合作用？'].map((question) => [
    question,
    askFreely(inertia, question),
  ]),
  '笔记：菜单里的问题': [
    ['典型例题', askAbout(notes.物理, subjectQuestion('', '物理', 'example')!)],
    ['生活中的物理', askAbout(inertia, subjectQuestion('', '物理', 'summarize')!)],
  ],
  '笔记：选中的内容': [
    ['易错点分析：惯性', askAbout(inertia, subjectQuestion('惯性', '物理', 'compare')!)],
    ['典型例题：惯性', askAbout(inertia, subjectQuestion('惯性', '物理', 'example')!)],
  ],
  '笔记：对比和总结': [
    ['光反应和暗反应有什么区别？', askFreely(notes.生物, '光反应和暗反应有什么区别？')],
    ['总结要点', askAbout(notes.历史, questionBuilders.summarize(''))],
  ],
  '题卡：填空题': [
    ['牛顿第一定律', cards(inertia, 'cloze')],
    ['辛亥革命', cards(notes.历史, 'cloze')],
  ],
  '题卡：选择题和问答题': [
    ['牛顿第一定律', cards(inertia, 'multipleChoice')],
    ['牛顿第一定律', cards(inertia, 'qa')],
  ],
  '题卡：解析': [
    ['答错的选择题', ask(getMistakeAnalysisPrompt({ ...choice, wrongAnswer: 'A' }))],
    ['填空题', ask(getSolutionAnalysisPrompt(blank))],
  ],
  '新笔记：标题、标签、科目': [
    ['牛顿第一定律', describe(inertia)],
    ['化学方程式配平', describe(balancing)],
  ],
  '新笔记：来自照片和对话': [
    ['照片', describe(photo(PromptTemplates.getPromptByType('organize', '数学')))],
    ['对话', describe(`我：什么是惯性\n\n\n\nAI：${ask('什么是惯性')}\n`)],
  ],
  摘要: [
    ['光合作用与细胞呼吸', ask(NotePromptTemplates.generateSummaryPrompt(notes.生物))],
    ['牛顿运动定律的综合应用', ask(NotePromptTemplates.generateSummaryPrompt(notes.物理))],
  ],
  '拍一拍：解题': [
    ['化学', photo(PromptTemplates.getPromptByType('solve', '化学'))],
    ['只要答案', photo(PromptTemplates.customPrompt('solve', '只要答案', { subjectType: '历史' }))],
  ],
  '拍一拍：整理和题卡': [
    ['数学', photo(PromptTemplates.getPromptByType('organize', '数学'))],
    ['题卡', photo(photoCardPrompt)],
  ],
  '写作：改写和总结': [
    ['改进表达', ask(buildPrompt('improve', '今天学了,惯性  很有意思!'))],
    ['总结内容', ask(buildPrompt('summarize', inertia))],
  ],
  '写作：解释、拓展、续写': [
    ['解释所选内容', ask(buildPrompt('explain', inertia))],
    ['拓展想法', ask(buildPrompt('expand', inertia))],
    ['继续写作', ask(buildPrompt('continue', inertia))],
  ],
};

/** Whoever changes the tutor reads the table again, as somebody who meets the application with these answers. */
test('forty questions have the answers that people have read and found to make sense', async () => {
  // The order of the table is the order of the saved text, since Object.entries keeps string keys
  // such as these as they were written. The first form gives "# 问一问：算式", then "## 1+1等于几？" and its
  // answer, so moving or renaming a row changes the file even where no answer has changed.
  const lines = Object.entries(questions).flatMap(([form, answers]) => [
    `# ${form}`,
    ...answers.flatMap(([question, answer]) => [`## ${question}`, answer]),
  ]);
  // The comparison is asynchronous, and without the await the test could end before a difference
  // is reported. Running Vitest with its update flag writes the new answers over the old ones
  // without judging them, so the changed file has to be read before it is kept.
  await expect(`${lines.join('\n\n')}\n`).toMatchFileSnapshot('forty_questions.txt');
});
