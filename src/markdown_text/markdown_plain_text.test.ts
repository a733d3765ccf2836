import { expect, test } from 'vitest';
import { schoolSentences } from '@/testing/school_sentences';
import { formulaToText, raise } from './formula_text';
import { markdownToPlainText } from './markdown_plain_text';

test.each(Object.values(schoolSentences).flat())(
  '%j is read in searches and previews as it is seen',
  (markdown, seen) => {
    const read = seen
      .replace(/⟦(.*?)⟧/g, (_, tex) => formulaToText(tex))
      .replace(/<sup>(.*?)<\/sup>/g, (_, power) => raise(power))
      .replace(/<\/?(?:[bisu]|code|mark|su[bp])>/g, '');
    const words = (text: string) => text.replace(/\s+/g, '');
    expect(words(markdownToPlainText(markdown))).toBe(words(read));
  },
);
