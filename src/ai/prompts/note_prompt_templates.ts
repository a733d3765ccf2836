/**
 * Words the requests that have a model describe a note, with the content and the allowed subjects
 * set in as they come. Four of the prompts ask for a JSON object and differ in their source and in
 * whether a summary belongs to it; the last asks for a bare summary. Of the modes only "solve" is
 * worded as solving, and whatever else comes counts as organizing.
 */
const modeWord = (mode: string) => (mode === 'solve' ? '解题分析' : '内容整理');

/** The prompts that finish a note: its title, keywords, subject and summary. Nothing inserted is escaped. */
export class NotePromptTemplates {
  /**
   * The keys title, keywords and subject in the sample are what the answer will carry, so whoever
   * reads the answer depends on their spelling.
   */
  static metadataExtractionWithoutSummary(content: string, mode: string, subjects: readonly string[]): string {
    return `请你作为一名笔记元数据提取专家，从以下${modeWord(mode)}结果中提取关键信息，生成笔记的元数据。

提取要求：
1. 提取一个简短但信息丰富的标题，标题配上合适的表情图标（不超过20字）
2. 提取3-5个关键词（用逗号分隔）
3. 判断内容属于哪个学科（必须从以下选项中选择一个）：${subjects.join('、')}

以下是需要提取元数据的内容：

${content}

请按以下JSON格式输出结果（只返回JSON，不要有其他内容）：
{
  "title": "提取的标题",
  "keywords": ["关键词1", "关键词2", "关键词3"],
  "subject": "判断的学科"
}
`;
  }

  static metadataExtractionWithSummary(content: string, mode: string, subjects: readonly string[]): string {
    return `请你作为一名笔记元数据提取专家，从以下${modeWord(mode)}结果中提取关键信息，生成笔记的元数据。

提取要求：
1. 提取一个简短但信息丰富的标题（不超过20字），并配上合适的表情图标
2. 提取3-5个关键词（用逗号分隔）
3. 判断内容属于哪个学科（必须从以下选项中选择一个）：${subjects.join('、')}
4. 生成一个简短的摘要（不超过100字），概括内容要点

以下是需要提取元数据的内容：

${content}

请按以下JSON格式输出结果（只返回JSON，不要有其他内容）：
{
  "title": "提取的标题",
  "keywords": ["关键词1", "关键词2", "关键词3"],
  "subject": "判断的学科",
  "summary": "生成的摘要"
}
`;
  }

  /**
   * Takes no mode, and lets the model fall back on "其它" where no subject fits.
   */
  static metadataExtractionFromMessagesWithoutSummary(text: string, subjects: readonly string[]): string {
    return `作为一个笔记助手，请根据以下内容，生成适合的笔记元数据：

内容：
${text}

请提取以下信息并以JSON格式返回：

1. 标题：简洁有力，能够概括内容的主要主题，并配上合适的表情图标
2. 学科分类：从以下可选学科中选择最相关的一个（如果无法确定，则返回"其它"）
   可选学科：${subjects.join('、')}
3. 关键词：提取3-5个关键词或短语

结果示例：
{
  "title": "内容主题的简明标题",
  "subject": "相关学科",
  "keywords": ["关键词1", "关键词2", "关键词3"]
}

请直接返回JSON，不要添加其他解释。
`;
  }

  /**
   * The summary has to do without formulas, as it is meant to be plain text. The doubled backslash
   * in the template reaches the model as a single one.
   */
  static metadataExtractionFromMessagesWithSummary(text: string, subjects: readonly string[]): string {
    return `作为一个笔记助手，请根据以下内容，生成适合的笔记元数据：

内容：
${text}

请提取以下信息并以JSON格式返回：

1. 标题：简洁有力，能够概括内容的主要主题，并配上合适的表情图标
2. 学科分类：从以下可选学科中选择最相关的一个（如果无法确定，则返回"其它"）
   可选学科：${subjects.join('、')}
3. 关键词：提取3-5个关键词或短语
4. 摘要：用100字左右简要总结内容的要点

# 摘要格式严格要求
- 摘要中严禁包含任何数学公式、物理公式、化学公式
- 严禁使用LaTeX格式符号（如$、\\、^、_、{}等）
- 严禁使用上标、下标、分数形式
- 对于公式内容请用文字描述替代，如"二次方程求根公式"而非具体公式
- 摘要应为纯文本格式，便于阅读和存储

结果示例：
{
  "title": "内容主题的简明标题",
  "subject": "相关学科",
  "keywords": ["关键词1", "关键词2", "关键词3"],
  "summary": "内容的简要摘要，使用纯文本描述，不包含任何公式符号"
}

请直接返回JSON，不要添加其他解释。
`;
  }

  /**
   * The answer is the summary itself and not JSON, so it must not go through a JSON reader.
   */
  static generateSummaryPrompt(content: string): string {
    return `# 角色与任务
你是一位专业的内容摘要专家，擅长从长文本中提取关键信息并生成简洁明了的摘要。

# 任务
请为以下笔记内容生成一个简洁的摘要，概括主要内容和关键点。

# 笔记内容
${content}

# 摘要要求
1. 长度控制在100-150字以内
2. 保留原文的核心内容和关键观点
3. 使用清晰、专业的语言
4. 避免使用过于口语化的表达
5. 不要包含$等数学符号
5. 不要在摘要中包含"总的来说"、"综上所述"等过渡词
6. 直接以正文开始，不需要"摘要："等标题

# 输出格式
直接输出摘要正文，不要包含Latex格式符号，不要添加任何前缀、标题或额外说明。
`;
  }
}
