/**
 * Builds one prompt from a fixed frame, the wanted card kinds and the source text. The kinds set
 * how many cards each section asks for, and a table of functions words the sections. An empty list
 * of kinds stands for the three default ones.
 */
const defaultKinds = ['cloze', 'multipleChoice', 'qa'];

/**
 * Asks for flashcards drawn from a text. The marks that begin with "#" are what the flashcard parser reads.
 * Kinds without a section of their own are only listed.
 */
export function getAnkiQuestionsPrompt(source: string, cardKinds: readonly string[]): string {
  const kinds = cardKinds.length > 0 ? cardKinds : defaultKinds;
  // Counts the kinds as asked for, also those without a section: one or two kinds get 3 cards
  // each, three or more get 2.
  const count = kinds.length <= 2 ? 3 : 2;
  // The order is that of the defaults, not the caller's. A kind not wanted leaves an empty string,
  // so only blank lines remain in its place.
  const sections = defaultKinds.map((kind) => (kinds.includes(kind) ? sectionOf[kind]!(count) : ''));
  return `# Anki卡片生成任务

你是一位专业的教育内容设计师，擅长根据学习材料制作高质量的Anki卡片。
包含以下题型：${kinds.join('、')}.

## 内容要求
- 选取材料中最重要的核心知识点
- 每张卡片都要有明确的学习价值，不考查琐碎细节
- 难度适中
- 内容准确，表述清晰

## 格式需求
- 使用严格的标记格式，确保系统能正确解析
- 不同卡片之间用空行分隔
- 所有卡片都必须包含完整的正面(问题)和背面(答案)

## 卡片类型与格式规范

${sections.join('\n\n')}

## 评估标准
1. 准确性：内容正确，与学习材料一致
2. 教育价值：有助于理解和记忆核心知识
3. 结构清晰：格式规范，便于解析
4. 难度适中：需要思考，但不偏不怪


## 学习材料
"""
${source}
"""
现在，请严格按照上述规范生成Anki卡片。确保输出格式完全符合要求，便于系统解析和用户导入Anki软件。
`;
}

/**
 * Needs an entry for each default kind, since the lookup above asserts that there is one.
 */
const sectionOf: Record<string, (count: number) => string> = {
  cloze: (count) => `### 填空题 (${count}道)
- 标记：每道题以"#CARD-CLOZE"开头，便于系统识别
- 格式：原句中使用\`{{c1::被挖空的内容}}\`标记需要记忆的关键词
- 规则：
  * 每题仅挖空1-2个核心概念或关键术语
  * 保留足够上下文，使答案能被唯一确定
  * 避免挖空太多内容或太少内容
- 示例：
   #CARD-CLOZE 在熵增定律中，封闭系统的熵总是{{c1::增加}}的，这也被称为{{c2::热力学第二定律}}。`,
  multipleChoice: (count) => `### 选择题 (${count}道)
- 标记：每道题以\`#CARD-CHOICE\`开头一行
- 题目格式：陈述问题，以问号结尾
- 选项格式：每个选项独占一行，以A./B./C./D.开头
- 答案标记：使用\`#ANSWER: X\`(X为A、B、C或D)标明正确选项
- 规则：
* 确保有且只有一个正确答案
* 干扰项要合理且具有一定迷惑性
* 测试理解能力而非简单记忆
- 示例：
  #CARD-CHOICE 以下哪项不是光合作用的产物？

    A. 氧气 B. 二氧化碳 C. 葡萄糖 D. 水

  #ANSWER: B
`,
  // The blanks written as expressions keep the spaces at line ends visible, and editors that trim
  // lines leave them alone.
  qa: (count) => `### 问答题 (${count}道)
- 标记：每道题以\`#CARD-QA\`开头一行
- 问题标记：使用\`#Q:\`开头，简洁明了地提出问题
- 答案标记：使用\`#A:\`开头，提供完整但精炼的答案
- 规则：
* 问题应促进深度思考和理解
* 答案篇幅50-100字为宜，包含关键信息点
* 可使用要点符号或段落格式回答
- 示例：
#CARD-QA${' '}
  #Q: 简述地球温室效应的原理及其环境影响
${'   '}
  #A: 太阳短波辐射到达地面后，地面以长波辐射的形式向外散热，大气中的二氧化碳、甲烷、水汽等温室气体吸收这部分热量并返还地面，使地表保持温暖。人类大量燃烧化石燃料、砍伐森林，使温室气体增多，温室效应增强，导致全球变暖、冰川融化、海平面上升和极端天气频发，威胁生态系统和人类的生产生活。`,
};
