import { atMost } from '@/base/at_most';
import type { DraftName } from '@/core/draft_kinds';
import { Draft } from '@/core/drafts';
import type { DatabaseExecutor } from '@/platform/database/database';
import { MainDbService } from './main_db_service';
import { storedDraftTable } from './schema/stored_draft_table';

const table = storedDraftTable.name;
/** Nobody asks for those whose drafts had the time to end. */
const longestList = 100;
/** In milliseconds. All other writes wait for it, and the text itself matters more. */
const longestMarking = 5000;

type Work<T> = (transaction: DatabaseExecutor) => Promise<T>;

/**
 * Has a transaction that stores what was typed tell which drafts that was, given by their names. The application may end
 * before they do, and the next start would offer as unsaved what is stored.
 */
export function storing<T>(drafts: readonly DraftName[], work: Work<T>): Work<T> {
  // At once: what is typed while the transaction waits for its turn is not part of it.
  const identified = atMost(longestMarking, Promise.all(drafts.map(Draft.identify)), []);
  return async (transaction) => {
    for (const id of await identified) {
      if (id === null) continue;
      // One text may take several transactions.
      const newest = await transaction.insert(table, { id }, 'replace');
      await transaction.delete(table, { where: 'rowid <= ?', whereArgs: [newest - longestList] });
    }
    return work(transaction);
  };
}

/** Knows which drafts were stored when the application ended. */
export class StoredDrafts extends MainDbService {
  /** Ends them. For the start, before anything can be written; hardly ever is there one to ask the database about. */
  async end(): Promise<void> {
    const drafts = Draft.identified();
    if (drafts.size === 0) return;
    await this.attempt('❌ 清理已保存的草稿失败: ', undefined, async (database) => {
      for (const { id } of await database.query(table)) {
        const name = drafts.get(id as string);
        if (name) Draft.endIdentified(name);
      }
    });
  }
}
