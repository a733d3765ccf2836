import { type NoteFields, NoteModel } from '@/models/note_model';

/** A record with the fields that matter to the test. */
export const newNote = (fields: Partial<NoteFields> = {}): NoteModel => {
  const time = new Date(2027, 0, 1);
  return new NoteModel({ title: '', content: '', createTime: time, updateTime: time, ...fields });
};
