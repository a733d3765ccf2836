import { makeAutoObservable, observableRef } from 'mobx';
import { Cleanups } from '@/base/cleanups';
import { clock } from '@/base/clock';
import { log } from '@/base/log';
import { sharedRuns } from '@/base/shared_runs';
import { registry } from '@/core/registry';
import type { AvatarModel } from '@/models/avatar_model';
import type { StudyMemberModel } from '@/models/study_member_model';
import { type StudyRoomModel, StudyRoomStatus } from '@/models/study_room_model';
import { AuthController } from '@/modules/account/auth_controller';
import { BackendTime } from '../service/backend_time';
import type { StudyMemberEvent, StudyRoomStatusEvent, StudyTimerEvent } from '../service/study_events';
import { StudyNoteController } from '../service/study_note_controller';
import { StudyRoomApiService, type StudyRoomDetails } from '../service/study_room_api_service';
import { StudyRoomAvatarService } from '../service/study_room_avatar_service';
import { StudyRoomProvider } from '../service/study_room_provider';
import { StudyRoomSocketService } from '../service/study_room_socket_service';
import { RoomClock } from './room_clock';
import { RoomNews } from './room_news';

/** From when to when the student sits in a room, by the backend's clock. Reopening a room begins it anew. */
export type Stay = Pick<StudyMemberModel, 'joinedAt' | 'leftAt'>;

/** Null once the student has left. */
type StatusListener = (status: StudyRoomStatus | null) => void;

/** How often the phone asks where no connection tells it anything. */
const askingPause = 5000;

/**
 * The room in which the student sits, its clock, and who else sits there: all as the backend has it, also over gaps in
 * the connection.
 */
export class RoomSeat {
  room: StudyRoomModel | null = null;
  members: readonly StudyMemberModel[] = [];
  /** Nothing gets through to the backend. The room goes on by the phone's clock. */
  isCutOff = false;
  /** As the backend told it at the entry. */
  stay: Stay | null = null;
  /** The session is on the way to its report. */
  ending: Promise<void> | null = null;
  readonly clock = new RoomClock();
  readonly news = new RoomNews();
  /** Asks what the backend says of the room now. */
  readonly catchUp = sharedRuns(() => this._readDetails());
  /** Grows with each status that the backend tells: an answer that was asked for before may be older. */
  #statusNews = 0;
  /**
   * Whoever leaves and comes back on a slow network can lose the new seat to the old farewell, which arrives last. The
   * others no longer see them, so the phone asks until it has a seat again.
   */
  #hasSeat = false;
  readonly #time = registry.find(BackendTime);
  readonly #store = registry.find(StudyRoomProvider);
  readonly #api = registry.find(StudyRoomApiService);
  readonly #socket = registry.find(StudyRoomSocketService);
  readonly #account = registry.find(AuthController);
  readonly #notes = registry.find(StudyNoteController);
  readonly #avatars = registry.find(StudyRoomAvatarService);
  readonly #onStatusChanged: StatusListener;

  constructor(onStatusChanged: StatusListener) {
    this.#onStatusChanged = onStatusChanged;
    makeAutoObservable(
      this,
      {
        room: observableRef,
        members: observableRef,
        stay: false,
        ending: observableRef,
        clock: false,
        news: false,
        catchUp: false,
      },
      { autoBind: true },
    );
  }

  get currentUserId(): string | null {
    return this.#account.currentUser?.id ?? null;
  }

