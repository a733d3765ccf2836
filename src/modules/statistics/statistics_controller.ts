import { makeAutoObservable, observableRef, reaction, runInAction } from 'mobx';
import { merge } from 'rxjs';
import { Cleanups } from '@/base/cleanups';
import { log } from '@/base/log';
import { sharedRuns } from '@/base/shared_runs';
import { monthAndDay, yearAndMonth } from '@/base/time_texts';
import { registry } from '@/core/registry';
import { today } from '@/core/today';
import { FocusLogProvider } from '@/data/focus/focus_log_provider';
import { NoteProvider } from '@/data/note/note_provider';
import { FlashcardProvider } from '@/data/supplement/flashcard_provider';
import { MistakeBookProvider } from '@/data/supplement/mistake_book_provider';
import { defaultSubjectName } from '@/models/tag_model';
import { type DayMinutes, type FocusFigures, focusFigures, type ModeCounts } from './focus_figures';
import {
  DayOption,
  optionNames,
  type Period,
  type PeriodOption,
  periodAgo,
  periodOf,
  periodOptions,
  TimeRange,
} from './period';

/** By the name of their subject, in the order in which a list of them would meet the subjects. */
export type SubjectCounts = ReadonlyMap<string, number>;

interface Figures {
  readonly focus: FocusFigures;
  readonly notes: SubjectCounts;
  readonly flashcards: SubjectCounts;
  readonly mistakes: SubjectCounts;
}

