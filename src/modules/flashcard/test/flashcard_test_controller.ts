import { makeAutoObservable, observableRef, runInAction } from 'mobx';
import { Cleanups } from '@/base/cleanups';
import { clock } from '@/base/clock';
import { navigator, type PageHandle } from '@/core/navigator';
import { registry } from '@/core/registry';
import { ReviewService } from '@/data/review/review_service';
import { MistakeBookProvider } from '@/data/supplement/mistake_book_provider';
import { hasRightOption, isSameLetter, optionLetter } from '@/models/card_choices';
import { ErrorAttribution, ErrorAttributionType, type FlashcardModel, FlashcardType } from '@/models/flashcard_model';
import { MasteryLevel, MemoryHealth } from '@/models/memory_health';
import { masteryOf } from './accuracy_bands';
import type { FlashcardTest } from './open_test';
import { CorrectAnswerResult, IncorrectAnswerResult, type TestResultItem } from './test_result_item';

/** How long a card takes to slide in, in milliseconds; its style sheet says the same. */
const slideDuration = 350;

const below = { position: 'bottom' } as const;

export const missingMistakesText = (count: number): string => `有${count}道错题未能加入错题本`;

/** One test: its cards one after the other, a result for each, and what follows from them. */
export class FlashcardTestController {
  readonly cards: readonly FlashcardModel[];
  readonly fromCardLibrary: boolean;
  readonly startTime = clock.now();
  currentIndex = 0;
  /** The letter chosen last on the current card. */
  userAnswer = '';
  /** One for each rated card, in their order. */
  testResults: readonly TestResultItem[] = [];
  isTestCompleted = false;
  /** The wrong cards that could not be put into the mistake book. */
  missingMistakes = 0;
  #addedMistakes = 0;
  /** Ends with the last wrong card so far. */
  #additions = Promise.resolve();
  #isCardArriving = false;
  #isBusy = false;
  /** Seconds from the first to the last card. */
  #duration = 0;
  #isDurationCounted = false;
  #reviewedNote: MemoryHealth | null = null;
  readonly #noteId: number | null;
  readonly #page: PageHandle;
  readonly #reviews = registry.find(ReviewService);
  readonly #mistakes = registry.find(MistakeBookProvider);
  readonly #cleanups = new Cleanups();

  constructor({ cards, noteId, fromCardLibrary = false }: FlashcardTest, page: PageHandle) {
    this.cards = [...cards];
    this.fromCardLibrary = fromCardLibrary;
    this.#noteId = noteId ?? null;
    this.#page = page;
    makeAutoObservable(this, { cards: false, startTime: false, testResults: observableRef }, { autoBind: true });
  }

  onInit(): void {
    this._letCardArrive();
  }

  onClose(): void {
    this.#cleanups.run();
  }

  getCurrentCard(): FlashcardModel | null {
    return this.cards[this.currentIndex] ?? null;
  }

  get incorrectResults(): readonly IncorrectAnswerResult[] {
    return this.testResults.filter((result) => result instanceof IncorrectAnswerResult);
  }

  /** The part of the rated cards that was right, from 0 to 1. */
  get accuracy(): number {
    const { length } = this.testResults;
    return length && (length - this.incorrectResults.length) / length;
  }

  selectOption(index: number): void {
    if (this.getCurrentCard()?.type === FlashcardType.multipleChoice) this.userAnswer = optionLetter(index);
  }

