import { makeAutoObservable, observableRef } from 'mobx';
import { Cleanups } from '@/base/cleanups';
import { log } from '@/base/log';
import { navigator, type PageOf } from '@/core/navigator';
import { registry } from '@/core/registry';
import { SteadyClock } from '@/core/steady_clock';
import { StudyRoomStatus } from '@/models/study_room_model';
import { StudyPhase, type StudySchedule } from '@/models/study_schedule';
import { countedTime } from '@/modules/focus/counted_time';
import { FocusAssistantController } from '@/modules/focus/focus_assistant_controller';
import { openConfirmation } from '@/widgets/dialogs';
import { StudyRoomApiService } from '../service/study_room_api_service';
import { StudyRoomController } from '../session/study_room_controller';

const second = 1000;
const minute = 60 * second;
/** So long the student is congratulated before the report comes. */
const congratulation = 3 * second;

type SoloStudyPage = PageOf<'/study-room/solo-study/:roomId'>;

const phaseTexts: Readonly<Record<StudyPhase, string>> = {
  [StudyPhase.focus]: '🎯 专注学习中',
  [StudyPhase.shortBreak]: '☕ 短暂休息',
  [StudyPhase.longBreak]: '🌟 长时休息',
};

/**
 * The time of a student who studies alone. One countdown over the whole schedule feeds all that the page shows; it needs
 * no backend, and runs on while tools lie above the page. Durations are milliseconds.
 */
export class SoloStudyController {
  schedule: StudySchedule | null = null;
  remainingTime = 0;
  /** Paused on this page; the focus assistant has a pause of its own. */
  isPaused = false;
  #timer: ReturnType<typeof setInterval> | undefined;
  /** By the steady clock, like the last tick. */
  #startedAt = 0;
  #lastTick = 0;
  /** How long ago the time was over when the phone woke. */
  #overslept = 0;
  readonly #page: SoloStudyPage;
  readonly #cleanups = new Cleanups();
  readonly #time = registry.find(SteadyClock);
  readonly #session = registry.find(StudyRoomController);
  readonly #focus = registry.find(FocusAssistantController);
  readonly #api = registry.find(StudyRoomApiService);

  constructor(page: SoloStudyPage) {
    this.#page = page;
    makeAutoObservable(this, { schedule: observableRef }, { autoBind: true });
  }

  onInit(): void {
    void this._enter();
  }

  /** However the page ends, its session does, too. */
  onClose(): void {
    this.#cleanups.run();
    if (this.schedule) void this.#session.leaveRoom({ isSilent: true });
  }

  /** Whether the time stands still. */
  get isHeld(): boolean {
    return this.isPaused || this.#focus.isPaused;
  }

  /** From 0 to 1. */
  get progress(): number {
    return this.schedule ? this._elapsedTime / this._totalTime : 0;
  }

  /** "1/4" */
  get cycles(): string {
    const count = this.schedule?.cycles ?? 1;
    return `${this._moment?.cycle ?? count}/${count}`;
  }

