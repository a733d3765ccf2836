import { markdownToPlainText } from '@/markdown_text/markdown_plain_text';
import { withoutMarks } from '@/markdown_text/markup_format';
import { NoteFormat, type NoteModel } from './note_model';
import { richTextToModelText, richTextToReadableText } from './rich_text';

type StoredText = Pick<NoteModel, 'content' | 'format'>;

/** What the model reads: headings, lists, tables and formulas, but not the student's marks. */
export const noteTextForModel = (note: StoredText) => read(note, richTextToModelText, withoutMarks);

/** What a student reads, for searches and previews: neither format signs nor marks. */
export const notePlainText = (note: StoredText) => read(note, richTextToReadableText, markdownToPlainText);

/** The same as its store brings it; only a note that an earlier version saved may still lack it for a while. */
export const plainTextOf = (note: NoteModel) => note.plainText ?? notePlainText(note);

/** A document that can't be read comes as it is stored. */
function read(
  { content, format }: StoredText,
  ofDocument: (document: string) => string,
  ofMarkdown: (markdown: string) => string,
): string {
  if (format !== NoteFormat.richText) return ofMarkdown(content);
  try {
    return ofDocument(content);
  } catch {
    return content;
  }
}
