import { clock } from '@/base/clock';
import { NoteFormat, type NoteModel } from '@/models/note_model';

/** Puts marks into the Markdown of a note or takes them out; null where nothing changes. A rich text holds none. */
export const changeMarks =
  (change: (markdown: string) => string | null) =>
  (note: NoteModel): NoteModel | null => {
    const content = note.format === NoteFormat.richText ? null : change(note.content);
    return content === null || content === note.content ? null : note.copyWith({ content, updateTime: clock.now() });
  };
