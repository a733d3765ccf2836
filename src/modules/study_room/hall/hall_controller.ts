import { makeAutoObservable, runInAction, when } from 'mobx';
import { log } from '@/base/log';
import { searchedText } from '@/base/text';
import { navigator, type PageHandle } from '@/core/navigator';
import { registry } from '@/core/registry';
import { type StudyRoomModel, StudyRoomStatus } from '@/models/study_room_model';
import type { StudySchedule } from '@/models/study_schedule';
import { tellOfClosedRoom } from '../session/notice_dialog';
import { StudyRoomController } from '../session/study_room_controller';
import { openStudyPage } from '../study/open_study_page';
import { askForReport, askToReopen, soloRoomSign, tellOfOwnersClosing, tellOfSoloRoom } from './hall_dialogs';

const { finished } = StudyRoomStatus;
const joinFailure = ['🚫 加入失败', '房间号不存在或网络异常，请稍后重试'] as const;

/**
 * The ways from the hall into a room. One is gone at a time, or a tap too many would end in two rooms, or in two study
 * pages above each other.
 */
export class HallController {
  busyWith: 'join' | 'solo' | null = null;
  readonly #page: PageHandle;
  readonly #session = registry.find(StudyRoomController);

  constructor(page: PageHandle) {
    this.#page = page;
    makeAutoObservable(this, {}, { autoBind: true });
  }

  /** With the number of a room, or the whole invitation that names it. */
  join(typed: string): Promise<void> {
    const number = readRoomNumber(typed);
    if (number === '') {
      navigator.snackbar('提示', '请输入自习室号', { tone: 'error', once: true });
      return Promise.resolve();
    }
    return this._once('join', joinFailure, async () => {
      const result = await this.#session.ensureRoomContext(number, this.#page);
      if (!this.#page.isOpen) return;
      if (result === 'roomClosed') {
        tellOfClosedRoom();
      } else if (result === 'joinFailed') {
        const text = '房间不存在、已满员或网络异常，请检查房间号后重试';
        navigator.snackbar('🤔 加入失败', text, { tone: 'error', once: true });
      } else if (this.#session.currentRoom) {
        await this._enter(this.#session.currentRoom, number);
      }
    });
  }

  /** The study page joins the room by itself, where that is needed. */
  openRoom(roomId: string): void {
    if (this.busyWith === null && navigator.topPage === this.#page) openStudyPage(roomId);
  }

  createSoloRoom(schedule: StudySchedule): Promise<void> {
    return this._once('solo', ['❌ 创建失败', '单人专注室创建失败，请稍后再试'], async () => {
      const newRoom = { name: `${soloRoomSign} 单人自习室`, maxMembers: 1, schedule };
      const room = await this.#session.createRoom(newRoom, this.#page);
      if (!room) return;
      tellOfSoloRoom(schedule.focusMinutes);
      navigator.toNamed(`/study-room/solo-study/${room.roomId!}`);
    });
  }

  private async _enter(room: StudyRoomModel, number: string): Promise<void> {
    if (!room.isOver) {
      openStudyPage(number);
      return;
    }
    if (room.status === finished) {
      await this._offerReport();
      return;
    }
    const isOwner = this.#session.isRoomOwner;
    const left = this.#session.leaveRoom({ isSilent: true });
    if (!isOwner) tellOfOwnersClosing();
    else if (await askToReopen(room.name)) await this._reopen(number, left);
  }

  private async _offerReport(): Promise<void> {
    const session = this.#session;
    const leave = () => void session.leaveRoom({ isSilent: true });
    // Its owner may reopen and start it while the question stands here, and that would lock the phone.
    const stopWatching = when(() => session.currentRoom?.status !== finished, leave);
    const wantsReport = await askForReport();
    stopWatching();
    if (!wantsReport) {
      leave();
      return;
    }
    // Whoever has gone back meanwhile is not called away from something else.
    session.sitDown(this.#page);
    await session.navigateToReportPage({ isCompleted: true });
  }

  /** Whoever reopens a room has a seat there, which a late farewell would take away. */
  private async _reopen(number: string, left: Promise<void>): Promise<void> {
    await left;
    if (!(await this.#session.reactivateRoom(number))) {
      navigator.snackbar('操作失败', '重新打开自习室失败，请稍后再试', { tone: 'error' });
      return;
    }
    navigator.snackbar('重新打开成功', '自习室已重新激活，可以继续使用', { tone: 'success' });
    if (this.#page.isOpen) openStudyPage(number);
  }

  private async _once(name: 'join' | 'solo', [title, text]: readonly [string, string], work: () => Promise<void>) {
    if (this.busyWith !== null) return;
    this.busyWith = name;
    try {
      await work();
    } catch (error) {
      log(`${title}: `, error);
      navigator.snackbar(title, text, { tone: 'error', once: true });
    } finally {
      runInAction(() => {
        this.busyWith = null;
      });
    }
  }
}

/** Messengers copy whole messages, so the number may stand within an invitation, or have signs between and around it. */
function readRoomNumber(typed: string): string {
  const text = searchedText(typed);
  const invited = /房间号[：:\s]*((?:[a-z0-9]|[^\S\n])+)/i.exec(text)?.[1];
  return (invited ?? text).replace(/[^a-z0-9]/gi, '').toUpperCase();
}
