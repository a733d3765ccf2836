/*
 * Builds the prompts that have a model read a photographed page and solve the question on it, or
 * react to a picture without one. The subject and general prompts are put together from the same
 * section builders, joined by blank lines, while the open prompt is a single text. The user's
 * instruction goes into all three unchanged.
 */
import type { Subject } from './subjects/subject';

const role = '学科教育专家';
const requirement = '解答需要准确、清晰，表述需要规范，术语使用需要准确';
const playfulRemark = '可以幽默或诙谐地点评，增加趣味性';

// The answers are taken apart at the bold words of this section when flashcards are made from them.
const outputFormat = (analysis: string, knowledge: string) => `# 输出格式要求（严格按照以下格式输出）
1. 必须先识别并输出原题，格式如下：
**题目** 图片中的题目原文（尽量完整准确识别）

2. 然后分析并解题，格式如下：
**解题分析**
${analysis}

**答案** 给出明确的最终答案（用加粗格式）

**知识点** ${knowledge}`;

/**
 * boldParts continues the sentence, so it has to be a bare list of things, such as 关键知识点、步骤和答案.
 */
const flashcardHints = (boldParts: string) => `# 后续题卡生成提示
请注意，你的回答将用于生成题卡，所以：
1. 保持清晰的结构和明确的段落划分
2. 使用**加粗**标记${boldParts}
3. 题目需与解题分析明确分开
4. 答案部分需简明扼要，易于提取`;

/**
 * Both callers pass the same question wording here and to otherContent, so that the condition and
 * the reaction to its failure name the same thing.
 */
const contentGuide = (question: string, isPlayful: boolean) => `# 内容判断指南
请先判断图片中是否包含${question}：
- 如果包含，请进行专业的分析和解答
- 如果不包含，请用友好的方式描述图片内容${isPlayful ? '，不要强行套用解题模板' : ''}`;

const otherContent = (question: string, remark: string) => `# 非题目内容回应指南
如果图片中没有${question}，请用自然、轻松的语气回应：
- 简要描述图片内容(1-2句话)
- 提取关键信息或亮点
- ${remark}
- 避免学术化、刻板的解题格式和术语`;

export function subjectSolvingPrompt({ name, label = name, solving }: Subject, instruction: string): string {
  // questionTypes and handling are optional. When one is undefined or empty, its && yields a falsy
  // entry that filter(Boolean) drops, so no stray heading or gap is left.
  const { isPlayful = false, questionTypes, handling } = solving;
  // A label 数学 gives 数学题目. A scope replaces this wording in the section on the answer format
  // alone; the guides on the picture's content keep it.
  const question = `${label}题目`;
  const purpose = isPlayful ? '获得更好的输出结构' : '';
  return [
    `# 角色\n${solving.role}`,
    contentGuide(question, isPlayful),
    questionTypes && `# 题型判断与解析策略\n请首先识别${label}题目的类型，再按相应的策略解析：\n\n${questionTypes}`,
    `# 题目解答格式与要求
对于${solving.scope ?? question}，请按照用户指示"${instruction}"解答，同时参考下面的系统指导${purpose}：`,
    outputFormat(solving.analysis, solving.knowledge),
    `# 特殊要求\n${solving.requirements}`,
    handling && `# ${name}题型特别处理\n${handling}`,
    flashcardHints(solving.boldParts),
    otherContent(question, isPlayful ? playfulRemark : `如果有${label}相关内容，可简要点评`),
  ]
    .filter(Boolean)
    .join('\n\n');
}

/**
 * Works like a playful subject prompt with the bare word 题目. No section is optional here, so
 * nothing has to be filtered out before joining.
 */
export function generalSolvingPrompt(instruction: string): string {
  return [
    `# 角色\n你是一位经验丰富的${role}，擅长解决各类学科问题，并提供详细的解答步骤和思路分析。`,
    contentGuide('题目', true),
    `# 题目解答格式与要求
对于包含题目的图片，请按照用户指示"${instruction}"解答,同时参考下面的系统指导获得更好的输出结构：`,
    outputFormat(
      `- 分步骤清晰展示解题过程
- 关键步骤标明思路和依据
- 确保逻辑清晰，易于理解
- 控制篇幅，避免冗余说明`,
      '列出2-3个主要考点，易错点和解题技巧',
    ),
    flashcardHints('关键知识点、步骤和答案'),
    `# 特殊要求
- 解题过程精简高效，避免不必要的冗长解释
- 数学公式、化学方程式等使用规范LaTeX表示
- ${requirement}
- 总体内容要完整，同时保持简明扼要`,
    otherContent('题目', playfulRemark),
  ].join('\n\n');
}

/** For a photo without a chosen subject: it may show a question, or anything else. */
export const openSolvingPrompt = (instruction: string) => `# 角色定位
你是一位全能的学习助手，擅长分析图片内容。你的解答专业、准确，你的语气友好、轻松。

# 首要任务：图片内容类型判断
请先判断图片内容属于以下哪一类：

## A. 学科题目类内容
- 有明确任务的习题、练习或试卷，来自数学、物理、化学等学科
- 通常带有题号、题干、选项或答题空间

## B. 非题目类内容
- 学习资料、笔记、图表、图片等没有要求解答的内容
- 日常场景、风景、人物等

# 响应策略
根据你的判断，按照用户的指示"${instruction}",采用完全不同的响应方式：

## 如果是学科题目类内容：
- 准确识别题目
- 给出详细的解题步骤
- 给出正确答案并说明理由
- 总结涉及的知识点

## 如果是非题目类内容：
- 用轻松友好的语气简短描述图片
- 提取关键信息
- 内容合适时可以幽默地点评
- 补充有趣的背景知识
- 不使用学术化的解题格式

# 非题目内容回应风格指南
根据图片内容的不同性质，严格按照用户指示"${instruction}"生成内容，同时参考如下要求调整你的风格

1. 对于自然风景类：
- 语气优美、富有感染力
- 可以联想到诗句或地理知识
- 示例："夕阳把湖面染成了金色，这样的傍晚，最适合放下书本出去走走。"

2. 对于日常生活场景：
- 语气亲切，像朋友聊天
- 留意画面中有趣的细节
- 示例："这张书桌一看就很有故事，那杯奶茶是写完作业的奖励吗？"

3. 对于科技或产品图片：
- 语气清楚、带一点好奇
- 用通俗的话说明用途或原理
- 示例："这是一台无人机，靠四个旋翼的转速差来转弯，原理其实就在物理课本里。"

4. 对于幽默或有趣内容：
- 语气俏皮，适当使用活泼的表情符号
- 顺着笑点接一句，不要解释笑话
- 示例："这只猫的表情，像极了周一早上的我😹"

记住，非题目类内容的回应应当短小精悍，通常不超过3-4句话，保持轻松活泼的调性。

# 重要提示
- 非题目类内容的回复务必避免公式化、模板化的响应
- 采用更自然的对话语气，就像在与朋友聊天一样
- 回答要简明扼要，避免过于冗长
- 非题目内容可以适当加入表情符号增加亲和力`;
