import { fullWidth, plainWidth } from '@/base/text';
import { spellingsOf } from '@/base/text_matches';
import type { SqlValue } from '@/platform/database/database';

/** A part of a WHERE clause with the values bound to it. */
export interface Condition {
  sql: string;
  args: readonly SqlValue[];
}

export const anyOf = (conditions: readonly Condition[]): Condition => ({
  sql: conditions.map(({ sql }) => sql).join(' OR '),
  args: conditions.flatMap(({ args }) => args),
});

export const allOf = (conditions: readonly Condition[]): Condition => ({
  sql: conditions.map(({ sql }) => `(${sql})`).join(' AND '),
  args: conditions.flatMap(({ args }) => args),
});

/** Whether the column's text holds any of the terms, also where it has full-width letters and digits, or small digits. */
export function holdsTerm(column: string, terms: readonly string[]): Condition {
  const holds = (text: string) => ({ sql: `instr(${column}, ?)`, args: [text] });
  // Wildcards and the case of Latin letters are LIKE's matter; all other texts are found twice as fast without it.
  const holdsSpelling = (text: string) =>
    /[a-z%_]/i.test(text) ? { sql: `${column} LIKE ?`, args: [`%${text}%`] } : holds(text);
  const tests = terms.map(plainWidth).flatMap((term) => {
    // LIKE knows no case of full-width letters, and a pattern for each case would take ten times as long.
    const wide = new Set([term, term.toUpperCase(), term.toLowerCase()].map(fullWidth));
    wide.delete(term);
    return [...spellingsOf(term).map(holdsSpelling), ...Array.from(wide, holds)];
  });
  return anyOf(tests);
}
