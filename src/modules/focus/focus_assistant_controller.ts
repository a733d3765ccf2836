import { makeAutoObservable, reaction, runInAction } from 'mobx';
import { Cleanups } from '@/base/cleanups';
import { clock, dayKey, startOfDay } from '@/base/clock';
import { log } from '@/base/log';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { SteadyClock } from '@/core/steady_clock';
import { today } from '@/core/today';
import { FocusLogProvider } from '@/data/focus/focus_log_provider';
import { FocusSettingsProvider } from '@/data/focus/focus_settings_provider';
import { FocusMode, passedMinutes } from '@/models/focus_log_model';
import { AppLifecycle } from '@/platform/app_lifecycle';
import { LockTask } from '@/platform/lock_task';
import { SystemBars } from '@/platform/system_bars';
import { countedTime } from './counted_time';
import { EndNotification } from './end_notification';
import { FocusSession } from './focus_session';
import { LockQuestion } from './lock_question';

const second = 1000;

/** Seconds, but for the target and its share. */
export interface FocusStats {
  totalDuration: number;
  focusDuration: number;
  disturbDuration: number;
  /** From 0 to 1. */
  targetProgress: number;
  /** Minutes. */
  dailyTarget: number;
  totalMinutes: number;
}

/** Runs one focus session at a time, and keeps its row in the log. Durations are milliseconds. */
export class FocusAssistantController {
  static readonly lives = 'always';
  currentMode = FocusMode.off;
  remainingTime = 0;
  isPaused = false;
  /** Paused because the student left the application; it goes on when they return. */
  isAutoPaused = false;
  /** How long the session was set to be. Stays after its end; null before the first one. */
  initialDuration: number | null = null;
  /** The day on which it began, and to which all its minutes belong. */
  sessionDay: string | null = null;
  /** Minutes. This and the next are what the stores say only after `load`. */
  dailyTarget = 10;
  /** Focused seconds. A session belongs to the day on which it began. */
  focusStats = { today: 0, yesterday: 0 };
  notificationsEnabled = false;

  #loading: Promise<void> | null = null;
  #session: FocusSession | null = null;
  /** Done when the last session that has ended is stored. */
  #closing = Promise.resolve();
  #timer: ReturnType<typeof setInterval> | undefined;
  #lastTick = 0;
  readonly #logs: FocusLogProvider;
  readonly #settings: FocusSettingsProvider;
  readonly #end = new EndNotification();
  readonly #time = registry.find(SteadyClock);
  readonly #lifecycle = registry.find(AppLifecycle);
  readonly #lock = registry.find(LockTask);
  readonly #lockQuestion = new LockQuestion();
  readonly #bars = registry.find(SystemBars);
  readonly #cleanups = new Cleanups();

  constructor(logs = registry.find(FocusLogProvider), settings = registry.find(FocusSettingsProvider)) {
    this.#logs = logs;
    this.#settings = settings;
    makeAutoObservable(this, { getFocusStats: false, session: false }, { autoBind: true });
  }

  onInit(): void {
    // A session that died with the application has left its notification with the phone.
    this.#end.takeBack();
    this.#cleanups.add(reaction(() => this.#lock.isOn, this._followLock));
    this.#cleanups.add(reaction(() => this.#lifecycle.isInForeground, this._followLifecycle));
    this.#cleanups.add(reaction(() => today.key, this.refreshFocusStats));
    // Null when more has changed than this session.
    this.#cleanups.add(this.#logs.writtenIds.subscribe((ids) => ids === null && void this.refreshFocusStats()));
  }

