/*
 * Checks the prompts by telling phrases instead of whole texts, so that their wording can change
 * around these. The flashcard tests go further and run the generator on streams that end well,
 * fail, throw or fall silent. Fake timers take the place of waiting there.
 */
import { describe, expect, test, vi } from 'vitest';
import { stoppable } from '@/base/stoppable';
import { testWorld } from '@/testing/test_world';
import { textStream } from '../text_stream';
import { NotePromptTemplates } from './note_prompt_templates';
import { PromptTemplates } from './prompt_templates';
import { QuestionPromptTemplates } from './question_prompt_templates';
import { subjectQuestion } from './subject_questions';
import { SummaryGenerator } from './summary_generator';

describe('photographed pages', () => {
  // Each row names a mode, a subject and phrases that only the right choice of prompt brings
  // together. "MATH" is found whatever its case, but " 数学" with a blank in front is not, and gets
  // the general prompt as the empty subject does.
  test.each([
    ['solve', 'MATH', '数学教育专家', '# 数学题型特别处理'],
    ['solve', '生物', '请按照用户指示""解答', '如果有生物学相关内容，可简要点评'],
    ['solve', ' 数学', '学科教育专家，擅长', '解答,同时参考'],
    ['solve', '', '学科教育专家，擅长', '解答,同时参考'],
    ['solve', null, '# 角色定位', '## B. 非题目类内容'],
    ['organize', null, '# 非常重要：语言识别指南', 'B. 非学科类内容'],
    ['organize', 'Other', '【内容概述】', '【实用建议】(如适用)'],
    ['organize', '其他', '专业的各学科内容整理专家', '# 各学科内容整理指南'],
    ['organize', 'biology', '专业的生物学内容整理专家', '# 生物内容整理指南'],
    ['organize', '音乐', '专业的音乐内容整理专家', '音乐知识在实际中的应用场景'],
  ])('%s, subject %s', (mode, subject, ...expected) => {
    const prompt = PromptTemplates.getPromptByType(mode, subject);
    for (const text of expected) expect(prompt).toContain(text);
  });

  test("the student's own instruction stands unchanged in front of the guidance", () => {
    // "$&" would turn into the matched text if the instruction were put in as a replacement
    // string. The quotes show that nothing is escaped.
    const instruction = '只要"$& 答案"';
    const solving = PromptTemplates.customPrompt('solve', instruction);
    expect(solving.startsWith(`# 用户特定指示\n${instruction}\n\n`)).toBe(true);
    // Five parts mean four occurrences: three in the frame of the custom prompt and one in the
    // solving prompt within it.
    expect(solving.split(instruction)).toHaveLength(5);
    expect(solving).toContain('学科教育专家，擅长');
    const organizing = PromptTemplates.customPrompt('organize', instruction, { subjectType: 'other' });
    expect(organizing).toContain('专业的各学科内容整理专家');
  });
});

test('questions are worded for the subject tag, and only for it', () => {
  // With no text given, the words "笔记内容" stand in its place.
  expect(subjectQuestion('', '数学', 'explain')).toMatch(/^作为数学教师，请对"笔记内容"进行深入讲解。/);
  expect(subjectQuestion('熵', '物理', 'example')).toMatch(/^对于每个例题：\n1\. 题目呈现/m);
  expect(subjectQuestion('党', '思想政治', 'explain')).toContain('作为政治教师，请对"党"');
  expect(subjectQuestion('', '考试复习', 'summarize')).toBe(
    '请对笔记内容进行高效复习总结，提炼核心要点，便于快速记忆。',
  );
  // Null tells that there is no wording: for a tag in English, for free talk, and for pairs of
  // subject and kind that have none.
  const missing = [
    subjectQuestion('x', 'Math', 'explain'),
    subjectQuestion('x', '数学', 'freetalk'),
    subjectQuestion('x', '英语', 'compare'),
    subjectQuestion('', '复习', 'mindMap'),
  ];
  expect(missing).toEqual([null, null, null, null]);
});

