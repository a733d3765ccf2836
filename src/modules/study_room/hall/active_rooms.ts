import { makeAutoObservable, observableRef, runInAction, when } from 'mobx';
import { atMost } from '@/base/at_most';
import { registry } from '@/core/registry';
import { type StudyRoomModel, StudyRoomStatus } from '@/models/study_room_model';
import { AuthController } from '@/modules/account/auth_controller';
import { StudyRoomApiService } from '../service/study_room_api_service';
import { StudyRoomProvider } from '../service/study_room_provider';

const shownRooms = 3;
/** After that the phone's own list is better than none. */
const patience = 5000;

/** The rooms to which the student can return. */
export class ActiveRooms {
  activeRooms: readonly StudyRoomModel[] = [];
  isActiveRoomsRefreshing = false;
  readonly #api = registry.find(StudyRoomApiService);
  readonly #store = registry.find(StudyRoomProvider);
  readonly #account = registry.find(AuthController);

  constructor() {
    makeAutoObservable(this, { activeRooms: observableRef }, { autoBind: true });
  }

  /** Never fails. */
  async refreshActiveRooms(): Promise<void> {
    if (this.isActiveRoomsRefreshing) return;
    this.isActiveRoomsRefreshing = true;
    const rooms = (await atMost(patience, this._readFromServer(), null)) ?? (await this._readStored());
    const open = rooms.filter(
      ({ status, isShared }) => isShared && (status === StudyRoomStatus.waiting || status === StudyRoomStatus.running),
    );
    runInAction(() => {
      this.activeRooms = open.sort((a, b) => b.updatedAt.getTime() - a.updatedAt.getTime()).slice(0, shownRooms);
      this.isActiveRoomsRefreshing = false;
    });
  }

  /** Null without an answer. */
  private async _readFromServer(): Promise<StudyRoomModel[] | null> {
    try {
      const rooms = await this.#api.getMyStudyRooms();
      void this._readUserId().then((userId) => this.#store.saveRooms(rooms, userId));
      return rooms;
    } catch {
      // The service has logged why.
      return null;
    }
  }

  private async _readStored(): Promise<StudyRoomModel[]> {
    const userId = await this._readUserId();
    return userId ? this.#store.getMyRooms(userId) : [];
  }

  /** Right after a start it is still being read. */
  private async _readUserId(): Promise<string | undefined> {
    await when(() => !this.#account.isRestoring);
    return this.#account.currentUser?.id ?? undefined;
  }
}
