/*
 * Words the Chinese prompts that ask a language model to explain a card's solution, to analyse a
 * mistake, or to answer a question about a note. The class methods fill templates with the card's
 * fields, while the helpers below supply the type label, the lettered options and the numbered
 * requirement lists. Nothing is stored or sent here; a prompt comes back as a plain string.
 * Several helpers are consts declared after the class, so the methods that take a card must not be
 * called while the module is still loading.
 */
import { getAnkiQuestionsPrompt } from './flashcard_prompt';

const typeLabels: Record<string, string> = {
  fillInBlank: '填空题',
  multipleChoice: '选择题',
  questionAnswer: '问答题',
  manualEntry: '图片题',
};
const letters = 'ABCDEFGH';

export interface MistakeQuestion {
  question: string;
  correctAnswer: string;
  /** The name of the card's type. */
  type: string;
  /** Only for multiple-choice cards. */
  options?: readonly string[] | null;
  /** The names of the causes that the student set. */
  errorReasons?: readonly string[] | null;
  /**
   * Null, undefined and an empty string alike lead to the prompt about possible mistakes.
   */
  wrongAnswer?: string | null;
  subjectName?: string | null;
}

/**
 * typeLabel and optionsBlock take this narrower type, and a full MistakeQuestion fits them too.
 */
export type SolutionQuestion = Pick<MistakeQuestion, 'question' | 'correctAnswer' | 'type' | 'options'>;

/** Prompts about one flashcard or one note. */
export class QuestionPromptTemplates {
  static readonly getAnkiQuestionsPrompt = getAnkiQuestionsPrompt;

  static getMistakeAnalysisPrompt(card: MistakeQuestion): string {
    return `${card.wrongAnswer ? knownMistake(card) : possibleMistakes(card)}

## 输出格式要求
- 使用Markdown格式，结构清晰
- 重要概念或关键结论使用**加粗**标记
- 分析深入但言简意赅，总字数控制在400字以内
- 语言友好鼓励，避免否定或打击学习积极性
- 直接给出分析内容，不需要引言或总结陈词

请开始你的分析:
`;
  }

  static getSolutionAnalysisPrompt(card: SolutionQuestion): string {
    // Types without a list of their own, such as questionAnswer, get the general one. A list has
    // to end with item 5, because the template goes on with item 6.
    const requirements = solutionRequirements[card.type] ?? generalSolutionRequirements;
    return `# 题目解析任务

你是一位经验丰富的教育专家，擅长分析试题并提供清晰的解题思路。请为以下${typeLabel(card)}生成详细的"解题思路与步骤解析"。

## 题目信息

${card.question}
## 正确答案
${card.correctAnswer}



${optionsBlock(card)}## 要求
${requirements}
6. 格式要求：
   - 结构清晰，分点说明
   - 重要概念使用**加粗**标记
   - 回答要简明扼要但全面，总字数控制在300字以内
   - 使用中文回答

## 输出格式
请直接给出"解题思路与步骤解析"，不需要其他说明或引言。
`;
  }

  static getGeneralAnswerPrompt(noteContent: string, question: string): string {
    return `请记住你是教育问答助手,请基于以下笔记内容作为上下文，回答用户的问题。要求：
1. 你的回答必须与笔记内容紧密相关，可以是对笔记的扩展、解释或应用
2. 可以根据笔记内容进行续写、举例说明、提供实际应用场景或形成相关例题
3. 如果笔记内容不足以完全回答问题，可以基于笔记主题进行合理延伸，但要明确指出哪些是延伸内容
4. 回答要有逻辑性和连贯性，像是笔记的自然延续
5. 使用与笔记相似的语言风格和专业程度
6. 回答简洁清晰，结构合理
7. 使用与用户提问相同的语言回答（如用户用中文提问则用中文回答，用英文提问则用英文回答）
8. 重点内容要加粗或高亮显示
9. 字数控制在150字

笔记内容：
${noteContent}

用户问题：
${question}
`;
  }
}

const typeLabel = ({ type }: SolutionQuestion) => typeLabels[type] ?? '题目';

function optionsBlock({ type, options }: SolutionQuestion): string {
  if (type !== 'multipleChoice' || !options?.length) return '';
  // Beyond eight options the index would run past the letters and print "undefined", so the rest
  // is cut: of ten options, A to H appear.
  const lines = options.slice(0, letters.length).map((option, index) => `${letters[index]}. ${option}`);
  // The closing line break is needed in the solution prompt, where the next heading follows on the
  // same template line.
  return `## 选项\n${lines.join('\n')}\n`;
}

/**
 * Gives an empty string, not undefined, when no reasons are set, so that the && in both callers
 * prints nothing. ['粗心', '审题'] becomes 用户认为的错误原因：粗心、审题.
 */
