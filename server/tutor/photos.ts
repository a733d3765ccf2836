import { type Sample, samples } from './samples';
import { between } from './words';

const notice = '内置练习助教没有接入真正的模型，看不到图片，这里是一份示例';

/** Answers to photographs, in the form that the prompt asks for. */
export function photoAnswer(prompt: string, images: readonly string[]): string {
  const sample = sampleFor(prompt, images);
  if (prompt.includes('### 题卡')) return cards(sample);
  if (prompt.includes('**题目**') || prompt.includes('首要任务：图片内容类型判断')) return solution(sample, prompt);
  if (prompt.includes('【标题】')) return notes(sample, prompt);
  return `${notice}：\n\n**${sample.title}**\n\n${list(sample.points)}`;
}

/** The lesson of the subject in the prompt; without one, different photos get different lessons. */
function sampleFor(prompt: string, images: readonly string[]): Sample {
  const subject = prompt.match(/(?:经验丰富|专业)的(.{2,3}?)学?(?:教育|内容整理)专家/)?.[1];
  const length = images.reduce((sum, image) => sum + image.length, 0);
  return samples.find((sample) => sample.subject === subject) ?? samples[Math.floor(length / 4) % samples.length]!;
}

function solution(sample: Sample, prompt: string): string {
  const wish = between(prompt, '# 用户特定指示\n', '\n\n# 非常重要');
  return `**题目** 示例：${sample.question}

**解题分析**
${list(sample.steps)}

**答案** **${sample.answer}**

**知识点** ${sample.knowledge.join('、')}

（${notice}${wish ? `。你的要求是：${wish}` : ''}。）`;
}

function cards({ title, question, steps, answer, points, knowledge }: Sample): string {
  const card = (name: string, front: string, back: string) =>
    `---\n### 题卡：${name}\n**题目**：${front}\n**答案**：${back}\n**知识点**：${knowledge.join('，')}\n---`;
  return [
    `${notice}。`,
    card(title, question, `${answer}。${steps.join('')}`),
    card(`${title}的要点`, `关于“${title}”，需要记住哪些要点？`, points.join('')),
  ].join('\n\n');
}

/** Fills the sections that the prompt lists, in its order. */
function notes(sample: Sample, prompt: string): string {
  const listed = [...prompt.matchAll(/^([ \t]*(?:[-*•][ \t]*)?)【([^】]+)】/gm)];
  const sections = prompt.includes('内容类型判断')
    ? ['标题', '原文提取', '知识点提取', '内容解析'].map((name) => ({ bullet: '', name }))
    : listed.map(([, indent, name]) => ({ bullet: indent!.trim() ? '- ' : '', name: name! }));
  const points = sample.points.concat(sample.steps);
  const content = (name: string, index: number) => {
    if (name === '标题') return sample.title;
    if (name.startsWith('原文') || name === '内容概述') return `（${notice}。）${sample.question}`;
    if (/核心|知识点提取|重点内容/.test(name)) return `\n${list(sample.points)}`;
    if (/公式|方程式/.test(name) && sample.formula) return `\n\n$$${sample.formula}$$`;
    if (/例句|例题|解题|练习|应用/.test(name)) return `${sample.question} 答案：${sample.answer}`;
    return points[index % points.length]!;
  };
  const names = new Set<string>();
  return sections
    .filter(({ name }) => !names.has(name) && names.add(name))
    .map(({ bullet, name }, index) => `${bullet}【${name}】${content(name, index)}`)
    .join('\n\n');
}

const list = (entries: readonly string[]) => entries.map((entry) => `- ${entry}`).join('\n');
