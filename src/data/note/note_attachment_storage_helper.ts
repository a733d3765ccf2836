import SparkMD5 from 'spark-md5';
import { clock } from '@/base/clock';
import { log } from '@/base/log';
import { noteAttachmentRoot } from '@/models/note_attachment_model';
import { type AppFiles, extensionOf } from '@/platform/files';

/** The files of attachments, one folder for each note. Stored paths are relative to the folder of all. */
export class NoteAttachmentStorageHelper {
  #lastTime = 0;

  constructor(private readonly _files: AppFiles) {}

  /** Gives the stored path of the new file. */
  async saveAttachment(noteId: number, name: string, bytes: Uint8Array): Promise<string> {
    try {
      const storedPath = await this.#freePath(noteId, name);
      await this._files.write(this.getFullAttachmentPath(storedPath), bytes);
      return storedPath;
    } catch (error) {
      log('保存附件到文件系统失败: ', error);
      throw error;
    }
  }

  /** Copies a file of the application; null when the source, which may also name a chat message, is no file. */
  async saveAttachmentFromPath(noteId: number, name: string, source: string): Promise<string | null> {
    const isPath = /^(documents|temporary)\//.test(source);
    if (!isPath || !(await this._files.exists(source))) return null;
    return this.saveAttachment(noteId, name, await this._files.read(source));
  }

  /** The file, its bytes still unread; none when there is no such file. */
  async getAttachmentFile(storedPath: string): Promise<Blob | null> {
    const path = this.getFullAttachmentPath(storedPath);
    try {
      return (await this._files.exists(path)) ? await this._files.blob(path) : null;
    } catch (error) {
      log('获取附件文件失败: ', error);
      return null;
    }
  }

  getFullAttachmentPath(storedPath: string): string {
    return storedPath && `${noteAttachmentRoot}/${storedPath}`;
  }

  async deleteNoteAttachments(noteId: number): Promise<void> {
    try {
      await this._files.delete(`${noteAttachmentRoot}/${folderOf(noteId)}`);
    } catch (error) {
      log('删除笔记附件失败: ', error);
    }
  }

  /** A name holds the millisecond in which it was given. No millisecond is given twice, nor a name that is taken. */
  async #freePath(noteId: number, name: string): Promise<string> {
    const extension = extensionOf(name);
    const bareName = name.slice(0, name.length - extension.length);
    for (;;) {
      this.#lastTime = Math.max(clock.now().getTime(), this.#lastTime + 1);
      const path = `${folderOf(noteId)}/${SparkMD5.hash(`${bareName}-${this.#lastTime}`)}${extension}`;
      if (!(await this._files.exists(this.getFullAttachmentPath(path)))) return path;
    }
  }
}

const folderOf = (noteId: number) => `note_${noteId}`;
