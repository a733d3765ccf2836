/*
 * Carries out what a student does on the study page: entering, starting, inviting, closing and
 * leaving. The work on the room itself is left to the shared session, while this class adds the
 * questions, notices and busy states around it. The constructor decides whether a loading state is
 * needed, onInit starts the entry, and leave() answers each attempt to go back. Dialogs are handed
 * to the session through closeWithSession, so that they don't outlive it. Changes to state after
 * an await are wrapped in runInAction, because the action has ended by then.
 */
import { makeAutoObservable, runInAction } from 'mobx';
import { log } from '@/base/log';
import { AppConfig, ownAddressNotice } from '@/core/app_config';
import { navigator, type PageHandle } from '@/core/navigator';
import { registry } from '@/core/registry';
import { StudyRoomStatus } from '@/models/study_room_model';
import { AuthController } from '@/modules/account/auth_controller';
import { Haptics } from '@/platform/haptics';
import { ShareSheet } from '@/platform/share_sheet';
import { copyText } from '@/widgets/copy_text';
import { openConfirmation, showBusy } from '@/widgets/dialogs';
import { openNotice, tellOfClosedRoom } from '../session/notice_dialog';
import { StudyRoomController } from '../session/study_room_controller';

/** What the student does on the page where a room studies together, from the entry to the way out. */
export class StudyPageController {
  isLoading = true;
  isStarting = false;
  readonly #page: PageHandle<unknown, { roomId: string }>;
  /**
   * Field initializers run before the body of the constructor, which already relies on the
   * session.
   */
  readonly #session = registry.find(StudyRoomController);

  constructor(page: PageHandle<unknown, { roomId: string }>) {
    // Has to come first, since roomId reads the arguments of the page.
    this.#page = page;
    // A room that was just created or joined is there at once, whatever the network does.
    this.isLoading = !this.#session.isIn(this.roomId);
    // autoBind lets views take methods off the controller and pass them as handlers without losing
    // this.
    makeAutoObservable(this, {}, { autoBind: true });
  }

  onInit(): void {
    void this._enter();
  }

  get roomId(): string {
    return this.#page.arguments.roomId;
  }

  /** For the owner. */
  async startRoom(): Promise<void> {
    // Drops a second tap while the first start is pending, even before the button is drawn as
    // disabled.
    if (this.isStarting) return;
    this.isStarting = true;
    await this.#session.startRoom();
    runInAction(() => {
      this.isStarting = false;
    });
  }

  async shareInvitation(): Promise<void> {
    registry.find(Haptics).tap('light');
    const text = this._invitation();
    try {
      const answer = await registry.find(ShareSheet).share({ text });
      // Any other answer means that nothing is left to do. Only a refusal leads on to the
      // clipboard.
      if (answer !== 'refused') return;
      // An address that ownAddressNotice has a warning for can't be opened by other phones, so the
      // advice says that rather than suggesting to paste it.
      const advice = ownAddressNotice(registry.find(AppConfig).appDownloadUrl)
        ? '邀请已复制，但其他手机打不开里面的网址'
        : '当前设备无法直接分享，邀请已复制，可以粘贴给朋友';
      await copyText(text, advice, { duration: 3000 });
    } catch (error) {
      log('❌ 分享邀请失败: ', error);
    }
  }

  /** For the owner. Everybody's session ends. */
  async closeRoom(): Promise<void> {
    const text = '关闭后，所有成员将结束学习并看到学习报告。\n\n此操作无法撤销，确定要关闭房间吗？';
    if (!(await this._ask('关闭房间？', text, '确定关闭'))) return;
    registry.find(Haptics).tap('light');
    // Shown until the session has answered. It is closed before the success message, which appears
    // only if the room was really closed.
    const busy = this.#session.closeWithSession(showBusy('正在关闭房间...'));
    const isClosed = await this.#session.closeRoom();
    busy.close();
    if (isClosed) navigator.snackbar('房间已关闭', '所有成员将看到学习报告', { duration: 2000, tone: 'success' });
  }

