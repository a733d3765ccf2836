import { makeAutoObservable, observableRef, runInAction, when } from 'mobx';
import { Cleanups } from '@/base/cleanups';
import { clock } from '@/base/clock';
import { log } from '@/base/log';
import { isSameName } from '@/base/text';
import { registry } from '@/core/registry';
import { masteryNames, subjectNames, TagCategory, TagModel } from '@/models/tag_model';
import { TagProvider } from './note/tag_provider';

/** All tags as they are stored. Failures are logged, never thrown. */
export class TagController {
  static readonly lives = 'always';
  allTags: readonly TagModel[] = [];
  /** The last attempt to read them failed. Those of before still hold. */
  hasFailed = false;
  /** The latest reading. Each write begins one before its writer goes on. */
  #reading = Promise.resolve();
  readonly #provider: TagProvider;
  readonly #cleanups = new Cleanups();

  constructor(provider = registry.find(TagProvider)) {
    this.#provider = provider;
    makeAutoObservable(this, { allTags: observableRef }, { autoBind: true });
  }

  onInit(): void {
    this.#cleanups.add(this.#provider.writtenIds.subscribe(this.loadTags));
    this.#cleanups.add(when(() => this.allTags.length > 0, this._warnOfWrongCategories));
    void this.loadTags();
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

  loadTags(): Promise<void> {
    this.#reading = this._read();
    return this.#reading;
  }

  /** Gives the new subject as stored, or null, also when a tag of that name exists. */
  async addTag(name: string): Promise<TagModel | null> {
    if (this.allTags.some((tag) => isSameName(tag.name, name))) return null;
    const now = clock.now();
    const tag = new TagModel({ name, category: TagCategory.subject, createdAt: now, updatedAt: now });
    return this._write('添加标签失败: ', () => this.#provider.saveTag(tag));
  }

  async deleteTag(id: number): Promise<void> {
    await this._write('删除标签失败: ', () => this.#provider.deleteTag(id));
  }

  /** System tags are left alone. */
  async deleteSelectedTags(tags: readonly TagModel[]): Promise<void> {
    const ids = tags.flatMap((tag) => (tag.id === null || tag.isSystem ? [] : tag.id));
    await this._write('批量删除标签失败: ', () => this.#provider.deleteTags(ids));
  }

  /** Gives null after a failure. Whoever waits finds in `allTags` what was written. */
  private async _write<T>(failure: string, write: () => Promise<T>): Promise<T | null> {
    try {
      const written = await write();
      await this.#reading;
      return written;
    } catch (error) {
      log(failure, error);
      return null;
    }
  }

  private async _read(): Promise<void> {
    const tags = await this.#provider.getTags();
    runInAction(() => {
      // The system's own tags are always there.
      this.hasFailed = tags.length === 0;
      if (!this.hasFailed) this.allTags = tags;
    });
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
