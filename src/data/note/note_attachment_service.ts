import { log } from '@/base/log';
import type { DraftName } from '@/core/draft_kinds';
import type { NoteAttachmentModel } from '@/models/note_attachment_model';
import type { NoteModel } from '@/models/note_model';
import type { NoteProvider } from './note_provider';

/** Saves notes together with their files. */
export class NoteAttachmentService {
  constructor(private readonly _notes: NoteProvider) {}

  /**
   * Gives the note's id; fails when the note itself is not stored. A file that can't be stored takes nothing else with
   * it: `failures` has the reason for each.
   */
  async saveNoteWithAttachments(
    note: NoteModel,
    ...drafts: DraftName[]
  ): Promise<{ noteId: number; failures: unknown[] }> {
    const noteId = await this._notes.saveNote(note, ...drafts);
    const saved = new Set<number | null>();
    const failures: unknown[] = [];
    for (const attachment of note.directAttachments) {
      const isStoredWithNote = note.id === null && attachment.fileStored;
      if (isStoredWithNote || (attachment.id !== null && saved.has(attachment.id))) continue;
      try {
        const stored = await this.#storeFile(attachment.copyWithNoteId(noteId));
        saved.add((await this._notes.saveNoteAttachment(stored)).id);
      } catch (error) {
        log('保存笔记附件失败: ', error);
        failures.push(error);
      }
    }
    return { noteId, failures };
  }

  async getAllNoteAttachments(note: NoteModel): Promise<NoteAttachmentModel[]> {
    return note.id === null ? [] : this._notes.getNoteDirectAttachments(note.id);
  }

  /** Copies a picked file; its bytes, where the attachment holds them, are stored with its row. */
  async #storeFile(attachment: NoteAttachmentModel): Promise<NoteAttachmentModel> {
    const { fileStored, data, originalRef, noteId, name } = attachment;
    if (fileStored || data || !originalRef) return attachment;
    const storedPath = await this._notes.attachmentStorage.saveAttachmentFromPath(noteId, name, originalRef);
    return storedPath ? attachment.copyWithStorageInfo(storedPath) : attachment;
  }
}
