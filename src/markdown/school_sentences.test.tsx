/*
 * Renders each sample sentence twice, as an answer and as a read-only document, and compares what
 * can be seen with the expected words. Both views are reduced to the same plain notation, with
 * tags for styles and brackets for formulas, read from computed styles so that their different
 * elements can be compared. The formula renderer has to be loaded before the first rendering.
 */
import { beforeAll, describe, expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { markdownToDelta } from '@/models/documents/markdown_to_delta';
import { schoolSentences } from '@/testing/school_sentences';
import { loadFormulaRenderer } from '@/widgets/katex/formula';
import { RichTextField } from '@/widgets/rich_text/rich_text_field';
import { AppTheme } from '@/widgets/theme/app_theme';
import { MarkdownStyleProvider } from './markdown_style_provider';

beforeAll(async () => {
  await loadFormulaRenderer();
});

/** What a view shows, in the words of the table. */
function seenIn(view: Element): string {
  const runs: { text: string; tag: string }[] = [];
  const walk = (node: Node) => {
    if (node instanceof Text) runs.push({ text: node.data, tag: tagOf(node.parentElement!) });
    // Nodes that are neither text nor HTML elements, such as SVG drawings, are left out with all
    // they contain.
    if (!(node instanceof HTMLElement)) return;
    const { display } = getComputedStyle(node);
    // The view itself adds no line breaks, only the blocks within it.
    const isBlock = /^(?:block|flex|table|table-row|inline-block|list-item)$/.test(display) && node !== view;
    const tex = node.getAttribute('aria-label') ?? node.dataset.value;
    if (isBlock) runs.push({ text: '\n', tag: '' });
    // A formula is written as its source and not walked into, or the text of its drawing would be
    // added as well. The check makes sure that it was really drawn.
    if (tex) {
      expect(node.querySelector('.katex'), `${tex} is drawn`).not.toBeNull();
      runs.push({ text: `⟦${tex}⟧`, tag: '' });
    } else node.childNodes.forEach(walk);
    if (isBlock) runs.push({ text: '\n', tag: '' });
    if (display === 'table-cell') runs.push({ text: ' ', tag: '' });
  };
  walk(view);
  // Tags are set line by line, so none spans a break. Nested blocks leave several breaks in a row,
  // which become one, and those at the ends go: a bold 'a' and a plain 'b' in blocks of their own
  // give '<b>a</b>', a break, 'b'.
  return runs
    .map(({ text, tag }) => (tag ? text.replace(/[^\n]+/g, `<${tag}>$&</${tag}>`) : text))
    .join('')
    .replace(/[\uFEFF\u200B]/g, '')
    .replace(/ *\n[\n ]*/g, '\n')
    .replace(/^\n|\n$/g, '');
}

/**
 * Gives one tag per text, the first that fits, so bold italic counts as 'b'.
 */
function tagOf(element: Element): string {
  const { fontWeight, fontStyle, fontFamily, verticalAlign, textDecorationLine } = getComputedStyle(element);
  if (fontFamily.includes('mono')) return 'code';
  if (Number(fontWeight) >= 700) return 'b';
  if (fontStyle === 'italic') return 'i';
  // 'super' becomes 'sup' and 'sub' stays 'sub'.
  if (verticalAlign.startsWith('su')) return verticalAlign.slice(0, 3);
  // The underline of a link is not counted as underlined text.
  if (textDecorationLine === 'underline' && !element.closest('a, [class*=link]')) return 'u';
  if (element.closest('s, [class*=strike]')) return 's';
  return element.closest('[class*=chip], [style*=background]') ? 'mark' : '';
}

describe.each(Object.entries(schoolSentences))('%s', (_subject, sentences) => {
  // A row has a third entry only where the document shows something other than the answer;
  // otherwise both must match the second.
  test.each([...sentences])('%j', async (markdown: string, seen: string, seenInDocument: string = seen) => {
    const answer = await render(
      <AppTheme mode="light">{MarkdownStyleProvider.buildQuestionAnswerMarkdown(markdown)}</AppTheme>,
    );
    // The parent of the first marked element is taken, so that its siblings are read too.
    expect(seenIn(answer.container.querySelector('[data-md-id]')!.parentElement!), 'answer').toBe(seen);
    const document = await render(
      <AppTheme mode="light">
        <RichTextField isReadOnly content={markdownToDelta(markdown).ops as never} />
      </AppTheme>,
    );
    expect(seenIn(document.container.querySelector('.ql-editor')!), 'document').toBe(seenInDocument);
  });
});
