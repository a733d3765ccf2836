/*
 * Joins two edited versions of a rich text with the version that both came from. Each document is
 * cut into strings that carry their format with them, joinVersions works on these strings, and
 * documentOf builds operations from the result. If reading or joining fails, the own version is
 * returned as it was.
 */
import { log } from '@/base/log';
import { formatSign, joinVersions, type Pieces, withClosingMarks, wordsAndSigns } from '@/base/text_versions';
import { type RichTextOperation, readRichText } from './rich_text';

/** As `joinMarkdown`, for documents as they are stored. Words with another format count as other words. */
export function joinDocuments(own: string, before: string, now: string): string {
  if (own === before) return now;
  if (now === before || now === own) return own;
  try {
    const read = (document: string) => piecesOf(readRichText(document));
    return JSON.stringify(documentOf(joinVersions(read(own), read(before), read(now))));
  } catch (error) {
    log('⚠️ 富文本无法合并: ', error);
    return own;
  }
}

const embed = '\uFFFC';

function piecesOf(document: readonly RichTextOperation[]): Pieces {
  const pieces = document.flatMap(({ insert, attributes = {} }) => {
    // Sorted so that the same attributes in another order give the same string and compare as
    // equal.
    const entries = Object.entries(attributes).sort();
    const format = entries.length > 0 ? formatSign + JSON.stringify(entries) : '';
    // A formula or other object stays one piece, so a join can't cut through it.
    if (typeof insert !== 'string') return [embed + JSON.stringify(insert) + format];
    return wordsAndSigns(insert).map((piece) => piece + format);
  });
  return withClosingMarks(pieces);
}

function documentOf(pieces: Pieces): RichTextOperation[] {
  const document: { insert: RichTextOperation['insert']; attributes?: RichTextOperation['attributes'] }[] = [];
  let last = '';
  for (const piece of pieces) {
    const [content, format = ''] = piece.split(formatSign) as [string, string?];
    const attributes = format ? { attributes: Object.fromEntries(JSON.parse(format)) } : {};
    const before = document.at(-1);
    // The mark alone, with no JSON behind it, is ordinary text.
    if (content.startsWith(embed) && content.length > 1)
      document.push({ insert: JSON.parse(content.slice(1)), ...attributes });
    else if (typeof before?.insert === 'string' && last === format) before.insert += content;
    else document.push({ insert: content, ...attributes });
    last = format;
  }
  return document;
}