/** The period that the student looks at, and what they did in it. It outlives its pages, which share it. */
export class StatisticsController {
  static readonly lives = 'always';
  selectedTimeRange = TimeRange.day;
  /** One of the range's options. A period of the student's own choice goes before it. */
  selectedOption: PeriodOption = DayOption.today;
  isCustomRange = false;
  isLoading = true;
  /** Some figures could not be read, and may be missing or old. */
  hasFailed = false;
  private _period = periodAgo(TimeRange.day, 0);
  private _figures = noFigures(this._period);
  /** Grows with each write that may have changed the figures. */
  private _writes = 0;
  #readWrites = 0;
  /** Of several loads only the newest counts. */
  #newestLoad = 0;
  readonly #catchUp = sharedRuns(async () => {
    if (this.#readWrites < this._writes) await this._read();
  });
  readonly #cleanups = new Cleanups();
  readonly #focusLogs = registry.find(FocusLogProvider);
  readonly #notes = registry.find(NoteProvider);
  readonly #flashcards = registry.find(FlashcardProvider);
  readonly #mistakes = registry.find(MistakeBookProvider);

  constructor() {
    makeAutoObservable<this, '_period' | '_figures'>(
      this,
      { _period: observableRef, _figures: observableRef },
      { autoBind: true },
    );
  }

  /** After midnight "今天" means another day. */
  onInit(): void {
    const stores = [this.#focusLogs, this.#notes, this.#flashcards, this.#mistakes];
    this.#cleanups.add(merge(...stores.map((store) => store.writtenIds)).subscribe(this._onWritten));
    const onNewDay = reaction(
      () => today.key,
      () => void this.refreshPage(),
    );
    this.#cleanups.add(onNewDay);
  }

  onClose(): void {
    this.#cleanups.run();
  }

  // --- The period

  get startDate(): Date {
    return this._period.start;
  }

  get endDate(): Date {
    return this._period.end;
  }

  /** The first day that the student picked; null while an option decides. */
  get customStartDate(): Date | null {
    return this.isCustomRange ? this._period.start : null;
  }

  /** Begins with the range's first option, also when the range stays the same. */
  setTimeRange(range: TimeRange): void {
    this.selectedTimeRange = range;
    this.selectOption(periodOptions[range][0]!);
  }

  /** One of the current range's options. Ends a period of the student's own choice. */
  selectOption(option: PeriodOption): void {
    this.selectedOption = option;
    this.isCustomRange = false;
    void this.refreshPage();
  }

  /** Both days included. */
  setCustomDateRange(first: Date, last: Date): void {
    this.isCustomRange = true;
    this._setPeriod(periodOf(first, last));
    void this.loadAllData();
  }

  getDateRangeText(): string {
    const { start, end } = this._period;
    const days = `${monthAndDay(start)} - ${monthAndDay(end)}`;
    if (this.isCustomRange) return days;
    const texts = {
      [TimeRange.day]: monthAndDay(start),
      [TimeRange.week]: days,
      [TimeRange.month]: yearAndMonth(start),
    };
    return `${optionNames[this.selectedOption]} (${texts[this.selectedTimeRange]})`;
  }

  // --- The figures

  get totalFocusMinutes(): number {
    return this._figures.focus.minutes;
  }

  get focusCount(): number {
    return this._figures.focus.count;
  }

  get focusMode(): ModeCounts {
    return this._figures.focus.focusMode;
  }

  get disturbMode(): ModeCounts {
    return this._figures.focus.disturbMode;
  }

  get completedSessions(): number {
    return this.focusMode.completed + this.disturbMode.completed;
  }

  get interruptedSessions(): number {
    return this.focusMode.canceled + this.disturbMode.canceled;
  }

  /** Of the sessions that have ended, in per cent. */
  get completionRate(): number {
    const ended = this.completedSessions + this.interruptedSessions;
    return ended === 0 ? 0 : (this.completedSessions / ended) * 100;
  }

  /** One for each day of the period. */
  get focusTrendData(): readonly DayMinutes[] {
    return this._figures.focus.trend;
  }

  get notesBySubject(): SubjectCounts {
    return this._figures.notes;
  }

  get totalNotes(): number {
    return total(this.notesBySubject);
  }

  get flashcardsBySubject(): SubjectCounts {
    return this._figures.flashcards;
  }

  get totalFlashcards(): number {
    return total(this.flashcardsBySubject);
  }

  get mistakesBySubject(): SubjectCounts {
    return this._figures.mistakes;
  }

  get totalMistakes(): number {
    return total(this.mistakesBySubject);
  }

  /** "2小时 15分钟" */
  getFormattedFocusTime(): string {
    const [hours, minutes] = [Math.trunc(this.totalFocusMinutes / 60), this.totalFocusMinutes % 60];
    if (hours === 0) return `${minutes}分钟`;
    return minutes === 0 ? `${hours}小时` : `${hours}小时 ${minutes}分钟`;
  }

  // --- Loading

  /** Reads all figures for the period as it is now: on entering the screen, and when the student pulls the page down. */
  async refreshPage(): Promise<void> {
    if (!this.isCustomRange) {
      const range = this.selectedTimeRange;
      this._setPeriod(periodAgo(range, periodOptions[range].indexOf(this.selectedOption)));
    }
    await this.loadAllData();
  }

  async loadAllData(): Promise<void> {
    this.isLoading = true;
    await this._read();
  }

  /** Reads what has changed, whenever the figures are seen, until the returned function is called. */
  catchUpWhile(isSeen: () => boolean): () => void {
    const writes = () => (isSeen() ? this._writes : null);
    return reaction(writes, (seen) => seen !== null && void this.#catchUp(), { fireImmediately: true });
  }

  private _onWritten(): void {
    this._writes++;
  }

  /** What can't be read stays as it was. */
  private async _read(): Promise<void> {
    const load = ++this.#newestLoad;
    this.#readWrites = this._writes;
    const period = this._period;
    const { start, end } = period;
    const [logs, notes, flashcards, mistakes] = await Promise.all([
      unlessFailed('加载专注数据失败: ', this.#focusLogs.getLogsInRange(start, end)),
      unlessFailed('加载笔记数据失败: ', this.#notes.countNotesBySubject(start, end)),
      unlessFailed('加载题卡数据失败: ', this.#flashcards.countFlashcardsBySubject(start, end)),
      unlessFailed('加载错题数据失败: ', this.#mistakes.countMistakesBySubject(start, end)),
    ]);
    if (load !== this.#newestLoad) return;
    runInAction(() => {
      const before = this._figures;
      this._figures = {
        focus: logs ? focusFigures(logs, period) : before.focus,
        notes: notes ? named(notes) : before.notes,
        flashcards: flashcards ? named(flashcards) : before.flashcards,
        mistakes: mistakes ? named(mistakes) : before.mistakes,
      };
      this.isLoading = false;
      this.hasFailed = !(logs && notes && flashcards && mistakes);
    });
  }

  /** The figures of another period would stand below the wrong name if the new ones can't be read. */
  private _setPeriod(period: Period): void {
    const isSame = +period.start === +this._period.start && +period.end === +this._period.end;
    if (!isSame) this._figures = noFigures(period);
    this._period = period;
  }
}

const noFigures = (period: Period): Figures => ({
  focus: focusFigures([], period),
  notes: new Map(),
  flashcards: new Map(),
  mistakes: new Map(),
});

const total = (counts: SubjectCounts) => [...counts.values()].reduce((sum, count) => sum + count, 0);

/** What has no subject counts with the notes that nobody could give one. */
function named(counts: ReadonlyMap<string | null, number>): SubjectCounts {
  const sums = new Map<string, number>();
  for (const [subject, count] of counts) {
    const name = subject ?? defaultSubjectName;
    sums.set(name, (sums.get(name) ?? 0) + count);
  }
  return sums;
}

async function unlessFailed<T>(failure: string, reading: Promise<T>): Promise<T | null> {
  try {
    return await reading;
  } catch (error) {
    log(failure, error);
    return null;
  }
}
