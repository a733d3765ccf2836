import { makeAutoObservable, observableRef, reaction, runInAction } from 'mobx';
import { atMost } from '@/base/at_most';
import { Cleanups } from '@/base/cleanups';
import { clock } from '@/base/clock';
import { log } from '@/base/log';
import { sharedRuns } from '@/base/shared_runs';
import { ApiError } from '@/core/errors/api_error';
import { EventService, StudentLeftEvent } from '@/core/event_service';
import { navigator, type OverlayHandle, type PageHandle } from '@/core/navigator';
import { registry } from '@/core/registry';
import type { AvatarModel } from '@/models/avatar_model';
import type { StudyMemberModel } from '@/models/study_member_model';
import { type StudyRoomModel, StudyRoomStatus, StudyRoomVisibility } from '@/models/study_room_model';
import { StudyPhase, type StudySchedule } from '@/models/study_schedule';
import { AuthController } from '@/modules/account/auth_controller';
import { openReport as openReportPage } from '../report/open_report';
import type { StudyMemberEvent, StudyRoomStatusEvent, StudyTimerEvent } from '../service/study_events';
import { StudyNoteController } from '../service/study_note_controller';
import { StudyRoomApiService } from '../service/study_room_api_service';
import { StudyRoomAvatarService } from '../service/study_room_avatar_service';
import { StudyRoomProvider } from '../service/study_room_provider';
import { type ConnectionStatus, StudyRoomSocketService } from '../service/study_room_socket_service';
import { DoNotDisturb } from './do_not_disturb';
import { openNotice } from './notice_dialog';
import { RoomCountdown } from './room_countdown';
import { RoomNews } from './room_news';
import { makeReport } from './study_room_report_data';

export type RoomJoinResult = 'joinedSuccessfully' | 'alreadyInRoom' | 'joinFailed';

type Closable = Pick<OverlayHandle, 'isOpen' | 'close'>;

interface NewRoom {
  name: string | null;
  maxMembers: number;
  schedule: StudySchedule;
  visibility?: StudyRoomVisibility;
}

interface SessionEnd {
  isCompleted: boolean;
  /** When the student's time began and was over, where the room doesn't know. */
  startedAt?: Date;
  endedAt?: Date;
}

const minute = 60_000;
/** News of a room that the phone knows already are awaited no longer. */
const newsPatience = 2000;

/**
 * The one study session: the room in which the student sits, its members and its clock, from the entry to the report. It
 * follows the backend, also over gaps in the connection, and tells the student what happens in the room.
 */
export class StudyRoomController {
  static readonly lives = 'whilePagesUseIt';
  currentRoom: StudyRoomModel | null = null;
  members: readonly StudyMemberModel[] = [];
  currentCycle = 1;
  readonly countdown = new RoomCountdown();
  readonly doNotDisturb = new DoNotDisturb();
  /** Grows with each status that the backend tells: an answer that was asked for before may be older. */
  #statusNews = 0;
  /** Where the student sits, and what that page has open. */
  #page: PageHandle | null = null;
  #overlays: Closable[] = [];
  private _ending: Promise<void> | null = null;
  #isClosed = false;
  readonly #cleanups = new Cleanups();
  readonly #store = registry.find(StudyRoomProvider);
  readonly #api = registry.find(StudyRoomApiService);
  readonly #socket = registry.find(StudyRoomSocketService);
  readonly #account = registry.find(AuthController);
  readonly #avatars = registry.find(StudyRoomAvatarService);
  readonly #notes = registry.find(StudyNoteController);
  readonly #news = new RoomNews();
  readonly #openReport: typeof openReportPage;
  readonly #catchUp = sharedRuns(() => this._readNews());

  constructor(openReport = openReportPage) {
    this.#openReport = openReport;
    makeAutoObservable<this, '_ending'>(
      this,
      {
        currentRoom: observableRef,
        members: observableRef,
        _ending: observableRef,
        countdown: false,
        doNotDisturb: false,
      },
      { autoBind: true },
    );
  }

