/*
 * Acts on the application's real controllers and providers and books each act in an OwnAccount,
 * which a test can compare with what the application shows. A day runs through live(): some acts
 * by chance, then the reviews, then the evening of the test. Time moves only by way of the world,
 * and look() follows such moves so that both sides notice a new day or a corrected clock. All
 * choices draw from one seeded sequence, so one more draw anywhere changes everything that
 * follows. begin() must come first, because notes are put into the group that it creates.
 */
import { expect, vi } from 'vitest';
import { dayKey, startOfDay } from '@/base/clock';
import { randomNumbers } from '@/base/random_numbers';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { DbHistoryProvider } from '@/data/chat/db_history_provider';
import { StoredDates } from '@/data/future_dates';
import { NoteGroupProvider } from '@/data/group/note_group_provider';
import { NoteProvider } from '@/data/note/note_provider';
import { ReviewService } from '@/data/review/review_service';
import { FlashcardProvider } from '@/data/supplement/flashcard_provider';
import { TagController } from '@/data/tag_controller';
import { UsedDays } from '@/data/used_days';
import { ChatMessage } from '@/models/chat_message';
import { CountdownType } from '@/models/countdown_type';
import { FlashcardModel, FlashcardType } from '@/models/flashcard_model';
import { MasteryLevel } from '@/models/mastery';
import { CountdownHomeController } from '@/modules/countdown/countdown_home_controller';
import { CountdownForm } from '@/modules/countdown/create/countdown_form';
import { FlashcardTestController } from '@/modules/flashcard/test/flashcard_test_controller';
import { FocusAssistantController } from '@/modules/focus/focus_assistant_controller';
import { NoteController } from '@/modules/note/shared/note_controller';
import { ReviewController } from '@/modules/review/review_controller';
import { StatisticsStreamCollector } from '@/modules/statistics/statistics_stream_collector';
import { GradeInputController } from '@/modules/tools/grades/grade_input_controller';
import { GradeToolController } from '@/modules/tools/grades/grade_tool_controller';
import { ScoreController } from '@/modules/tools/grades/score_controller';
import { MemoryLifecycle, MemoryPermissions } from '@/platform/memory_platform';
import { newNote } from '../records';
import type { TestWorld } from '../test_world';
import {
  allNotes,
  day,
  ExpectedReviews,
  hour,
  isWrong,
  minute,
  OwnAccount,
  type OwnNote,
  type Rating,
} from './own_account';
import { enterRoomForOne, leaveAlone } from './room_for_one';

const subjects = ['数学', '物理', '其它'];
/**
 * "good" stands here twice, so pick() returns it in two of five cases.
 */
const ratings: readonly Rating[] = ['poor', 'moderate', 'good', 'good', 'excellent'];
/**
 * Means the second option of #newCard, which is index 1 in takeTest(). The three have to change
 * together.
 */
const right = 'B';

/** Such a clock begins at 1970. */
const sinceEmptyBattery = 20_800;

/** For a test whose timers stand still. */
function nextTask(): Promise<unknown> {
  // A message arrives as a task of its own and isn't among the faked timer functions, so awaiting
  // it lets other work go on while setTimeout stands still.
  const { port1, port2 } = new MessageChannel();
  return new Promise((resolve) => {
    port1.onmessage = resolve;
    port2.postMessage(null);
  });
}

/** Does by chance what students do, with a phone whose clock is sometimes wrong, and keeps an account of it. */
export class RandomStudent {
  readonly account = new OwnAccount();
  readonly #chance: () => number;
  readonly #world: TestWorld;
  /**
   * The number of the current day, raised at the end of live(). It decides about the very first
   * act and about clocks that are behind.
   */
  #days = 1;
  /**
   * The day that the phone showed at the last look. It begins empty, so the first look counts as a
   * new day.
   */
  #dayOfPhone = '';

  readonly #hours: { readonly begin: number; readonly review: number };

