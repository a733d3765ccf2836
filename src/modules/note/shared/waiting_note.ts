import type { Prospect } from '@/ai/failure_texts';
import { clock } from '@/base/clock';
import { Draft } from '@/core/drafts';
import { registry } from '@/core/registry';
import type { NoteModel } from '@/models/note_model';
import { Preferences } from '@/platform/preferences';

interface Waiting {
  /** As long as the note is called so, the student has given it no title. Null for a note that doesn't wait. */
  firstTitle: string | null;
  /** The student has chosen it, perhaps "其它". */
  hasSubject: boolean;
  /** How often the model was asked in vain; what never reached it doesn't count. */
  questions: number;
  /** When the pause before the next question began; 0 as long as nothing has failed. */
  failedAt: number;
}

const nothing: Waiting = { firstTitle: null, hasSubject: false, questions: 0, failedAt: 0 };

/** Each of them costs the whole text. */
const mostQuestions = 8;
const firstPause = 10 * 60_000;

/**
 * A new note waits until the model has given it title, keywords and subject, also over the end of the process, or until
 * there is no hope of an answer.
 */
export const waitingNote = (noteId: number): Draft<Waiting> => new Draft<Waiting>(`note/${noteId}/waiting`, nothing);

export const waitingNoteIds = (): number[] =>
  Draft.names('note/').flatMap((name) => {
    const id = /^note\/(\d+)\/waiting$/.exec(name)?.[1];
    return id ? [Number(id)] : [];
  });

/** Done when the disk has it. */
export async function letWait({ id, title }: NoteModel): Promise<void> {
  const waiting = waitingNote(id!);
  if (waiting.initial.firstTitle !== null) return;
  waiting.keepNow({ ...nothing, firstTitle: title });
  // A failure is in the log already.
  await registry
    .find(Preferences)
    .saved()
    .catch(() => {});
}

/** The model gave no answer: it is asked again ever more seldom, or no more. */
export function postpone(noteId: number, prospect: Prospect): void {
  const waiting = waitingNote(noteId);
  const isUnasked = prospect === 'unasked';
  if (waiting.initial.firstTitle === null || (isUnasked && hasFailed(noteId))) return;
  const questions = waiting.initial.questions + (isUnasked ? 0 : 1);
  if (prospect === 'hopeless' || questions >= mostQuestions) {
    waiting.end();
    return;
  }
  waiting.keepNow({ ...waiting.initial, questions, failedAt: clock.now().getTime() });
}

export const hasFailed = (noteId: number): boolean => waitingNote(noteId).initial.failedAt > 0;

/** Whether the pause is over, which is twice as long after each failure. Somebody may have set the clock back meanwhile. */
export function mayAskAgain(noteId: number): boolean {
  const { questions, failedAt } = waitingNote(noteId).initial;
  const passed = clock.now().getTime() - failedAt;
  return questions === 0 || passed < 0 || passed >= firstPause * 2 ** (questions - 1);
}

/** The model leaves the subject to the student from now on. */
export function keepSubject(noteId: number): void {
  const waiting = waitingNote(noteId);
  if (waiting.initial.firstTitle !== null) waiting.keepNow({ ...waiting.initial, hasSubject: true });
}
