import { makeAutoObservable, observableRef, runInAction, when } from 'mobx';
import { Cleanups } from '@/base/cleanups';
import { clock } from '@/base/clock';
import { log } from '@/base/log';
import { masteryNames, subjectNames, TagCategory, TagModel } from '@/models/tag_model';
import type { TagProvider } from './note/tag_provider';

/** All tags as they are stored, and the selection that the screens share. Failures are logged, never thrown. */
export class TagController {
  allTags: readonly TagModel[] = [];
  selectedTags: readonly TagModel[] = [];
  selectedSubjectTag: TagModel | null = null;
  selectedMasteryTag: TagModel | null = null;
  /** The input that holds the name of a subject to be added. */
  readonly tagNameController = { text: '' };
  readonly #provider: TagProvider;
  readonly #cleanups = new Cleanups();

  constructor(provider: TagProvider) {
    this.#provider = provider;
    makeAutoObservable(
      this,
      {
        allTags: observableRef,
        selectedTags: observableRef,
        selectedSubjectTag: observableRef,
        selectedMasteryTag: observableRef,
      },
      { autoBind: true },
    );
  }

  onInit(): void {
    this.#cleanups.add(this.#provider.createUpdateStream(this.loadTags).subscribe());
    this.#cleanups.add(when(() => this.allTags.length > 0, this._warnOfWrongCategories));
  }

  onClose(): void {
    this.#cleanups.run();
  }

  get subjectTags(): readonly TagModel[] {
    return this._ofCategory(TagCategory.subject);
  }

  get masteryTags(): readonly TagModel[] {
    return this._ofCategory(TagCategory.mastery);
  }

  get customTags(): readonly TagModel[] {
    return this._ofCategory(TagCategory.custom);
  }

  async loadTags(): Promise<void> {
    const tags = await this.#provider.getTags();
    // The system's own tags are always there: none at all means a failed read, and the known ones still hold.
    if (tags.length === 0) return;
    runInAction(() => {
      this.allTags = tags;
    });
  }

  /** Gives the new subject as stored, or null, also when a tag of that name exists. */
  async addTag(name: string): Promise<TagModel | null> {
    try {
      const now = clock.now();
      const tag = new TagModel({ name, category: TagCategory.subject, createdAt: now, updatedAt: now });
      const stored = await this.#provider.saveTag(tag);
      await this.loadTags();
      return stored;
    } catch (error) {
      log('添加标签失败: ', error);
      return null;
    }
  }

  async deleteTag(id: number): Promise<void> {
    try {
      await this.#provider.deleteTag(id);
      this._forget([id]);
      await this.loadTags();
    } catch (error) {
      log('删除标签失败: ', error);
    }
  }

  /** System tags are left alone. */
  async deleteSelectedTags(tags: readonly TagModel[]): Promise<void> {
    try {
      const ids = tags.flatMap((tag) => (tag.id === null || tag.isSystem ? [] : tag.id));
      await this.#provider.deleteTags(ids);
      this._forget(ids);
      await this.loadTags();
    } catch (error) {
      log('批量删除标签失败: ', error);
    }
  }

  isSelected(tag: TagModel): boolean {
    return this.selectedTags.some((selected) => selected.equals(tag));
  }

  /** Of subjects, as of mastery levels, the new one takes the place of the one selected before. */
  selectTag(tag: TagModel): void {
    if (tag.category === TagCategory.subject) {
      if (this.selectedSubjectTag) this._remove(this.selectedSubjectTag);
      this.selectedSubjectTag = tag;
    } else if (tag.category === TagCategory.mastery) {
      if (this.selectedMasteryTag) this._remove(this.selectedMasteryTag);
      this.selectedMasteryTag = tag;
    }
    if (!this.isSelected(tag)) this.selectedTags = [...this.selectedTags, tag];
  }

  deselectTag(tag: TagModel): void {
    if (this.selectedSubjectTag?.equals(tag)) this.selectedSubjectTag = null;
    if (this.selectedMasteryTag?.equals(tag)) this.selectedMasteryTag = null;
    this._remove(tag);
  }

  toggleTag(tag: TagModel): void {
    if (this.isSelected(tag)) this.deselectTag(tag);
    else this.selectTag(tag);
  }

  /** Selects all of them, or none when all were selected; here several subjects may be selected at once. */
  toggleCategoryTags(tags: readonly TagModel[]): void {
    const missing = tags.filter((tag) => !this.isSelected(tag));
    if (missing.length > 0) this.selectedTags = [...this.selectedTags, ...missing];
    else for (const tag of tags) this._remove(tag);
  }

  private _ofCategory(category: TagCategory): readonly TagModel[] {
    return this.allTags.filter((tag) => tag.category === category);
  }

  private _remove(tag: TagModel): void {
    this.selectedTags = this.selectedTags.filter((selected) => !selected.equals(tag));
  }

  private _forget(ids: readonly number[]): void {
    for (const tag of this.selectedTags) if (tag.id !== null && ids.includes(tag.id)) this.deselectTag(tag);
  }

  private _warnOfWrongCategories(): void {
    const check = (names: readonly string[], category: TagCategory, title: string) => {
      for (const name of names) {
        const tag = this.allTags.find((candidate) => candidate.name === name);
        if (tag && tag.category !== category) log(`警告: ${title} "${name}" 的分类错误: ${tag.category}`);
      }
    };
    check(subjectNames, TagCategory.subject, '学科标签');
    check(masteryNames, TagCategory.mastery, '掌握程度标签');
  }
}
