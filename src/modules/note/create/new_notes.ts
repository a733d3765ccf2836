import { log } from '@/base/log';
import { Draft } from '@/core/drafts';
import { registry } from '@/core/registry';
import { tellFailure } from '@/core/tell_failure';
import type { NoteModel } from '@/models/note_model';
import type { PhotoMode } from '@/modules/ai_sheets/photo_modes';
import { photoAnswers } from '@/modules/ai_sheets/unsaved_answers';
import type { PhotoSource } from '@/platform/photo_picker';
import { openRichTextEditor } from '../editor/open_rich_text_editor';
import type { GenerateNoteController } from './generate_note_controller';

const draft = 'new_note';

/**
 * The editor stays open until the text is stored; the new note's page is above it by then. Who has left it meanwhile finds
 * the note in the library, also when only the first of what they typed could be stored.
 */
export function writeNote(): void {
  let generator: GenerateNoteController;
  let made: NoteModel | null = null;
  const finish = (isAwaited: boolean) => {
    if (made) generator.finish(made, { isAwaited });
    made = null;
  };
  const editor = openRichTextEditor({
    draft,
    onSave: async (text, document) => {
      generator = await findGenerator();
      const note = await generator.handleTextNote(text, document, { made, draft });
      made = note ?? made;
      return note !== null;
    },
    onStored: finish,
  });
  void editor.result.then(() => Draft.stored(draft)).then(() => finish(false));
}

export async function captureNote(source: PhotoSource, mode: PhotoMode): Promise<void> {
  try {
    await (await findGenerator()).handleImageCapture(source, mode);
    log('图片处理完成');
  } catch (error) {
    tellFailure('错误', '处理图片失败: ', error);
  }
}

/** The menu entries of the photographed questions whose answers became no note. */
export const unsavedPhotoNotes = () =>
  photoAnswers.menuItems('', async (answer) => (await findGenerator()).reopenAnswer(answer));

/** Loaded only now, because the first page does not need it. */
async function findGenerator(): Promise<GenerateNoteController> {
  const { GenerateNoteController } = await import('./generate_note_controller');
  return registry.find(GenerateNoteController);
}
