import { readModelJson } from '@/ai/model_json';
import { plainWords } from '@/ai/plain_words';
import { log } from '@/base/log';
import { isObject } from '@/core/network/api_response';
import { labelFinder, textBehind } from '@/models/labelled_text';
import type { ValueMap } from '@/models/map_values';
import { subjectNames } from '@/models/tag_model';

/** What the model says about a new note. What it left out is missing here. */
export interface NoteMetadata {
  title?: string;
  keywords?: string[];
  subject?: string;
  summary?: string;
}

export const nameOfUnreadable = '未命名笔记';

/** What models call the parts. */
const partNames = {
  title: ['title', '标题', '笔记标题'],
  keywords: ['keywords', '关键词', '关键字'],
  subject: ['subject', '学科', '学科分类', '科目'],
  summary: ['summary', '摘要'],
};
type Part = keyof typeof partNames;

export function parseNoteMetadata(answer: string): NoteMetadata {
  try {
    const find = partsOf(answer);
    return {
      title: readText(find('title')),
      keywords: readKeywords(find('keywords')),
      subject: readText(find('subject')),
      summary: readText(find('summary')),
    };
  } catch (error) {
    log('解析元数据失败: ', error);
    return { title: nameOfUnreadable };
  }
}

/** Some models write lines instead of an object: "**标题**：惯性". */
function partsOf(answer: string): (part: Part) => unknown {
  try {
    const values = readModelJson(answer);
    // Or they put the object that was asked for into another one: `{"metadata": {…}}`.
    const objects = [values, ...Object.values(values).filter(isObject)];
    return findPart(objects.find(hasParts) ?? values);
  } catch (error) {
    const partOfLine = (part: Part) => {
      const [label] = labelFinder(partNames[part].join('|'))(answer);
      return label && textBehind(answer, label).split('\n', 1)[0];
    };
    if (!partOfLine('title')) throw error;
    return partOfLine;
  }
}

const findPart = (values: ValueMap) => (part: Part) =>
  Object.entries(values).find(([name]) => partNames[part].includes(name.toLowerCase()))?.[1];

const parts = Object.keys(partNames) as Part[];
const hasParts = (values: ValueMap) => parts.some((part) => findPart(values)(part) !== undefined);

function readText(value: unknown): string | undefined {
  const text = Array.isArray(value) ? value[0] : value;
  return typeof text === 'string' ? plainWords(text) || undefined : undefined;
}

function readKeywords(value: unknown): string[] | undefined {
  // Some write all of them as one. A name may hold a comma: "1,3-丁二烯".
  const text = Array.isArray(value) && value.length === 1 ? value[0] : value;
  const keywords = typeof text === 'string' ? text.split(/[，、;；]|,(?!\d)/) : value;
  if (!Array.isArray(keywords)) return undefined;
  const names = keywords.map((keyword) => plainWords(nameOf(keyword)));
  return [...new Set(names)].filter((name) => name !== '');
}

/** Some models describe each keyword: `{"type": "概念", "keyword": "惯性"}`. */
function nameOf(keyword: unknown): string {
  if (!isObject(keyword)) return String(keyword);
  const name = keyword.keyword ?? keyword.name ?? keyword.word ?? keyword.关键词 ?? Object.values(keyword)[0];
  return typeof name === 'string' ? name : '';
}

const wholeNames = ['数学', '物理', '化学', '生物', '政治', '历史', '地理'];
const fragments: readonly [string, string][] = [
  ['语', '语文'],
  ['文', '语文'],
  ['数', '数学'],
  ['算', '数学'],
  ['物', '物理'],
  ['化', '化学'],
  ['生', '生物'],
  ['政', '政治'],
  ['史', '历史'],
  ['历', '历史'],
  ['地', '地理'],
  ['球', '地理'],
  ['科', '科学'],
];

/** The usual subject that a name such as "高等数学" or "生命科学" comes nearest to. */
export function findClosestSubject(subject: string): string {
  if ((subjectNames as readonly string[]).includes(subject)) return subject;
  if (subject.includes('英') || subject.includes('外语')) return '英语';
  return (
    wholeNames.find((name) => subject.includes(name)) ??
    fragments.find(([fragment]) => subject.includes(fragment))?.[1] ??
    '其它'
  );
}