  /** Lasts until the returned function is called, and so does the connection. */
  follow(): () => void {
    const cleanups = new Cleanups();
    cleanups.add(() => this.#socket.disconnect());
    cleanups.add(this.clock.stop);
    // What happened during a gap is only in the details, and so is whether anything gets through.
    cleanups.add(this.#socket.onConnectionStatusChanged.subscribe(() => void this.catchUp()));
    cleanups.add(this.#socket.onRoomStatusChanged.subscribe(this._onRoomStatus));
    cleanups.add(this.#socket.onMemberEvent.subscribe(this._onMember));
    cleanups.add(this.#socket.onTimerEvent.subscribe(this._onTimer));
    const asking = setInterval(this._askWithoutConnection, askingPause);
    cleanups.add(() => clearInterval(asking));
    return () => cleanups.run();
  }

  /** Numbers of rooms are typed in any case. */
  isIn(roomId: string): boolean {
    return this.room?.roomId?.toUpperCase() === roomId.toUpperCase();
  }

  /** Asks the backend for a seat, with the avatar that the others shall see. */
  join(roomId: string): Promise<StudyMemberModel> {
    const { type, value } = this.#avatars.currentAvatar;
    return this.#api.joinStudyRoom(roomId, { avatarType: type, avatarData: value });
  }

  /** From now on the student sits here. */
  take(details: StudyRoomDetails, stay: Stay): void {
    const { room } = details;
    this.stay = stay;
    this._setDetails(details);
    this.#hasSeat = this._isAmong(details.members);
    if (room.isShared) {
      // Before the connection, which brings what was sent meanwhile.
      void this.#notes.setCurrentRoom(room.roomId!);
      void this.#socket.connect();
      this.#socket.joinRoom(room.roomId!);
      return;
    }
    // Who studies alone goes by the phone's own time. The backend knows nothing of pauses and would end the room early.
    this.#socket.disconnect();
  }

  /**
   * The student is out at once, whatever the network does: the backend notices a phone that is gone. Answers whether it
   * has been told.
   */
  async leave(): Promise<boolean> {
    const roomId = this.room?.roomId;
    if (!roomId) return true;
    this._clear();
    try {
      await this.#api.leaveStudyRoom(roomId);
      return true;
    } catch (error) {
      log('⚠️ 离开房间失败: ', error);
      return false;
    }
  }

  /** Another student may come next. */
  forget(): void {
    this._clear();
    this.#socket.disconnect();
  }

  /** What an owner asks for, with this room or another of theirs. Answers whether the backend has done it. */
  async change(
    failure: string,
    send: (roomId: string) => Promise<StudyRoomModel>,
    roomId = this.room?.roomId,
  ): Promise<boolean> {
    if (!roomId) return false;
    try {
      const room = await send(roomId);
      this.#statusNews++;
      if (this.isIn(roomId)) this._setRoom(room);
      return true;
    } catch (error) {
      log(failure, error);
      return false;
    }
  }

  /** Shows the others another avatar. Answers whether it is on its way. */
  updateAvatar({ type, value }: AvatarModel): boolean {
    const roomId = this.room?.roomId;
    if (!roomId || !this.#socket.updateAvatar(value, type, roomId)) return false;
    this._changeMember(this.currentUserId, { avatar: value, avatarData: value, avatarType: type });
    return true;
  }

  private _clear(): void {
    if (!this.room) return;
    this.#socket.leaveRoom(this.room.roomId!);
    this.clock.clear();
    this.room = null;
    this.members = [];
    this.isCutOff = false;
    this.#onStatusChanged(null);
  }

  private _setDetails({ room, members, timer }: StudyRoomDetails): void {
    this.isCutOff = false;
    if (timer && room.isShared) this._hear(room, timer);
    this._setMembers(members);
    this._setRoom(room);
  }

  /** Each word of the backend tells its time, too. */
  private _hear({ schedule }: StudyRoomModel, event: StudyTimerEvent | StudyRoomStatusEvent): void {
    this.#time.hear(event.timestamp);
    this.clock.report(schedule, event);
  }

  private _setRoom(room: StudyRoomModel): void {
    const former = this.room?.status;
    const { status, schedule, startedAt } = room;
    this.room = room;
    void this.#store.saveRoom(room);
    if (status === StudyRoomStatus.running && room.isShared) {
      this.clock.start(schedule, startedAt ? this.#time.onPhone(startedAt) : clock.now());
    }
    if (former === undefined || former === status) return;
    if (status === StudyRoomStatus.waiting) {
      this.clock.clear();
      if (former === StudyRoomStatus.closed) this.news.tellOfReopening();
    }
    // Brings what the members do now.
    if (status === StudyRoomStatus.running && room.isShared) this.#socket.joinRoom(room.roomId!);
    this.#onStatusChanged(status);
  }

  private _setMembers(members: readonly StudyMemberModel[]): void {
    this.members = members;
    void this.#store.saveMembers(members);
  }

  private _isAmong(members: readonly StudyMemberModel[]): boolean {
    return members.some(({ userId }) => userId === this.currentUserId);
  }

  private _changeMember(userId: string | null, changes: Parameters<StudyMemberModel['copyWith']>[0]): void {
    this._setMembers(this.members.map((member) => (member.userId === userId ? member.copyWith(changes) : member)));
  }

  private async _readDetails(): Promise<void> {
    const roomId = this.room?.roomId;
    if (!roomId) return;
    if (!this.#hasSeat) await this._askForSeat(roomId);
    // Who studies alone goes by the phone's own time.
    if (!this.room?.isShared) return;
    const statusNews = this.#statusNews;
    try {
      const details = await this.#api.getStudyRoomDetails(roomId);
      if (!this._isFollowed(roomId)) return;
      if (statusNews !== this.#statusNews) {
        void this.catchUp();
        return;
      }
      if (this._isAmong(this.members) && !this._isAmong(details.members)) this.#hasSeat = false;
      this._setDetails(details);
    } catch (error) {
      log('⚠️ 获取房间详情失败: ', error);
      if (this._isFollowed(roomId)) this._goOnAlone();
    }
  }

  /** Until the backend says more, the phone's clock tells where the room stands, and also that it is over. */
  private _goOnAlone(): void {
    this.isCutOff = !this.#socket.isConnected;
    if (this.clock.isOver) this._setRoom(this.room!.copyWith({ status: StudyRoomStatus.finished }));
  }

  /** Many schools let only requests through. Each is a sign of life, so the others still see the student. */
  private _askWithoutConnection(): void {
    if (!this.room?.isShared || this.ending) return;
    if (!this.#socket.isConnected || this.clock.isOver || !this.#hasSeat) void this.catchUp();
  }

  private async _askForSeat(roomId: string): Promise<void> {
    if (this.ending) return;
    try {
      await this.join(roomId);
      if (!this.isIn(roomId)) return;
      this.#hasSeat = true;
      if (this.room!.isShared) this.#socket.joinRoom(roomId);
    } catch (error) {
      log('⚠️ 入座失败: ', error);
    }
  }

  private _onTimer(event: StudyTimerEvent): void {
    if (!this._isFollowed(event.roomId)) return;
    const { phase, onlineCount, members } = event;
    // A room that has begun or ended unnoticed.
    if ((phase !== null) !== (this.room!.status === StudyRoomStatus.running)) void this.catchUp();
    this._hear(this.room!, event);
    // What stays the same is not drawn anew.
    const isNews = onlineCount !== null && onlineCount !== this.room!.onlineCount;
    if (isNews) this.room = this.room!.copyWith({ onlineCount });
    if (members) this._setMembers(members);
  }

  private _onRoomStatus(event: StudyRoomStatusEvent): void {
    if (!this._isFollowed(event.roomId)) return;
    this.#statusNews++;
    this._hear(this.room!, event);
    const { status, onlineCount } = this.room!;
    const news = { status: event.status ?? status, onlineCount: event.onlineCount ?? onlineCount };
    const hasBegun = news.status === StudyRoomStatus.running && status !== news.status;
    const isOver = news.status === StudyRoomStatus.finished || news.status === StudyRoomStatus.closed;
    const times = { ...(hasBegun && { startedAt: event.timestamp }), ...(isOver && { endedAt: event.timestamp }) };
    this._setRoom(this.room!.copyWith({ ...news, ...times }));
  }

  private _onMember(event: StudyMemberEvent): void {
    if (!this.room || this.ending) return;
    const { type, userId, avatar, avatarType, avatarData, timestamp } = event;
    const isKnown = this.members.some((member) => member.userId === userId);
    // Where the owner has left, somebody else is the owner now.
    const hasNewOwner = type === 'left' && userId === this.room.ownerId;
    const isOwn = userId === this.currentUserId;
    if (type === 'left' && isOwn) this.#hasSeat = false;
    if (type === 'joined' || !isKnown || hasNewOwner || !this.#hasSeat) void this.catchUp();
    if (type !== 'joined' && !isKnown) return;
    if (type === 'left') this._setMembers(this.members.filter((member) => member.userId !== userId));
    if (type === 'avatarChanged') {
      this._changeMember(userId, { avatar, avatarType, avatarData, avatarUpdatedAt: timestamp });
    }
    if (!isOwn) this.news.tellOfMember(event);
  }

  /** What comes after the end of the session is no longer about it. */
  private _isFollowed(roomId: string): boolean {
    return this.isIn(roomId) && !this.ending;
  }
}
