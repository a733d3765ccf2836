import { clock, startOfDay } from '@/base/clock';
import { type CountdownFields, CountdownModel } from '@/models/countdown_model';
import { CountdownType, EmotionalCategory } from '@/models/countdown_type';
import { type NoteFields, NoteModel } from '@/models/note_model';

/** A record with the fields that matter to the test. */
export const newNote = (fields: Partial<NoteFields> = {}): NoteModel => {
  const time = new Date(2027, 0, 1);
  return new NoteModel({ title: '', content: '', createTime: time, updateTime: time, ...fields });
};

/** An exam in so many days; its title is its id, too. */
export const newCountdown = (title: string, days: number, fields: Partial<CountdownFields> = {}): CountdownModel =>
  new CountdownModel({
    id: title,
    title,
    targetDate: startOfDay(clock.now(), days),
    type: CountdownType.exam,
    emotionalCategory: EmotionalCategory.anxiety,
    priority: 90,
    ...fields,
  });
