import type { SqlValue } from '@/platform/database/database';

/** A part of a WHERE clause with the values bound to it. */
export interface Condition {
  sql: string;
  args: SqlValue[];
}

/** Whether the column's text holds any of the terms. */
export function holdsTerm(column: string, terms: readonly string[]): Condition {
  const tests = terms.map((term) => {
    // Wildcards and the case of Latin letters are LIKE's matter; all other texts are found twice as fast without it.
    const isPlain = !/[a-z%_]/i.test(term);
    return isPlain ? { sql: `instr(${column}, ?)`, arg: term } : { sql: `${column} LIKE ?`, arg: `%${term}%` };
  });
  return { sql: tests.map(({ sql }) => sql).join(' OR '), args: tests.map(({ arg }) => arg) };
}