  /** A card can be rated once the student has seen it: the second tap of a double tap rates nothing. */
  submitAnswer(level: MasteryLevel): void {
    const card = this.getCurrentCard();
    if (!card || this.testResults.length > this.currentIndex || this.#isCardArriving) return;
    const isCorrect = hasRightOption(card)
      ? isSameLetter(this.userAnswer, card.answer)
      : level === MasteryLevel.good || level === MasteryLevel.excellent;
    const result = new (isCorrect ? CorrectAnswerResult : IncorrectAnswerResult)(card, this.userAnswer);
    this.testResults = [...this.testResults, result];
    if (!isCorrect) this.#additions = this.#additions.then(() => this._addToMistakeBook(result));
    if (this.currentIndex < this.cards.length - 1) {
      this.currentIndex++;
      this.userAnswer = '';
      this._letCardArrive();
    } else {
      void this.completeTest();
    }
  }

  /** The result shows once the mistakes are stored: a student who sees it may end the application. */
  async completeTest(): Promise<void> {
    this.#duration = Math.trunc((clock.now().getTime() - this.startTime.getTime()) / 1000);
    void this._updateTestDuration();
    await this.#additions;
    runInAction(() => {
      this.isTestCompleted = true;
    });
    this._tellOfMistakes();
  }

  viewMistakeCollection(): void {
    const results = this.incorrectResults;
    if (results.length === 0) {
      navigator.snackbar('提示', '没有错题记录', below);
      return;
    }
    navigator.to(async () => (await import('./flashcard_mistake_collection_page')).page, {
      name: 'FlashcardMistakeCollectionPage',
      arguments: results,
    });
  }

  async scheduleFutureReview(): Promise<void> {
    const noteId = this.#noteId;
    if (noteId === null) {
      navigator.snackbar('提示', '无法安排复习，笔记ID为空', below);
      return;
    }
    await this._runOnce(async () => {
      // Trying again after a failure stores the same review.
      this.#reviewedNote ??= await this._reviewNote(noteId);
      if (this.#reviewedNote && (await this.#reviews.saveMemoryHealth(this.#reviewedNote))) {
        this.#page.close();
        navigator.snackbar('已安排复习', '系统已根据你的表现安排了下次复习时间', below);
      } else {
        navigator.snackbar('安排失败', '无法安排下次复习: 数据未能保存，请重试', { ...below, tone: 'error' });
      }
    });
  }

  /** Null while nobody can tell whether the note has reviews already. */
  private async _reviewNote(noteId: number): Promise<MemoryHealth | null> {
    if (!(await this.#reviews.load())) return null;
    const health =
      this.#reviews.getMemoryHealth(noteId) ?? new MemoryHealth(noteId, { firstLearnedAt: this.startTime });
    health.completeReview(masteryOf(this.accuracy), this.#duration);
    // The note's total has this time already.
    if (this.#isDurationCounted) health.reviewDuration -= this.#duration;
    return health;
  }

  /** The time counts for a note in the review plan, also when no review is scheduled. */
  private async _updateTestDuration(): Promise<void> {
    const health = this.#noteId === null ? null : this.#reviews.getMemoryHealth(this.#noteId);
    if (!health) return;
    health.reviewDuration += this.#duration;
    this.#isDurationCounted = true;
    await this.#reviews.saveMemoryHealth(health);
  }

  private async _addToMistakeBook({ card, userAnswer }: TestResultItem): Promise<void> {
    if (card.isInMistakeBook) return;
    const cause = new ErrorAttribution(ErrorAttributionType.other, '测试自动添加');
    const isAdded = await this.#mistakes.addToMistakeBook(card, userAnswer, cause);
    runInAction(() => {
      if (isAdded) this.#addedMistakes++;
      else this.missingMistakes++;
    });
  }

  private _tellOfMistakes(): void {
    if (this.missingMistakes > 0) {
      navigator.snackbar('自动添加错题', missingMistakesText(this.missingMistakes), { ...below, tone: 'error' });
    } else if (this.#addedMistakes > 0) {
      const text = `已将${this.#addedMistakes}道错题添加到错题本`;
      navigator.snackbar('自动添加错题', text, { ...below, tone: 'success' });
    }
  }

  private _letCardArrive(): void {
    this.#cleanups.run();
    this.#isCardArriving = true;
    const timer = setTimeout(() => {
      this.#isCardArriving = false;
    }, slideDuration);
    this.#cleanups.add(() => clearTimeout(timer));
  }

  /** Further taps, also on other buttons, wait for nothing and do nothing. */
  private async _runOnce(action: () => Promise<void>): Promise<void> {
    if (this.#isBusy || !this.#page.isOpen) return;
    this.#isBusy = true;
    try {
      await action();
    } finally {
      this.#isBusy = false;
    }
  }
}
