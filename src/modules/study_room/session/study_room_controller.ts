import { makeAutoObservable, reaction } from 'mobx';
import { atMost } from '@/base/at_most';
import { Cleanups } from '@/base/cleanups';
import { log, reasonOf } from '@/base/log';
import { ApiError } from '@/core/errors/api_error';
import { EventService, StudentLeftEvent } from '@/core/event_service';
import { navigator, type PageHandle } from '@/core/navigator';
import { TokenManager } from '@/core/network/token_manager';
import { registry } from '@/core/registry';
import type { AvatarModel } from '@/models/avatar_model';
import type { StudyMemberModel } from '@/models/study_member_model';
import { type StudyRoomModel, StudyRoomStatus, StudyRoomVisibility } from '@/models/study_room_model';
import type { StudyPhase, StudySchedule } from '@/models/study_schedule';
import { openReport as openReportPage } from '../report/open_report';
import { StudyNoteController } from '../service/study_note_controller';
import { StudyRoomApiService, type StudyRoomDetails } from '../service/study_room_api_service';
import { StudyRoomProvider } from '../service/study_room_provider';
import { DoNotDisturb } from './do_not_disturb';
import { RoomSeat, type Stay } from './room_seat';
import { type Closable, SessionEnd, type SessionOutcome } from './session_end';

export type RoomJoinResult = 'joinedSuccessfully' | 'alreadyInRoom' | 'joinFailed' | 'roomClosed';

interface NewRoom {
  name: string | null;
  maxMembers: number;
  schedule: StudySchedule;
  visibility?: StudyRoomVisibility;
}

const minute = 60_000;
/** News of a room that the phone knows already are awaited no longer. */
const newsPatience = 2000;

/**
 * The one study session that pages ask, from the entry to the report: the ways in and out, what the owner does, and what
 * all that means for the student.
 */