test('a mistake analysis shows what is known of the mistake', () => {
  const card = { question: '1+1=?', correctAnswer: '2', type: 'multipleChoice', errorReasons: ['carelessness'] };
  // Ten options, one for each character. The eighth, "辛", gets the letter H, and the blank line
  // expected after it shows that the list ends there.
  const options = Array.from('甲乙丙丁戊己庚辛壬癸');
  const known = QuestionPromptTemplates.getMistakeAnalysisPrompt({ ...card, options, wrongAnswer: '3' });
  expect(known).toContain('- 用户答案: 3\n- 用户认为的错误原因：carelessness\n');
  expect(known).toContain('H. 辛\n\n');
  // Without a wrong answer and options the prompt is worded differently, and the heading for
  // options is gone too.
  const unknown = QuestionPromptTemplates.getMistakeAnalysisPrompt({ ...card, options: [], wrongAnswer: '' });
  expect(unknown).toContain('你是一位经验丰富的教育专家');
  expect(unknown).toContain('用户对错误的理解：用户认为的错误原因：carelessness');
  expect(unknown).not.toContain('## 选项');
});

test('the flashcard request asks for the wanted kinds only', () => {
  const one = QuestionPromptTemplates.getAnkiQuestionsPrompt('文', ['qa']);
  expect(one).toContain('### 问答题 (3道)');
  expect(one).not.toMatch(/填空题|选择题/);
  // Four kinds bring the count down to 2. "ma" is listed but has no section, hence three matches
  // and not four.
  const four = QuestionPromptTemplates.getAnkiQuestionsPrompt('文', ['cloze', 'multipleChoice', 'qa', 'ma']);
  expect(four).toContain('包含以下题型：cloze、multipleChoice、qa、ma.');
  expect(four.match(/\(2道\)/g)).toHaveLength(3);
});

test('of flashcards that break off, the whole ones are kept', async () => {
  await testWorld({ expectedErrors: /生成Anki题目失败/ });
  vi.useFakeTimers();
  const whole = '#CARD-QA\n#Q: 甲？\n#A: 乙\n';
  // The argument decides how the stream ends after one whole card and one begun: normally when
  // left out, with an error thrown, with a last chunk of text, or not at all for the empty string.
  const generate = (end?: string | Error) => {
    const generator = new SummaryGenerator({
      generateStream: (_prompt, { signal }) =>
        stoppable(async function* () {
          yield ` ${whole}`;
          yield '#CARD-QA\n#Q: 丙？\n#A: 只写了';
          if (end instanceof Error) throw end;
          // This promise never settles, so only the signal can end the stream.
          if (end === '') await new Promise(() => {});
          if (end) yield end;
        }, signal),
    });
    return generator.generateCombinedAnkiQuestions('文', []);
  };
  // After a normal end nothing marks the last card as broken off, so it stays. Only the blank in
  // front is gone.
  expect(await generate()).toBe(`${whole}#CARD-QA\n#Q: 丙？\n#A: 只写了`);
  for (const end of ['通义千问API请求失败: 服务暂不可用', new Error('broken'), '']) {
    const answer = generate(end);
    // The silent stream ends only when the generator gives up on it, which takes less than this
    // minute of fake time. Awaiting the answer first would hang.
    await vi.advanceTimersByTimeAsync(60_000);
    expect((await answer).trim()).toBe(whole.trim());
  }
  // The model may also answer with a JSON list. Here it breaks off within the third entry, and the
  // first card has to survive.
  const inJson = new SummaryGenerator({
    async *generateStream() {
      yield '[{"question": "甲？", "answer": "乙"}, {"question": "丙？", "answer": "丁"}, {"question": "戊？", "ans';
      throw new Error('broken');
    },
  });
  expect(await inJson.generateCombinedAnkiQuestions('文', [])).toContain('甲');
  // With no card to keep, the failure is passed on in words for a student: the technical
  // beginnings are cut off, and a refusal gets a shorter text.
  for (const [failure, reason] of [
    ['通义千问API请求失败: 请求失败: 无法连接到服务器，请检查网络设置', '无法连接到服务器，请检查网络设置'],
    ['很抱歉，您的问题涉及敏感内容。让我们聊聊其他话题吧！', '内容涉及敏感话题'],
  ] as const) {
    const generator = new SummaryGenerator({ generateStream: () => textStream(failure) });
    await expect(generator.generateCombinedAnkiQuestions('文', [])).rejects.toMatchObject({ message: reason });
  }
});

test('a note prompt takes its content as it is', () => {
  // The content has braces and "$&" to show that it is neither parsed nor expanded. The "4. "
  // after the subjects is the item that asks for the summary.
  const prompt = NotePromptTemplates.metadataExtractionWithSummary('{"a": "$&"}', 'organize', ['语文', '数学']);
  expect(prompt).toContain('从以下内容整理结果中');
  expect(prompt).toContain('语文、数学\n4. ');
  expect(prompt).toContain('\n\n{"a": "$&"}\n\n');
});