  onClose(): void {
    clearInterval(this.#timer);
    this.#lockQuestion.takeBack();
    this.#cleanups.run();
    this.#end.takeBack();
  }

  /** The one that has not ended. By it, whoever has begun one knows whether it is still theirs. */
  get session(): FocusSession | null {
    return this.#session;
  }

  /** Whether a session runs, is paused or waits. Views that don't show the time read this: it changes twice a session. */
  get hasTimeLeft(): boolean {
    return this.remainingTime >= second;
  }

  /** Changes once a session, as the one before. */
  get isInLastMinute(): boolean {
    return this.remainingTime < 60 * second;
  }

  /** The focused minutes of today, with those of a running session, which the log does not count yet. */
  get minutesToday(): number {
    const isRunningToday = this.hasTimeLeft && this.sessionDay === today.key;
    const running = isRunningToday ? Math.max(0, passedMinutes(this.initialDuration!, this.remainingTime)) : 0;
    return Math.trunc(this.focusStats.today / 60) + running;
  }

  /** Reads the target and the minutes of the day, at the first call: no start of the application waits for them. */
  load(): Promise<void> {
    this.#loading ??= this._load();
    return this.#loading;
  }

  /** Fails when the session could not be stored; then there is none. */
  async startFocusMode(duration: number): Promise<void> {
    const session = await this._start(FocusMode.focus, duration);
    if (!session) return;
    this._startCounting(session);
    await this.#bars.hide();
  }

  /**
   * Fails when the session could not be stored; then there is none. False where the phone can't be held to the
   * application: the student has then been told that only the time runs. Should the phone end the application, the path
   * leads back to the page that the session belongs to.
   */
  async startDoNotDisturbMode(duration: number, path = ''): Promise<boolean> {
    const session = await this._start(FocusMode.doNotDisturb, duration, path);
    if (!session) return true;
    const canLock = await this.#lock.enter().catch((error) => {
      log('❌ 锁定屏幕失败: ', error);
      return false;
    });
    if (this.#session !== session) {
      // It ended while the system was still being asked.
      if (this.currentMode !== FocusMode.doNotDisturb) await this.#lock.leave();
      return true;
    }
    // In a study room the time runs already.
    if (path || !canLock || this.#lock.isOn) this._startCounting(session);
    else this.#lockQuestion.ask((begins) => (begins ? this._startCounting(session) : void this._endEarly()));
    if (canLock) return true;
    navigator.snackbar('勿扰模式', '当前设备无法锁定屏幕，仅计时');
    await this.#bars.hide();
    return false;
  }

