import type { Joins } from '@/core/drafts';
import { joinMarkdown } from '@/markdown_text/marked_text';
import { joinDocuments } from '@/models/joined_documents';
import { NoteFormat, type NoteModel } from '@/models/note_model';
import { TagCategory, type TagModel } from '@/models/tag_model';

/** What the student can write on the note's page. */
export type NoteTexts = Pick<NoteModel, 'title' | 'content' | 'summary' | 'keywords'>;

/** What the student can change there. */
export type EditedNote = NoteTexts & Pick<NoteModel, 'tags'>;

export const textsOf = ({ title, content, summary, keywords }: NoteTexts): NoteTexts => ({
  title,
  content,
  summary,
  keywords,
});

export const editedNoteOf = (note: EditedNote): EditedNote => ({ ...textsOf(note), tags: note.tags });

/** The title and the summary are the student's own, or the note's. */
export const noteJoins = ({ format }: Pick<NoteModel, 'format'>): Joins<EditedNote> => ({
  content: format === NoteFormat.richText ? joinDocuments : joinMarkdown,
  keywords: (own, before, now) => joinLists(own, before, now, (keyword) => keyword),
  tags: joinTags,
});

function joinTags(own: readonly TagModel[], before: readonly TagModel[], now: readonly TagModel[]) {
  const isSubject = ({ category }: TagModel) => category === TagCategory.subject;
  const joined = joinLists(own, before, now, ({ id }) => id);
  const subject = joined.find(isSubject);
  return joined.filter((tag) => tag === subject || !isSubject(tag));
}

/** The student's list, with what has come into the stored one since and without what has left it. */
function joinLists<T>(own: readonly T[], before: readonly T[], now: readonly T[], keyOf: (entry: T) => unknown): T[] {
  const [ownKeys, keysBefore, keysNow] = [own, before, now].map((entries) => new Set(entries.map(keyOf)));
  const stays = own.filter((entry) => keysNow!.has(keyOf(entry)) || !keysBefore!.has(keyOf(entry)));
  return [...stays, ...now.filter((entry) => !ownKeys!.has(keyOf(entry)) && !keysBefore!.has(keyOf(entry)))];
}
