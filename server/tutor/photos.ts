/*
 * Answers prompts that come with photos without looking into the pictures. A prompt in one of the
 * known forms gets a sample lesson laid out in that form, and other words get a plain reply. For a
 * form, one sample is picked and rendered as cards, a solution or notes, according to markers in
 * the prompt. The image strings serve only to pick a sample, by their lengths.
 */
import { practiceTutorSays } from '@/models/practice_tutor';
import { careAnswer, withQuietLine } from './care';
import { isPersonal } from './distress';
import { type Sample, samples } from './samples';
import { between, bulletList } from './words';

const unseen = '我还没有连上真正的 AI，看不到照片';

/** Answers to photographs, in the form that the prompt asks for. All that is made of them says that it is a sample. */
export function photoAnswer(prompt: string, images: readonly string[]): string {
  const isForm = /^# (?:角色|用户特定指示)/.test(prompt);
  if (!isForm) {
    const words = '你可以把题目打成文字发给我：算式我会算，课文我能帮你找原句。';
    const answer = practiceTutorSays(`${unseen}。\n\n${words}`);
    return careAnswer(prompt) ?? (isPersonal(prompt) ? withQuietLine(answer) : answer);
  }
  const sample = sampleFor(prompt, images);
  const wish = between(prompt, '# 用户特定指示\n', '\n\n# 非常重要');
  const says = (what: string) =>
    practiceTutorSays(`${unseen}，${what}${wish ? `你的要求“${wish}”，要等连上以后才能做到。` : ''}`);
  // A prompt that holds both this marker and **题目** gets cards, because this test comes first; in
  // the other order it would get a solution.
  if (prompt.includes('### 题卡')) return `${says('下面是两张示例题卡。')}\n\n${cards(sample)}`;
  if (prompt.includes('**题目**') || prompt.includes('首要任务：图片内容类型判断')) {
    return `${says('下面用一道示例题代替。')}\n\n${solution(sample)}`;
  }
  return `${says('下面是一篇示例笔记。')}\n\n${notes(sample, prompt)}`;
}

/** The lesson of the subject in the prompt; without one, different photos get different lessons. */
function sampleFor(prompt: string, images: readonly string[]): Sample {
  const subject = prompt.match(/(?:经验丰富|专业)的(.{2,3}?)学?(?:教育|内容整理)专家/)?.[1];
  const length = images.reduce((sum, image) => sum + image.length, 0);
  // The same photos give the same lesson: a total length of 4000 gives 1000, and 1000 % 9 is 1,
  // the physics lesson. Without images the sum is 0, which picks the first one.
  return samples.find((sample) => sample.subject === subject) ?? samples[Math.floor(length / 4) % samples.length]!;
}

/**
 * The labels **题目** and **知识点** are also what metadata.ts searches for to make a title and
 * keywords, so both places must change together.
 */
const solution = (sample: Sample) => `**题目** 示例题：${sample.question}

**解题分析**
${bulletList(sample.steps)}

**答案** **${sample.answer}**

**知识点** ${sample.knowledge.join('、')}`;

function cards({ title, question, steps, answer, points, knowledge }: Sample): string {
  const card = (name: string, front: string, back: string) =>
    `---\n### 题卡：${name}\n**题目**：示例题：${front}\n**答案**：${back}\n**知识点**：${knowledge.join('，')}\n---`;
  return [
    card(title, question, `${answer}。\n\n${bulletList(steps)}`),
    card(`${title}的要点`, `关于“${title}”，需要记住哪些要点？`, `\n${bulletList(points)}`),
  ].join('\n\n');
}

/** The sections that the prompt lists, in its order, without those for which the lesson has nothing. */
function notes(sample: Sample, prompt: string): string {
  const { title, question, steps, answer, points, knowledge, formula } = sample;
  const names = prompt.includes('内容类型判断')
    ? ['标题', '原文提取', '知识点提取', '内容解析']
    : [...prompt.matchAll(/^[ \t]*(?:[-*•][ \t]*)?【([^】]+)】/gm)].map(([, name]) => name!);
  // The first pattern that fits a name wins, so “核心公式” gets the points and not the formula. A name
  // that fits none, or a formula that the sample lacks, gives undefined and its section is
  // dropped.
  const contents: [RegExp, string | undefined][] = [
    [/^标题$/, `示例：${title}`],
    [/^原文|^内容概述$/, `示例题：${question}`],
    [/核心|知识点提取|重点内容/, `\n${bulletList(points)}`],
    [/公式|方程式/, formula && `\n\n$$${formula}$$`],
    [/例句|例题|练习|解题|内容解析/, `\n${bulletList([...steps, `答案：${answer}`])}`],
    [/知识(?:网络|体系|联系)/, knowledge.join('、')],
  ];
  const sections = new Map<string, string>();
  for (const name of names) {
    const content = contents.find(([fits]) => fits.test(name))?.[1];
    // Each thing is said once.
    if (content && ![...sections.values()].includes(content)) sections.set(name, content);
  }
  return [...sections].map(([name, content]) => `【${name}】${content}`).join('\n\n');
}
