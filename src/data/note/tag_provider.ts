/*
 * Reads, stores and deletes tags in the main database, and tells the note provider when notes have
 * lost one. Both list reads run through one private method with an empty list as fallback, while
 * the single read queries directly. A deletion collects the notes concerned inside its transaction
 * and announces them only after that write has ended.
 */
import { clock, localIso } from '@/base/clock';
import { registry } from '@/core/registry';
import { indexOfMember } from '@/models/map_values';
import { TagCategory, TagModel } from '@/models/tag_model';
import type { QueryOptions } from '@/platform/database/database';
import { MainDbService } from '../main_db_service';
import { readRows } from '../read_rows';
import { NoteProvider } from './note_provider';

export class TagProvider extends MainDbService {
  readonly #notes = registry.find(NoteProvider);

  getTags(): Promise<TagModel[]> {
    return this.#readList({});
  }

  getTagsByCategory(category: TagCategory): Promise<TagModel[]> {
    const whereArgs = [indexOfMember(TagCategory, category)];
    return this.#readList({ where: 'category = ?', whereArgs, orderBy: 'name ASC' });
  }

  async getTag(id: number): Promise<TagModel | null> {
    // Not wrapped like the lists: a failing query or an unreadable row rejects, so null means that
    // no row has this id.
    const [row] = await (await this.ready).query('Tag', { where: 'id = ?', whereArgs: [id] });
    return row ? TagModel.fromMap(row) : null;
  }

  /** Gives the tag as stored. Fails, and changes nothing, when another tag has the name. */
  saveTag(tag: TagModel): Promise<TagModel> {
    return this.write('保存标签失败: ', async (transaction) => {
      const now = clock.now();
      const createdAt = tag.createdAt ?? now;
      const { name, category, is_system } = tag.toMap();
      // REPLACE would delete the other tag of that name, and its id with it.
      const rowId = await transaction.rawInsert(
        `INSERT INTO Tag (id, name, category, is_system, created_at, updated_at) VALUES (?, ?, ?, ?, ?, ?)
         ON CONFLICT (id) DO UPDATE SET name = excluded.name, category = excluded.category,
           is_system = excluded.is_system, created_at = excluded.created_at, updated_at = excluded.updated_at`,
        [tag.id, name, category, is_system, localIso(createdAt), localIso(now)],
      );
      // An upsert that ends as an UPDATE doesn't move SQLite's last insert id, so rowId serves
      // only a tag that came without one.
      return tag.copyWith({ id: tag.id ?? rowId, createdAt, updatedAt: now });
    });
  }

  /** Notes lose the tag too. */
  deleteTag(id: number): Promise<void> {
    return this.deleteTags([id]);
  }

  async deleteTags(ids: readonly number[]): Promise<void> {
    if (ids.length === 0) return;
    // The ids travel as one JSON text, so a single placeholder takes any number of them.
    const whereArgs = [JSON.stringify(ids)];
    const links = { where: 'tag_id IN (SELECT value FROM json_each(?))', whereArgs };
    // The links are read before they are deleted, since afterwards nothing tells which notes had
    // the tags. A note with two of the deleted tags is in the result twice.
    const noteIds = await this.write('删除标签失败: ', async (transaction) => {
      const rows = await transaction.query('NoteTag', { columns: ['note_id'], ...links });
      await transaction.delete('NoteTag', links);
      await transaction.delete('Tag', { where: 'id IN (SELECT value FROM json_each(?))', whereArgs });
      return rows.map((row) => row.note_id as number);
    });
    this.#notes.triggerUpdate(noteIds);
  }

  #readList(options: QueryOptions): Promise<TagModel[]> {
    return this.attempt('加载标签失败: ', [], async (database) =>
      readRows('Tag', await database.query('Tag', options), TagModel.fromMap),
    );
  }
}
