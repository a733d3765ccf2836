import { makeObservable, observable, runInAction } from 'mobx';
import { Subject } from 'rxjs';
import { io, type Socket } from 'socket.io-client';
import { Cleanups } from '@/base/cleanups';
import { clock, localIso } from '@/base/clock';
import { log } from '@/base/log';
import { AccountSession } from '@/core/account_session';
import { AppConfig } from '@/core/app_config';
import { isObject } from '@/core/network/api_response';
import { TokenManager } from '@/core/network/token_manager';
import { registry } from '@/core/registry';
import type { ValueMap } from '@/models/map_values';
import { AuthController } from '@/modules/account/auth_controller';
import { AppLifecycle } from '@/platform/app_lifecycle';
import {
  readMemberEvent,
  readNoteFailed,
  readNoteReceived,
  readNoteSent,
  readRoomStatusEvent,
  readTimerEvent,
  type StudyMemberEvent,
  type StudyNoteFailed,
  type StudyNoteReceived,
  type StudyNoteSent,
  type StudyRoomStatusEvent,
  type StudyTimerEvent,
} from './study_events';

type ConnectionStatus = 'connected' | 'disconnected' | 'error';

/** So many failures in a row are told; a phone in a tunnel has one or two. */
const toldFailures = 5;
const heartbeat = 10_000;
const longestNote = 50;
const refusedPause = 3000;
const refusal = /UNAUTHORIZED|401|Authentication failed/;

/**
 * The live connection of the study rooms. It comes back by itself after every gap, with the access token of that moment,
 * and enters the room again; only `disconnect` ends it.
 */
export class StudyRoomSocketService {
  static readonly lives = 'whilePagesUseIt';
  isConnected = false;
  /** The last problem with the connection, in Chinese. */
  errorMessage: string | null = null;
  /** Where the student is. It outlives every gap. */
  currentRoomId: string | null = null;
  readonly onConnectionStatusChanged = new Subject<ConnectionStatus>();
  readonly onRoomStatusChanged = new Subject<StudyRoomStatusEvent>();
  readonly onMemberEvent = new Subject<StudyMemberEvent>();
  readonly onTimerEvent = new Subject<StudyTimerEvent>();
  readonly onNoteReceived = new Subject<StudyNoteReceived>();
  readonly onNoteSent = new Subject<StudyNoteSent>();
  readonly onNoteFailed = new Subject<StudyNoteFailed>();
  #socket: Socket | null = null;
  #failures = 0;
  #heartbeat: ReturnType<typeof setInterval> | undefined;
  #repeat: ReturnType<typeof setTimeout> | undefined;
  readonly #cleanups = new Cleanups();
  readonly #account = registry.find(AuthController);
  readonly #session = registry.find(AccountSession);
  readonly #tokens = registry.find(TokenManager);
  readonly #config = registry.find(AppConfig);

  constructor() {
    makeObservable(this, { isConnected: observable, errorMessage: observable, currentRoomId: observable });
  }

  onInit(): void {
    this.#cleanups.add(registry.find(AppLifecycle).onLostConnections(() => this.reconnect()));
  }

  onClose(): void {
    this.#cleanups.run();
    this.disconnect();
    for (const stream of [
      this.onConnectionStatusChanged,
      this.onRoomStatusChanged,
      this.onMemberEvent,
      this.onTimerEvent,
      this.onNoteReceived,
      this.onNoteSent,
      this.onNoteFailed,
    ]) {
      stream.complete();
    }
  }

