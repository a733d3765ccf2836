import Delta from 'quill-delta';
import { typedToMarkdown } from '@/markdown_text/typed_text';
import { type RichText, type RichTextOperation, readRichText, richTextToModelText } from '@/models/rich_text';

/** An idea is stored as plain text or, when it was written on a page of its own, as a rich-text document. */
export function isIdeaDocument(content: string): boolean {
  if (!content.startsWith('[')) return false;
  try {
    return readRichText(content).length > 0;
  } catch {
    return false;
  }
}

/** What the student reads of an idea. */
export const ideaText = (content: string): string => (isIdeaDocument(content) ? readableText(content) : content);

/** The same of a document, to be drawn: it has its own lists and headings, and typed signs look as they were typed. */
export function ideaMarkdown(document: string): string {
  const written = new Delta();
  new Delta(readRichText(document) as Delta['ops']).eachLine(({ ops }, format) => {
    // Of all looks the Markdown has only these, and a sign can be half bold.
    const words = new Delta();
    for (const { insert, attributes: { strike, underline, script } = {} } of ops) {
      words.insert(insert!, { strike, underline, script });
    }
    for (const { insert, attributes } of words.ops) {
      const isTyped = typeof insert === 'string' && !format['code-block'];
      written.insert(isTyped ? typedToMarkdown(insert) : insert!, attributes);
    }
    written.insert('\n', format);
  });
  return readableText(written.ops as RichTextOperation[]);
}

const readableText = (document: RichText) =>
  richTextToModelText(document)
    .replace(/^> (.+)$/gm, '“$1”')
    .trim();
