import { joinLists } from '@/base/join_lists';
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

/** The same as its draft keeps it. */
export type DraftedNote = NoteTexts & { tagIds: readonly number[] };

export const draftedNoteOf = (note: EditedNote): DraftedNote => ({
  ...textsOf(note),
  tagIds: note.tags.map(({ id }) => id!),
});

/** A tag may have been deleted since. */
export const restoredNoteOf = (drafted: DraftedNote, known: readonly TagModel[]): EditedNote => ({
  ...textsOf(drafted),
  tags: oneOfEach(drafted.tagIds.flatMap((id) => known.find((tag) => tag.id === id) ?? [])),
});

/** The title and the summary are the student's own, or the note's. */
export const noteJoins = ({ format }: Pick<NoteModel, 'format'>): Joins<EditedNote & DraftedNote> => ({
  content: format === NoteFormat.richText ? joinDocuments : joinMarkdown,
  keywords: (own, before, now) => joinLists(own, before, now, (keyword) => keyword),
  tags: (own, before, now) => oneOfEach(joinLists(own, before, now, ({ id }) => id)),
  tagIds: (own, before, now) => joinLists(own, before, now, (id) => id),
});

/** A note has one subject and one level of mastery; the student's own stands first. */
function oneOfEach(tags: readonly TagModel[]): TagModel[] {
  const isFirst = (tag: TagModel) => tags.find(({ category }) => category === tag.category) === tag;
  return tags.filter((tag) => tag.category === TagCategory.custom || isFirst(tag));
}
