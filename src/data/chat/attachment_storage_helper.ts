import { log } from '@/base/log';
import { type AppFiles, extensionOf } from '@/platform/files';

/** A file of the application with its length in bytes. */
export interface StoredFile {
  path: string;
  size: number;
}

/** The files of the chat's attachments, one folder for each message. */
export class AttachmentStorageHelper {
  constructor(private readonly _files: AppFiles) {}

  /** Gives the name of the new file. Without an id for its name it gets one that no other file has. */
  async saveAttachment(messageId: string, name: string, bytes: Uint8Array, id?: string): Promise<string> {
    try {
      const filename = `${id ?? crypto.randomUUID()}${extensionOf(name)}`;
      await this._files.write(pathOf(messageId, filename), bytes);
      return filename;
    } catch (error) {
      log('保存附件到文件系统失败: ', error);
      throw error;
    }
  }

  /** None when there is no such file. Its bytes stay unread. */
  async getAttachmentFile(messageId: string, filename: string): Promise<StoredFile | null> {
    try {
      const path = pathOf(messageId, filename);
      if (await this._files.exists(path)) return { path, size: (await this._files.blob(path)).size };
      log(`附件文件不存在: ${path}`);
    } catch (error) {
      log('从文件系统读取附件失败: ', error);
    }
    return null;
  }

  /** Files whose rows are gone. One that can't be deleted takes up space, no more. */
  async deleteAttachments(messageId: string, filenames: readonly string[]): Promise<void> {
    for (const filename of filenames) await this.#delete(() => pathOf(messageId, filename));
  }

  /** All files of a message, as `deleteAttachments`. */
  async deleteMessageAttachments(messageId: string): Promise<void> {
    await this.#delete(() => pathOf(messageId));
  }

  async #delete(path: () => string): Promise<void> {
    try {
      await this._files.delete(path());
    } catch (error) {
      log('删除消息附件失败: ', error);
    }
  }
}

/** Ids and names stand in stored rows and come with picked files: none may lead out of its folder. */
function pathOf(...parts: string[]): string {
  for (const part of parts) if (!/^(?!\.+$)[^/\\]+$/.test(part)) throw new Error(`Not the name of a file: ${part}`);
  return ['documents/attachments/messages', ...parts].join('/');
}