  /** The hours count from midnight, also beyond the next one. */
  constructor(world: TestWorld, seed: number, hours = { begin: 7, review: 19 }) {
    this.#world = world;
    this.#hours = hours;
    this.#chance = randomNumbers(seed);
    leaveAlone(world);
    world.put(ReviewController, new ReviewController());
    world.find(StatisticsStreamCollector);
    world.find(StoredDates);
  }

  /**
   * Read anew at each call, so it moves with passTime() and setClock(). An act that needs its
   * beginning later has to keep it in a variable.
   */
  get now(): Date {
    return this.#world.now!;
  }

  /**
   * An empty list gives undefined in spite of the type, and still uses up a draw. makeCards() and
   * deleteNote() check for it.
   */
  pick<T>(choices: readonly T[]): T {
    return choices[Math.floor(this.#chance() * choices.length)]!;
  }

  /** A whole number up to the last one. */
  number(last: number, first = 1): number {
    // Both ends are included: number(4, 2) with a chance of 0.5 is 2 + floor(0.5 * 3) = 3.
    return first + Math.floor(this.#chance() * (last - first + 1));
  }

  async begin(): Promise<void> {
    await registry.find(ReviewService).init();
    await registry.find(TagController).loadTags();
    await registry.find(NoteGroupProvider).createGroup(allNotes);
    await this.look();
  }

  /** From one morning to the next; the evening is for the reviews and for what the test wants to know. */
  async live(evening: () => Promise<void>): Promise<void> {
    // Taken before the acts, since these can lead past midnight. The hours below and the end of
    // the day still count from this one.
    const today = startOfDay(this.now);
    this.#world.now = new Date(today.getTime() + this.#hours.begin * hour);
    await this.look();
    // Around midnight nobody could say to which day it belongs.
    const faults = this.#hours.review < 24 ? 0.15 : 0;
    // These are unbound methods. They have to run through call(this), or their private fields
    // would be out of reach.
    const acts = [
      this.writeNote,
      this.makeCards,
      this.takeTest,
      this.focus,
      this.studyAlone,
      this.waitForSomething,
      this.askTutor,
      this.setGoal,
      this.enterScores,
    ];
    // The limit is drawn again before each pass: two acts are certain, a third follows on a 3 or
    // 4, and a fourth only on a 4.
    for (let act = 0; act < this.number(4, 2); act++) {
      this.#world.passTime(this.number(90) * minute);
      await this.look();
      // The very first act writes a note, because cards and tests do nothing while there is none.
      const wanted = this.#days === 1 && act === 0 ? this.writeNote : this.pick(acts);
      vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] });
      if (this.#chance() < faults) await this.#withWrongClock(() => wanted.call(this));
      else await wanted.call(this);
      vi.useRealTimers();
    }
    // Never goes back: from 22 o'clock, two waits of 90 minutes alone lead to 1 o'clock, which is
    // past a review hour of 24, and then the later time stays.
    this.#world.now = new Date(Math.max(this.now.getTime(), today.getTime() + this.#hours.review * hour));
    await this.look();
    await this.review();
    if (this.#chance() < 0.1) await this.deleteNote();
    await evening();
    this.#days++;
    // The next call of live() takes its day from this time, so it must lie in the following day.
    // Where the evening has already passed midnight, the time is kept.
    this.#world.now = new Date(Math.max(this.now.getTime(), startOfDay(today, 1).getTime()));
  }

  /** The phone comes out of the pocket. */
  async look(): Promise<void> {
    // The list is refreshed before anything is corrected, because #correct() reads its figures
    // from the same service.
    const lifecycle = this.#world.find(MemoryLifecycle);
    for (const isInForeground of [false, true]) lifecycle.setInForeground(isInForeground);
    const service = registry.find(ReviewService);
    await service.refreshTodayReviewList();
    const shown = dayKey(this.now);
    // By a clock that is behind, nothing is corrected.
    if (shown !== this.#dayOfPhone && !registry.find(UsedDays).isClockBehind()) {
      // The account corrects the dates of its records but leaves the expected reviews alone.
      // #correct() brings those into line, note by note.
      this.account.correct(this.now);
      for (const note of this.account.notes.values()) this.#correct(note);
    }
    // Also kept while the clock is behind. Otherwise a phone that went from the 12th to the 9th
    // and back would show the same day as before, and the correction would be left out.
    this.#dayOfPhone = shown;
  }

  async writeNote(): Promise<void> {
    const subject = this.pick(subjects);
    // After a deletion the count can repeat, and then the random part tells the titles apart.
    const title = `笔记${this.account.notes.size + 1}_${this.number(9999)}`;
    const tags = registry.find(TagController).subjectTags.filter(({ name }) => name === subject);
    // The saved note, the account and the expected reviews share this one time. The first wait of
    // five minutes counts from it.
    const made = this.now;
    const id = await registry.find(NoteProvider).saveNote(newNote({ title, tags, createTime: made, updateTime: made }));
    await registry.find(NoteGroupProvider).addNotesToGroup([String(id)], allNotes.id!);
    // One note in five gets no plan. Its reviews stay null, so it is never due.
    const isPlanned = this.#chance() < 0.8;
    if (isPlanned) await registry.find(ReviewService).startPlan(id);
    const reviews = isPlanned ? new ExpectedReviews(made) : null;
    this.account.notes.set(id, { id, title, subject, made, reviews, cards: [] });
  }

  async makeCards(): Promise<void> {
    const note = this.pick([...this.account.notes.values()]);
    if (!note) return;
    const cards = Array.from({ length: this.number(4) }, () => this.#newCard(note));
    // The cards have no id until they are saved. The account takes over the ids that come back.
    const ids = await registry.find(FlashcardProvider).saveFlashcards(cards);
    for (const id of ids) note.cards.push({ id, made: this.now, mistake: null });
  }

  /** Chooses, reads the solution, perhaps goes back to choose another answer, and says how it went. */
  async takeTest(): Promise<void> {
    const note = [...this.account.notes.values()].find(({ cards }) => cards.length > 0);
    if (!note) return;
    // Built in the order of note.cards, because the loop below books the nth answer on the nth
    // card.
    const cards = note.cards.map(({ id }) => this.#newCard(note, id));
    const page = navigator.to({ view: () => null }, { duration: 0 });
    const test = page.scope.run(() => {
      const controller = new FlashcardTestController({ cards }, page);
      controller.onInit();
      return controller;
    });
    let rightAnswers = 0;
    for (const card of note.cards) {
      await this.#pass(minute);
      // Option 1 is the right one. Only this first choice counts: who takes 0, reads the solution
      // and goes back to 1 has still made a mistake, even with a good rating.
      const [chosen, isKnown] = [this.number(1, 0), this.#chance() < 0.8];
      test.selectOption(chosen);
      test.showSolution();
      if (this.#chance() < 0.5) test.selectOption(1);
      test.submitAnswer(isKnown ? MasteryLevel.good : MasteryLevel.poor);
      // It takes the right choice and a good rating. A later success doesn't remove an earlier
      // mistake, as the account keeps the last one.
      if (chosen === 1 && isKnown) rightAnswers++;
      else card.mistake = this.now;
    }
    await vi.waitFor(() => expect(test.isTestCompleted).toBe(true));
    expect(test.accuracy).toBeCloseTo(rightAnswers / note.cards.length);
    test.onClose();
    page.close();
  }

  async focus(): Promise<void> {
    const focus = registry.find(FocusAssistantController);
    const [wanted, minutes] = [this.pick([15, 25, 40]), this.number(45)];
    // Kept from before the time passes, because the figures count a session on the day on which it
    // began.
    const begun = this.now;
    if (this.#chance() < 0.5) await focus.startFocusMode(wanted * minute);
    else await focus.startDoNotDisturbMode(wanted * minute);
    await this.#study(Math.min(minutes, wanted) * minute);
    // With 25 minutes wanted, 10 are cancelled and booked as 10, while a draw of 40 runs out by
    // itself and is booked as 25. The two further seconds let the end arrive.
    if (minutes < wanted) await focus.cancelDurationAndMode();
    else await this.#pass(2000);
    this.account.sessions.push({ begun, minutes: Math.min(minutes, wanted) });
    await vi.waitFor(() => expect(focus.hasTimeLeft).toBe(false));
  }

  /** In a room for one, with a note now and then. Its report is one of this time alone. */
  async studyAlone(): Promise<void> {
    const begun = this.now;
    // The room lasts 25 minutes, so 10 means leaving early and 25 means waiting for its end.
    const [notes, minutes] = [this.number(2, 0), this.pick([10, 25])];
    const room = await enterRoomForOne(this.#world, `R${this.#days}_${this.number(9999)}`);
    for (let note = 0; note < notes; note++) {
      await this.#pass(2 * minute);
      await this.writeNote();
    }
    // Each note has already taken two minutes: with two of them, 6 of 10 remain.
    await this.#study((minutes - 2 * notes) * minute);
    if (minutes < 25) await room.leave();
    else await this.#pass(5000);
    const report = await room.report();
    expect(report).toMatchObject({ memberCount: 1, focusMinutes: minutes, noteCount: notes });
    // The five seconds of waiting are cut off: 1,505,000 ms are 25 whole minutes.
    expect(Math.trunc(report.actualDuration / minute)).toBe(minutes);
    this.account.sessions.push({ begun, minutes });
  }

  async waitForSomething(): Promise<void> {
    this.#world.find(MemoryPermissions).statuses.notifications = this.pick(['granted', 'permanentlyDenied']);
    const type = this.pick([CountdownType.exam, CountdownType.travel, CountdownType.holiday]);
    const form = new CountdownForm({ type }, registry.find(CountdownHomeController));
    if (type === CountdownType.holiday) form.chooseHoliday(this.pick(form.holidays));
    else form.setDay(startOfDay(this.now, this.number(20)));
    const title = `${type}${this.account.countdowns.size + 1}号`;
    form.setTitle(title);
    const date = form.targetDate!;
    const id = (await form.save())!;
    // Rounded, since a change to summer time makes the distance between two midnights 23 or 25
    // hours.
    const days = Math.round((date.getTime() - startOfDay(this.now).getTime()) / day);
    // What the application should plan: 3 reminders for today, 1 for tomorrow, 2 up to a week
    // ahead and 3 beyond, so 5 days give 2 and 12 days give 3.
    const reminders = days === 0 ? 3 : days === 1 ? 1 : days <= 7 ? 2 : 3;
    this.account.countdowns.set(id, {
      id,
      title,
      made: this.now,
      date,
      isYearly: type === CountdownType.holiday,
      reminders,
    });
    // Two can't have the same id.
    this.#world.passTime(minute);
  }

  /** Faster than the tutor answers. */
  async askTutor(): Promise<void> {
    const store = registry.find(DbHistoryProvider);
    for (let asked = 0; asked < 3; asked++) {
      // Counts on over all calls, so no number comes twice.
      const name = this.account.questions.length + 1;
      const question = ChatMessage.user(`问题${name}。`, []);
      const answer = ChatMessage.llm();
      answer.text = `回答${name}。`;
      for (const message of [question, answer]) await store.saveChatMessage(message);
      this.account.questions.push({ name, asked: this.now });
      this.#world.passTime(this.number(3000));
    }
  }

  /** Of an exam of today. */
  async enterScores(): Promise<void> {
    const grades = registry.find(GradeToolController);
    const input = new GradeInputController(grades, registry.find(ScoreController));
    for (const name of new Set([this.pick(subjects), this.pick(subjects)])) {
      // Always two digits, which are entered one by one: 47 as "4" and "7".
      const score = this.number(99, 10);
      input.selectSubject(grades.sortedSubjects.find((subject) => subject.name === name)!);
      for (const digit of String(score)) input.inputNumber(digit);
      this.account.scores.push({ subject: name, score, made: this.now });
    }
    expect(await input.completeInput()).toBe(true);
  }

  async setGoal(): Promise<void> {
    this.account.goal = this.number(24) * 5;
    await registry.find(FocusAssistantController).setDailyTarget(this.account.goal);
  }

  async review(): Promise<void> {
    const reviews = registry.find(ReviewController);
    // The list is made before any time passes, so a note that becomes due during the loop waits
    // for the next review.
    for (const { id, reviews: expected } of this.account.dueNotes(this.now)) {
      // One in five is left undone and stays due.
      if (this.#chance() < 0.2) continue;
      this.#world.passTime(minute);
      const rating = this.pick(ratings);
      expect(await reviews.completeReview(id, MasteryLevel[rating])).toBe(true);
      // Rated by the same time as in the application, after the minute has passed. dueNotes()
      // returns only notes with expected reviews, so the value is there.
      expected!.rate(rating, this.now);
    }
  }

  async deleteNote(): Promise<void> {
    const note = this.pick([...this.account.notes.values()]);
    if (!note) return;
    await registry.find(NoteController).deleteNote(note.id);
    // Its cards leave the account with it, because they are kept inside the note.
    this.account.notes.delete(note.id);
  }

  /**
   * Days or months ahead, as for a game that gives something each day, or behind, as after an empty battery, and then right
   * again.
   */
  async #withWrongClock(act: () => Promise<void>): Promise<void> {
    // In the first week nobody can tell the two apart.
    const isBehind = this.#chance() < 0.3 && this.#days > 8;
    // Whole days and at least one, so the phone shows another date and look() notices both
    // changes.
    const ahead = (isBehind ? -this.pick([1, 3, 150, sinceEmptyBattery]) : this.number(100)) * day;
    this.#world.setClock(new Date(this.now.getTime() + ahead));
    await this.look();
    await act();
    await this.review();
    // Takes back only the shift: an act of 40 minutes begun at 10:00 ends at 10:40 by the right
    // clock.
    this.#world.setClock(new Date(this.now.getTime() - ahead));
    await this.look();
  }

  /** The network tells the phone the time meanwhile, now and then. */
  async #study(duration: number): Promise<void> {
    if (this.#chance() < 0.7) {
      await this.#pass(duration);
      return;
    }
    // Whole minutes: 15 are split into 7 and 8. The clock jumps in between, yet the full duration
    // passes, so the booked minutes must not depend on the jump.
    const half = Math.trunc(duration / 2 / minute) * minute;
    await this.#pass(half);
    const change = this.pick([-50, -7, 7, 50]) * minute;
    this.#world.setClock(new Date(this.now.getTime() + change));
    await this.#pass(duration - half);
  }

  /** Second by second, for all that ticks. */
  async #pass(duration: number): Promise<void> {
    for (let passed = 0; passed < duration; passed += 1000) {
      // The clock moves before the timers fire, so that a tick already finds its own second.
      this.#world.passTime(1000);
      vi.advanceTimersByTime(1000);
      // No second is over before the database has answered.
      await nextTask();
    }
  }

  /** What lay in the future when the clock was set right counts as done by then: the note comes back in time. */
  #correct({ id, title, reviews: expected }: OwnNote): void {
    const now = this.now.getTime();
    if (!expected || !isWrong(expected.lastTouch, this.now)) return;
    const known = registry.find(ReviewService).getMemoryHealth(id)!;
    const wait = known.nextReviewTime.getTime() - now;
    // Must come before the expectation is overwritten below, as the limit depends on the old
    // number of reviews. After one review it is 720 * 1.5 minutes, or 18 hours.
    expect(wait, `${title} stays away`).toBeLessThanOrEqual(expected.longestWait);
    // Without any review left in the history, the wait counts from when the note was first
    // learned.
    const last = known.reviewHistory.at(-1)?.reviewDate ?? known.firstLearnedAt;
    expect(last.getTime()).toBeLessThanOrEqual(now);
    expected.reviews = known.progress.steps.length;
    expected.due = known.nextReviewTime.getTime();
    expected.lastTouch = last.getTime();
    // A note that was never reviewed keeps null, or it would count as done on that day.
    if (expected.lastReview) expected.lastReview = last.getTime();
  }

  #newCard({ id: noteId }: OwnNote, id: number | null = null): FlashcardModel {
    const type = FlashcardType.multipleChoice;
    const fields = { question: '题', answer: right, options: ['甲', '乙'], isAutoGenerated: true };
    return new FlashcardModel({ id, noteId, type, ...fields });
  }
}
