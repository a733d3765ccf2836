/*
 * Holds a countdown as a record whose changes make copies, and converts it to and from a database
 * row. The stored date and the date counted to are two things: the getters ask `CalendarService`
 * for the current occurrence at each read, so their results move with the clock while the record
 * stays the same. A new date goes through `copyWith` and then `withYearlyMetadata`, which must see
 * the new values. Reading a row falls back for unknown kinds and broken reminders, but throws for
 * an unreadable title or target date.
 */
import { clock, daysBetween, localIso } from '@/base/clock';
import { log } from '@/base/log';
import { cutSigns } from '@/base/text';
import { nearDate } from '@/base/time_texts';
import { CalendarService } from './calendar_service';
import { CalendarType, CountdownType, EmotionalCategory, typeLooks } from './countdown_type';
import { optional, readInteger, readText, readTime, type ValueMap } from './map_values';
import { ReminderModel } from './reminder_model';

/**
 * What is optional here gets its default in the constructor, so new records may leave it out.
 */
export interface CountdownFields {
  id: string;
  title: string;
  targetDate: Date;
  type: CountdownType;
  emotionalCategory: EmotionalCategory;
  priority: number;
  isCompleted?: boolean;
  isPinned?: boolean;
  widgetEnabled?: boolean;
  aiEnabled?: boolean;
  notificationEnabled?: boolean;
  createdAt?: Date;
  updatedAt?: Date;
  completedAt?: Date | null;
  archivedAt?: Date | null;
  completionNote?: string | null;
  description?: string | null;
  customColor?: string | null;
  metadata?: ValueMap | null;
  reminders?: readonly ReminderModel[] | null;
  isRecurring?: boolean;
  calendarType?: CalendarType;
}

/**
 * What `copyWith` may change; the id, the type and the time of creation stay those of the record.
 */
type Changes = Pick<
  CountdownFields,
  'title' | 'targetDate' | 'reminders' | 'isRecurring' | 'calendarType' | 'metadata' | 'isPinned' | 'updatedAt'
>;

/** A day that the student waits for. */
export class CountdownModel {
  readonly id: string;
  readonly title: string;
  /** Of a yearly countdown, one occurrence; it may be over. */
  readonly targetDate: Date;
  readonly type: CountdownType;
  readonly emotionalCategory: EmotionalCategory;
  /** More is more important. */
  readonly priority: number;
  readonly isCompleted: boolean;
  readonly isPinned: boolean;
  readonly widgetEnabled: boolean;
  readonly aiEnabled: boolean;
  readonly notificationEnabled: boolean;
  readonly createdAt: Date;
  readonly updatedAt: Date;
  readonly completedAt: Date | null;
  readonly archivedAt: Date | null;
  readonly completionNote: string | null;
  readonly description: string | null;
  /** "#10B981", in place of the colour of the type. */
  readonly customColor: string | null;
  /** "emoji" and "holidayName" of a chosen holiday, and what `CalendarService` knows a yearly day by. */
  readonly metadata: ValueMap | null;
  readonly reminders: readonly ReminderModel[] | null;
  readonly isRecurring: boolean;
  readonly calendarType: CalendarType;

  constructor(fields: CountdownFields) {
    this.id = fields.id;
    this.title = fields.title;
    this.targetDate = fields.targetDate;
    this.type = fields.type;
    this.emotionalCategory = fields.emotionalCategory;
    this.priority = fields.priority;
    this.isCompleted = fields.isCompleted ?? false;
    this.isPinned = fields.isPinned ?? false;
    this.widgetEnabled = fields.widgetEnabled ?? false;
    // On unless told otherwise, unlike the flags above; `??` keeps an explicit false.
    this.aiEnabled = fields.aiEnabled ?? true;
    this.notificationEnabled = fields.notificationEnabled ?? true;
    this.createdAt = fields.createdAt ?? clock.now();
    // Reads `this.createdAt` and so must come after it. A new record gets two equal times instead
    // of two readings of the clock.
    this.updatedAt = fields.updatedAt ?? this.createdAt;
    this.completedAt = fields.completedAt ?? null;
    this.archivedAt = fields.archivedAt ?? null;
    this.completionNote = fields.completionNote ?? null;
    this.description = fields.description ?? null;
    this.customColor = fields.customColor ?? null;
    this.metadata = fields.metadata ?? null;
    this.reminders = fields.reminders ?? null;
    this.isRecurring = fields.isRecurring ?? false;
    this.calendarType = fields.calendarType ?? CalendarType.gregorian;
  }

  /**
   * A flag is set only if its column holds the number 1, so a row without "ai_enabled" gives false
   * and not the constructor's default of true. Columns that may be null go through `optional`.
   */
  static fromMap(map: ValueMap): CountdownModel {
    return new CountdownModel({
      id: readText(map, 'id'),
      title: readText(map, 'title'),
      targetDate: readTime(map, 'target_date'),
      type: memberOr(CountdownType.custom, CountdownType, map.countdown_type),
      emotionalCategory: memberOr(EmotionalCategory.planning, EmotionalCategory, map.emotional_category),
      priority: readInteger(map, 'priority'),
      isCompleted: map.is_completed === 1,
      isPinned: map.is_pinned === 1,
      widgetEnabled: map.widget_enabled === 1,
      aiEnabled: map.ai_enabled === 1,
      notificationEnabled: map.notification_enabled === 1,
      createdAt: readTime(map, 'created_at'),
      updatedAt: readTime(map, 'updated_at'),
      completedAt: optional(map, 'completed_at', readTime),
      archivedAt: optional(map, 'archived_at', readTime),
      completionNote: optional(map, 'completion_note', readText),
      description: optional(map, 'description', readText),
      customColor: optional(map, 'custom_color', readText),
      metadata: optional(map, 'metadata', readObject),
      reminders: optional(map, 'reminders', readReminders),
      isRecurring: map.is_recurring === 1,
      calendarType: memberOr(CalendarType.gregorian, CalendarType, map.calendar_type),
    });
  }

