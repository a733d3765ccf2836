import { inOrder } from '@/base/in_order';
import { log } from '@/base/log';
import { registry } from '@/core/registry';
import { type Attachment, FileAttachment, ImageFileAttachment } from '@/models/chat_message';
import { AppFiles } from '@/platform/files';

const folder = 'documents/chat_question';

/** The photos of a question that is still being composed. They lie in files, so that the next run finds them. */
export class UnsentPhotos {
  readonly #files = registry.find(AppFiles);
  readonly #inOrder = inOrder();

  /** Has the files follow what `read` gives once it is their turn. On a full phone the photos just don't outlast it. */
  keep(read: () => readonly Attachment[]): void {
    void this.#inOrder(async () => {
      const photos = read();
      const stored = await this.#deleteOthers(photos.map(({ name }) => name));
      for (const photo of photos) {
        const isNew = photo instanceof FileAttachment && !stored.includes(photo.name);
        if (isNew) await this.#files.write(`${folder}/${photo.name}`, photo.data);
      }
    }).catch((error) => log('⚠️ 未发送的照片未能保存: ', error));
  }

  /** Hands over those of these names that are there. Others belonged to a student who has signed out. */
  restore(names: readonly string[], take: (photos: readonly Attachment[]) => void): void {
    void this.#inOrder(async () => {
      const photos = (await this.#deleteOthers(names)).map(async (name) => {
        const data = await this.#files.read(`${folder}/${name}`);
        return new ImageFileAttachment({ data, mimeType: 'image/jpeg', name });
      });
      take(await Promise.all(photos));
    }).catch((error) => log('⚠️ 未发送的照片未能读取: ', error));
  }

  async #deleteOthers(names: readonly string[]): Promise<string[]> {
    const stored = await this.#files.list(folder);
    for (const name of stored) if (!names.includes(name)) await this.#files.delete(`${folder}/${name}`);
    return names.filter((name) => stored.includes(name));
  }
}
