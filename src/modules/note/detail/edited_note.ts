import type { NoteModel } from '@/models/note_model';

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