  /** Begins to connect, or tries again at once while a gap lasts. */
  async connect(): Promise<void> {
    if (!(await this.#account.checkPermissionSilently())) {
      log('❌ 用户未登录，无法连接Socket');
      runInAction(() => {
        this.errorMessage = '需要登录才能使用实时功能';
      });
      return;
    }
    this.#socket ??= this.#open();
    this.#socket.connect();
  }

  disconnect(): void {
    clearTimeout(this.#repeat);
    const socket = this.#socket;
    this.#socket = null;
    runInAction(() => {
      this.currentRoomId = null;
    });
    if (!socket) return;
    socket.disconnect();
    socket.off();
    this.#onDisconnected('io client disconnect');
  }

  /** Opens another connection in place of one that may be dead without a word, and enters the room again. */
  reconnect(): void {
    this.#socket?.disconnect().connect();
  }

  /** Without a connection the room is entered as soon as there is one. */
  joinRoom(roomId: string): void {
    if (roomId === '') {
      log('❌ 房间ID为空，无法加入房间');
      return;
    }
    runInAction(() => {
      this.currentRoomId = roomId;
    });
    this.#emit('join_room', { roomId, timestamp: localIso(clock.now()) });
  }

  /** Also without a connection, or the next one would enter the room again. */
  leaveRoom(roomId: string): void {
    this.#emit('leave_room', { roomId, timestamp: localIso(clock.now()) });
    if (this.currentRoomId !== roomId) return;
    runInAction(() => {
      this.currentRoomId = null;
    });
  }

  /** Answers whether the note is on its way; what becomes of it comes as "sent" or "failed". */
  sendNote(content: string, roomId: string, toUserId: string): boolean {
    const text = content.trim();
    if (roomId === '' || toUserId === '' || text === '' || content.length > longestNote) {
      log('❌ 发送小纸条参数无效');
      return false;
    }
    return this.#emit('send_note', { roomId, toUserId, content: text });
  }

  updateAvatar(avatarData: string, avatarType: string, roomId: string): boolean {
    if (avatarData === '' || avatarType === '' || roomId === '') {
      log('❌ 更新头像参数无效');
      return false;
    }
    return this.#emit('update_avatar', { roomId, avatarType, avatarData, timestamp: localIso(clock.now()) });
  }

  #open(): Socket {
    const address = `${this.#config.studyBaseUrl}/study`;
    log(`🌐 服务器地址（study命名空间）: ${address}`);
    const socket = io(address, {
      // Asked at each attempt: a token lasts for minutes, a study session for hours.
      auth: (send) => void this.#readToken().then((token) => send({ token })),
      transports: ['websocket', 'polling'],
      tryAllTransports: true,
      autoConnect: false,
      forceNew: true,
      timeout: 60_000,
      reconnectionDelay: 1000,
      reconnectionDelayMax: 5000,
      randomizationFactor: 0.3,
    });
    socket.on('connect', () => this.#onConnected());
    socket.on('disconnect', (reason) => this.#onDisconnected(reason));
    socket.on('connect_error', (error) => this.#onFailure(error));
    socket.on('auth_error', (payload) => log(`🚫 认证失败: ${JSON.stringify(payload)}`));
    socket.on('error', (payload) => log(`❌ Socket业务错误: ${JSON.stringify(payload)}`));
    const publish = <T>(event: string, stream: Subject<T>, read: (payload: ValueMap) => T) =>
      socket.on(event, (payload: unknown) => {
        if (!isObject(payload)) return;
        let record: T;
        try {
          record = read(payload);
        } catch (error) {
          log(`❌ 解析事件 ${event} 失败: `, error);
          return;
        }
        stream.next(record);
      });
    publish('room.status_changed', this.onRoomStatusChanged, readRoomStatusEvent);
    publish('timer.tick', this.onTimerEvent, (payload) => readTimerEvent('tick', payload));
    publish('timer.phase_changed', this.onTimerEvent, (payload) => readTimerEvent('phaseChanged', payload));
    publish('member.joined', this.onMemberEvent, (payload) => readMemberEvent('joined', payload));
    publish('member.left', this.onMemberEvent, (payload) => readMemberEvent('left', payload));
    publish('member.avatar_changed', this.onMemberEvent, (payload) => readMemberEvent('avatarChanged', payload));
    publish('note_received', this.onNoteReceived, (payload) =>
      readNoteReceived(payload, { roomId: this.currentRoomId, userId: this.#account.currentUser?.id ?? null }),
    );
    publish('note.sent', this.onNoteSent, readNoteSent);
    publish('note.failed', this.onNoteFailed, readNoteFailed);
    return socket;
  }

  async #readToken(): Promise<string | null> {
    await this.#session.ensureTokenValidForStream({ isQuiet: true });
    return this.#tokens.accessToken;
  }

  #onConnected(): void {
    this.#failures = 0;
    runInAction(() => {
      this.isConnected = true;
      this.errorMessage = null;
    });
    this.#heartbeat = setInterval(() => {
      if (this.currentRoomId === null) return;
      const timestamp = clock.now().getTime();
      this.#emit('presence.ping', { roomId: this.currentRoomId, timestamp, foreground: true });
    }, heartbeat);
    if (this.currentRoomId !== null) this.joinRoom(this.currentRoomId);
    this.onConnectionStatusChanged.next('connected');
  }

  #onDisconnected(reason: string): void {
    clearInterval(this.#heartbeat);
    if (!this.isConnected) return;
    log(`🔌 Socket已断开: ${reason}`);
    runInAction(() => {
      this.isConnected = false;
    });
    this.onConnectionStatusChanged.next('disconnected');
    this.#repeatIfIdle();
  }

  #onFailure(error: Error): void {
    this.#failures++;
    log('⚠️ Socket连接失败: ', error);
    runInAction(() => {
      this.errorMessage = `连接失败: ${error.message}`;
    });
    if (this.#failures >= toldFailures) this.onConnectionStatusChanged.next('error');
    // Where a network swallows the first way without a word, the second one comes first from now on.
    if (error.message === 'timeout') this.#socket?.io.opts.transports?.reverse();
    // The next attempt brings another one, or the backend's word that the sign-in has ended.
    if (refusal.test(error.message)) this.#tokens.dropAccessToken(this.#tokens.accessToken);
    this.#repeatIfIdle();
  }

  /** After a refusal, or an end by the backend, the package waits for somebody to try again. */
  #repeatIfIdle(): void {
    const socket = this.#socket;
    if (!socket || socket.active || !this.#tokens.isLoggedIn) return;
    clearTimeout(this.#repeat);
    this.#repeat = setTimeout(() => socket.connect(), refusedPause);
  }

  #emit(event: string, payload: object): boolean {
    // The package would keep it and send it into whatever room comes next.
    if (!this.#socket?.connected) {
      log(`⚠️ Socket未连接，未发送 ${event}`);
      return false;
    }
    this.#socket.emit(event, payload);
    return true;
  }
}
