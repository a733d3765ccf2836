import { makeAutoObservable, observableRef } from 'mobx';
import { clock, dayKey, startOfDay } from '@/base/clock';
import { joinLists } from '@/base/join_lists';
import { visibleText } from '@/base/text';
import { carryOver, Draft, type Joins } from '@/core/drafts';
import type { PageHandle } from '@/core/navigator';
import { today } from '@/core/today';
import { CalendarService, type Holiday } from '@/models/calendar_service';
import { type CountdownFields, CountdownModel } from '@/models/countdown_model';
import { CalendarType, CountdownType } from '@/models/countdown_type';
import { ReminderModel } from '@/models/reminder_model';
import { type CountdownHomeController, draftOf } from '../countdown_home_controller';
import { tellIfSilent } from '../reminders/notification_check';
import { getDefaultReminders } from './default_reminders';
import { typeSettings } from './type_settings';

interface TypedCountdown {
  readonly title: string;
  /** "2027-06-07". This and the holiday are null until the student chooses another date than the page began with. */
  readonly day: string | null;
  readonly holiday: string | null;
  readonly isRecurring: boolean;
  readonly reminders: readonly ReturnType<ReminderModel['toJson']>[];
}

/** The wheels come to rest several times until the date is right. */
const pauseAfterDate = 800;

export interface CreateArguments {
  readonly type: CountdownType;
  /** The one to edit; without it a new one is made. */
  readonly countdown?: CountdownModel;
}

/** The page answers with the id of what it has stored. */
export type CreatePageHandle = PageHandle<string, CreateArguments>;

/** Reminders can be changed elsewhere while the form is left unsaved. */
const joins: Joins<TypedCountdown> = {
  reminders: (own, before, now) => joinLists(own, before, now, (reminder) => JSON.stringify(reminder)),
};

export const draftNameOf = ({ type, countdown }: CreateArguments) => draftOf(countdown?.id ?? `new-${type}`);