  onInit(): void {
    this.#cleanups.add(this.#socket.onConnectionStatusChanged.subscribe(this._onConnection));
    this.#cleanups.add(this.#socket.onRoomStatusChanged.subscribe(this._onRoomStatus));
    this.#cleanups.add(this.#socket.onMemberEvent.subscribe(this._onMember));
    this.#cleanups.add(this.#socket.onTimerEvent.subscribe(this._onTimer));
    this.#cleanups.add(registry.find(EventService).on(StudentLeftEvent, this._forget));
    // The backend counts the notes of each cycle.
    this.#cleanups.add(reaction(() => this.currentCycle, this._loadNoteQuota));
  }

  onClose(): void {
    this.#isClosed = true;
    this.#cleanups.run();
    this.countdown.stop();
    this.#socket.disconnect();
  }

  get currentUserId(): string | null {
    return this.#account.currentUser?.id ?? null;
  }

  get isRoomOwner(): boolean {
    return this.currentUserId !== null && this.currentRoom?.ownerId === this.currentUserId;
  }

  get localRemainingSeconds(): number {
    return this.countdown.remainingSeconds;
  }

  get localCurrentPhase(): StudyPhase | null {
    return this.countdown.phase;
  }

  /** The report is being made. */
  get isEnding(): boolean {
    return this._ending !== null;
  }

  /** Numbers of rooms are typed in any case. */
  isIn(roomId: string): boolean {
    return this.currentRoom?.roomId?.toUpperCase() === roomId.toUpperCase();
  }

