import { dayKey, startOfDay } from '@/base/clock';
import { NoteGroup } from '@/models/note_group';

export const minute = 60_000;
export const hour = 60 * minute;
export const day = 24 * hour;

export type Rating = 'poor' | 'moderate' | 'good' | 'excellent';

/** In minutes: how long a note waits after so many reviews. */
const ladder = [5, 30, 720, ...[1, 2, 4, 7, 15, 30, 90, 180].map((days) => days * 1440)];
const stretches: Readonly<Record<Rating, number>> = { poor: 0.5, moderate: 0.7, good: 1, excellent: 1.5 };

/** What the student expects of the reviews of one note. All times are those that the phone has shown. */
export class ExpectedReviews {
  reviews = 0;
  due: number;
  lastTouch: number;
  lastReview: number | null = null;

  constructor(now: Date) {
    this.lastTouch = now.getTime();
    this.due = this.lastTouch + ladder[0]! * minute;
  }

  /** What was touched today waits for its time, anything else for its day. */
  isDue(now: Date): boolean {
    const isRecent = isSameDay(this.lastTouch, now) || Math.abs(now.getTime() - this.lastTouch) < 6 * hour;
    return (isRecent ? this.due : startOfDay(new Date(this.due)).getTime()) <= now.getTime();
  }

  isReviewedOn(now: Date): boolean {
    return this.lastReview !== null && isSameDay(this.lastReview, now);
  }

  /** Of a note that is due. */
  rate(rating: Rating, now: Date): void {
    this.reviews = Math.min(this.reviews + 1, rating === 'poor' ? 3 : ladder.length - 1);
    this.lastTouch = now.getTime();
    this.lastReview = this.lastTouch;
    this.due = this.lastTouch + Math.round(ladder[this.reviews]! * stretches[rating]) * minute;
  }

  /** No review keeps a note away for longer. */
  get longestWait(): number {
    return ladder[Math.min(this.reviews + 1, ladder.length - 1)]! * 1.5 * minute;
  }
}

export interface OwnNote {
  readonly id: number;
  readonly title: string;
  readonly subject: string;
  made: Date;
  reviews: ExpectedReviews | null;
  readonly cards: OwnCard[];
}

export interface OwnCard {
  readonly id: number;
  made: Date;
  /** The last one; null while it was always right. */
  mistake: Date | null;
}

export interface OwnSession {
  begun: Date;
  readonly minutes: number;
}

export interface OwnCountdown {
  readonly id: string;
  readonly title: string;
  made: Date;
  readonly date: Date;
  /** Is never over, and has another date then. */
  readonly isYearly: boolean;
  readonly reminders: number;
}

/** Nobody has done anything before the month began. */
const begin = new Date(2027, 2, 1).getTime();
export const isWrong = (time: number, now: Date) => time < begin || time - now.getTime() >= 6 * hour;

const isSameDay = (time: number, now: Date) => dayKey(new Date(time)) === dayKey(now);

/** The student puts every note into it. */
export const allNotes = new NoteGroup('全部', { id: 'all', createdAt: new Date(2027, 0, 1) });

/** All that the student has done, written down apart from the application. */
export class OwnAccount {
  readonly notes = new Map<number, OwnNote>();
  readonly sessions: OwnSession[] = [];
  readonly countdowns = new Map<string, OwnCountdown>();
  /** The tutor has answered each with the same number. */
  readonly questions: { readonly name: number; asked: Date }[] = [];
  /** In the order in which they were entered. */
  readonly scores: { readonly subject: string; readonly score: number; made: Date }[] = [];
  /** Minutes of focus that each day should have. */
  goal = 120;

  /** The clock was set right: what lies far ahead by it, or before everything else, was done just now. */
  correct(now: Date): void {
    const done = (date: Date) => (isWrong(date.getTime(), now) ? now : date);
    // A yearly day that was chosen by a wrong clock has come back from another year.
    const countdowns = [...this.countdowns.values()].filter(({ isYearly }) => !isYearly);
    for (const record of [...this.notes.values(), ...this.cards, ...countdowns, ...this.scores])
      record.made = done(record.made);
    for (const card of this.cards) card.mistake &&= done(card.mistake);
    for (const session of this.sessions) session.begun = done(session.begun);
    for (const question of this.questions) question.asked = done(question.asked);
  }

  get cards(): OwnCard[] {
    return [...this.notes.values()].flatMap(({ cards }) => cards);
  }

  dueNotes(now: Date): OwnNote[] {
    return [...this.notes.values()].filter(({ reviews }) => reviews?.isDue(now));
  }

  /** Those that are to be done, and those that are done and not due again. */
  reviewsOf(now: Date): { due: number; total: number } {
    const due = this.dueNotes(now).length;
    const notes = [...this.notes.values()].filter(({ reviews }) => reviews?.isDue(now) || reviews?.isReviewedOn(now));
    return { due, total: notes.length };
  }

  /** The figures of a day, or of its whole month. */
  figuresOf(now: Date, span: 'day' | 'month') {
    const length = span === 'day' ? 10 : 7;
    const isWithin = (time: Date | null) =>
      time !== null && dayKey(time).slice(0, length) === dayKey(now).slice(0, length);
    const sessions = this.sessions.filter(({ begun }) => isWithin(begun));
    return {
      minutes: sessions.reduce((sum, { minutes }) => sum + minutes, 0),
      sessions: sessions.length,
      notes: [...this.notes.values()].filter(({ made }) => isWithin(made)).length,
      cards: this.cards.filter(({ made }) => isWithin(made)).length,
      mistakes: this.cards.filter(({ mistake }) => isWithin(mistake)).length,
    };
  }
}