/** A countdown while it is made or changed. What was typed outlives the page until it is saved or thrown away. */
export class CountdownForm {
  typed: TypedCountdown;
  readonly draft: Draft<TypedCountdown>;
  readonly type: CountdownType;
  /** The one that is edited, as it was when the page opened. */
  readonly countdown: CountdownModel | null;
  readonly #home: CountdownHomeController;
  /** What a new one begins with. It stays after midnight: the student has seen it. */
  readonly #firstDate = startOfDay(clock.now(), 1);
  /** Of the one that is edited, or was made a moment ago. */
  #id: string | null;
  #isSaved = false;
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor(given: CreateArguments, home: CountdownHomeController) {
    const { type, countdown } = given;
    this.type = type;
    this.#id = countdown?.id ?? null;
    this.countdown = countdown ?? null;
    this.#home = home;
    // A holiday is still to be chosen.
    const ofFirstDate = type === CountdownType.holiday ? [] : remindersOf(this.#firstDate);
    const stored = {
      title: countdown?.title ?? '',
      day: null,
      holiday: null,
      isRecurring: countdown?.isRecurring ?? typeSettings[type].isYearly,
      reminders: countdown ? asTyped(countdown.reminders) : ofFirstDate,
    };
    this.draft = new Draft<TypedCountdown>(draftNameOf(given), stored, joins);
    this.typed = this.draft.initial;
    makeAutoObservable(this, { typed: observableRef, draft: false, type: false, countdown: false }, { autoBind: true });
  }

  onClose(): void {
    // The draft then has the reminders of its date.
    this._renewReminders();
  }

  get holidays(): readonly Holiday[] {
    void today.key;
    return CalendarService.getHolidays();
  }

  get chosenHoliday(): Holiday | null {
    return this.holidays.find(({ name }) => name === this.typed.holiday) ?? null;
  }

  /** Null while a new holiday is still to be chosen. */
  get targetDate(): Date | null {
    void today.key;
    if (this._chosenDate) return this._chosenDate;
    if (this.countdown) return this.countdown.actualTargetDate;
    if (this.type === CountdownType.holiday) return null;
    return isOver(this.#firstDate) ? startOfDay(clock.now(), 1) : this.#firstDate;
  }

  /** Today, or the day of an edited one that is over: that one is shown and stays until another is chosen. */
  get earliest(): Date {
    void today.key;
    const present = startOfDay(clock.now());
    const date = this.countdown?.actualTargetDate ?? present;
    return date < present ? startOfDay(date) : present;
  }

  get reminders(): readonly ReminderModel[] {
    return asStored(this.typed) ?? [];
  }

  get isSaving(): boolean {
    return this.draft.isSaving;
  }

  get canSave(): boolean {
    return visibleText(this.typed.title) !== '' && this.targetDate !== null && !this.isSaving;
  }

  /** Puts other fields in place of what was typed. */
  show(typed: TypedCountdown): void {
    this._forgetDate();
    this.typed = typed;
  }

  setTitle(title: string): void {
    this._change({ title });
  }

  setRecurring(isRecurring: boolean): void {
    this._change({ isRecurring });
  }

  /** The reminders follow a moment later: those of the new date take the place of all others. */
  setDay(date: Date): void {
    this._change({ day: dayKey(date), holiday: null });
    this._forgetDate();
    this.#timer = setTimeout(this._renewReminders, pauseAfterDate);
  }

  chooseHoliday({ name, calendarType, date }: Holiday): void {
    if (name === this.typed.holiday) return;
    const isRecurring = this.typed.isRecurring || calendarType === CalendarType.lunar;
    this._change({ title: name, day: null, holiday: name, isRecurring, reminders: remindersOf(date) });
  }

  addReminder(reminder: ReminderModel): void {
    this._change({ reminders: [...this.typed.reminders, reminder.toJson()] });
  }

  removeReminder(index: number): void {
    this._change({ reminders: this.typed.reminders.toSpliced(index, 1) });
  }

  /** Saves what the page shows. Gives its id; without one nothing is stored, and the student knows why. */
  async save(): Promise<string | null> {
    if (!this.canSave) return null;
    const read = () => {
      this._renewReminders();
      return this.typed;
    };
    if (!(await this.draft.save(read, this._store))) return null;
    // A wheel may still come to rest while the page closes.
    this.#isSaved = true;
    // They ring as soon as that is allowed, and hold nothing up until then.
    if (this.reminders.length > 0) void tellIfSilent();
    return this.#id;
  }

  private async _store(): Promise<boolean> {
    // Emptied while it was being stored.
    if (visibleText(this.typed.title) === '') return false;
    const id = await (this.#id === null ? this._create() : this._update(this.#id));
    if (id === null) return false;
    if (id !== this.#id) this.draft.moveTo(draftOf(id));
    this.#id = id;
    return true;
  }

  private async _update(id: string): Promise<string | null> {
    const { _fields: fields, typed } = this;
    const before = this.draft.stored;
    const change = (stored: CountdownModel) => {
      const now = { ...typed, reminders: asTyped(stored.reminders) };
      return stored.copyWith({ ...fields, reminders: asStored(carryOver(typed, before, now, joins)) });
    };
    const stored = await this.#home.updateCountdownWithNotifications(id, change, this.draft.name);
    return stored?.id ?? null;
  }

  private _create(): Promise<string | null> {
    const { mood, priority } = typeSettings[this.type];
    const now = clock.now();
    const id = String(now.getTime());
    // Already now: the application may end before the form hears that it is stored.
    this.draft.moveTo(draftOf(id));
    return this.#home.createCountdownWithNotifications(
      new CountdownModel({
        targetDate: this.targetDate!,
        ...this._fields,
        reminders: asStored(this.typed),
        id,
        type: this.type,
        emotionalCategory: mood,
        priority,
        createdAt: now,
      }),
      this.draft.name,
    );
  }

  /** A date that wasn't chosen anew is left out: what is stored may have moved on since. */
  private get _fields(): ChosenFields {
    const { chosenHoliday: holiday, _chosenDate: targetDate } = this;
    const { title, isRecurring } = this.typed;
    const fields = { title: visibleText(title), isRecurring };
    if (!targetDate) return fields;
    if (!holiday) return { ...fields, targetDate, metadata: null };
    const { name, emoji, calendarType } = holiday;
    return { ...fields, targetDate, calendarType, metadata: { holidayName: name, emoji } };
  }

  private get _chosenDate(): Date | null {
    void today.key;
    if (this.chosenHoliday) return this.chosenHoliday.date;
    const date = this.typed.day && new Date(`${this.typed.day}T00:00`);
    // What comes back after days may have passed meanwhile.
    return date && date >= this.earliest ? date : null;
  }

  private _renewReminders(): void {
    if (this.#timer === undefined) return;
    this._forgetDate();
    this._change({ reminders: remindersOf(this.targetDate!) });
  }

  private _forgetDate(): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
  }

  private _change(changes: Partial<TypedCountdown>): void {
    this.typed = { ...this.typed, ...changes };
    if (this.#isSaved) return;
    // A new one is worth keeping as soon as it has a title.
    this.draft.keep(() => (this.countdown || visibleText(this.typed.title) ? this.typed : this.draft.stored));
  }
}

const asTyped = (reminders: readonly ReminderModel[] | null) => (reminders ?? []).map((reminder) => reminder.toJson());
const asStored = ({ reminders }: TypedCountdown) =>
  reminders.length > 0 ? reminders.map(ReminderModel.fromJson) : null;
const remindersOf = (date: Date) => asTyped(getDefaultReminders(date));

const isOver = (date: Date) => date < startOfDay(clock.now());

type ChosenFields = Pick<CountdownFields, 'title' | 'isRecurring'> &
  Partial<Pick<CountdownFields, 'targetDate' | 'calendarType' | 'metadata'>>;
