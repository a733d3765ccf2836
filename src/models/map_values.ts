import { log } from '@/base/log';

/** A database row or a parsed JSON object. */
export type ValueMap = Readonly<Record<string, unknown>>;

// Readers of single values. They throw on what a record cannot hold and name the key, so that one bad row explains
// itself in the log.

export function readNumber(map: ValueMap, key: string): number {
  const value = map[key];
  if (typeof value !== 'number' || !Number.isFinite(value)) throw refuse(map, key, 'a number');
  return value;
}

export function readInteger(map: ValueMap, key: string): number {
  return Math.trunc(readNumber(map, key));
}

export function readText(map: ValueMap, key: string): string {
  const value = map[key];
  if (typeof value !== 'string') throw refuse(map, key, 'a text');
  return value;
}

/** Text times are local unless they name a zone; a bare date means its midnight. */
export function readTime(map: ValueMap, key: string): Date {
  const text = readText(map, key);
  const time = /^\d{4}-\d\d-\d\d/.test(text) ? new Date(text.length === 10 ? `${text}T00:00` : text) : null;
  if (!time || Number.isNaN(time.getTime())) throw refuse(map, key, 'an ISO time');
  return time;
}

/** Reads a value that may be missing: `optional(row, 'summary', readText)`. */
export function optional<T>(map: ValueMap, key: string, read: (map: ValueMap, key: string) => T): T | null {
  return map[key] === undefined || map[key] === null ? null : read(map, key);
}

/**
 * The entries of a list, also of one that a column holds as JSON text. What is damaged takes nothing else with it: an
 * entry that can't be read is left out, and a text that is no JSON has only those that `salvage` finds in it.
 */
export function readEntries<Entry, T>(
  map: ValueMap,
  key: string,
  read: (entry: Entry) => T,
  salvage?: (text: string) => T[],
): T[] {
  const stored = map[key] ?? '[]';
  // Most lists are empty.
  if (stored === '[]') return [];
  let list = stored;
  try {
    if (typeof stored === 'string') list = JSON.parse(stored);
  } catch (error) {
    if (salvage) return salvage(stored as string);
    log(`⚠️ 解析${key}字段失败，使用空数组: `, error);
    return [];
  }
  const entries: T[] = [];
  for (const entry of Array.isArray(list) ? list : []) {
    try {
      entries.push(read(entry));
    } catch (error) {
      log(`⚠️ 跳过${key}字段中无法读取的一项: `, error);
    }
  }
  return entries;
}

export const readTexts = (map: ValueMap, key: string): string[] => readEntries(map, key, textOf);

/** Of an entry of a list. Years and other numbers may be stored as such. */
export function textOf(entry: unknown): string {
  if (typeof entry !== 'string' && typeof entry !== 'number') throw new TypeError(`Not a text: ${typeof entry}`);
  return String(entry);
}

/** Enumerations are text enumerations; where a column holds a number, it is the place in the declaration. */
export function indexOfMember<T extends string>(members: Record<string, T>, member: T): number {
  return Object.values(members).indexOf(member);
}

export function memberAt<T extends string>(members: Record<string, T>, index: unknown): T | null {
  return typeof index === 'number' ? (Object.values(members)[index] ?? null) : null;
}

export function readMember<T extends string>(members: Record<string, T>, map: ValueMap, key: string): T {
  const member = Object.values(members).find((entry) => entry === map[key]);
  if (!member) throw refuse(map, key, `one of ${Object.values(members).join(', ')}`);
  return member;
}

function refuse(map: ValueMap, key: string, wanted: string): TypeError {
  const value = map[key];
  return new TypeError(`"${key}" must be ${wanted}, not ${value === null ? 'null' : typeof value}`);
}
