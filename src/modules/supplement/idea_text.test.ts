/*
 * Checks that `ideaMarkdown` keeps a document's own lists while signs the student typed come out
 * as typed.
 */
import { expect, test } from 'vitest';
import { markdownToPlainText } from '@/markdown_text/markdown_plain_text';
import { ideaMarkdown } from './idea_text';

/**
 * Quill keeps the format of a line on its newline, so the text itself carries no attributes.
 */
const line = (text: string, attributes = {}) => [{ insert: text }, { insert: '\n', attributes }];

test('a card shows the lists of an idea', () => {
  const document = [...line('- 5℃', { list: 'bullet' }), ...line('冰', { list: 'ordered' })];
  // The list gives the first `- `; the typed one is escaped.
  expect(ideaMarkdown(JSON.stringify(document))).toBe('- \\- 5℃\n1. 冰');
});

test.each([
  ['- 5℃ 到 3℃\n# 1 号\n2*3*4', line('- 5℃ 到 3℃\n# 1 号\n2*3*4')],
  ['a = [1]\n# 和', [...line('a = [1]', { 'code-block': true }), ...line('# 和', { 'code-block': true })]],
  ['冷 ~~5~~ 度', [{ insert: '冷 ~~' }, { insert: '5', attributes: { bold: true } }, ...line('~~ 度')]],
])('a card shows %j as the idea does', (shown, document) => {
  expect(markdownToPlainText(ideaMarkdown(JSON.stringify(document)))).toBe(shown);
});
