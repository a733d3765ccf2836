import { makeAutoObservable, observableRef, runInAction, when } from 'mobx';
import { Cleanups } from '@/base/cleanups';
import { clock } from '@/base/clock';
import { log } from '@/base/log';
import { registry } from '@/core/registry';
import { masteryNames, subjectNames, TagCategory, TagModel } from '@/models/tag_model';
import { TagProvider } from './note/tag_provider';

/** All tags as they are stored. Failures are logged, never thrown. */
export class TagController {
  static readonly lives = 'always';
  allTags: readonly TagModel[] = [];
  readonly #provider: TagProvider;
  readonly #cleanups = new Cleanups();

  constructor(provider = registry.find(TagProvider)) {
    this.#provider = provider;
    makeAutoObservable(this, { allTags: observableRef }, { autoBind: true });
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
      await this.loadTags();
    } catch (error) {
      log('批量删除标签失败: ', error);
    }
  }

  private _ofCategory(category: TagCategory): readonly TagModel[] {
    return this.allTags.filter((tag) => tag.category === category);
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
