import { navigator } from '@/core/navigator';
import { storedNow } from '@/core/stored_now';
import type { InspirationModel } from '@/models/inspiration_model';
import { isIdeaDocument } from '../idea_text';
import { ideaDrafts } from './idea_drafts';
import { NoteIdeaInputBottomSheet } from './note_idea_input_bottom_sheet';
import { NoteSupplementController } from './note_supplement_controller';
import { openIdeaPage } from './open_idea_page';

interface IdeaInput {
  noteId: number;
  /** The idea to be changed; without one a new idea is written. */
  idea?: InspirationModel;
}

/** Lets the student write an idea about the note. Answers whether a new one was stored. */
export async function openIdeaInput({ noteId, idea }: IdeaInput): Promise<boolean> {
  if (idea && isIdeaDocument(idea.content)) {
    // The sheet holds plain text, in which the formats would be lost.
    await openIdeaPage({ ideaId: idea.id!, isEditing: true }).result;
    return false;
  }
  const read = () => new NoteSupplementController().getInspirationById(idea!.id!);
  const stored = idea && (await storedNow(`${ideaDrafts(idea)}text`, idea, read));
  if (idea && !stored) return false;
  const sheet = navigator.sheet<boolean>(
    (sheet) => <NoteIdeaInputBottomSheet sheet={sheet} noteId={noteId} idea={stored} />,
    { label: '添加想法' },
  );
  return (await sheet.result) === true;
}
