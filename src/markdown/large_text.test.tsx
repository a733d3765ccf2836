/*
 * Checks that every readable text in the Markdown and rich text views doubles in size when the
 * root font size is doubled. Each case renders one view, measures the elements that hold text,
 * sets the root to 200% and measures the same elements again. Sizes that don't depend on the root
 * show up as failures.
 */
import { beforeAll, expect, onTestFinished, test } from 'vitest';
import { notes, type Subject } from '@/markdown_text/school_notes';
import { testScreen } from '@/testing/test_screen';
import { loadFormulaRenderer } from '@/widgets/katex/formula';
import { RichTextView } from '@/widgets/rich_text/rich_text_view';
import { MarkdownStyleProvider } from './markdown_style_provider';

const subjects: Subject[] = ['数学', '化学', '模型'];
const markdown = subjects.map((subject) => notes[subject]).join('\n\n');
/**
 * The marks stand before the notes, for the two views that show annotations; the others get the
 * notes alone.
 */
const marked = `==idea|||惯性|||1==是什么？\n\nq^1^谁发现的？\n\n${markdown}`;
const richText = [
  { insert: '标题' },
  { insert: '\n', attributes: { header: 1 } },
  { insert: { 'latex-inline': 'x^2' } },
  { insert: '小字', attributes: { size: 'small' } },
  { insert: 'x = 1', attributes: { code: true } },
  { insert: '\nprint(1)' },
  { insert: '\n', attributes: { 'code-block': true } },
  { insert: '引用' },
  { insert: '\n', attributes: { blockquote: true } },
  { insert: '一项' },
  { insert: '\n', attributes: { list: 'ordered' } },
];

// The renderer is loaded before any view is shown, so that formulas can be among the measured
// texts.
beforeAll(loadFormulaRenderer);

test.each([
  ['an answer', () => MarkdownStyleProvider.buildQuestionAnswerMarkdown(markdown)],
  ['a supplement', () => MarkdownStyleProvider.buildSupplementNoteMarkdown(markdown)],
  ['a note that is edited', () => MarkdownStyleProvider.buildPreviewMarkdown(marked)],
  ['a note to read', () => MarkdownStyleProvider.buildReadingModeMarkdownWithMarkup(marked)],
  ['rich text', () => <RichTextView content={JSON.stringify(richText)} />],
])('all that is read in %s grows with the text size of the phone', async (_name, view) => {
  const world = await testScreen();
  world.show(view());
  const root = document.documentElement;
  // Registered before the size is changed, so the root is restored even when an expectation fails.
  onTestFinished(() => root.removeAttribute('style'));
  // Formulas also hold invisible characters.
  const findTexts = () =>
    [...document.body.querySelectorAll('*')].filter((element) =>
      [...element.childNodes].some((node) => node instanceof Text && /[\p{L}\p{N}]/u.test(node.data)),
    );
  // Waits until the view has rendered some text; with an empty list the last check would pass
  // without having measured anything.
  await expect.poll(() => findTexts().length).toBeGreaterThan(5);
  const read = findTexts();
  const sizes = () => read.map((element) => Number.parseFloat(getComputedStyle(element).fontSize));
  const before = sizes();
  root.style.fontSize = '200%';
  const after = sizes();
  // A size that goes from 16 to 32 pixels gives 2 and passes; one that stays at 14 gives 1 and is
  // kept. The tolerance allows for rounding.
  const kept = read.filter((_element, index) => Math.abs(after[index]! / before[index]! - 2) > 0.01);
  // Comparing the markup, not a count, makes a failure name the elements that didn't grow.
  expect(kept.map((element) => element.outerHTML)).toEqual([]);
});
