import type { NoteModel } from '@/models/note_model';

const plainFields = [
  'title',
  'content',
  'summary',
  'format',
  'isPinned',
  'isFavorite',
  'isArchived',
  'isDraft',
  'sourceMessageId',
] as const;

/**
 * The new records, but the old one wherever the note is still the same: cards draw again only when their record is
 * another one, and what was computed for a record is kept with it.
 */
export function keepUnchanged(old: readonly NoteModel[], fresh: readonly NoteModel[]): NoteModel[] {
  const oldById = new Map(old.map((note) => [note.id, note]));
  return fresh.map((note) => {
    const before = oldById.get(note.id);
    return before && isSame(before, note) ? before : note;
  });
}

function isSame(a: NoteModel, b: NoteModel): boolean {
  return (
    a.updateTime.getTime() === b.updateTime.getTime() &&
    a.createTime.getTime() === b.createTime.getTime() &&
    plainFields.every((field) => a[field] === b[field]) &&
    areSame(a.keywords, b.keywords, (one, other) => one === other) &&
    areSame(a.tags, b.tags, (one, other) => one.equals(other) && one.category === other.category) &&
    a.attachmentRefs.length === b.attachmentRefs.length
  );
}

function areSame<T>(a: readonly T[], b: readonly T[], isEqual: (one: T, other: T) => boolean): boolean {
  return a.length === b.length && a.every((entry, index) => isEqual(entry, b[index]!));
}
