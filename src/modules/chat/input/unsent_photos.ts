import { inOrder } from '@/base/in_order';
import { log } from '@/base/log';
import { registry } from '@/core/registry';
import { type Attachment, FileAttachment, ImageFileAttachment } from '@/models/chat_message';
import { AppFiles } from '@/platform/files';

const folder = 'documents/chat_question';
const logFailure = (what: string) => (error: unknown) => log(`⚠️ 未发送的照片未能${what}: `, error);

/** The photos of a question that is still being composed. They lie in files, so that the next run finds them. */
export class UnsentPhotos {
  readonly #files = registry.find(AppFiles);
  readonly #inOrder = inOrder();

  /** Has the files follow what `read` gives once it is their turn. On a full phone a photo just doesn't outlast it. */
  keep(read: () => readonly Attachment[]): void {
    void this.#inOrder(async () => {
      const photos = read();
      const stored = await this.#deleteOthers(photos.map(({ name }) => name));
      for (const photo of photos) {
        if (!(photo instanceof FileAttachment) || stored.includes(photo.name)) continue;
        await this.#files.write(`${folder}/${photo.name}`, photo.data).catch(logFailure('保存'));
      }
    }).catch(logFailure('保存'));
  }

  /** Hands over those of these names that can be read. Others belonged to a student who has signed out. */
  restore(names: readonly string[], take: (photos: readonly Attachment[]) => void): Promise<void> {
    return this.#inOrder(async () => {
      const stored = await this.#deleteOthers(names);
      const photos = await Promise.all(stored.map((name) => this.#read(name).catch(logFailure('读取'))));
      take(photos.filter((photo) => photo !== undefined));
    }).catch(logFailure('读取'));
  }

  async #read(name: string): Promise<Attachment> {
    const data = await this.#files.read(`${folder}/${name}`);
    return new ImageFileAttachment({ data, mimeType: 'image/jpeg', name });
  }

  async #deleteOthers(names: readonly string[]): Promise<string[]> {
    const stored = await this.#files.list(folder);
    for (const name of stored) if (!names.includes(name)) await this.#files.delete(`${folder}/${name}`);
    return names.filter((name) => stored.includes(name));
  }
}
