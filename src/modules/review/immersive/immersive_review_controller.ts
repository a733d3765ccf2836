import { makeAutoObservable, observableRef, reaction, runInAction } from 'mobx';
import { Cleanups } from '@/base/cleanups';
import type { DraftName } from '@/core/draft_kinds';
import { EventService, ReviewProgressEvent } from '@/core/event_service';
import { navigator, type PageHandle } from '@/core/navigator';
import { registry } from '@/core/registry';
import { FollowedNotes } from '@/data/note/followed_notes';
import { FlashcardProvider } from '@/data/supplement/flashcard_provider';
import { NoteSupplementProvider } from '@/data/supplement/note_supplement_provider';
import { InspirationCategory, InspirationModel } from '@/models/inspiration_model';
import type { MasteryLevel } from '@/models/mastery';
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

/** One running review: its notes, one after the other, and how they are shown. It ends with its page. */
export class ImmersiveReviewController {
  /** Not all notes are there yet. */
  isLoading = true;
  hasFailed = false;
  showBottomMenu = false;
  /** Of the titles. */
  fontSize: number;
  /** Whether the note on screen has saved flashcards. */
  noteHasFlashcards = false;
  /** The notes that were rated here, also those that are due again. */
  private readonly _ratedIds = new Set<number>();
  /** The notes were chosen by whoever opened the review. */
  readonly isSpecifiedNoteList: boolean;
  readonly reviewController = registry.find(ReviewController);
  readonly #preferences = registry.find(Preferences);
  readonly #lifecycle = registry.find(AppLifecycle);
  readonly #notes = new FollowedNotes();
  readonly #cards = registry.find(FlashcardProvider);
  readonly #cleanups = new Cleanups();
  readonly #page: PageHandle;
  readonly #arguments: ImmersiveReviewArguments | undefined;
  /** The note on screen, and where it was when it was last there. */
  private _shown = { noteId: 0, index: 0 };
  #menuTimer: ReturnType<typeof setTimeout> | undefined;
  #endCards = () => {};

  constructor(page: PageHandle, given?: ImmersiveReviewArguments) {
    this.#page = page;
    this.#arguments = given;
    this.isSpecifiedNoteList = given !== undefined && 'noteIds' in given;
    this.fontSize = this.#preferences.getNumber(fontSizeKey) ?? 20;
    makeAutoObservable<this, '_shown'>(
      this,
      { _shown: observableRef, isSpecifiedNoteList: false, reviewController: false },
      { autoBind: true },
    );
  }

  async onInit(): Promise<void> {
    this._greet();
    const { handleNoteChange, recordUserInteraction } = this.reviewController.reviewService;
    this.#cleanups.add(reaction(() => this._readNoteId, handleNoteChange));
    this.#cleanups.add(reaction(() => this.currentNote?.id, this._followFlashcards));
    this.#cleanups.add(this.#notes.follow());
    this.#cleanups.add(
      reaction(
        () => this.immersiveNotes,
        () => this.switchToNote(this.currentImmersiveIndex),
      ),
    );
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

  get immersiveNotes(): readonly NoteModel[] {
    return this.#notes.notes;
  }

  /** The place of the note on screen. It stays on screen when notes come or go before it. */
  get currentImmersiveIndex(): number {
    const { noteId, index } = this._shown;
    const place = this.immersiveNotes.findIndex(({ id }) => id === noteId);
    return place >= 0 ? place : Math.max(0, Math.min(index, this.immersiveNotes.length - 1));
  }

  get currentNote(): NoteModel | null {
    return this.immersiveNotes[this.currentImmersiveIndex] ?? null;
  }

  async loadImmersiveNotes(): Promise<void> {
    this.isLoading = true;
    this.hasFailed = false;
    const isRead = await this._readNotes();
    runInAction(() => {
      this.isLoading = false;
      this.hasFailed = !isRead;
    });
    // Without any note the page itself says that it failed.
    if (!isRead && this.immersiveNotes.length > 0) {
      navigator.snackbar('出错了', '加载笔记失败，请重试', { position: 'bottom', duration: 2000, tone: 'error' });
    }
    if (isRead && this.immersiveNotes.length === 0 && this.isSpecifiedNoteList) {
      navigator.snackbar('提示', '没有找到可复习的笔记', { position: 'bottom', duration: 2000 });
    }
  }

  switchToNote(index: number): void {
    const note = this.immersiveNotes[index];
    if (note) this._shown = { noteId: note.id!, index };
  }

  isNoteReviewCompleted(note: NoteModel): boolean {
    return this.reviewController.reviewService.isDone(note.id!);
  }

  /** The notes of this review that are done, and all that were rated in it. */
  get reviewedNotes(): readonly NoteModel[] {
    return this.immersiveNotes.filter((note) => this._ratedIds.has(note.id!) || this.isNoteReviewCompleted(note));
  }

  /**
   * Rates the note, goes on to the next one, and ends the review after the last one. A student who has turned to another
   * note meanwhile stays there. Answers whether the rating is stored.
   */
  async completeImmersiveReview(note: NoteModel, level: MasteryLevel): Promise<boolean> {
    const isStored = await this.reviewController.completeReview(note.id!, level);
    runInAction(() => this._ratedIds.add(note.id!));
    registry.find(EventService).emit(new ReviewProgressEvent(this.reviewedNotes.map(({ id }) => String(id))));
    if (this.currentNote?.id === note.id) {
      const isLast = this.currentImmersiveIndex === this.immersiveNotes.length - 1;
      if (isLast && !this.isLoading) this.#page.close();
      else this.switchToNote(this.currentImmersiveIndex + 1);
    }
    return isStored;
  }

  /** Keeps a thought about the note on screen. Answers whether it is stored. */
  async saveThought(
    content: string,
    { made, draft }: { made?: InspirationModel | null; draft?: DraftName } = {},
  ): Promise<InspirationModel | null> {
    const noteId = this.currentNote?.id;
    if (!noteId || !content) return null;
    const thought =
      made?.copyWith({ content }) ?? new InspirationModel({ category: InspirationCategory.noteIdea, noteId, content });
    const id = await registry.find(NoteSupplementProvider).saveInspiration(thought, ...(draft ? [draft] : []));
    return id === null ? null : new InspirationModel({ ...thought, id });
  }

  // --- How they are shown

  toggleBottomMenu(): void {
    clearTimeout(this.#menuTimer);
    this.showBottomMenu = !this.showBottomMenu;
  }

  /** It stays, also when it had shown itself only for a moment. */
  openBottomMenu(): void {
    clearTimeout(this.#menuTimer);
    this.showBottomMenu = true;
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

  /** Answers whether it could. */
  private async _readNotes(): Promise<boolean> {
    if (!(await this.reviewController.reviewService.load())) return false;
    const given = this.#arguments;
    if (given && 'noteId' in given) await this.#notes.load([given.noteId]);
    // Without the note that was asked for there is nothing to go on from.
    const hasBegun = !given || 'noteIds' in given || !this.#notes.isEmpty;
    if (hasBegun) await this.#notes.load(this._findNoteIds());
    return !this.#notes.hasFailed;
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
