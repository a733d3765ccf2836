import { makeAutoObservable, observableRef } from 'mobx';
import type { NoteGroup } from '@/models/note_group';
import { TagCategory, type TagModel } from '@/models/tag_model';

/** What narrows the library. It starts empty at every start of the application. */
export class NoteFilters {
  /** At most one subject and one mastery level, and any number of the student's own tags. */
  selectedTags: readonly TagModel[] = [];
  /** In the order in which they were chosen. */
  selectedKeywords: readonly string[] = [];
  isArchiveMode = false;
  showFavoritesOnly = false;
  selectedGroup: NoteGroup | null = null;

  constructor() {
    makeAutoObservable(
      this,
      { selectedTags: observableRef, selectedKeywords: observableRef, selectedGroup: observableRef, isSelected: false },
      { autoBind: true },
    );
  }

  get selectedSubjects(): readonly TagModel[] {
    return this.selectedTags.filter((tag) => tag.category === TagCategory.subject);
  }

  get selectedMastery(): TagModel | null {
    return this.selectedTags.find((tag) => tag.category === TagCategory.mastery) ?? null;
  }

  isSelected(tag: TagModel): boolean {
    return this.selectedTags.some((selected) => selected.equals(tag));
  }

  /** A second tap on a tag takes it out again. */
  toggleTag(tag: TagModel): void {
    const others = this.selectedTags.filter(
      (selected) =>
        !selected.equals(tag) && (tag.category === TagCategory.custom || selected.category !== tag.category),
    );
    this.selectedTags = this.isSelected(tag) ? others : [...others, tag];
  }

  clearMastery(): void {
    this.selectedTags = this.selectedTags.filter((tag) => tag.category !== TagCategory.mastery);
  }

  /** For tags that no longer exist: nobody could see why the list stays empty. */
  dropTags(isGone: (tag: TagModel) => boolean): void {
    if (this.selectedTags.some(isGone)) this.selectedTags = this.selectedTags.filter((tag) => !isGone(tag));
  }

  setKeywords(keywords: readonly string[]): void {
    this.selectedKeywords = keywords;
  }

  toggleKeyword(keyword: string): void {
    const others = this.selectedKeywords.filter((selected) => selected !== keyword);
    this.selectedKeywords = others.length < this.selectedKeywords.length ? others : [...others, keyword];
  }

  toggleArchiveMode(): void {
    this.isArchiveMode = !this.isArchiveMode;
  }

  toggleFavorites(): void {
    this.showFavoritesOnly = !this.showFavoritesOnly;
  }

  setGroup(group: NoteGroup | null): void {
    this.selectedGroup = group;
  }

  clear(): void {
    this.selectedTags = [];
    this.selectedKeywords = [];
    this.isArchiveMode = false;
    this.showFavoritesOnly = false;
    this.selectedGroup = null;
  }
}
