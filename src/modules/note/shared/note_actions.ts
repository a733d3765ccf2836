import { clock } from '@/base/clock';
import { log } from '@/base/log';
import type { DraftName } from '@/core/draft_kinds';
import { endDrafts } from '@/core/drafts';
import { registry } from '@/core/registry';
import { tellFailure } from '@/core/tell_failure';
import { NoteGroupProvider } from '@/data/group/note_group_provider';
import { NoteAttachmentService } from '@/data/note/note_attachment_service';
import type { NoteProvider } from '@/data/note/note_provider';
import { ReviewService } from '@/data/review/review_service';
import type { NoteModel } from '@/models/note_model';
import type { ListPages } from '@/widgets/list/list_pages';
import { letWait } from './waiting_note';

/** What can be done with notes. The list follows their store; what is pinned or deleted it shows at once. */
export class NoteActions {
  constructor(
    private readonly _notes: NoteProvider,
    private readonly _pages: ListPages<NoteModel>,
  ) {}

  async get(noteId: number): Promise<NoteModel | null> {
    try {
      return await this._notes.getNote(noteId);
    } catch (error) {
      log('获取笔记失败：', error);
      return null;
    }
  }

  /** Answers whether the note is stored; a failure has been shown then. */
  save(note: NoteModel): Promise<boolean> {
    return this.#store(() => this._notes.saveNote(note));
  }

  /** Changes fields of the stored note, whatever was saved since the caller read it; answers as `save` does. */
  change(noteId: number, change: (stored: NoteModel) => NoteModel, ...drafts: DraftName[]): Promise<boolean> {
    return this.#store(async () => {
      if (!(await this._notes.updateNote(noteId, change, ...drafts))) throw new Error('笔记不存在');
    });
  }

  /** The new value is the opposite of what the student saw on each card. */
  toggleFlag(notes: readonly NoteModel[], flag: 'isFavorite' | 'isArchived'): Promise<boolean> {
    const shown = new Map(notes.map((note) => [note.id!, note[flag]]));
    const change = (stored: NoteModel) => stored.copyWith({ [flag]: !shown.get(stored.id!), updateTime: clock.now() });
    return this.#store(async () => {
      const changed = await this._notes.updateNotes([...shown.keys()], change);
      if (changed.length < shown.size) throw new Error('笔记不存在');
    });
  }

  /** Gives the note's id, or null when it is not stored. That failure has been shown then, and so has one of its files. */
  async saveWithAttachments(note: NoteModel, ...drafts: DraftName[]): Promise<number | null> {
    let noteId: number | null = null;
    await this.#store(async () => {
      const saved = await new NoteAttachmentService(this._notes).saveNoteWithAttachments(note, ...drafts);
      noteId = saved.noteId;
      if (saved.failures.length === 0) return;
      tellFailure('错误', '保存图片失败：', saved.failures[0], { position: 'bottom' });
    });
    return noteId;
  }

  async togglePinned(note: NoteModel): Promise<void> {
    if (note.id === null) return;
    const changed = note.copyWith({ isPinned: !note.isPinned, updateTime: clock.now() });
    try {
      await this._notes.updateNotePinned(note.id, changed.isPinned);
    } catch (error) {
      log('切换笔记置顶状态失败: ', error);
      throw error;
    }
    this._pages.replace(changed);
  }

  /** Fails only when the note is still there. */
  async delete(noteId: number): Promise<void> {
    await this.#deleteStored([noteId]);
  }

  /** After a failure all of them are still there, and the student has been told. */
  async deleteAll(notes: readonly NoteModel[]): Promise<void> {
    try {
      await this.#deleteStored(notes.map((note) => note.id!));
    } catch (error) {
      tellFailure('删除失败', '无法删除笔记: ', error, { position: 'bottom' });
    }
  }

  /** Notes of an earlier run that ended before they were finished would stay hidden for ever. */
  async finishNotes(): Promise<void> {
    await attempt('完成遗留草稿失败: ', async () => {
      for (const unfinished of await this._notes.getUnfinishedNotes()) {
        await letWait(unfinished);
        const finish = () => this._notes.updateNote(unfinished.id!, (note) => note.copyWith({ isDraft: false }));
        await attempt('完成遗留草稿失败: ', finish);
      }
    });
  }

  /** Links in groups to notes that are gone. After a failed read nothing is known to be gone. */
  async clearLostGroupLinks(): Promise<void> {
    await attempt('清理失效的分组关联失败: ', async () => {
      const groups = registry.find(NoteGroupProvider);
      // Read first, so that a note made meanwhile does not seem to be lost.
      const grouped = await groups.getGroupedNoteIds();
      await groups.removeNotesFromAllGroups(await this._notes.getLostNoteIds(grouped));
    });
  }

  async #store(write: () => Promise<unknown>): Promise<boolean> {
    try {
      await write();
      return true;
    } catch (error) {
      tellFailure('错误', '保存笔记失败：', error, { position: 'bottom' });
      return false;
    }
  }

  /** Once the notes are gone, a failure is only logged. */
  async #deleteStored(noteIds: readonly number[]): Promise<void> {
    if (!(await this._notes.deleteNotes(noteIds))) {
      const error = new Error('笔记未能从本机删除');
      log('删除笔记失败：', error);
      throw error;
    }
    this._pages.remove(new Set(noteIds));
    for (const noteId of noteIds) await attempt('清除草稿失败: ', () => endDrafts(`note/${noteId}/`));
    await attempt('移出复习计划失败: ', () => registry.find(ReviewService).removeMemoryHealth(...noteIds));
    await attempt('移出分组失败: ', () => registry.find(NoteGroupProvider).removeNotesFromAllGroups(noteIds));
  }
}

async function attempt(failure: string, step: () => unknown): Promise<void> {
  try {
    await step();
  } catch (error) {
    log(failure, error);
  }
}
