import { makeAutoObservable, observableRef, when } from 'mobx';
import { atMost } from '@/base/at_most';
import { Cleanups } from '@/base/cleanups';
import { clock } from '@/base/clock';
import { registry } from '@/core/registry';
import { type StudyRoomModel, StudyRoomStatus } from '@/models/study_room_model';
import { AuthController } from '@/modules/account/auth_controller';
import { AppLifecycle } from '@/platform/app_lifecycle';
import { StudyRoomApiService } from '../service/study_room_api_service';
import { StudyRoomProvider } from '../service/study_room_provider';

const minute = 60_000;
const longestWait = 24 * 60 * minute;
const shownRooms = 3;
/** After that the phone's own list is better than none. */
const patience = 5000;

/** The rooms to which the student can return. */
export class ActiveRooms {
  activeRooms: readonly StudyRoomModel[] = [];
  isActiveRoomsRefreshing = false;
  /** The backend has not answered: only the phone remembers these rooms, and there may be others. */
  hasFailed = false;
  #refreshes = 0;
  readonly #cleanups = new Cleanups();
  readonly #api = registry.find(StudyRoomApiService);
  readonly #store = registry.find(StudyRoomProvider);
  readonly #account = registry.find(AuthController);

  constructor() {
    makeAutoObservable(this, { activeRooms: observableRef }, { autoBind: true });
  }

  onInit(): void {
    const retry = () => this.hasFailed && void this.refreshActiveRooms();
    this.#cleanups.add(registry.find(AppLifecycle).onLostConnections(retry));
  }

  onClose(): void {
    this.#cleanups.run();
  }

  /** Never fails. */
  async refreshActiveRooms(): Promise<void> {
    if (this.isActiveRoomsRefreshing) return;
    this.isActiveRoomsRefreshing = true;
    const refresh = ++this.#refreshes;
    const answer = this._readFromServer();
    const rooms = await atMost(patience, answer, null);
    this._show(rooms ?? (await this._readStored()), rooms === null);
    if (!rooms) void answer.then((late) => late && refresh === this.#refreshes && this._show(late, false));
  }

  private _show(rooms: readonly StudyRoomModel[], hasFailed: boolean): void {
    const open = rooms.filter(({ isShared, isOver }) => isShared && !isOver);
    this.activeRooms = open.sort((a, b) => b.updatedAt.getTime() - a.updatedAt.getTime()).slice(0, shownRooms);
    this.hasFailed = hasFailed;
    this.isActiveRoomsRefreshing = false;
  }

  /** Null without an answer. */
  private async _readFromServer(): Promise<StudyRoomModel[] | null> {
    // Another student may be signed in when the answer comes.
    const asking = this._readUserId();
    try {
      const rooms = await this.#api.getMyStudyRooms();
      void asking.then((userId) => this.#store.saveRooms(rooms, userId));
      return rooms;
    } catch {
      // The service has logged why.
      return null;
    }
  }

  private async _readStored(): Promise<StudyRoomModel[]> {
    const userId = await this._readUserId();
    return userId ? (await this.#store.getMyRooms(userId)).filter(isStillOpen) : [];
  }

  /** Right after a start it is still being read. */
  private async _readUserId(): Promise<string | undefined> {
    await when(() => !this.#account.isRestoring);
    return this.#account.currentUser?.id ?? undefined;
  }
}

/** As far as the time tells, by which every room ends. */
function isStillOpen({ status, startedAt, updatedAt, schedule }: StudyRoomModel): boolean {
  const isRunning = status === StudyRoomStatus.running && startedAt !== null;
  const end = isRunning ? startedAt.getTime() + schedule.totalMinutes * minute : updatedAt.getTime() + longestWait;
  return clock.now().getTime() < end;
}