  /** Creates a room and enters it. Null after a failure, of which the student has been told. */
  async createRoom({ visibility = StudyRoomVisibility.private, ...room }: NewRoom): Promise<StudyRoomModel | null> {
    try {
      const created = await this.#api.createStudyRoom({ ...room, visibility });
      if (!this._enter(created, [])) return null;
      // The others shall see the owner's avatar. The room stands without it.
      this._join(created.roomId!)
        .then(this.#catchUp)
        .catch((error) => log('⚠️ 房主头像未能告知房间: ', error));
      return created;
    } catch (error) {
      log('❌ 创建房间失败: ', error);
      navigator.snackbar('错误', '创建房间失败', { tone: 'error' });
      return null;
    }
  }

  /** Makes this room the current one, and joins it where needed. Never fails. */
  async ensureRoomContext(roomId: string): Promise<RoomJoinResult> {
    if (this.isIn(roomId)) {
      await atMost(newsPatience, this.#catchUp(), undefined);
      return 'alreadyInRoom';
    }
    try {
      const { roomId: joined } = await this._join(roomId);
      const { room, members } = await this.#api.getStudyRoomDetails(joined ?? roomId);
      if (!this._enter(room, members)) return 'joinFailed';
      navigator.snackbar('成功', '已加入房间', { tone: 'success' });
      return 'joinedSuccessfully';
    } catch (error) {
      log('❌ 加入房间失败: ', error);
      const isClosed = error instanceof ApiError && (error.code === 'ROOM_CLOSED' || error.message.includes('已关闭'));
      if (isClosed) openNotice('房间已关闭', '该房间已被关闭或结束。如果您是房主，可以尝试重新激活房间。');
      return 'joinFailed';
    }
  }

  /** The student sits on this page until the report takes its place. */
  sitDown(page: PageHandle): void {
    this.#page = page;
  }

  /** What belongs to the study page closes with the session. */
  closeWithSession<Overlay extends Closable>(overlay: Overlay): Overlay {
    this.#overlays = [...this.#overlays.filter((other) => other.isOpen), overlay];
    return overlay;
  }

  /** For the owner. Answers whether the room runs. */
  async startRoom(): Promise<boolean> {
    return this._changeRoom('❌ 开始房间失败: ', (roomId) => this.#api.startStudyRoom(roomId));
  }

  /** For the owner. Everybody's session ends with its report. */
  async closeRoom(): Promise<boolean> {
    const isClosed = await this._changeRoom('❌ 关闭房间失败: ', (roomId) => this.#api.closeStudyRoom(roomId));
    if (isClosed) navigator.snackbar('提示', '房间已关闭');
    else navigator.snackbar('错误', '关闭房间失败', { tone: 'error' });
    return isClosed;
  }

  /** For the owner of a room that is over. */
  async reactivateRoom(roomId: string): Promise<boolean> {
    try {
      const room = await this.#api.reactivateStudyRoom(roomId);
      if (this.isIn(roomId)) this._setRoom(room);
      navigator.snackbar('成功', '房间已重新打开', { tone: 'success' });
      return true;
    } catch (error) {
      log('❌ 重新打开房间失败: ', error);
      navigator.snackbar('错误', '重新打开房间失败', { tone: 'error' });
      return false;
    }
  }

  /**
   * Leaves without a report. The student is out at once, whatever the network does: the backend notices a phone that is
   * gone. `isSilent` says nothing of it.
   */
  async leaveRoom({ isSilent = false } = {}): Promise<void> {
    const roomId = this.currentRoom?.roomId;
    if (!roomId) return;
    void this.doNotDisturb.end({ isCompleted: false });
    this._clear();
    try {
      await this.#api.leaveStudyRoom(roomId);
      if (!isSilent) navigator.snackbar('提示', '已离开房间');
    } catch (error) {
      log('⚠️ 离开房间失败: ', error);
      if (!isSilent) navigator.snackbar('错误', '离开房间失败', { tone: 'error' });
    }
  }

  /**
   * The one way from a session to its report: whoever comes second joins the first. A room that ran to its end counts as
   * completed, however the student leaves it.
   */
  navigateToReportPage({ isCompleted, startedAt, endedAt }: SessionEnd): Promise<void> {
    if (!this.currentRoom) return Promise.resolve();
    const isDone = isCompleted || this._isOver;
    this._ending ??= this._end(this.currentRoom, { isCompleted: isDone, startedAt, endedAt }).finally(() => {
      runInAction(() => {
        this._ending = null;
      });
    });
    return this._ending;
  }

  /**
   * Do-not-disturb for as long as the whole schedule takes, if the room runs. Answers whether the phone is held to the
   * application.
   */
  async checkAndSyncDoNotDisturbMode(): Promise<boolean> {
    if (this.currentRoom?.status !== StudyRoomStatus.running) return false;
    return this.doNotDisturb.start(this.currentRoom.schedule.totalMinutes * minute).catch(() => false);
  }

  /** Shows the others another avatar. Answers whether it is on its way. */
  updateAvatar({ type, value }: AvatarModel): boolean {
    const roomId = this.currentRoom?.roomId;
    if (!roomId || !this.#socket.updateAvatar(value, type, roomId)) return false;
    this._changeMember(this.currentUserId, { avatar: value, avatarData: value, avatarType: type });
    return true;
  }

  /** Without a network only the clock tells the end. */
  private get _isOver(): boolean {
    const { status, schedule } = this.currentRoom!;
    const isLastPhase = this.currentCycle === schedule.cycles && this.countdown.phase === StudyPhase.focus;
    return status === StudyRoomStatus.finished || (isLastPhase && this.countdown.remainingSeconds === 0);
  }

  private _join(roomId: string): Promise<StudyMemberModel> {
    const { type, value } = this.#avatars.currentAvatar;
    return this.#api.joinStudyRoom(roomId, { avatarType: type, avatarData: value });
  }

  /** False when the student has left the study rooms meanwhile, and so must not sit in this one unseen. */
  private _enter(room: StudyRoomModel, members: readonly StudyMemberModel[]): boolean {
    if (this.#isClosed) {
      this.#api.leaveStudyRoom(room.roomId!).catch((error) => log('⚠️ 离开房间失败: ', error));
      return false;
    }
    if (this.currentRoom) void this.leaveRoom({ isSilent: true });
    this._setRoom(room);
    this._setMembers(members);
    if (room.maxMembers > 1) {
      // Before the connection, which brings what was sent meanwhile.
      void this.#notes.setCurrentRoom(room.roomId!);
      void this.#socket.connect();
      this.#socket.joinRoom(room.roomId!);
      return true;
    }
    // Who studies alone goes by the phone's own time. The backend knows nothing of pauses and would end the room early.
    this.#socket.disconnect();
    return true;
  }

  /** What the backend says of the current room now. A failure leaves everything as it is. */
  private async _readNews(): Promise<void> {
    const roomId = this.currentRoom?.roomId;
    if (!roomId) return;
    const statusNews = this.#statusNews;
    try {
      const { room, members } = await this.#api.getStudyRoomDetails(roomId);
      if (!this.isIn(roomId) || this._ending) return;
      if (statusNews !== this.#statusNews) {
        void this.#catchUp();
        return;
      }
      this._setRoom(room);
      const isOwn = ({ userId }: StudyMemberModel) => userId === this.currentUserId;
      const hasLostSeat = this.members.some(isOwn) && !members.some(isOwn);
      this._setMembers(members);
      if (hasLostSeat) void this._sitAgain();
    } catch (error) {
      log('⚠️ 获取房间详情失败: ', error);
    }
  }

  /**
   * Whoever leaves and comes back on a slow network can lose the new seat to the old farewell, which arrives last. The
   * others would no longer see them.
   */
  private async _sitAgain(): Promise<void> {
    const { roomId, maxMembers } = this.currentRoom!;
    if (this._ending) return;
    try {
      await this._join(roomId!);
      if (maxMembers > 1 && this.isIn(roomId!)) this.#socket.joinRoom(roomId!);
    } catch (error) {
      log('⚠️ 重新入座失败: ', error);
    }
  }

  private async _changeRoom(failure: string, change: (roomId: string) => Promise<StudyRoomModel>): Promise<boolean> {
    const roomId = this.currentRoom?.roomId;
    if (!roomId) return false;
    try {
      const room = await change(roomId);
      this.#statusNews++;
      if (this.isIn(roomId)) this._setRoom(room);
      return true;
    } catch (error) {
      log(failure, error);
      return false;
    }
  }

  private _setRoom(room: StudyRoomModel): void {
    const former = this.currentRoom?.status;
    this.currentRoom = room;
    void this.#store.saveRoom(room);
    // Until the backend has told the time, a phase that has just begun is the best guess. Who studies alone has a clock
    // with pauses.
    if (room.status === StudyRoomStatus.running && this.countdown.phase === null && room.maxMembers > 1) {
      this.countdown.report(room.schedule.focusMinutes * 60, StudyPhase.focus);
    }
    if (former !== undefined && former !== room.status) this._onStatusChanged(former, room.status);
  }

  private _setMembers(members: readonly StudyMemberModel[]): void {
    this.members = members;
    void this.#store.saveMembers(members);
  }

  private _changeMember(userId: string | null, changes: Parameters<StudyMemberModel['copyWith']>[0]): void {
    this._setMembers(this.members.map((member) => (member.userId === userId ? member.copyWith(changes) : member)));
  }

  private _onStatusChanged(former: StudyRoomStatus, status: StudyRoomStatus): void {
    if (status === StudyRoomStatus.running) {
      void this._beginStudy();
      return;
    }
    if (status !== StudyRoomStatus.waiting) {
      const end = this.navigateToReportPage({ isCompleted: status === StudyRoomStatus.finished });
      end.catch((error) => log('❌ 打开学习报告失败: ', error));
      return;
    }
    this.countdown.clear();
    void this.doNotDisturb.end({ isCompleted: false });
    if (former === StudyRoomStatus.closed) this.#news.tellOfReopening();
  }

  private async _beginStudy(): Promise<void> {
    this._loadNoteQuota();
    // Brings what the members do now.
    if (this.currentRoom!.maxMembers > 1) this.#socket.joinRoom(this.currentRoom!.roomId!);
    if (this.doNotDisturb.hasBegun) return;
    try {
      await this.doNotDisturb.start(this.currentRoom!.schedule.totalMinutes * minute);
      this.#news.tellOfStart();
    } catch {
      // The room goes on without it; the reason is in the log.
    }
  }

  private async _end(room: StudyRoomModel, { isCompleted, startedAt, endedAt }: SessionEnd): Promise<void> {
    this.countdown.stop();
    this._closeOverlays();
    const report = await makeReport(this.#api, {
      room,
      isCompleted,
      startedAt,
      end: endedAt ?? room.endedAt ?? clock.now(),
      memberCount: this.members.length,
      userId: this.currentUserId,
      focusEnded: this.doNotDisturb.end({ isCompleted }),
    });
    // Whoever has gone elsewhere meanwhile, by signing out for example, is not called back.
    if (!this.isIn(room.roomId!)) return;
    this._closeOverlays();
    if (!this.#page || this.#page.isOpen) this.#openReport(report, this.#page);
    void this.leaveRoom({ isSilent: true });
  }

  private _closeOverlays(): void {
    for (const overlay of this.#overlays) overlay.close();
  }

  private _clear(): void {
    const roomId = this.currentRoom?.roomId;
    if (roomId) this.#socket.leaveRoom(roomId);
    this.countdown.clear();
    this.currentRoom = null;
    this.members = [];
    this.currentCycle = 1;
    this.#page = null;
    this.#overlays = [];
  }

  /** Another student may come next. */
  private _forget(): void {
    void this.doNotDisturb.end({ isCompleted: false });
    this._clear();
    this.#socket.disconnect();
  }

  private _loadNoteQuota(): void {
    if (this.currentRoom) void this.#notes.loadNoteQuota();
  }

  /** What happened during a gap is only in the details. */
  private _onConnection(status: ConnectionStatus): void {
    if (status === 'connected') void this.#catchUp();
  }

  private _onTimer(event: StudyTimerEvent): void {
    if (!this._isFollowed(event.roomId)) return;
    const { phase, remaining, cycleIndex, onlineCount, members } = event;
    // A room that has begun or ended unnoticed.
    if ((phase !== null) !== (this.currentRoom!.status === StudyRoomStatus.running)) void this.#catchUp();
    if (phase !== null && remaining !== null) this.countdown.report(remaining, phase);
    if (cycleIndex) this.currentCycle = cycleIndex;
    // What stays the same is not drawn anew.
    const isNews = onlineCount !== null && onlineCount !== this.currentRoom!.onlineCount;
    if (isNews) this.currentRoom = this.currentRoom!.copyWith({ onlineCount });
    if (members) this._setMembers(members);
  }

  private _onRoomStatus(event: StudyRoomStatusEvent): void {
    if (!this._isFollowed(event.roomId)) return;
    this.#statusNews++;
    const { phase, remaining, cycleIndex } = event;
    if (phase !== null && remaining !== null) this.countdown.report(remaining, phase);
    if (cycleIndex) this.currentCycle = cycleIndex;
    const { status, onlineCount } = this.currentRoom!;
    const news = { status: event.status ?? status, onlineCount: event.onlineCount ?? onlineCount };
    const isOver = news.status === StudyRoomStatus.finished || news.status === StudyRoomStatus.closed;
    this._setRoom(this.currentRoom!.copyWith({ ...news, ...(isOver && { endedAt: event.timestamp }) }));
  }

  private _onMember(event: StudyMemberEvent): void {
    if (!this.currentRoom || this._ending) return;
    const { type, userId, avatar, avatarType, avatarData, timestamp } = event;
    const isKnown = this.members.some((member) => member.userId === userId);
    // Where the owner has left, somebody else is the owner now.
    const hasNewOwner = type === 'left' && userId === this.currentRoom.ownerId;
    if (type === 'joined' || !isKnown || hasNewOwner) void this.#catchUp();
    const isOwn = userId === this.currentUserId;
    if (type === 'left' && isOwn) void this._sitAgain();
    if (type !== 'joined' && !isKnown) return;
    if (type === 'left') this._setMembers(this.members.filter((member) => member.userId !== userId));
    if (type === 'avatarChanged') {
      this._changeMember(userId, { avatar, avatarType, avatarData, avatarUpdatedAt: timestamp });
    }
    if (!isOwn) this.#news.tellOfMember(event);
  }

  /** What comes after the end of the session is no longer about it. */
  private _isFollowed(roomId: string): boolean {
    return this.isIn(roomId) && !this._ending;
  }
}
