import { makeAutoObservable, observableRef, reaction, runInAction } from 'mobx';
import { Cleanups } from '@/base/cleanups';
import { clock } from '@/base/clock';
import { log, reasonOf } from '@/base/log';
import { AppConfig } from '@/core/app_config';
import { navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { StudyRoomStatus } from '@/models/study_room_model';
import { StudyPhase } from '@/models/study_schedule';
import { AppLifecycle } from '@/platform/app_lifecycle';
import { Haptics } from '@/platform/haptics';
import { AppPermissions } from '@/platform/permissions';
import { type VoiceEngine, type VoiceListener, VoiceService } from '@/platform/voice/voice_engine';
import { BackendTime } from '../service/backend_time';
import { StudyRoomApiService } from '../service/study_room_api_service';
import type { VoiceTokenResponse } from '../service/voice_token_response';
import { StudyRoomController } from '../session/study_room_controller';

export type VoiceChatStatus = 'disconnected' | 'connecting' | 'connected' | 'failed';

/** Another member in the voice chat. */
export interface VoiceParticipant {
  /** The member's user id. */
  readonly uid: string;
  readonly isSpeaking: boolean;
}

/** How the voice chat shows on a member; "leading" is the loudest of those who speak. */
export type VoiceMark = 'absent' | 'silent' | 'speaking' | 'leading';

/** Why the student can't talk, in words for the student. */
class VoiceChatError extends Error {}

/** One that no network can mend. */
class MicrophoneError extends VoiceChatError {}

const checkNetwork = '连接失败，请检查网络后重试';

const speech = 15;
const renewalLead = 300_000;
/** A timer that is set for longer fires at once. */
const longestTimer = 2 ** 31 - 1;
const reminderTime = 5000;
const checkInterval = 60_000;
const recently = 120_000;

/** The students' voice chat in the breaks of a room. It ends with the break and with the study page, the microphone first. */
export class VoiceChatController {
  status: VoiceChatStatus = 'disconnected';
  /** What the student can do after a failure. */
  advice = checkNetwork;
  /** Whether the others can't hear the student. */
  isMuted = true;
  /** In the order in which they came. */
  participants: readonly VoiceParticipant[] = [];
  activeSpeaker: string | null = null;
  isLocalSpeakingDetected = false;
  /** Shown for a few seconds. */
  microphoneReminder: string | null = null;
  #pass: VoiceTokenResponse | null = null;
  #engine: VoiceEngine | null = null;
  /** Grows with each end: what was begun before then is given up. */
  #ends = 0;
  #lastSpeech = Number.NEGATIVE_INFINITY;
  #renewal: ReturnType<typeof setTimeout> | undefined;
  #reminder: ReturnType<typeof setTimeout> | undefined;
  #check: ReturnType<typeof setInterval> | undefined;
  readonly #cleanups = new Cleanups();
  readonly #time = registry.find(BackendTime);
  readonly #api = registry.find(StudyRoomApiService);
  readonly #session = registry.find(StudyRoomController);

  constructor() {
    makeAutoObservable(this, { participants: observableRef }, { autoBind: true });
  }

  onInit(): void {
    const leave = () => {
      if (this.status !== 'disconnected') void this.leaveVoiceChat();
    };
    // Another room may have its break, too.
    this.#cleanups.add(reaction(() => this.canTalk && this.#session.currentRoom!.roomId, leave));
    this.#cleanups.add(registry.find(AppLifecycle).onLostConnections(() => this.#engine?.reconnect()));
  }

  onClose(): void {
    this.#cleanups.run();
    void this._end();
  }

  get canTalk(): boolean {
    const { currentRoom, localCurrentPhase, isEnding } = this.#session;
    const isBreak = localCurrentPhase !== null && localCurrentPhase !== StudyPhase.focus;
    // Who is leaving must not be heard until the report is there.
    return currentRoom?.status === StudyRoomStatus.running && isBreak && !isEnding;
  }

  get isConnected(): boolean {
    return this.status === 'connected';
  }

  /** With the student. */
  get talkerCount(): number {
    return this.participants.length + 1;
  }

  markOf(userId: string): VoiceMark {
    const isOwn = userId === this.#session.currentUserId;
    const participant = this.participants.find(({ uid }) => uid === userId);
    if (!this.isConnected || !(isOwn || participant)) return 'absent';
    const isSpeaking = isOwn ? !this.isMuted && this.isLocalSpeakingDetected : participant!.isSpeaking;
    if (!isSpeaking) return 'silent';
    return this.activeSpeaker === userId ? 'leading' : 'speaking';
  }

  /** Answers whether the student hears the others. Otherwise the student has been told why not. */
  async joinVoiceChat(): Promise<boolean> {
    if (this.status === 'connected' || this.status === 'connecting') return this.isConnected;
    if (!this.canTalk) {
      tell('当前不在休息阶段，无法加入语音讨论');
      return false;
    }
    this.status = 'connecting';
    this.isMuted = true;
    const ends = this.#ends;
    try {
      await this._connect(() => {
        // The break is over, or the student has left.
        if (ends !== this.#ends) throw new VoiceChatError();
      });
    } catch (error) {
      if (ends !== this.#ends) return false;
      log('❌ 加入语音连麦失败: ', error);
      tell(error instanceof VoiceChatError ? error.message : `加入语音连麦失败: ${reasonOf(error)}`);
      await this._end('failed', error instanceof MicrophoneError ? error.message : checkNetwork);
      return false;
    }
    runInAction(() => {
      this.status = 'connected';
    });
    registry.find(Haptics).tap();
    return true;
  }

  async leaveVoiceChat(): Promise<void> {
    await this._end();
    registry.find(Haptics).tap();
  }

  async toggleMute(): Promise<void> {
    const engine = this.#engine;
    if (!engine || !this.isConnected) return;
    const isMuted = !this.isMuted;
    try {
      await engine.publish(!isMuted);
    } catch (error) {
      log('❌ 切换麦克风失败: ', error);
      if (engine === this.#engine) tell('麦克风操作失败，请重试');
      return;
    }
    // The student may have left meanwhile.
    if (engine !== this.#engine) return;
    runInAction(() => {
      this.isMuted = isMuted;
    });
    this._remind(isMuted ? '麦克风已关闭' : '麦克风已开启，可以开始说话了');
    registry.find(Haptics).tap('selection');
  }

  /** `goOn` throws when nobody wants the connection any more. */
  private async _connect(goOn: () => void): Promise<void> {
    await allowMicrophone();
    goOn();
    const { currentRoom, currentCycle } = this.#session;
    const pass = await this.#api.getVoiceToken(currentRoom!.roomId!, currentCycle).catch(() => {
      throw new VoiceChatError('获取语音Token失败');
    });
    goOn();
    this.#pass = pass;
    const engine = await registry
      .find(VoiceService)
      .open(pass.appId, registry.find(AppConfig).studyBaseUrl, this._listener())
      .catch((error) => fail('创建音频引擎失败，请检查AppId', error));
    // From now on the end of the chat closes it at once: no microphone waits for the network.
    this.#engine = engine;
    try {
      goOn();
      await engine.startCapture().catch((error) => fail('初始化音频引擎失败', error));
      goOn();
      await engine.join(pass).catch((error) => fail('加入语音房间失败', error));
      goOn();
    } catch (error) {
      // The student may have begun anew.
      if (this.#engine === engine) this.#engine = null;
      await engine.close();
      throw error;
    }
    this.#check = setInterval(this._inviteToTalk, checkInterval);
    this._planRenewal(pass);
  }

  private async _end(status: VoiceChatStatus = 'disconnected', advice = checkNetwork): Promise<void> {
    this.#ends++;
    clearTimeout(this.#renewal);
    clearTimeout(this.#reminder);
    clearInterval(this.#check);
    const engine = this.#engine;
    this.#engine = null;
    this.#pass = null;
    this.#lastSpeech = Number.NEGATIVE_INFINITY;
    this.status = status;
    this.advice = advice;
    this.participants = [];
    this.activeSpeaker = null;
    this.isLocalSpeakingDetected = false;
    this.microphoneReminder = null;
    await engine?.close();
  }

  /** What an engine says after its end is no longer heard. */
  private _listener(): VoiceListener {
    const ends = this.#ends;
    const heard =
      <Values extends unknown[]>(handle: (...values: Values) => void) =>
      (...values: Values) => {
        if (ends === this.#ends) runInAction(() => handle(...values));
      };
    return {
      onJoined: heard(this._onJoined),
      onLeft: heard((uid) => {
        this.participants = this.participants.filter((participant) => participant.uid !== uid);
      }),
      onOwnLevel: heard(this._onOwnLevel),
      onLevels: heard(this._onLevels),
      onActiveSpeaker: heard((uid) => {
        this.activeSpeaker = uid;
        if (uid === this.#pass?.uid && this.isMuted) this._remind('检测到您正在说话，是否开启麦克风？');
      }),
      onError: heard((code) => tell(`音频引擎错误: ${code}`)),
      onEnded: heard(() => void this._end('failed', '语音已断开，可以重新连接')),
    };
  }

  private _onJoined(uid: string): void {
    if (this.participants.some((participant) => participant.uid === uid)) return;
    this.participants = [...this.participants, { uid, isSpeaking: false }];
    if (this.participants.length === 1) this._remind('有同学加入了语音讨论！');
  }

  /** Twice a second: whoever says nothing new keeps the same record, so nothing is drawn anew. */
  private _onLevels(levels: ReadonlyMap<string, number>): void {
    const isSpeaking = (uid: string) => (levels.get(uid) ?? 0) > speech;
    if (this.participants.every((participant) => participant.isSpeaking === isSpeaking(participant.uid))) return;
    this.participants = this.participants.map(({ uid }) => ({ uid, isSpeaking: isSpeaking(uid) }));
  }

  private _onOwnLevel(level: number): void {
    this.isLocalSpeakingDetected = level > speech;
    if (this.isLocalSpeakingDetected) {
      this.#lastSpeech = clock.now().getTime();
      if (this.isMuted && this.isConnected) this._remind('检测到您正在说话，点击开启麦克风与大家交流');
    } else if (this.microphoneReminder?.includes('正在说话')) {
      clearTimeout(this.#reminder);
      this.microphoneReminder = null;
    }
  }

  /** For a student who has just spoken, too, but can't be heard by those who talk. */
  private _inviteToTalk(): void {
    const hasSpoken = clock.now().getTime() - this.#lastSpeech < recently;
    if (!this.isMuted || !hasSpoken || !this.participants.some(({ isSpeaking }) => isSpeaking)) return;
    this._remind('其他同学正在讨论，您可以开启麦克风参与交流');
  }

  private _remind(text: string): void {
    clearTimeout(this.#reminder);
    this.microphoneReminder = text;
    this.#reminder = setTimeout(
      () =>
        runInAction(() => {
          this.microphoneReminder = null;
        }),
      reminderTime,
    );
  }

  private _planRenewal({ expiredTime }: VoiceTokenResponse): void {
    const wait = this.#time.onPhone(expiredTime).getTime() - renewalLead - clock.now().getTime();
    if (wait >= 0) this.#renewal = setTimeout(this._renew, Math.min(wait, longestTimer));
  }

  private async _renew(): Promise<void> {
    const engine = this.#engine;
    const roomId = this.#session.currentRoom?.roomId;
    if (!engine || !roomId) return;
    try {
      const pass = await this.#api.getVoiceToken(roomId, this.#session.currentCycle);
      if (engine !== this.#engine) return;
      await engine.renewToken(pass.token);
      this._planRenewal(pass);
    } catch (error) {
      log('⚠️ 刷新语音Token失败: ', error);
    }
  }
}

async function allowMicrophone(): Promise<void> {
  const permissions = registry.find(AppPermissions);
  let status = await permissions.status('microphone');
  if (status === 'denied') status = await permissions.request('microphone');
  if (status === 'granted') return;
  if (status === 'unavailable') throw new MicrophoneError('未找到可用的麦克风');
  if (status === 'permanentlyDenied')
    navigator.snackbar('权限需要', '请在设置中开启麦克风权限以使用语音功能', { once: true });
  throw new MicrophoneError('需要麦克风权限才能使用语音功能');
}

function fail(message: string, error: unknown): never {
  log(`❌ ${message}: `, error);
  throw new VoiceChatError(message);
}

const tell = (message: string) => navigator.snackbar('语音连麦错误', message, { tone: 'error', once: true });
