import { markdownToPlainText } from '@/markdown_text/markdown_plain_text';
import { withoutMarks } from '@/markdown_text/markup_format';
import { NoteFormat, type NoteModel } from './note_model';
import { richTextToModelText } from './rich_text';

type StoredText = Pick<NoteModel, 'content' | 'format'>;

/** What the model reads: headings, lists, tables and formulas, but not the student's marks. */
export function noteTextForModel(note: StoredText): string {
  return withoutMarks(readableText(note));
}

/** What a student reads, for searches and previews: neither format signs nor marks. */
export function notePlainText(note: StoredText): string {
  return markdownToPlainText(readableText(note));
}

/** A document that can't be read comes as it is stored. */
function readableText({ content, format }: StoredText): string {
  if (format !== NoteFormat.richText) return content;
  try {
    return richTextToModelText(content);
  } catch {
    return content;
  }
}
