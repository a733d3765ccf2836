/*
 * Describes a tag on a note and converts it between maps and objects, next to the fixed names for
 * subjects and mastery levels. fromMap accepts several spellings of category and is_system, which
 * categoryOf and isTrue bring to one form. toMap and toJson write the category as a number, the
 * flag as 1 or 0 and times through localIso; they differ in how they treat what is not set.
 */
import { localIso } from '@/base/clock';
import { indexOfMember, optional, readInteger, readText, readTime, type ValueMap } from './map_values';

/**
 * The order matters: categories are written by index, and categoryOf reads 1 as subject and 2 as
 * mastery. Moving a member or putting one in between would give stored numbers another meaning.
 */
export enum TagCategory {
  custom = 'custom',
  subject = 'subject',
  mastery = 'mastery',
}

export const subjectNames = [
  '语文',
  '数学',
  '英语',
  '科学',
  '物理',
  '化学',
  '生物',
  '政治',
  '历史',
  '地理',
  '其它',
] as const;
export const masteryNames = ['不懂', '需加强', '已掌握'] as const;
/** A finished note without a subject gets this one. */
export const defaultSubjectName = '其它';

export interface TagFields {
  id?: number | null;
  name: string;
  category: TagCategory;
  createdAt?: Date | null;
  updatedAt?: Date | null;
  isSystem?: boolean;
}

export class TagModel {
  readonly id: number | null;
  readonly name: string;
  readonly category: TagCategory;
  readonly createdAt: Date | null;
  readonly updatedAt: Date | null;
  readonly isSystem: boolean;

  constructor(fields: TagFields) {
    this.id = fields.id ?? null;
    this.name = fields.name;
    this.category = fields.category;
    this.createdAt = fields.createdAt ?? null;
    this.updatedAt = fields.updatedAt ?? null;
    this.isSystem = fields.isSystem ?? false;
  }

  /**
   * A name is required. A missing or unknown category makes a custom tag, and a missing is_system
   * one that isn't a system tag.
   */
  static fromMap(map: ValueMap): TagModel {
    return new TagModel({
      id: optional(map, 'id', readInteger),
      name: readText(map, 'name'),
      category: categoryOf(map.category),
      createdAt: optional(map, 'created_at', readTime),
      updatedAt: optional(map, 'updated_at', readTime),
      isSystem: isTrue(map.is_system),
    });
  }

  /** The row to store: what is not set is left out. */
  toMap() {
    return {
      ...(this.id !== null && { id: this.id }),
      name: this.name,
      category: indexOfMember(TagCategory, this.category),
      is_system: this.isSystem ? 1 : 0,
      ...(this.createdAt && { created_at: localIso(this.createdAt) }),
      ...(this.updatedAt && { updated_at: localIso(this.updatedAt) }),
    };
  }

  /**
   * Unlike toMap, this keeps every key and writes null for an id or a time that is not set.
   */
  toJson() {
    return {
      id: this.id,
      name: this.name,
      category: indexOfMember(TagCategory, this.category),
      created_at: this.createdAt && localIso(this.createdAt),
      updated_at: this.updatedAt && localIso(this.updatedAt),
      is_system: this.isSystem ? 1 : 0,
    };
  }

  /**
   * An id or time given as null or undefined is cleared, since the constructor turns both into
   * null; a key left out keeps its value.
   */
  copyWith(changes: Pick<TagFields, 'id' | 'createdAt' | 'updatedAt'>): TagModel {
    return new TagModel({ ...this, ...changes });
  }

  /** Tags are the same when id and name are; the category may have changed since. */
  equals(other: TagModel | null | undefined): boolean {
    // For a missing other, other?.id is undefined, which equals neither a number nor null, so the
    // name is not read. Two tags without an id are equal when their names are.
    return other?.id === this.id && other.name === this.name;
  }

  toString(): string {
    return `Tag(id: ${this.id}, name: ${this.name}, category: TagCategory.${this.category})`;
  }
}

/**
 * Words count in any case, so 'Subject' gives subject. Numbers have to be numbers: 2 gives
 * mastery, but the text '2' gives custom.
 */
function categoryOf(value: unknown): TagCategory {
  const key = typeof value === 'string' ? value.toLowerCase() : value;
  if (key === 1 || key === 'subject') return TagCategory.subject;
  if (key === 2 || key === 'mastery') return TagCategory.mastery;
  return TagCategory.custom;
}

function isTrue(value: unknown): boolean {
  return value === true || value === 1 || (typeof value === 'string' && /^(true|1)$/i.test(value));
}
