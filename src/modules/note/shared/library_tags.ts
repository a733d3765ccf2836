import { makeAutoObservable, observableRef, runInAction } from 'mobx';
import { log } from '@/base/log';
import type { NoteProvider } from '@/data/note/note_provider';
import type { TagController } from '@/data/tag_controller';
import type { TagModel } from '@/models/tag_model';
import type { Preferences } from '@/platform/preferences';

const orderKey = 'subject_tags_order';

/** The subjects in the student's own order, with the number of notes of each. */
export class LibraryTags {
  subjectTags: readonly TagModel[] = [];
  /** By the name of the subject; null until they are read. */
  subjectNoteCounts: ReadonlyMap<string, number> | null = null;
  /** The last attempt to count them failed. What was counted before stands. */
  hasFailed = false;
  readonly #tags: TagController;
  readonly #notes: NoteProvider;
  readonly #prefs: Preferences;

  constructor(tags: TagController, notes: NoteProvider, prefs: Preferences) {
    this.#tags = tags;
    this.#notes = notes;
    this.#prefs = prefs;
    makeAutoObservable(this, { subjectTags: observableRef, subjectNoteCounts: observableRef }, { autoBind: true });
  }

  /** Takes over the subjects that there are now. Subjects never move by themselves while their notes are counted. */
  async update(): Promise<void> {
    this.subjectTags = this._inOrder(this.#tags.subjectTags);
    await this.updateNoteCounts();
  }

  async updateNoteCounts(): Promise<void> {
    try {
      const counts = await this.#notes.getTagNoteCounts();
      runInAction(() => {
        this.subjectNoteCounts = new Map(this.subjectTags.map((tag) => [tag.name, counts.get(tag.id!) ?? 0]));
        this.hasFailed = false;
      });
    } catch (error) {
      log('获取标签笔记数量失败: ', error);
      runInAction(() => {
        this.hasFailed = true;
      });
    }
  }

  /** `newIndex` is counted before the subject is taken out. */
  reorder(oldIndex: number, newIndex: number): void {
    const tags = [...this.subjectTags];
    const [moved] = tags.splice(oldIndex, 1);
    if (!moved) return;
    tags.splice(newIndex > oldIndex ? newIndex - 1 : newIndex, 0, moved);
    this.subjectTags = tags;
    try {
      this.#prefs.setString(orderKey, tags.map((tag) => tag.id).join(','));
    } catch (error) {
      log('保存学科标签顺序失败: ', error);
    }
  }

  /** Without an order of the student's own, the subjects with the most notes come first. */
  private _inOrder(subjects: readonly TagModel[]): readonly TagModel[] {
    const saved = (this.#prefs.getString(orderKey) ?? '')
      .split(',')
      .map(Number)
      .filter((id) => Number.isInteger(id) && id > 0);
    if (saved.length === 0) {
      const count = (tag: TagModel) => this.subjectNoteCounts?.get(tag.name) ?? 0;
      return subjects.toSorted((a, b) => count(b) - count(a));
    }
    const place = (tag: TagModel) => {
      const index = saved.indexOf(tag.id!);
      return index < 0 ? saved.length : index;
    };
    return subjects.toSorted((a, b) => place(a) - place(b));
  }
}
