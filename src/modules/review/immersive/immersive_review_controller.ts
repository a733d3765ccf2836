import { makeAutoObservable, observableRef, reaction, runInAction } from 'mobx';
import { Cleanups } from '@/base/cleanups';
import { log } from '@/base/log';
import { EventService, ReviewProgressEvent } from '@/core/event_service';
import { navigator, type PageHandle } from '@/core/navigator';
import { registry } from '@/core/registry';
import { NoteProvider } from '@/data/note/note_provider';
import { FlashcardProvider } from '@/data/supplement/flashcard_provider';
import { NoteSupplementProvider } from '@/data/supplement/note_supplement_provider';
import { InspirationCategory, InspirationModel } from '@/models/inspiration_model';
import type { MasteryLevel } from '@/models/memory_health';
import type { NoteModel } from '@/models/note_model';
import { AppLifecycle } from '@/platform/app_lifecycle';
import { Preferences } from '@/platform/preferences';
import { ReviewController } from '../review_controller';

/** One note, which all others due follow, or the notes of a group. */
export type ImmersiveReviewArguments = { noteId: number } | { noteIds: readonly number[] };

const fontSizeKey = 'immersive_review_font_size';
const visitsKey = 'immersive_review_visit_count';
const smallestFont = 12;
const largestFont = 32;
const interactionCheck = 15_000;
const firstNotes = 3;

/** One running review: its notes, one after the other, and how they are shown. It ends with its page. */
export class ImmersiveReviewController {
  immersiveNotes: readonly NoteModel[] = [];
  /** The place of the note on screen. It stays on screen when notes come or go before it. */
  currentImmersiveIndex = 0;
  /** Not all notes are there yet. */
  isLoading = true;
  hasFailed = false;
  showBottomMenu = false;
  /** Of the titles. */
  fontSize: number;
  /** Whether the note on screen has saved flashcards. */
  noteHasFlashcards = false;
  /** The notes were chosen by whoever opened the review. */
  readonly isSpecifiedNoteList: boolean;
  readonly reviewController = registry.find(ReviewController);
  readonly #preferences = registry.find(Preferences);
  readonly #lifecycle = registry.find(AppLifecycle);
  readonly #notes = registry.find(NoteProvider);
  readonly #cards = registry.find(FlashcardProvider);
  readonly #cleanups = new Cleanups();
  readonly #page: PageHandle;
  readonly #arguments: ImmersiveReviewArguments | undefined;
  #menuTimer: ReturnType<typeof setTimeout> | undefined;
  #endCards = () => {};

  constructor(page: PageHandle, given?: ImmersiveReviewArguments) {
    this.#page = page;
    this.#arguments = given;
    this.isSpecifiedNoteList = given !== undefined && 'noteIds' in given;
    this.fontSize = this.#preferences.getNumber(fontSizeKey) ?? 20;
    makeAutoObservable(
      this,
      { immersiveNotes: observableRef, isSpecifiedNoteList: false, reviewController: false },
      { autoBind: true },
    );
  }

  async onInit(): Promise<void> {
    this._greet();
    const { handleNoteChange, recordUserInteraction } = this.reviewController.reviewService;
    this.#cleanups.add(reaction(() => this._readNoteId, handleNoteChange));
    this.#cleanups.add(reaction(() => this.currentNote?.id, this._followFlashcards));
    this.#cleanups.add(this.#notes.writtenIds.subscribe(this._onNoteWritten));
    const timer = setInterval(recordUserInteraction, interactionCheck);
    this.#cleanups.add(() => clearInterval(timer));
    await this.loadImmersiveNotes();
  }

