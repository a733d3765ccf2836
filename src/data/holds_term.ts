import { fullWidth, plainWidth } from '@/base/text';
import type { SqlValue } from '@/platform/database/database';

/** A part of a WHERE clause with the values bound to it. */
export interface Condition {
  sql: string;
  args: SqlValue[];
}

export const anyOf = (conditions: readonly Condition[]): Condition => ({
  sql: conditions.map(({ sql }) => sql).join(' OR '),
  args: conditions.flatMap(({ args }) => args),
});

/** Whether the column's text holds any of the terms, also where it has full-width letters and digits. */
export function holdsTerm(column: string, terms: readonly string[]): Condition {
  const holds = (text: string) => ({ sql: `instr(${column}, ?)`, args: [text] });
  const tests = terms.map(plainWidth).flatMap((term) => {
    // Wildcards and the case of Latin letters are LIKE's matter; all other texts are found twice as fast without it.
    const isPlain = !/[a-z%_]/i.test(term);
    const plain = isPlain ? holds(term) : { sql: `${column} LIKE ?`, args: [`%${term}%`] };
    // LIKE knows no case of full-width letters, and a pattern for each case would take ten times as long.
    const wide = new Set([term, term.toUpperCase(), term.toLowerCase()].map(fullWidth));
    wide.delete(term);
    return [plain, ...Array.from(wide, holds)];
  });
  return anyOf(tests);
}
