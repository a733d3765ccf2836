import { log } from '@/base/log';
import type { NoteAttachmentModel } from '@/models/note_attachment_model';
import type { NoteModel } from '@/models/note_model';
import type { NoteProvider } from './note_provider';

/** Saves notes together with their files. */
export class NoteAttachmentService {
  constructor(private readonly _notes: NoteProvider) {}

  /** Gives the note's id, or null after a failure. What was stored before the failure stays. */
  async saveNoteWithAttachments(note: NoteModel): Promise<number | null> {
    try {
      const noteId = await this._notes.saveNote(note);
      const saved = new Set<number | null>();
      for (const attachment of note.directAttachments) {
        if (attachment.id !== null && saved.has(attachment.id)) continue;
        const stored = await this._storeFile(attachment.copyWithNoteId(noteId));
        saved.add((await this._notes.saveNoteAttachment(stored)).id);
      }
      return noteId;
    } catch (error) {
      log('保存带附件的笔记失败: ', error);
      return null;
    }
  }

  async getAllNoteAttachments(note: NoteModel): Promise<NoteAttachmentModel[]> {
    return note.id === null ? [] : this._notes.getNoteDirectAttachments(note.id);
  }

  /** Copies a picked file; its bytes, where the attachment holds them, are stored with its row. */
  private async _storeFile(attachment: NoteAttachmentModel): Promise<NoteAttachmentModel> {
    const { fileStored, data, originalRef, noteId, name } = attachment;
    if (fileStored || data || !originalRef) return attachment;
    const storedPath = await this._notes.attachmentStorage.saveAttachmentFromPath(noteId, name, originalRef);
    return storedPath ? attachment.copyWithStorageInfo(storedPath) : attachment;
  }
}