const reasonText = ({ errorReasons }: MistakeQuestion) =>
  errorReasons?.length ? `用户认为的错误原因：${errorReasons.join('、')}` : '';

function knownMistake(card: MistakeQuestion): string {
  const isChoice = card.type === 'multipleChoice';
  const reasons = reasonText(card);
  return `# 错题深度分析任务

## 背景信息
你是一位经验丰富的${card.subjectName ?? ''}教育专家，擅长分析学生的错误并提供见解深刻的反馈。请为以下${typeLabel(card)}生成详细的"错题分析报告"。

## 题目信息
${card.question}

${optionsBlock(card)}

## 答案信息
- 正确答案: ${card.correctAnswer}
- 用户答案: ${card.wrongAnswer}
${reasons && `- ${reasons}`}


## 分析要求
1. 错误诊断
   - 准确指出错在哪里
   - 分析错误背后的思维偏差或知识漏洞
   - 如用户自己标记了错误类型，请结合评估其准确性
2. 对比分析
   - 详细比较用户答案与正确答案
   - ${isChoice ? '分析用户为何选择了错误选项而非正确选项' : '解释用户答案与标准答案之间的关键差异'}
   - 指出用户答案中合理的部分（如有）
3. 知识点梳理
   - 指出题目考查的核心知识点
   - 简要回顾相关的概念、公式或理论
   - 提示容易混淆或遗忘的内容
4. 正确思路引导
   - 给出清晰的解题步骤
   - 解释正确答案为何最佳
   - 针对${isChoice ? '每个干扰项' : '典型错误'}进行简要分析
${advice}`;
}

/**
 * Reasons can be present here without a wrong answer. They then add a paragraph under the correct
 * answer and change the last point of item 1.
 */
function possibleMistakes(card: MistakeQuestion): string {
  const isChoice = card.type === 'multipleChoice';
  const reasons = reasonText(card);
  return `# 题目分析与常见错因任务

## 背景信息
你是一位经验丰富的${card.subjectName ?? ''}教育专家，擅长分析题目的难点和常见错误。请为以下${typeLabel(card)}生成"题目分析与常见错因报告"。

## 题目信息
${card.question}

${optionsBlock(card)}

## 正确答案
${card.correctAnswer}
${reasons && `\n用户对错误的理解：${reasons}`}


## 分析要求
1. 题目难点分析
   - 指出题目的关键难点和易错之处
   - 分析常见的思维陷阱
   - ${reasons ? '结合用户提供的错误类型进行分析' : '分析做错此题的典型原因'}
2. 常见错误类型
   - 列出这类题目的常见错误
   - ${isChoice ? '分析各个干扰选项的设计意图及其迷惑性' : '分析错误答案的典型特征和形成原因'}
   - 说明错误的推理是怎样产生的
3. 知识点梳理
   - 指出题目考查的核心知识点
   - 简要回顾相关的概念、公式或理论
   - 提示容易混淆或遗忘的内容
4. 正确思路引导
   - 给出清晰的解题步骤
   - 解释正确答案为何最佳
   - 指出解题过程中的关键决策点
${advice}`;
}

/**
 * Numbered 5 because the lists of both mistake analyses stop at 4.
 */
const advice = `5. 提高建议
   - 给出有针对性的学习建议
   - 推荐1-2个巩固相关知识点的方法
   - 提供类似的简单例题加深理解`;

const solutionRequirements: Record<string, string> = {
  multipleChoice: `1. 题目理解
   - 说明题目考查的核心知识和能力
   - 指出题干中的关键信息和条件
2. 知识点分析
   - 说明解题所需的概念和理论
3. 选项分析
   - 逐项说明每个选项正确或错误的原因
   - 解释正确选项为何最佳
   - 说明每个干扰项的设计意图和陷阱
4. 解题策略
   - 给出清晰的解题步骤
   - 介绍选择题的解题方法，如排除法、关键词分析等
5. 总结与技巧
   - 总结这类题目的解题技巧
   - 提示常见的陷阱`,
  fillInBlank: `1. 题目理解
   - 说明题目考查的核心知识
   - 指出提示答案的线索
2. 答案分析
   - 解释为何应填这些内容
   - 说明它们在知识体系中的位置
3. 解题思路
   - 说明如何根据上下文推断答案
4. 知识拓展
   - 补充相关的背景知识
   - 说明与其他知识点的联系
5. 总结与技巧
   - 总结这类题目的解题方法
   - 提示容易填错的地方及原因`,
};

const generalSolutionRequirements = `1. 题目理解
   - 说明题目考查的核心知识和能力
   - 指出关键信息和设问的重点
2. 知识点分析
   - 说明解题所需的概念和理论
3. 解答框架
   - 给出系统的答题框架
4. 关键要点
   - 列出完整答案必须包含的要点及理由
5. 总结与技巧
   - 总结这类题目的解题方法
   - 提示容易遗漏的要点和常见错误`;
