import { compareStructural } from 'mobx';
import type { NoteModel } from '@/models/note_model';

const fields = ['title', 'content', 'summary', 'keywords', 'tags'] as const;

/** What the student can change on the note's page. */
export type EditedNote = Pick<NoteModel, (typeof fields)[number]>;

export function editedNoteOf({ title, content, summary, keywords, tags }: NoteModel): EditedNote {
  return { title, content, summary, keywords, tags };
}

/** The fields of `after` that differ from `before`. */
export function changedFields(before: EditedNote, after: EditedNote): Partial<EditedNote> {
  const changed = fields.filter((field) => !compareStructural(before[field], after[field]));
  return Object.fromEntries(changed.map((field) => [field, after[field]]));
}
