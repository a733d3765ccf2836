import { Draft } from '@/core/drafts';
import { registry } from '@/core/registry';
import type { NoteModel } from '@/models/note_model';
import { Preferences } from '@/platform/preferences';

interface Waiting {
  /** As long as the note is called so, the student has given it no title. Null for a note that doesn't wait. */
  firstTitle: string | null;
  /** The student has chosen it, perhaps "其它". */
  hasSubject: boolean;
}

/**
 * A new note waits until the model has given it title, keywords and subject, also over the end of the process. Without an
 * answer it waits until it is deleted or its student signs out.
 */
export const waitingNote = (noteId: number): Draft<Waiting> =>
  new Draft<Waiting>(`note/${noteId}/waiting`, { firstTitle: null, hasSubject: false });

export const waitingNoteIds = (): number[] =>
  Draft.names('note/').flatMap((name) => {
    const id = /^note\/(\d+)\/waiting$/.exec(name)?.[1];
    return id ? [Number(id)] : [];
  });

/** Done when the disk has it. */
export async function letWait({ id, title }: NoteModel): Promise<void> {
  const waiting = waitingNote(id!);
  if (waiting.initial.firstTitle !== null) return;
  waiting.keepNow({ firstTitle: title, hasSubject: false });
  // A failure is in the log already.
  await registry
    .find(Preferences)
    .saved()
    .catch(() => {});
}

/** The model leaves the subject to the student from now on. */
export function keepSubject(noteId: number): void {
  const waiting = waitingNote(noteId);
  if (waiting.initial.firstTitle !== null) waiting.keepNow({ ...waiting.initial, hasSubject: true });
}
