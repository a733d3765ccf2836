import { clock, localIso } from '@/base/clock';
import { optional, readInteger, readText, readTime, type ValueMap } from './map_values';

/** Where the files of all notes lie; stored paths are relative to it. */
export const noteAttachmentRoot = 'documents/note_attachments';

export interface NoteAttachmentFields {
  id?: number | null;
  noteId: number;
  name: string;
  mimeType: string;
  storedPath?: string | null;
  fileStored?: boolean;
  /** The picked file's path, or the id of the chat message that carried the file. */
  originalRef?: string | null;
  createTime?: Date | null;
  data?: Uint8Array | null;
}

/** A file attached to a note. Its bytes are held here only until they are stored. */
export class NoteAttachmentModel {
  readonly id: number | null;
  readonly noteId: number;
  readonly name: string;
  readonly mimeType: string;
  readonly storedPath: string | null;
  readonly fileStored: boolean;
  readonly originalRef: string | null;
  readonly createTime: Date;
  readonly data: Uint8Array | null;

  constructor(fields: NoteAttachmentFields) {
    this.id = fields.id ?? null;
    this.noteId = fields.noteId;
    this.name = fields.name;
    this.mimeType = fields.mimeType;
    this.storedPath = fields.storedPath ?? null;
    this.fileStored = fields.fileStored ?? false;
    this.originalRef = fields.originalRef ?? null;
    this.createTime = fields.createTime ?? clock.now();
    this.data = fields.data ?? null;
  }

  static fromJson(map: ValueMap): NoteAttachmentModel {
    return new NoteAttachmentModel({
      id: optional(map, 'id', readInteger),
      noteId: readInteger(map, 'noteId'),
      name: readText(map, 'name'),
      mimeType: readText(map, 'mimeType'),
      storedPath: optional(map, 'storedPath', readText),
      fileStored: map.fileStored === true || map.fileStored === 1,
      originalRef: optional(map, 'originalRef', readText),
      createTime: optional(map, 'createTime', readTime),
    });
  }

  toJson() {
    return {
      id: this.id,
      noteId: this.noteId,
      name: this.name,
      mimeType: this.mimeType,
      storedPath: this.storedPath,
      fileStored: this.fileStored,
      originalRef: this.originalRef,
      createTime: localIso(this.createTime),
    };
  }

  get isImage(): boolean {
    return this.mimeType.toLowerCase().startsWith('image/');
  }

  copyWithNoteId(noteId: number): NoteAttachmentModel {
    return new NoteAttachmentModel({ ...this, noteId });
  }

  copyWithStorageInfo(storedPath: string): NoteAttachmentModel {
    return new NoteAttachmentModel({ ...this, storedPath, fileStored: true });
  }

  /** The path to read the file by, or an empty text without a stored file. */
  getFullFilePath(): string {
    return this.storedPath ? `${noteAttachmentRoot}/${this.storedPath}` : '';
  }
}
