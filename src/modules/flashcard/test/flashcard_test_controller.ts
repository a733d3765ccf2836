import { makeAutoObservable, observableRef, reaction, runInAction } from 'mobx';
import { Cleanups } from '@/base/cleanups';
import { clock } from '@/base/clock';
import { firstTap } from '@/base/first_tap';
import { navigator, type PageHandle } from '@/core/navigator';
import { registry } from '@/core/registry';
import { ReviewService, type TakenTest } from '@/data/review/review_service';
import { MistakeBookProvider } from '@/data/supplement/mistake_book_provider';
import { ErrorAttribution, ErrorAttributionType, type FlashcardModel, FlashcardType } from '@/models/flashcard_model';
import { MasteryLevel } from '@/models/mastery';
import { AppLifecycle } from '@/platform/app_lifecycle';
import { hasRightOption, isSameLetter, optionLetter } from '../card_choices';
import { masteryOf } from './accuracy_bands';
import { StudyTime } from './study_time';
import { CorrectAnswerResult, IncorrectAnswerResult, type TestResultItem } from './test_result_item';

/** How long a card takes to slide in, in milliseconds; its style sheet says the same. */
const slideDuration = 350;

const below = { position: 'bottom' } as const;

export const missingMistakesText = (count: number): string => `有${count}道错题未能加入错题本`;

function askForChoice(): void {
  const message = '请先选择答案';
  if (navigator.snackbars.some((snackbar) => snackbar.message === message)) return;
  // Below it would cover the buttons.
  navigator.snackbar('提示', message, { position: 'top' });
}

export interface FlashcardTest {
  /** In the order of the test. What the test changes on a card, the caller's object shows, too. */
  cards: readonly FlashcardModel[];
  /** The note that all cards belong to: time and result of the test count for its review. */
  noteId?: number;
}

/** One test: its cards one after the other, a result for each, and what follows from them. */
export class FlashcardTestController {
  readonly cards: readonly FlashcardModel[];
  readonly startTime = clock.now();
  currentIndex = 0;
  /** The letter chosen last on the current card, before its solution was seen. */
  userAnswer = '';
  hasSeenSolution = false;
  /** One for each rated card, in their order. */
  testResults: readonly TestResultItem[] = [];
  isTestCompleted = false;
  /** The wrong cards that could not be put into the mistake book. */
  missingMistakes = 0;
  #addedMistakes = 0;
  /** Ends with the last wrong card so far. */
  #additions = Promise.resolve();
  #isCardArriving = false;
  #endArrival = () => {};
  readonly #acting = firstTap();
  /** What the reviews of the note hear of the test once it is completed. */
  #takenTest: TakenTest | null = null;
  readonly #noteId: number | null;
  readonly #page: PageHandle;
  readonly #time = new StudyTime();
  readonly #lifecycle = registry.find(AppLifecycle);
  readonly #reviews = registry.find(ReviewService);
  readonly #mistakes = registry.find(MistakeBookProvider);
  readonly #cleanups = new Cleanups();

  constructor({ cards, noteId }: FlashcardTest, page: PageHandle) {
    this.cards = [...cards];
    this.#noteId = noteId ?? null;
    this.#page = page;
    makeAutoObservable(this, { cards: false, startTime: false, testResults: observableRef }, { autoBind: true });
  }

  onInit(): void {
    this._letCardArrive();
    const isOnScreen = () => this.#lifecycle.isInForeground && navigator.topPage === this.#page;
    const follow = (isShown: boolean) => this.#time.setShown(isShown);
    this.#cleanups.add(reaction(isOnScreen, follow, { fireImmediately: true }));
  }

  onClose(): void {
    this.#endArrival();
    this.#cleanups.run();
  }

  /** The student is still there. */
  recordTouch(): void {
    this.#time.recordTouch();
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
    if (this.hasSeenSolution) return;
    if (this.getCurrentCard()?.type === FlashcardType.multipleChoice) this.userAnswer = optionLetter(index);
  }

  /** The student sees the answer: what is chosen from now on was read there. */
  showSolution(): void {
    this.hasSeenSolution = true;
  }

  /** A card can be rated once the student has seen it: the second tap of a double tap rates nothing. */
  submitAnswer(level: MasteryLevel): void {
    const card = this.getCurrentCard();
    if (!card || this.testResults.length > this.currentIndex || this.#isCardArriving) return;
    const isChoice = hasRightOption(card);
    const isKnown = level === MasteryLevel.good || level === MasteryLevel.excellent;
    if (isChoice && isKnown && !this.userAnswer) {
      askForChoice();
      return;
    }
    const isCorrect = isKnown && (!isChoice || isSameLetter(this.userAnswer, card.answer));
    const result = new (isCorrect ? CorrectAnswerResult : IncorrectAnswerResult)(card, this.userAnswer);
    this.testResults = [...this.testResults, result];
    if (!isCorrect) this.#additions = this.#additions.then(() => this._addToMistakeBook(result));
    if (this.currentIndex < this.cards.length - 1) {
      this.currentIndex++;
      this.userAnswer = '';
      this.hasSeenSolution = false;
      this._letCardArrive();
    } else {
      void this.completeTest();
    }
  }

  /** The result shows once the mistakes are stored: a student who sees it may end the application. */
  async completeTest(): Promise<void> {
    if (this.#noteId !== null) {
      this.#takenTest = { noteId: this.#noteId, startTime: this.startTime, duration: this.#time.seconds };
      void this.#reviews.recordTest(this.#takenTest);
    }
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

  /** Without a note there is nothing to review. */
  get canScheduleReview(): boolean {
    return this.#noteId !== null;
  }

  async scheduleFutureReview(): Promise<void> {
    const test = this.#takenTest;
    if (!test) return;
    await this._runOnce(async () => {
      if (await this.#reviews.recordTest(test, masteryOf(this.accuracy))) {
        this.#page.close();
        navigator.snackbar('已安排复习', '系统已根据你的表现安排了下次复习时间', below);
      } else {
        navigator.snackbar('安排失败', '无法安排下次复习: 数据未能保存，请重试', { ...below, tone: 'error' });
      }
    });
  }

  /** A card that is in the book already has its causes; one more mistake counts. */
  private async _addToMistakeBook({ card, userAnswer }: TestResultItem): Promise<void> {
    const isNew = !card.isInMistakeBook;
    const cause = isNew ? new ErrorAttribution(ErrorAttributionType.other, '测试自动添加') : undefined;
    const isStored = await this.#mistakes.addToMistakeBook(card, userAnswer, cause);
    if (!isNew) return;
    runInAction(() => {
      if (isStored) this.#addedMistakes++;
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
    this.#endArrival();
    this.#isCardArriving = true;
    const timer = setTimeout(() => {
      this.#isCardArriving = false;
    }, slideDuration);
    this.#endArrival = () => clearTimeout(timer);
  }

  /** Further taps, also on other buttons, wait for nothing and do nothing. */
  private async _runOnce(action: () => Promise<void>): Promise<void> {
    if (this.#page.isOpen) await this.#acting(action);
  }
}
