import { clock } from '@/base/clock';
import { log } from '@/base/log';
import type { DraftName } from '@/core/draft_kinds';
import { registry } from '@/core/registry';
import { NoteSupplementProvider } from '@/data/supplement/note_supplement_provider';
import type { InspirationModel } from '@/models/inspiration_model';

/** Reads and changes single ideas. */
export class NoteSupplementController {
  readonly #store = registry.find(NoteSupplementProvider);

  /** Null also when it can't be read. */
  async getInspirationById(id: number): Promise<InspirationModel | null> {
    try {
      return await this.#store.getInspiration(id);
    } catch (error) {
      log('获取灵感失败: ', error);
      return null;
    }
  }

  /** Stores another text and the notes that it names. Answers whether it is stored. */
  async updateInspirationById(id: number, content: string, ...drafts: DraftName[]): Promise<boolean> {
    const idea = await this.getInspirationById(id);
    if (!idea) return false;
    const changed = idea.copyWith({ content, updateTime: clock.now() });
    changed.extractReferencedNotesFromContent();
    return (await this.#store.saveInspiration(changed, ...drafts)) !== null;
  }
}