  onClose(): void {
    this.#cleanups.run();
    this.#endCards();
    clearTimeout(this.#menuTimer);
    // The page may be gone for a moment already, and another review open.
    if (navigator.openPages('/review_immersive').length === 0) {
      this.reviewController.reviewService.resetAllTimeTrackers();
    }
  }

  get isOpen(): boolean {
    return this.#page.isOpen;
  }

  // --- The notes

  get currentNote(): NoteModel | null {
    return this.immersiveNotes[this.currentImmersiveIndex] ?? null;
  }

  /** The first notes are there at once; reading hundreds takes a moment. */
  async loadImmersiveNotes(): Promise<void> {
    this.isLoading = true;
    this.hasFailed = false;
    try {
      if (!(await this.reviewController.reviewService.load())) throw new Error('The reviews could not be read');
      const noteIds = this._findNoteIds();
      const first = await this.reviewController.loadNotes(noteIds.slice(0, firstNotes));
      const given = this.#arguments;
      if (given && 'noteId' in given && first[0]?.id !== given.noteId) return;
      this._showNotes(first);
      const others = await this.reviewController.loadNotes(noteIds.slice(firstNotes));
      this._showNotes([...this.immersiveNotes, ...others]);
      if (this.immersiveNotes.length === 0 && this.isSpecifiedNoteList) {
        navigator.snackbar('提示', '没有找到可复习的笔记', { position: 'bottom', duration: 2000 });
      }
    } catch (error) {
      log('❌ 加载复习笔记失败: ', error);
      runInAction(() => {
        this.hasFailed = true;
      });
      // Without any note the page itself says so.
      if (this.immersiveNotes.length > 0) {
        navigator.snackbar('出错了', '加载笔记失败，请重试', { position: 'bottom', duration: 2000, tone: 'error' });
      }
    } finally {
      runInAction(() => {
        this.isLoading = false;
      });
    }
  }

  switchToNote(index: number): void {
    if (index >= 0 && index < this.immersiveNotes.length) this.currentImmersiveIndex = index;
  }

  isNoteReviewCompleted(note: NoteModel): boolean {
    return this.reviewController.reviewService.isReviewedToday(note.id!);
  }

  /** The notes of this review that were reviewed today. */
  get reviewedNotes(): readonly NoteModel[] {
    return this.immersiveNotes.filter(this.isNoteReviewCompleted);
  }

  /**
   * Rates the note, goes on to the next one, and ends the review after the last one. A student who has turned to another
   * note meanwhile stays there. Answers whether the rating is stored.
   */
  async completeImmersiveReview(note: NoteModel, level: MasteryLevel): Promise<boolean> {
    const isStored = await this.reviewController.completeReview(note.id!, level);
    registry.find(EventService).emit(new ReviewProgressEvent(this.reviewedNotes.map(({ id }) => String(id))));
    if (this.currentNote?.id === note.id) {
      const isLast = this.currentImmersiveIndex === this.immersiveNotes.length - 1;
      if (isLast && !this.isLoading) this.#page.close();
      else this.switchToNote(this.currentImmersiveIndex + 1);
    }
    return isStored;
  }

  /** Keeps a thought about the note on screen. Answers whether it is stored. */
  async saveThought(content: string): Promise<boolean> {
    const noteId = this.currentNote?.id;
    if (!noteId || !content) return false;
    const thought = new InspirationModel({ category: InspirationCategory.noteIdea, noteId, content });
    return (await registry.find(NoteSupplementProvider).saveInspiration(thought)) !== null;
  }

  // --- How they are shown

  toggleBottomMenu(): void {
    clearTimeout(this.#menuTimer);
    this.showBottomMenu = !this.showBottomMenu;
  }

  increaseFontSize(): void {
    this._setFontSize(this.fontSize + 2);
  }

  decreaseFontSize(): void {
    this._setFontSize(this.fontSize - 2);
  }

  private _setFontSize(size: number): void {
    this.fontSize = Math.min(largestFont, Math.max(smallestFont, size));
    this.#preferences.setNumber(fontSizeKey, this.fontSize);
  }

  /** A student who comes for the first few times sees for a moment that there is a menu. */
  private _greet(): void {
    const visits = (this.#preferences.getNumber(visitsKey) ?? 0) + 1;
    this.#preferences.setNumber(visitsKey, visits);
    if (visits > 3) return;
    this.showBottomMenu = true;
    this.#menuTimer = setTimeout(this.toggleBottomMenu, 2000 - 500 * visits);
  }

  /** The note that is being read: none while another page or another application covers it. */
  private get _readNoteId(): number | null {
    const isOnScreen = this.#lifecycle.isInForeground && navigator.topPage === this.#page;
    return isOnScreen ? (this.currentNote?.id ?? null) : null;
  }

  private _findNoteIds(): readonly number[] {
    const given = this.#arguments;
    if (given && 'noteIds' in given) return given.noteIds;
    const due = this.reviewController.reviewService.todayReviewList;
    return given ? [given.noteId, ...due.filter((id) => id !== given.noteId)] : due;
  }

  private _showNotes(notes: readonly NoteModel[]): void {
    const place = notes.findIndex(({ id }) => id === this.currentNote?.id);
    const last = Math.max(0, notes.length - 1);
    this.currentImmersiveIndex = place >= 0 ? place : Math.min(this.currentImmersiveIndex, last);
    this.immersiveNotes = notes;
  }

  /** The note was changed or deleted on a page above this one. */
  private async _onNoteWritten(noteId: number): Promise<void> {
    if (!this.immersiveNotes.some(({ id }) => id === noteId)) return;
    try {
      const [written] = await this.reviewController.loadNotes([noteId]);
      this._showNotes(this.immersiveNotes.flatMap((note) => (note.id === noteId ? (written ?? []) : note)));
    } catch (error) {
      log('❌ 更新复习笔记失败: ', error);
    }
  }

  private _followFlashcards(noteId: number | null | undefined): void {
    this.#endCards();
    this.noteHasFlashcards = false;
    if (!noteId) return;
    const cards = this.#cards.onNoteFlashcards(noteId).subscribe(({ length }) =>
      runInAction(() => {
        this.noteHasFlashcards = length > 0;
      }),
    );
    this.#endCards = () => cards.unsubscribe();
  }
}
