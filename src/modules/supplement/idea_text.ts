import { readRichText, richTextToModelText } from '@/models/rich_text';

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
export const ideaText = (content: string): string =>
  isIdeaDocument(content)
    ? richTextToModelText(content)
        .replace(/^> (.+)$/gm, '“$1”')
        .trim()
    : content;
