import { cutText } from '@/base/text';
import type { DraftName } from '@/core/draft_kinds';
import { Draft } from '@/core/drafts';
import type { SelectedText } from '@/markdown_text/selected_text';

/** What a question is about. */
export interface QuestionSubject {
  noteId: number;
  /** The student asks about this part of the note; empty for all of it. */
  passage: string;
  /** The part as it was selected, where it is to be marked. */
  selected: SelectedText | null;
  /** The question that the new one follows up. */
  parentId: number | null;
}

type DraftedQuestion = { text: string } & Omit<QuestionSubject, 'noteId'>;

const namesOf = (noteId: number) => `note/${noteId}/question/` as const;
const nameOf = ({ noteId, passage }: QuestionSubject) => `${namesOf(noteId)}${cutText(passage, 40)}` as const;

/** A question that the student has typed and not asked yet, kept together with what it is about. */
export class QuestionDraft extends Draft<{ text: string }> {
  constructor(readonly subject: QuestionSubject) {
    super(nameOf(subject), { text: '' });
  }

  /** Those about other parts of the note. */
  static others(than: QuestionSubject): QuestionDraft[] {
    return Draft.offered(namesOf(than.noteId))
      .filter((name) => name !== nameOf(than))
      .map((name) => new QuestionDraft(subjectOf(than.noteId, name)));
  }

  override keep(read: () => { text: string }): void {
    super.keep(() => {
      const { text } = read();
      const { passage, selected, parentId } = this.subject;
      const drafted: DraftedQuestion = { text, passage, selected, parentId };
      return text === '' ? this.stored : drafted;
    });
  }
}

/** An earlier version has kept the passage only in the name. */
function subjectOf(noteId: number, name: DraftName): QuestionSubject {
  const { passage, selected = null, parentId = null } = Draft.left<DraftedQuestion>(name);
  return { noteId, passage: passage ?? name.slice(namesOf(noteId).length), selected, parentId };
}
