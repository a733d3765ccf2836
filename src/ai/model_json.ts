import { JSONRepairError, jsonrepair } from 'jsonrepair';
import type { ValueMap } from '@/models/map_values';

/** Sets and formulas have braces, too. Only an object begins with a word and a colon. */
const beginning = /\{\s*(?:\/\/.*\n\s*)*["'“”‘’\\]*[\w一-龥]{2,}["'“”‘’\\]*\s*[:：]/;

/**
 * A backslash with what JSON means by it, or alone. Most models write LaTeX with one backslash, so that before the name
 * of a command it means itself, also where JSON would read "\theta" as a tab and "\nu" as a line break.
 */
const backslash = /\\(?:["'\\/]|u[\dA-Fa-f]{4}|[bfrt](?![A-Za-z])|n(?!(?:abla|eg|eq?|ot|otin|u)(?![A-Za-z])))|\\/g;

/** What to write instead, so that JSON reads what was meant. */
const meanings: Readonly<Record<string, string>> = { '\\': '\\\\', "\\'": '\\u0027' };

/** Texts are passed over: the signs in them are the student's to read. */
const textOrSign = /(["'])(?:\\[\s\S]|(?!\1)[^\\])*\1|[“”][^“”]*[“”]|[：，、]/g;
const signs: Readonly<Record<string, string>> = { '：': ':', '，': ',', '、': ',' };

/**
 * The object in an answer for which the model was asked to write JSON, with whatever stands around it and however nearly
 * right it is. Throws when there is none.
 */
export function readModelJson(answer: string): ValueMap {
  const start = answer.search(beginning);
  if (start === -1) throw new Error('回答中没有JSON');
  const text = answer.slice(start).replace(backslash, (found) => meanings[found] ?? found);
  try {
    return JSON.parse(text.slice(0, text.lastIndexOf('}') + 1));
  } catch {
    const value: ValueMap | ValueMap[] = JSON.parse(repair(text.replace(textOrSign, (found) => signs[found] ?? found)));
    // Words in the lines below the object make a list of both.
    return Array.isArray(value) ? value[0]! : value;
  }
}

function repair(text: string): string {
  try {
    return jsonrepair(text);
  } catch (error) {
    if (!(error instanceof JSONRepairError)) throw error;
    // Here the object ends, and other words begin.
    return jsonrepair(text.slice(0, error.position));
  }
}