  toMap() {
    // Flags become 0 or 1, dates local ISO text, and metadata and reminders JSON. `&&` lets null
    // through, which `JSON.stringify` would turn into the text "null". An empty list of reminders
    // is written as "[]", not as null.
    return {
      id: this.id,
      title: this.title,
      target_date: localIso(this.targetDate),
      countdown_type: this.type as string,
      emotional_category: this.emotionalCategory as string,
      priority: this.priority,
      is_completed: Number(this.isCompleted),
      is_pinned: Number(this.isPinned),
      widget_enabled: Number(this.widgetEnabled),
      ai_enabled: Number(this.aiEnabled),
      notification_enabled: Number(this.notificationEnabled),
      created_at: localIso(this.createdAt),
      updated_at: localIso(this.updatedAt),
      completed_at: this.completedAt && localIso(this.completedAt),
      archived_at: this.archivedAt && localIso(this.archivedAt),
      completion_note: this.completionNote,
      description: this.description,
      custom_color: this.customColor,
      metadata: this.metadata && JSON.stringify(this.metadata),
      reminders: this.reminders && JSON.stringify(this.reminders),
      is_recurring: Number(this.isRecurring),
      calendar_type: this.calendarType as string,
    };
  }

  copyWith(changes: Partial<Changes>): CountdownModel {
    // A key left out keeps its value, but one given as undefined overwrites it, and the
    // constructor then puts in its default: `isPinned: undefined` unpins. Null clears reminders or
    // metadata. `updatedAt` stays as it was unless given, and the metadata isn't worked out again
    // here.
    return new CountdownModel({ ...this, ...changes });
  }

  /** As it is to be stored: a yearly countdown whose date was chosen anew comes round by that date. */
  withYearlyMetadata(): CountdownModel {
    // Works from the date, calendar and metadata of this record, so it belongs after the
    // `copyWith` that changes them. A Mother's Day moved to 1 October ends up with month 10 and
    // day 1, without the holiday's name.
    return this.copyWith({ metadata: CalendarService.updateYearlyMetadata(this) });
  }

  /** The date that it counts to today. */
  get actualTargetDate(): Date {
    // A yearly 10 March 2024 gives that date through the day itself and 10 March 2025 from the
    // next midnight, while `targetDate` stays unchanged.
    return CalendarService.calculateTargetDate(this);
  }

  /** 0 on the day itself, below zero after it. Whoever shows it reads `today.key`, too. */
  get daysRemaining(): number {
    // Counts calendar days, not spans of 24 hours: from 23:59 to 9:00 the next morning is 1.
    return daysBetween(clock.now(), this.actualTargetDate);
  }

  get isExpired(): boolean {
    // A completed countdown never expires, and the day itself still counts as 0. A yearly one
    // moves on to its next date instead of falling below zero.
    return !this.isCompleted && this.daysRemaining < 0;
  }

  /** "3月5日", or "2027年3月5日" in another year. */
  get formattedTargetDate(): string {
    return nearDate(this.actualTargetDate);
  }

  getCategoryColor(): string {
    // Takes exactly six hex digits after "#"; "#red" gets the colour of the type. Null is tested
    // as '', which never matches, so the `!` holds.
    return /^#[\da-f]{6}$/i.test(this.customColor ?? '') ? this.customColor! : typeLooks[this.type].color;
  }

  toString(): string {
    return `CountdownModel(id: ${this.id}, title: ${this.title}, targetDate: ${localIso(this.targetDate)}, type: ${this.type})`;
  }
}

/** For messages and questions: a long one would fill the screen. */
export const shortTitle = ({ title }: { title: string }) => cutSigns(title.trim(), 30, '...');

/** Rows of other versions may know more members. */
function memberOr<T extends string>(otherwise: T, members: Record<string, T>, value: unknown): T {
  // Compares the values of the enum, not its keys, so null finds nothing. A type of "graduation"
  // becomes `custom`, and storing the record again writes that fallback into the row.
  return Object.values(members).find((member) => member === value) ?? otherwise;
}

function readObject(map: ValueMap, key: string): ValueMap {
  // Text that is no JSON throws here already, with the parser's own error.
  const value: unknown = JSON.parse(readText(map, key));
  // `typeof` says "object" for null and for lists, too, so each needs its own test: "null" and
  // "[]" are both refused.
  if (typeof value !== 'object' || value === null || Array.isArray(value))
    throw new TypeError(`"${key}" must be an object`);
  return value as ValueMap;
}

/** Without its reminders a countdown is still worth showing. */
function readReminders(map: ValueMap, key: string): ReminderModel[] | null {
  try {
    // One reminder that can't be read drops the whole list: an entry with "daysBefore" but no
    // "time" gives null for all of them. JSON that is no list has no `map` method and ends in the
    // catch as well.
    return (JSON.parse(readText(map, key)) as ValueMap[]).map(ReminderModel.fromJson);
  } catch (error) {
    log('⚠️ 解析提醒数据失败: ', error);
    // From here on this looks like a countdown without reminders, so the log is the one trace of
    // the failure.
    return null;
  }
}