export class StudyRoomController {
  static readonly lives = 'whilePagesUseIt';
  readonly doNotDisturb = new DoNotDisturb(() => this.#seat.clock.elapsed);
  readonly #cleanups = new Cleanups();
  readonly #api = registry.find(StudyRoomApiService);
  readonly #notes = registry.find(StudyNoteController);
  readonly #seat = new RoomSeat((status) => this._onStatusChanged(status));
  readonly #end: SessionEnd;

  constructor(openReport = openReportPage) {
    this.#end = new SessionEnd(this.#seat, this.doNotDisturb, openReport);
    makeAutoObservable(this, { doNotDisturb: false }, { autoBind: true });
  }

  onInit(): void {
    this.#cleanups.add(this.#seat.follow());
    this.#cleanups.add(registry.find(EventService).on(StudentLeftEvent, this.#seat.forget));
    const tokens = registry.find(TokenManager);
    this.#cleanups.add(reaction(() => tokens.isLoggedIn, this._onSignIn));
    this.#cleanups.add(reaction(() => this.currentCycle, this._beginCycle));
  }

  onClose(): void {
    this.#cleanups.run();
  }

  get currentRoom(): StudyRoomModel | null {
    return this.#seat.room;
  }

  get members(): readonly StudyMemberModel[] {
    return this.#seat.members;
  }

  /** Nothing gets through to the backend. The room goes on by the phone's clock. */
  get isCutOff(): boolean {
    return this.#seat.isCutOff;
  }

  get currentCycle(): number {
    return this.#seat.clock.cycle;
  }

  get localRemainingSeconds(): number {
    return this.#seat.clock.remainingSeconds;
  }

  get localCurrentPhase(): StudyPhase | null {
    return this.#seat.clock.phase;
  }

  get currentUserId(): string | null {
    return this.#seat.currentUserId;
  }

  get isRoomOwner(): boolean {
    return this.currentUserId !== null && this.currentRoom?.ownerId === this.currentUserId;
  }

  /** The report is being made. */
  get isEnding(): boolean {
    return this.#seat.ending !== null;
  }

  isIn(roomId: string): boolean {
    return this.#seat.isIn(roomId);
  }

  /**
   * Creates a room for whoever is on this page, and enters it. Null after a failure, of which the student has been told,
   * and when the page has closed meanwhile.
   */
  async createRoom(
    { visibility = StudyRoomVisibility.private, ...room }: NewRoom,
    page: PageHandle,
  ): Promise<StudyRoomModel | null> {
    try {
      const created = await this.#api.createStudyRoom({ ...room, visibility });
      if (!this._enter({ room: created, members: [], timer: null }, sinceCreation(created), page)) return null;
      // Sits down with the avatar that the others shall see. The room stands without it.
      void this.#seat.catchUp();
      return created;
    } catch (error) {
      log('❌ 创建房间失败: ', error);
      const hint = room.maxMembers === 1 ? '。首页的“免打扰”没有网络也能用' : '';
      if (page.isOpen) navigator.snackbar('创建房间失败', reasonOf(error) + hint, { tone: 'error', once: true });
      return null;
    }
  }

  /** Makes this room the current one for whoever is on this page, and joins it where needed. Never fails. */
  async ensureRoomContext(roomId: string, page: PageHandle): Promise<RoomJoinResult> {
    if (this.isIn(roomId)) {
      await atMost(newsPatience, this.#seat.catchUp(), undefined);
      return 'alreadyInRoom';
    }
    try {
      const member = await this.#seat.join(roomId);
      const details = await this.#api.getStudyRoomDetails(member.roomId ?? roomId);
      if (!this._enter(details, member, page)) return 'joinFailed';
      if (!details.room.isOver) navigator.snackbar('成功', '已加入房间', { tone: 'success' });
      return 'joinedSuccessfully';
    } catch (error) {
      log('❌ 加入房间失败: ', error);
      const isClosed = error instanceof ApiError && (error.code === 'ROOM_CLOSED' || error.message.includes('已关闭'));
      return isClosed ? 'roomClosed' : 'joinFailed';
    }
  }

  /**
   * Goes on in a room for one after the application has ended. The phone knows all about it, and whatever the backend
   * makes of the time, it runs. Answers whether there is such a room.
   */
  async returnTo(roomId: string, page: PageHandle): Promise<boolean> {
    const stored = await registry.find(StudyRoomProvider).getRoom(roomId);
    if (!stored) return false;
    const room = stored.copyWith({ status: StudyRoomStatus.running });
    return this._enter({ room, members: [], timer: null }, sinceCreation(room), page);
  }

  /** The student sits on this page until the report takes its place. */
  sitDown(page: PageHandle): void {
    this.#end.sitDown(page);
  }

  /** What belongs to the study page closes with the session. */
  closeWithSession<Overlay extends Closable>(overlay: Overlay): Overlay {
    return this.#end.closeWithSession(overlay);
  }

  /** For the owner. `isSilent` says nothing of a failure. */
  async startRoom({ isSilent = false } = {}): Promise<void> {
    await this.#seat.change('❌ 开始房间失败: ', (roomId) => this.#api.startStudyRoom(roomId));
    // An event may have brought what the answer didn't.
    if (this.currentRoom?.status === StudyRoomStatus.waiting && !isSilent) this.#seat.news.tellOfFailedStart();
  }

  /** For the owner. Everybody's session ends with its report. */
  async closeRoom(): Promise<boolean> {
    const isClosed = await this.#seat.change('❌ 关闭房间失败: ', (roomId) => this.#api.closeStudyRoom(roomId));
    if (isClosed) navigator.snackbar('提示', '房间已关闭');
    else navigator.snackbar('错误', '关闭房间失败', { tone: 'error' });
    return isClosed;
  }

  /** For the owner of a room that is over. */
  async reactivateRoom(roomId: string): Promise<boolean> {
    const reactivate = () => this.#api.reactivateStudyRoom(roomId);
    const isOpen = await this.#seat.change('❌ 重新打开房间失败: ', reactivate, roomId);
    if (isOpen) navigator.snackbar('成功', '房间已重新打开', { tone: 'success' });
    else navigator.snackbar('错误', '重新打开房间失败', { tone: 'error' });
    return isOpen;
  }

  /** Leaves without a report. `isSilent` says nothing of it. */
  async leaveRoom({ isSilent = false } = {}): Promise<void> {
    if (!this.currentRoom) return;
    const hasTold = await this.#seat.leave();
    if (isSilent) return;
    if (hasTold) navigator.snackbar('提示', '已离开房间');
    else navigator.snackbar('错误', '离开房间失败', { tone: 'error' });
  }

  /**
   * The one way from a session to its report: whoever comes second joins the first. A room that ran to its end counts as
   * completed, however the student leaves it.
   */
  navigateToReportPage(outcome: SessionOutcome): Promise<void> {
    return this.#end.begin(outcome);
  }

  /**
   * Do-not-disturb until the schedule is over, if the room runs. Answers whether the phone is held to the application.
   */
  async checkAndSyncDoNotDisturbMode(): Promise<boolean> {
    if (this.currentRoom?.status !== StudyRoomStatus.running) return false;
    const timeLeft = this.#seat.clock.timeLeft ?? this.currentRoom.schedule.totalMinutes * minute;
    return this.doNotDisturb.start(Math.ceil(timeLeft / minute) * minute);
  }

  /** Shows the others another avatar. Answers whether it is on its way. */
  updateAvatar(avatar: AvatarModel): boolean {
    return this.#seat.updateAvatar(avatar);
  }

  /**
   * False when the page that asked has closed meanwhile: the student must not sit in this room unseen, and may be in
   * another one.
   */
  private _enter(details: StudyRoomDetails, stay: Stay, page: PageHandle): boolean {
    const roomId = details.room.roomId!;
    if (!page.isOpen) {
      if (!this.isIn(roomId)) this.#api.leaveStudyRoom(roomId).catch((error) => log('⚠️ 离开房间失败: ', error));
      return false;
    }
    void this.#seat.leave();
    this.#end.reset(details.room, stay);
    this.#seat.take(details, stay);
    // Who studies alone goes by the time of the page.
    if (details.room.isShared) void this.checkAndSyncDoNotDisturbMode();
    return true;
  }

  private _onStatusChanged(status: StudyRoomStatus | null): void {
    if (status === StudyRoomStatus.running) {
      void this._beginStudy();
    } else if (status === StudyRoomStatus.finished || status === StudyRoomStatus.closed) {
      this._report({ isCompleted: status === StudyRoomStatus.finished });
    } else {
      void this.doNotDisturb.end({ isCompleted: false });
    }
  }

  /** When the sign-in has ended, nothing more will come from the room. Who studies alone doesn't need the backend. */
  private _onSignIn(isLoggedIn: boolean): void {
    if (isLoggedIn || !this.currentRoom?.isShared) return;
    navigator.snackbar('登录已过期', '本次自习已结束，请重新登录', { tone: 'error', duration: 5000 });
    this._report({ isCompleted: false });
  }

  private _report(outcome: SessionOutcome): void {
    this.navigateToReportPage(outcome).catch((error) => log('❌ 打开学习报告失败: ', error));
  }

  private async _beginStudy(): Promise<void> {
    this._beginCycle();
    if (this.doNotDisturb.hasBegun) return;
    await this.checkAndSyncDoNotDisturbMode();
    if (this.doNotDisturb.isActive) this.#seat.news.tellOfStart();
  }

  private _beginCycle(): void {
    if (this.currentRoom) void this.#notes.beginCycle();
  }
}

/** Whoever creates a room sits there from the beginning. */
const sinceCreation = ({ createdAt }: StudyRoomModel): Stay => ({ joinedAt: createdAt, leftAt: null });
