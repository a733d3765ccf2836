/*
 * Feeds long runs of a single sign to the readers of model answers, ideas and formulas, and fails
 * if one of them takes a second of processor time. This guards against patterns whose work grows
 * with the square of the text's length.
 */
import { expect, test } from 'vitest';
import { truncateMarkdown } from '@/markdown_text/truncate_markdown';
import { InspirationCategory, InspirationModel } from '@/models/inspiration_model';
import { processorTime } from '@/testing/processor_time';
import { mendFormula } from '@/widgets/katex/mend_formula';
import { readOrganizedPage, readSolvedProblem } from './photos/photo_answer_texts';

const category = InspirationCategory.noteIdea;

/** Models that get stuck write such runs. */
test.each<[string, string[], (run: string) => unknown]>([
  ["a problem's answer", ['-', '_', '=', '#', '- '], (run) => readSolvedProblem(`【题目】${run}x\n【解题】${run}x`)],
  ['an organised page', ['-', '_', '—'], (run) => readOrganizedPage(`【标题】${run}x【原文】${run}`)],
  ['a supplement', ['[', '![', '[a](', '|a'], (run) => truncateMarkdown(run, 120)],
  [
    'an idea',
    ['@', '@a', '#'],
    (content) => new InspirationModel({ noteId: 1, category, content }).extractReferencedNotesFromContent(),
  ],
  [
    'a formula',
    ['\\tag{', '\\text{', '^', '\\begin{tabular}{a}'],
    (run) => [mendFormula(run, true), mendFormula(`\\text{${run}`, false)],
  ],
])('100 KB of one sign in %s are read in one go', (_, runs, read) => {
  for (const run of runs) {
    // The repeat count is cut to a whole number: a run of 6 characters is repeated 16,666 times,
    // which gives 99,996 characters.
    const text = run.repeat(100_000 / run.length);
    // Some milliseconds; searching again from every sign would take many seconds.
    expect(
      processorTime(() => read(text)),
      run,
    ).toBeLessThan(1000);
  }
});
