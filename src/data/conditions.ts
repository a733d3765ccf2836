import { fullWidth, plainWidth } from '@/base/text';
import { spelledDigits, spellingsOf } from '@/base/text_matches';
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

/** Enough to tell most texts without the term. */
const mostCharacters = 6;

/**
 * As above for a text in Markdown, whose signs may stand within what reads as one word or sentence: "**光合**作用", "CO_{2}".
 * They are taken out once for all terms, which is what the limit is for.
 */
export function holdsReadTerm(column: string, terms: readonly string[]): Condition {
  const mayBeFormula = /[a-z\d]/i.test(plainWidth(terms.join('')));
  const signs = mayBeFormula ? '*`_^{}' : '*`';
  const readText = [...signs].reduce((text, sign) => `replace(${text}, '${sign}', '')`, column);
  const read = holdsTerm('read_text', terms);
  const sql = `${column} GLOB '*[${signs}]*' AND EXISTS (SELECT 1 FROM (SELECT ${readText} AS read_text LIMIT 1) WHERE ${read.sql})`;
  // Taking the signs out takes longest, and few texts have all characters of a term.
  const holdsCharacters = terms.map((term) => {
    const characters = new Set(plainWidth(term).replace(spelledDigits, '') || term);
    return allOf([...characters].slice(0, mostCharacters).map((character) => holdsTerm(column, [character])));
  });
  return allOf([anyOf(holdsCharacters), anyOf([holdsTerm(column, terms), { sql, args: read.args }])]);
}