  pauseTimer(): void {
    if (!this.hasTimeLeft || this.isPaused) return;
    this.isPaused = true;
    this.isAutoPaused = false;
    clearInterval(this.#timer);
    this.#end.takeBack();
    this.#session?.pause();
    this.#session?.saveRemaining(this.remainingTime);
  }

  resumeTimer(): void {
    if (!this.hasTimeLeft || !this.isPaused) return;
    this.isPaused = false;
    this.isAutoPaused = false;
    this.#session?.resume();
    if (this.#session?.isCounting) this._count();
  }

  togglePause(): void {
    if (this.isPaused) this.resumeTimer();
    else this.pauseTimer();
  }

  /**
   * The session has lasted so long at most, as its study room knows. A clock that is set while the phone lies dark looks
   * like sleep.
   */
  limitSession(longest: number): void {
    if (!this.#session) return;
    this.#session.longest = longest;
    this.remainingTime = Math.max(this.remainingTime, this.initialDuration! - longest);
  }

  /** Ends the session before its time. Without one it leaves whatever mode is left. Never fails. */
  async cancelDurationAndMode(): Promise<void> {
    await this._endEarly();
  }

  /** Ends the session as one that has reached its end: the student focused from its start until now, without pauses. */
  async completeSession(): Promise<void> {
    if (this.#session) await this._endEarly(this.#session.focusedTime);
    // It may have reached its end by itself at this moment.
    else await this.#closing;
  }

  /** What the sessions that began in the period add up to; nothing when that can't be read. */
  async getFocusStats(start: Date, end: Date): Promise<FocusStats> {
    const { dailyTarget } = this;
    const sums = await this.#logs.getFocusStats(start, end).catch((error) => log('❌ 获取统计数据失败: ', error));
    const totalDuration = sums?.totalDuration ?? 0;
    return {
      totalDuration,
      focusDuration: sums?.focusDuration ?? 0,
      disturbDuration: sums?.disturbDuration ?? 0,
      targetProgress: dailyTarget > 0 ? Math.min(1, totalDuration / 60 / dailyTarget) : 0,
      dailyTarget,
      totalMinutes: Math.trunc(totalDuration / 60),
    };
  }

  /** What can't be read stays as it was. */
  async refreshFocusStats(): Promise<void> {
    const now = clock.now();
    // Whole days, like everywhere: the clock may have been some minutes ahead when a session began.
    const ofDay = (days: number) =>
      this.#logs.getFocusStats(startOfDay(now, days), new Date(startOfDay(now, days + 1).getTime() - 1));
    try {
      const [ofToday, ofYesterday] = await Promise.all([ofDay(0), ofDay(-1)]);
      runInAction(() => {
        this.focusStats = { today: ofToday.totalDuration ?? 0, yesterday: ofYesterday.totalDuration ?? 0 };
      });
    } catch (error) {
      log('❌ 刷新统计数据失败: ', error);
    }
  }

  /** Fails when it could not be stored. */
  async setDailyTarget(minutes: number): Promise<void> {
    await this.#settings.setDailyTarget(minutes);
    runInAction(() => {
      this.dailyTarget = minutes;
    });
  }

  /** May ask the student for the permission, and goes on when there is no answer. Never fails. */
  async initializeNotifications(): Promise<void> {
    const isReady = await this.#end.prepare();
    runInAction(() => {
      this.notificationsEnabled = isReady;
    });
  }

  private async _load(): Promise<void> {
    const target = this.#settings.getDailyTarget();
    await this.refreshFocusStats();
    const minutes = await target;
    runInAction(() => {
      this.dailyTarget = minutes;
    });
  }

  /** Null when there is nothing to count, or when the session has ended while its row was written. */
  private async _start(mode: FocusMode, duration: number, path = ''): Promise<FocusSession | null> {
    clearInterval(this.#timer);
    this.#end.takeBack();
    void this._closeRow();
    this.isPaused = false;
    this.isAutoPaused = false;
    this.remainingTime = duration;
    if (this.currentMode !== mode) void this._leaveMode();
    this.currentMode = mode;
    if (duration === 0) return null;
    this.initialDuration = duration;
    this.sessionDay = dayKey(clock.now());
    void this.load();
    const session = new FocusSession(this.#logs, mode, duration, path);
    this.#session = session;
    try {
      await session.stored;
    } catch (error) {
      if (this.#session === session) {
        this.#session = null;
        await this._becomeIdle();
      }
      throw error;
    }
    return this.#session === session ? session : null;
  }

  private _startCounting(session: FocusSession): void {
    if (session.isCounting) return;
    session.isCounting = true;
    this.#lockQuestion.takeBack();
    if (!this.isPaused) this._count();
  }

  private _count(): void {
    clearInterval(this.#timer);
    this.#lastTick = this.#time.now();
    this.#timer = setInterval(this._tick, second);
    this._announceEnd();
  }

  private _tick(): void {
    if (!this.hasTimeLeft) {
      this._finish();
      return;
    }
    const now = this.#time.now();
    const elapsed = now - this.#lastTick;
    this.#lastTick = now;
    const before = this.remainingTime;
    this.remainingTime = Math.max(0, before - countedTime(elapsed));
    const set = this.initialDuration!;
    if (passedMinutes(set, before) !== passedMinutes(set, this.remainingTime)) {
      this.#session?.saveRemaining(this.remainingTime);
    }
    if (this.hasTimeLeft) this._announceEnd();
  }

  /** Also after the phone's clock was set: it would tell of the end too early, or too late. */
  private _announceEnd(): void {
    if (this.notificationsEnabled) this.#end.schedule(new Date(clock.now().getTime() + this.remainingTime + second));
  }

  /** One tick after the display has reached zero; also one after a running session was ended early. */
  private _finish(): void {
    clearInterval(this.#timer);
    void this._closeRow();
    if (this.notificationsEnabled) this.#end.show();
    void this._becomeIdle();
  }

  private async _endEarly(focusedTime?: number): Promise<void> {
    this.#end.takeBack();
    await Promise.all([this._closeRow(focusedTime), this._becomeIdle()]);
  }

  /**
   * Takes the session away before it writes, so that each row is closed once. Without a given time, a session that has
   * time left counts as cancelled.
   */
  private _closeRow(focusedTime?: number): Promise<void> {
    const session = this.#session;
    if (!session) return this.#closing;
    this.#session = null;
    this.#lockQuestion.takeBack();
    const isCompleted = focusedTime !== undefined || !this.hasTimeLeft;
    const closed = isCompleted ? session.complete(focusedTime) : session.cancel(this.remainingTime);
    this.#closing = closed.then(this.refreshFocusStats);
    return this.#closing;
  }

  private async _becomeIdle(): Promise<void> {
    const leaving = this._leaveMode();
    this.currentMode = FocusMode.off;
    this.remainingTime = 0;
    this.isPaused = false;
    this.isAutoPaused = false;
    await leaving;
  }

  private async _leaveMode(): Promise<void> {
    if (this.currentMode === FocusMode.off) return;
    try {
      const isLocked = this.currentMode === FocusMode.doNotDisturb;
      await Promise.all([isLocked && this.#lock.leave(), this.#bars.show()]);
    } catch (error) {
      log('❌ 退出专注模式失败: ', error);
    }
  }

  private _followLock(isOn: boolean): void {
    if (this.currentMode !== FocusMode.doNotDisturb) return;
    if (!isOn) void this._endEarly();
    else if (this.#session) this._startCounting(this.#session);
  }

  private _followLifecycle(isInForeground: boolean): void {
    if (this.currentMode !== FocusMode.focus) return;
    if (isInForeground) {
      if (this.isAutoPaused) this.resumeTimer();
    } else if (!this.isPaused) {
      this.pauseTimer();
      this.isAutoPaused = this.isPaused;
    }
  }
}
