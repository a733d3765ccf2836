/*
 * Holds a group of notes as an unchanging value and converts it between database rows, JSON and
 * changed copies. Rows come in through `fromMap` and leave through `toMap`; `toJson` builds on the
 * latter, and each copy goes through the constructor, which fills in what is missing.
 */
import { clock, localIso } from '@/base/clock';
import { optional, readInteger, readText, readTime, type ValueMap } from './map_values';

export interface NoteGroupOptions {
  id?: string | null;
  description?: string | null;
  /** 32 bits: alpha, red, green, blue. */
  color?: number;
  icon?: string | null;
  createdAt?: Date;
  updatedAt?: Date;
  isDefault?: boolean;
  isDeleted?: boolean;
}

/** A named collection of notes. Without an id until it is stored. */
export class NoteGroup {
  readonly id: string | null;
  readonly name: string;
  readonly description: string | null;
  readonly color: number;
  readonly icon: string | null;
  readonly createdAt: Date;
  readonly updatedAt: Date;
  readonly isDefault: boolean;
  readonly isDeleted: boolean;

  constructor(name: string, options: NoteGroupOptions = {}) {
    this.name = name;
    this.id = options.id ?? null;
    this.description = options.description ?? null;
    // Opaque blue: alpha ff, red 19, green 76, blue d2.
    this.color = options.color ?? 0xff1976d2;
    this.icon = options.icon ?? null;
    this.createdAt = options.createdAt ?? clock.now();
    this.updatedAt = options.updatedAt ?? clock.now();
    this.isDefault = options.isDefault ?? false;
    this.isDeleted = options.isDeleted ?? false;
  }

  /**
   * A name and a colour are required. Missing times become undefined so that the constructor puts
   * in the current time, and a flag is set only by the number 1.
   */
  static fromMap(row: ValueMap): NoteGroup {
    return new NoteGroup(readText(row, 'name'), {
      id: optional(row, 'id', readText),
      description: optional(row, 'description', readText),
      color: readInteger(row, 'color'),
      icon: optional(row, 'icon', readText),
      createdAt: optional(row, 'created_at', readTime) ?? undefined,
      updatedAt: optional(row, 'updated_at', readTime) ?? undefined,
      isDefault: row.is_default === 1,
      isDeleted: row.is_deleted === 1,
    });
  }

  /**
   * Without an id the key is left out altogether, as spreading `false` adds nothing.
   */
  toMap(): Record<string, string | number | null> {
    return {
      ...(this.id !== null && { id: this.id }),
      name: this.name,
      description: this.description,
      color: this.color,
      icon: this.icon,
      created_at: localIso(this.createdAt),
      updated_at: localIso(this.updatedAt),
      is_default: this.isDefault ? 1 : 0,
      is_deleted: this.isDeleted ? 1 : 0,
    };
  }

  /**
   * The later keys override those of the row: the id is present even when null, and the flags are
   * booleans instead of 0 and 1.
   */
  toJson() {
    return { ...this.toMap(), id: this.id, is_default: this.isDefault, is_deleted: this.isDeleted };
  }

  /**
   * `updatedAt` stays as it was unless it is given, so a caller who renames a group must pass the
   * new time.
   */
  copyWith(changes: { id?: string; name?: string; updatedAt?: Date }): NoteGroup {
    return new NoteGroup(changes.name ?? this.name, {
      ...this,
      id: changes.id ?? this.id,
      updatedAt: changes.updatedAt ?? this.updatedAt,
    });
  }

  /**
   * Only the id counts, so a renamed copy still equals its source.
   */
  equals(other: NoteGroup): boolean {
    return this.id === other.id;
  }
}

export interface NoteGroupWithStats {
  readonly group: NoteGroup;
  readonly noteCount: number;
  /** When a note was last added. */
  readonly lastActivityTime: Date | null;
}
