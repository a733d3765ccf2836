/*
 * Carries out what is asked for all selected notes at once, through the list's controller.
 */
import { navigator } from '@/core/navigator';
import type { NoteController } from '../shared/note_controller';
import { confirmNoteDeletion } from './deletion_question';

/** Deletes the notes that were selected when the question was asked. */
export async function deleteSelection(controller: NoteController): Promise<void> {
  const notes = controller.selectedNotes;
  const text = `确定要删除选中的 ${notes.length} 条笔记吗？`;
  const isSure = await confirmNoteDeletion({ title: '删除笔记', text, noteIds: notes.map((note) => note.id!) });
  if (isSure) await controller.deleteSelectedNotes(notes);
}

export async function toggleFavoriteOfSelection(controller: NoteController): Promise<void> {
  const areStored = await controller.toggleFavoriteOfSelection();
  // The selection ends whether or not the change was stored; only the message of success depends
  // on the result.
  controller.selection.end();
  if (areStored) navigator.snackbar('成功', '已更新笔记收藏状态', { tone: 'success' });
}