  get prompt(): string {
    if (this.isHeld) return '⏸️ 暂停中';
    const phase = this._moment?.phase ?? StudyPhase.focus;
    // Nobody should study for two hours without being told to rest.
    if (phase === StudyPhase.focus && this.#session.doNotDisturb.isActive) return '🔕 勿扰模式·专注学习中';
    return phaseTexts[phase];
  }

  /** Does the opposite of what is shown. */
  togglePause(): void {
    if (this.remainingTime === 0 || this.#session.isEnding) return;
    this.isPaused = !this.isHeld;
    if (this.isPaused) {
      this.#focus.pauseTimer();
      navigator.snackbar('⏸️ 已暂停', '专注时光暂停中，记得及时回来哦~', { look: pauseLook });
    } else {
      this.#focus.resumeTimer();
      navigator.snackbar('▶️ 继续专注', '让我们重新投入学习状态！', { look: pauseLook });
    }
  }

  /** Answers the back key. Once the time runs, the student is asked, and the report takes the page's place. */
  async leave(): Promise<boolean> {
    if (!this.schedule) return true;
    if (this.#session.isEnding) return false;
    const question = openConfirmation({
      title: '退出学习',
      text: '确定要退出当前学习吗？\n\n这将会：\n• 结束专注计时\n• 退出勿扰模式\n• 保存当前学习进度',
      confirmLabel: '确定退出',
    });
    if (!(await this.#session.closeWithSession(question).result)) return false;
    clearInterval(this.#timer);
    const roomId = this.#session.currentRoom?.roomId;
    // Whoever leaves while being congratulated has studied to the end.
    const opening = this._openReport({ isCompleted: this.remainingTime === 0 });
    navigator.snackbar('👋 已退出学习', '勿扰模式已关闭，学习进度已保存', { duration: 2000, look: leaveLook });
    await opening;
    if (roomId) void this.#api.closeStudyRoom(roomId).catch(() => {});
    return false;
  }

  private get _totalTime(): number {
    return (this.schedule?.totalMinutes ?? 0) * minute;
  }

  private get _elapsedTime(): number {
    return this._totalTime - this.remainingTime;
  }

  private get _moment() {
    return this.schedule?.momentAt(this._elapsedTime / second);
  }

  private async _enter(): Promise<void> {
    const session = this.#session;
    const roomId = this.#page.parameters.roomId!;
    const { remainingTime } = this.#page.arguments ?? {};
    const isThere =
      session.isIn(roomId) ||
      (remainingTime !== undefined && (await session.returnTo(roomId, this.#page))) ||
      !['joinFailed', 'roomClosed'].includes(await session.ensureRoomContext(roomId, this.#page));
    if (!this.#page.isOpen) return;
    if (!isThere) {
      navigator.snackbar('错误', '加载房间信息失败: 无法进入房间', { tone: 'error' });
      this.#page.close();
      return;
    }
    session.sitDown(this.#page);
    const { schedule, status } = session.currentRoom!;
    this._start(schedule, remainingTime);
    void session.doNotDisturb.start(this.remainingTime, `/study-room/solo-study/${roomId}`);
    // The time doesn't wait for it.
    if (status === StudyRoomStatus.waiting) void session.startRoom({ isSilent: true });
  }

  private _start(schedule: StudySchedule, remainingTime?: number): void {
    this.schedule = schedule;
    this.remainingTime = remainingTime ?? this._totalTime;
    this.#lastTick = this.#time.now();
    this.#startedAt = this.#lastTick - this._elapsedTime;
    this.#timer = setInterval(this._tick, second);
    this.#cleanups.add(() => clearInterval(this.#timer));
  }

  private _tick(): void {
    const now = this.#time.now();
    const elapsed = now - this.#lastTick;
    this.#lastTick = now;
    if (this.isHeld) return;
    if (this.remainingTime === 0) {
      this._complete();
      return;
    }
    const left = this.remainingTime - countedTime(elapsed);
    this.#overslept = Math.max(0, -left);
    this.remainingTime = Math.max(0, left);
  }

  private _complete(): void {
    clearInterval(this.#timer);
    // The phone is free at once.
    void this.#session.doNotDisturb.end({ isCompleted: true });
    navigator.snackbar('🎉 学习完成', '恭喜完成本次专注学习！', { tone: 'success' });
    const timer = setTimeout(() => void this._openReport({ isCompleted: true }), congratulation);
    this.#cleanups.add(() => clearTimeout(timer));
  }

  /** Where there can be none, the student is let out all the same. */
  private async _openReport({ isCompleted }: { isCompleted: boolean }): Promise<void> {
    try {
      const [start, end] = [this.#startedAt, this.#time.now() - this.#overslept].map((time) => this.#time.dateOf(time));
      await this.#session.navigateToReportPage({ isCompleted, period: { start: start!, end: end! } });
    } catch (error) {
      log('❌ 退出处理失败: ', error);
      navigator.snackbar('错误', '退出时发生错误，但已尝试清理资源', { tone: 'error' });
    }
    this.#page.close();
  }
}

const pauseLook = { color: '#5c6b7c', icon: null };
const leaveLook = { color: '#546e7a', icon: null };
