/*
 * Carries out the menu actions on a single note and reports the outcome in short messages at the
 * bottom of the screen. Deletion asks for confirmation first, and after it pages showing that note
 * are closed. The work itself goes to the shared note controller, taken from the registry unless
 * one is passed in.
 */
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { tellFailure } from '@/core/tell_failure';
import type { NoteModel } from '@/models/note_model';
import { NoteController } from '../shared/note_controller';
import { confirmNoteDeletion } from './deletion_question';

const shortly = { position: 'bottom', duration: 2000 } as const;

/** The actions of a note's menu, with their questions and messages. */
export class NoteInteractionController {
  constructor(readonly noteController = registry.find(NoteController)) {}

  /**
   * Refusal and failure both end early, so pages close and success is announced only once the
   * controller has deleted the note. A note without an id was not stored and is left alone.
   */
  async deleteNote(note: NoteModel): Promise<void> {
    const { id } = note;
    if (id === null) return;
    const text = '确定要删除这条笔记吗？此操作无法撤销。';
    if (!(await confirmNoteDeletion({ title: '确认删除', text, noteIds: [id] }))) return;
    try {
      await this.noteController.deleteNote(id);
    } catch (error) {
      tellFailure('删除失败', '无法删除笔记: ', error, { position: 'bottom' });
      return;
    }
    // Any other page on which it was deleted stays open.
    for (const page of navigator.openPages('/note')) if (page.arguments.noteId === id) page.close();
    navigator.snackbar('已删除', '笔记已成功删除', shortly);
  }

  async toggleNoteArchive(note: NoteModel): Promise<void> {
    await this.noteController.toggleNoteArchive(note);
  }

  async toggleNoteFavorite(note: NoteModel): Promise<void> {
    // A falsy answer means nothing to announce.
    if (!(await this.noteController.toggleNoteFavorite(note))) return;
    // The flag is read as it stood before the toggle: a note still marked favorite here has just
    // been removed.
    if (note.isFavorite) navigator.snackbar('已取消收藏', '笔记已从收藏中移除', shortly);
    else navigator.snackbar('已收藏', '笔记已添加到收藏', shortly);
  }

  async toggleNotePinned(note: NoteModel): Promise<void> {
    if (note.id === null) return;
    try {
      await this.noteController.toggleNotePinned(note);
    } catch (error) {
      tellFailure('操作失败', '无法更改置顶状态: ', error, { position: 'bottom' });
      return;
    }
    if (note.isPinned) navigator.snackbar('已取消置顶', '笔记已取消置顶', shortly);
    else navigator.snackbar('已置顶', '笔记已置顶到列表顶部', shortly);
  }
}