  /** Every way out of the page. It never closes by the back key itself, which this answers. */
  async leave(): Promise<false> {
    const { currentRoom, doNotDisturb } = this.#session;
    // Nothing has been studied yet, so there is no question and no report. The page goes to the
    // start at once and doesn't wait for leaveRoom.
    if (!currentRoom || currentRoom.status === StudyRoomStatus.waiting) {
      navigator.toNamed('/', { replace: 'all' });
      void this.#session.leaveRoom();
      return false;
    }
    // Only a running room whose do-not-disturb mode has begun holds the student back. hasBegun is
    // used rather than isActive, which can still be false right after the entry.
    const isHeld = currentRoom.status === StudyRoomStatus.running && doNotDisturb.hasBegun;
    if (isHeld && !(await this._ask('退出自习？', this._warning(), '确定退出'))) return false;
    try {
      await this.#session.navigateToReportPage({ isCompleted: false });
    } catch (error) {
      log('❌ 退出房间失败: ', error);
      navigator.snackbar('退出失败', '无法退出房间，请稍后重试');
    }
    // False in every case: the page is left by the navigation above, or stays after a refusal or a
    // failure.
    return false;
  }

  private async _enter(): Promise<void> {
    const result = await this.#session.ensureRoomContext(this.roomId, this.#page);
    // The student may have left while the room was being joined. Nothing may be shown or changed
    // for a closed page.
    if (!this.#page.isOpen) return;
    runInAction(() => {
      this.isLoading = false;
    });
    if (result === 'joinFailed' || result === 'roomClosed') {
      const notice =
        result === 'roomClosed'
          ? tellOfClosedRoom()
          : openNotice('无法进入房间', '房间可能已关闭或网络连接异常，请稍后重试');
      // Closes the page only if the notice was answered with a truthy result. If it went away
      // otherwise, the page is left alone.
      if (await notice.result) this.#page.close();
      return;
    }
    this.#session.sitDown(this.#page);
    if (await this.#session.checkAndSyncDoNotDisturbMode()) {
      navigator.snackbar('🔕 勿扰模式已启动', '已进入专注学习状态', { duration: 2000, tone: 'success' });
    }
  }

  private async _ask(title: string, text: string, confirmLabel: string): Promise<boolean> {
    const question = openConfirmation({ title, text, confirmLabel, isDangerous: true });
    // Only an explicit true is a yes. A question that is dismissed, or closed along with the
    // session, counts as no.
    return (await this.#session.closeWithSession(question).result) === true;
  }

  private _warning(): string {
    const { members, currentUserId, isRoomOwner } = this.#session;
    // An owner who is alone gets the short text, as there is nobody to hand the room to.
    const hasOthers = members.some((member) => member.userId !== currentUserId);
    return isRoomOwner && hasOthers
      ? '你是房主，你退出后，会随机选择房间中的同学为新房主。\n\n退出将关闭勿扰模式。确定要退出吗？'
      : '退出将关闭勿扰模式，确定退出吗？';
  }

  private _invitation(): string {
    const nickname = registry.find(AuthController).currentUser?.nickname ?? '';
    const { isLocalSetup, appDownloadUrl: address } = registry.find(AppConfig);
    // A local setup runs in the browser, so the text must not speak of an app to install. The
    // address notice, if there is one, replaces the hint about the browser.
    const [name, way] = isLocalSetup
      ? ['「晴窗手帐」', ownAddressNotice(address) ?? '不用安装，用浏览器打开这个网址']
      : ['「晴窗手帐」APP', '还没安装晴窗手帐APP，请点击链接到应用市场下载安装'];
    return [
      `${nickname}同学邀请你一起自习了！`,
      `房间号：${this.roomId.toLowerCase()}`,
      `打开${name}，输入房间号一起自习吧！`,
      `${way}：\n${address}`,
      '期待你的加入，一起高效学习！',
    ].join('\n\n');
  }
}
