import { ReplaySubject } from 'rxjs';
import { Cleanups } from '@/base/cleanups';
import { clock } from '@/base/clock';
import { log } from '@/base/log';
import { registry } from '@/core/registry';
import { FocusLogProvider } from '@/data/focus/focus_log_provider';
import { NoteProvider } from '@/data/note/note_provider';
import { LocalEventStorage } from '@/data/statistics/local_event_storage';
import { FlashcardProvider } from '@/data/supplement/flashcard_provider';
import { UserProvider } from '@/data/user_provider';
import type { NoteModel } from '@/models/note_model';
import type { StatisticsEventModel } from '@/models/statistics_event_model';
import type { UserModel } from '@/models/user_model';
import { StatisticsEventFactory } from './statistics_event_factory';

/** What is changed later than this after it was made is no longer new. */
const newTime = 3 * 60_000;

const anonymousPrefix = 'anonymous_';

/**
 * Records new notes, new flashcards and ended focus sessions as events of the current student. It listens to the stores,
 * so nothing that a student does knows of it or waits for it.
 */
export class StatisticsStreamCollector {
  static readonly lives = 'always';
  /** A focus event is in the table: the backend should have it at once. Who listens later hears of the last one, too. */
  readonly focusStored = new ReplaySubject<void>(1);
  readonly #storage = registry.find(LocalEventStorage);
  readonly #users = registry.find(UserProvider);
  readonly #cleanups = new Cleanups();
  #user: UserModel | null = null;
  /** Kept for this run of the application when it began without a student. */
  #anonymousId: string | null = null;
  /** One thing after the other, in the order of its announcement. Never fails. */
  #work = Promise.resolve();

  /** Subscribes at once, since the streams need no open database. */
  onInit(): void {
    this.#next(async () => {
      this.#user = await this.#users.getCurrentUser();
      if (!this.#user) this.#anonymousId = newAnonymousId();
    });
    const { createNoteCreateEvent, createFlashcardCreateEvent, createFocusCompleteEvent } = StatisticsEventFactory;
    const subscriptions = [
      this.#users.onCurrentUser().subscribe((user) => this.#next(() => this.#follow(user))),
      registry
        .find(NoteProvider)
        .onNotesIncremental()
        .subscribe((notes) => this.#recordMade(notes.filter(isFinished), createNoteCreateEvent)),
      registry
        .find(FlashcardProvider)
        .onFlashcardsIncremental()
        .subscribe((cards) => this.#recordMade(cards, createFlashcardCreateEvent)),
      registry
        .find(FocusLogProvider)
        .onFocusLogsIncremental()
        .subscribe((sessions) => {
          const ended = sessions.flatMap((session) => (session.endTime ? [{ session, end: session.endTime }] : []));
          if (ended.length === 0) return;
          this.#record((userId) => ended.map(({ session, end }) => createFocusCompleteEvent(userId, session, end)));
          this.#next(async () => this.focusStored.next());
        }),
    ];
    for (const subscription of subscriptions) this.#cleanups.add(subscription);
  }

  onClose(): void {
    this.#cleanups.run();
  }

  /** Done when all that the stores have announced so far is in the table. */
  stored(): Promise<void> {
    return this.#work;
  }

  get #userId(): string {
    return this.#user?.id ?? this.#anonymousId ?? newAnonymousId();
  }

  /** Only what is new makes an event. The subject of a note, and of its cards, often comes later. */
  #recordMade<T extends Made>(made: readonly T[], newEvent: (userId: string, record: T) => StatisticsEventModel): void {
    this.#record((userId) => made.filter(isNew).map((record) => newEvent(userId, record)));
    this.#next(() => this.#storage.updateSubjects(made.map((record) => newEvent(this.#userId, record))));
  }

  #record(eventsOf: (userId: string) => StatisticsEventModel[]): void {
    this.#next(async () => {
      for (const event of eventsOf(this.#userId)) await this.#storage.saveEvent(event);
    });
  }

  /** What was recorded while nobody was signed in becomes that of the student who signs in. */
  async #follow(user: UserModel | null): Promise<void> {
    const before = this.#userId;
    this.#user = user;
    if (!user || !before.startsWith(anonymousPrefix)) return;
    const moved = await this.#storage.moveEvents(before, this.#userId);
    if (moved > 0) log(`✅ 成功迁移 ${moved} 个匿名用户事件`);
  }

  #next(work: () => Promise<void>): void {
    this.#work = this.#work.then(work).catch((error) => log('❌ 记录统计事件失败: ', error));
  }
}

const isFinished = ({ isDraft }: NoteModel) => !isDraft;

interface Made {
  createTime: Date;
  updateTime: Date;
}

const isNew = ({ createTime, updateTime }: Made) => Math.abs(updateTime.getTime() - createTime.getTime()) < newTime;

function newAnonymousId(): string {
  const time = clock.now().getTime();
  return `${anonymousPrefix}${time}_${time % 10_000}`;
}
