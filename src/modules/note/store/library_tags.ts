import { makeAutoObservable, observableRef, runInAction } from 'mobx';
import { log } from '@/base/log';
import type { NoteProvider } from '@/data/note/note_provider';
import type { TagProvider } from '@/data/note/tag_provider';
import { TagCategory, type TagModel } from '@/models/tag_model';
import type { Preferences } from '@/platform/preferences';

const orderKey = 'subject_tags_order';

/** All tags by category, the subjects in the student's own order, with the number of notes of each subject. */
export class LibraryTags {
  allTags: readonly TagModel[] = [];
  subjectTags: readonly TagModel[] = [];
  /** By the name of the subject. */
  subjectNoteCounts: ReadonlyMap<string, number> = new Map();

  constructor(
    private readonly _tagProvider: TagProvider,
    private readonly _noteProvider: NoteProvider,
    private readonly _prefs: Preferences,
  ) {
    makeAutoObservable<this, '_tagProvider' | '_noteProvider' | '_prefs'>(
      this,
      {
        allTags: observableRef,
        subjectTags: observableRef,
        subjectNoteCounts: observableRef,
        _tagProvider: false,
        _noteProvider: false,
        _prefs: false,
      },
      { autoBind: true },
    );
  }

  get masteryTags(): readonly TagModel[] {
    return this.allTags.filter((tag) => tag.category === TagCategory.mastery);
  }

  get customTags(): readonly TagModel[] {
    return this.allTags.filter((tag) => tag.category === TagCategory.custom);
  }

  async load(): Promise<void> {
    const tags = await this._tagProvider.getTags();
    // A failed read gives no tags at all, which would take the student's filters away.
    if (tags.length === 0) return;
    runInAction(() => {
      this.allTags = tags;
      this.subjectTags = this._inOrder(tags.filter((tag) => tag.category === TagCategory.subject));
    });
    await this.updateNoteCounts();
  }

  async updateNoteCounts(): Promise<void> {
    const counts = await this._noteProvider.getTagNoteCounts();
    runInAction(() => {
      this.subjectNoteCounts = new Map(this.subjectTags.map((tag) => [tag.name, counts.get(tag.id!) ?? 0]));
    });
  }

  /** `newIndex` is counted before the subject is taken out. */
  reorder(oldIndex: number, newIndex: number): void {
    const tags = [...this.subjectTags];
    const [moved] = tags.splice(oldIndex, 1);
    if (!moved) return;
    tags.splice(newIndex > oldIndex ? newIndex - 1 : newIndex, 0, moved);
    this.subjectTags = tags;
    try {
      this._prefs.setString(orderKey, tags.map((tag) => tag.id).join(','));
    } catch (error) {
      log('保存学科标签顺序失败: ', error);
    }
  }

  /** Without an order of the student's own, the subjects with the most notes come first. */
  private _inOrder(subjects: readonly TagModel[]): readonly TagModel[] {
    const saved = (this._prefs.getString(orderKey) ?? '')
      .split(',')
      .map(Number)
      .filter((id) => Number.isInteger(id) && id > 0);
    if (saved.length === 0) {
      const count = (tag: TagModel) => this.subjectNoteCounts.get(tag.name) ?? 0;
      return subjects.toSorted((a, b) => count(b) - count(a));
    }
    const place = (tag: TagModel) => {
      const index = saved.indexOf(tag.id!);
      return index < 0 ? saved.length : index;
    };
    return subjects.toSorted((a, b) => place(a) - place(b));
  }
}
