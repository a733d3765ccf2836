import { makeAutoObservable, reaction } from 'mobx';
import { atMost } from '@/base/at_most';
import { Cleanups } from '@/base/cleanups';
import { log } from '@/base/log';
import { ApiError } from '@/core/errors/api_error';
import { EventService, StudentLeftEvent } from '@/core/event_service';
import { navigator, type PageHandle } from '@/core/navigator';
import { registry } from '@/core/registry';
import type { AvatarModel } from '@/models/avatar_model';
import type { StudyMemberModel } from '@/models/study_member_model';
import { type StudyRoomModel, StudyRoomStatus, StudyRoomVisibility } from '@/models/study_room_model';
import type { StudyPhase, StudySchedule } from '@/models/study_schedule';
import { openReport as openReportPage } from '../report/open_report';
import { StudyNoteController } from '../service/study_note_controller';
import { StudyRoomApiService } from '../service/study_room_api_service';
import { StudyRoomProvider } from '../service/study_room_provider';
import { DoNotDisturb } from './do_not_disturb';
import { openNotice } from './notice_dialog';
import { RoomSeat } from './room_seat';
import { type Closable, SessionEnd, type SessionOutcome } from './session_end';

export type RoomJoinResult = 'joinedSuccessfully' | 'alreadyInRoom' | 'joinFailed';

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
  readonly doNotDisturb = new DoNotDisturb();
  #isClosed = false;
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
    // The backend counts the notes of each cycle.
    this.#cleanups.add(reaction(() => this.currentCycle, this._loadNoteQuota));
  }

  onClose(): void {
    this.#isClosed = true;
    this.#cleanups.run();
  }

  get currentRoom(): StudyRoomModel | null {
    return this.#seat.room;
  }

  get members(): readonly StudyMemberModel[] {
    return this.#seat.members;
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

  /** Creates a room and enters it. Null after a failure, of which the student has been told. */
  async createRoom({ visibility = StudyRoomVisibility.private, ...room }: NewRoom): Promise<StudyRoomModel | null> {
    try {
      const created = await this.#api.createStudyRoom({ ...room, visibility });
      if (!this._enter(created, [])) return null;
      // The others shall see the owner's avatar. The room stands without it.
      this.#seat
        .join(created.roomId!)
        .then(this.#seat.catchUp)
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
      await atMost(newsPatience, this.#seat.catchUp(), undefined);
      return 'alreadyInRoom';
    }
    try {
      const { roomId: joined } = await this.#seat.join(roomId);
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

  /**
   * Goes on in a room for one after the application has ended. The phone knows all about it, and whatever the backend
   * makes of the time, it runs. Answers whether there is such a room.
   */
  async returnTo(roomId: string): Promise<boolean> {
    const room = await registry.find(StudyRoomProvider).getRoom(roomId);
    return room !== null && this._enter(room.copyWith({ status: StudyRoomStatus.running }), []);
  }

  /** The student sits on this page until the report takes its place. */
  sitDown(page: PageHandle): void {
    this.#end.sitDown(page);
  }

  /** What belongs to the study page closes with the session. */
  closeWithSession<Overlay extends Closable>(overlay: Overlay): Overlay {
    return this.#end.closeWithSession(overlay);
  }

  /** For the owner. Answers whether the room runs. */
  startRoom(): Promise<boolean> {
    return this.#seat.change('❌ 开始房间失败: ', (roomId) => this.#api.startStudyRoom(roomId));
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
   * Do-not-disturb for as long as the whole schedule takes, if the room runs. Answers whether the phone is held to the
   * application.
   */
  async checkAndSyncDoNotDisturbMode(): Promise<boolean> {
    if (this.currentRoom?.status !== StudyRoomStatus.running) return false;
    return this.doNotDisturb.start(this.currentRoom.schedule.totalMinutes * minute).catch(() => false);
  }

  /** Shows the others another avatar. Answers whether it is on its way. */
  updateAvatar(avatar: AvatarModel): boolean {
    return this.#seat.updateAvatar(avatar);
  }

  /** False when the student has left the study rooms meanwhile, and so must not sit in this one unseen. */
  private _enter(room: StudyRoomModel, members: readonly StudyMemberModel[]): boolean {
    if (this.#isClosed) {
      this.#api.leaveStudyRoom(room.roomId!).catch((error) => log('⚠️ 离开房间失败: ', error));
      return false;
    }
    void this.#seat.leave();
    this.#end.reset();
    this.#seat.take(room, members);
    return true;
  }

  private _onStatusChanged(status: StudyRoomStatus | null): void {
    if (status === StudyRoomStatus.running) {
      void this._beginStudy();
    } else if (status === StudyRoomStatus.finished || status === StudyRoomStatus.closed) {
      const end = this.navigateToReportPage({ isCompleted: status === StudyRoomStatus.finished });
      end.catch((error) => log('❌ 打开学习报告失败: ', error));
    } else {
      void this.doNotDisturb.end({ isCompleted: false });
    }
  }

  private async _beginStudy(): Promise<void> {
    this._loadNoteQuota();
    if (this.doNotDisturb.hasBegun) return;
    try {
      await this.doNotDisturb.start(this.currentRoom!.schedule.totalMinutes * minute);
      this.#seat.news.tellOfStart();
    } catch {
      // The room goes on without it; the reason is in the log.
    }
  }

  private _loadNoteQuota(): void {
    if (this.currentRoom) void this.#notes.loadNoteQuota();
  }
}
