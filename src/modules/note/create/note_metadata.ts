import { readModelJson } from '@/ai/model_json';
import { plainWords } from '@/ai/plain_words';
import { log } from '@/base/log';
import { isObject } from '@/core/network/api_response';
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

export function parseNoteMetadata(answer: string): NoteMetadata {
  try {
    const values = withoutCover(readModelJson(answer));
    return {
      title: readText(values.title ?? values.标题),
      keywords: readKeywords(values.keywords ?? values.关键词),
      subject: readText(values.subject ?? values.学科 ?? values.科目),
      summary: readText(values.summary ?? values.摘要),
    };
  } catch (error) {
    log('解析元数据失败: ', error);
    return { title: nameOfUnreadable };
  }
}

/** Some models put the object that was asked for into another one: `{"metadata": {…}}`. */
function withoutCover(values: ValueMap): ValueMap {
  const [only, ...others] = Object.values(values);
  return isObject(only) && others.length === 0 ? only : values;
}

const readText = (value: unknown) => (typeof value === 'string' ? plainWords(value) || undefined : undefined);

function readKeywords(value: unknown): string[] | undefined {
  const keywords = typeof value === 'string' ? value.split(/[,，、]/) : value;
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
