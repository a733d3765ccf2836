import { makeAutoObservable, runInAction } from 'mobx';
import { log } from '@/base/log';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { FocusAssistantController } from '@/modules/focus/focus_assistant_controller';
import { FloatingFocusTimer } from '@/modules/focus/timer/floating_focus_timer';

/** The focus assistant's session that belongs to a running room: one for each, however often the room says that it runs. */
export class DoNotDisturb {
  isActive = false;
  #start: Promise<boolean> | null = null;
  /** Where the room stood then. */
  #begunAt: number | null = null;
  #end = Promise.resolve();
  #session: FocusAssistantController['session'] = null;
  readonly #focus = registry.find(FocusAssistantController);
  readonly #roomTime: () => number | null;

  /** Milliseconds since the room's beginning, where the backend tells them. */
  constructor(roomTime: () => number | null = () => null) {
    this.#roomTime = roomTime;
    makeAutoObservable(this, { hasBegun: false });
  }

  get hasBegun(): boolean {
    return this.#start !== null;
  }

  /**
   * Answers whether the phone is held to the application; the student has been told when it can't be. When the session
   * could not be stored there is none, and it may be tried again. Never fails. After the application has ended, the path
   * leads back into the room; the hall shows those that run on meanwhile.
   */
  start(duration: number, path = '/study-room'): Promise<boolean> {
    if (this.#start) return this.#start;
    this.#begunAt = this.#roomTime();
    const start = this._begin(duration, path).catch((error) => {
      log('❌ 启动勿扰模式失败: ', error);
      // The next room's may have begun.
      if (this.#start === start) this.#start = null;
      // Then the time that the student studies doesn't count.
      navigator.snackbar('警告', '无法启动勿扰模式，但可以继续学习', { tone: 'warning', once: true });
      return false;
    });
    this.#start = start;
    return start;
  }

  /** A completed session counts as one that reached its end. Never fails; whoever comes second waits for the first. */
  end({ isCompleted }: { isCompleted: boolean }): Promise<void> {
    const time = this.#roomTime();
    const longest = time === null || this.#begunAt === null ? null : time - this.#begunAt;
    if (this.#start) this.#end = this._finish(this.#start, isCompleted, longest);
    this.#start = null;
    return this.#end;
  }

  private async _finish(start: Promise<boolean>, isCompleted: boolean, longest: number | null): Promise<void> {
    // One that is only beginning has to be there before it can be ended.
    await start;
    if (!this.isActive) return;
    runInAction(() => {
      this.isActive = false;
    });
    const { session } = this.#focus;
    // The student may have begun another one since.
    if (session && session !== this.#session) return;
    if (longest !== null) this.#focus.limitSession(longest);
    await (isCompleted ? this.#focus.completeSession() : this.#focus.cancelDurationAndMode());
  }

  private async _begin(duration: number, path: string): Promise<boolean> {
    // The last room's session must not take this one along.
    await this.#end;
    // The student may have begun a session of their own before, and its clock would show another time than the room.
    FloatingFocusTimer.hide();
    const starting = this.#focus.startDoNotDisturbMode(duration, path);
    this.#session = this.#focus.session;
    const isHeld = await starting;
    runInAction(() => {
      this.isActive = true;
    });
    return isHeld;
  }
}
