import voice, {
  AudioReportMode,
  type IRTCEngine,
  LocalMainReportMode,
  MediaType,
  RoomProfileType,
} from '@volcengine/rtc';
import { log } from '@/base/log';
import { levelInterval, type VoiceEngine, type VoiceListener, type VoicePass } from './voice_engine';

/** The voice service over which students everywhere reach each other. */
export class RemoteVoiceEngine implements VoiceEngine {
  readonly #engine: IRTCEngine;

  constructor(appId: string, listener: VoiceListener) {
    this.#engine = voice.createEngine(appId);
    const { events } = voice;
    this.#engine.on(events.onError, ({ errorCode }) => listener.onError(String(errorCode)));
    this.#engine.on(events.onUserJoined, ({ userInfo }) => listener.onJoined(userInfo.userId));
    this.#engine.on(events.onUserLeave, ({ userInfo }) => listener.onLeft(userInfo.userId));
    this.#engine.on(events.onActiveSpeaker, ({ userId }) => listener.onActiveSpeaker(userId));
    this.#engine.on(events.onLocalAudioPropertiesReport, (streams) => {
      if (streams.length === 0) return;
      listener.onOwnLevel(Math.max(...streams.map(({ audioPropertiesInfo }) => audioPropertiesInfo.linearVolume)));
    });
    this.#engine.on(events.onRemoteAudioPropertiesReport, (streams) => {
      const levels = streams.map(
        (stream) => [stream.streamKey.userId, stream.audioPropertiesInfo.linearVolume] as const,
      );
      listener.onLevels(new Map(levels));
    });
  }

  async startCapture(): Promise<void> {
    await this.#engine.startAudioCapture();
    this.#engine.enableAudioPropertiesReport({
      interval: levelInterval,
      localMainReportMode: LocalMainReportMode.NORMAL,
      audioReportMode: AudioReportMode.MICROPHONE,
    });
  }

  join({ token, channelName, uid }: VoicePass): Promise<void> {
    return this.#engine.joinRoom(
      token,
      channelName,
      { userId: uid },
      {
        roomProfileType: RoomProfileType.chatRoom,
        isAutoPublish: false,
        isAutoSubscribeAudio: true,
        isAutoSubscribeVideo: false,
      },
    );
  }

  publish(isHeard: boolean): Promise<void> {
    return isHeard ? this.#engine.publishStream(MediaType.AUDIO) : this.#engine.unpublishStream(MediaType.AUDIO);
  }

  renewToken(token: string): Promise<void> {
    return this.#engine.updateToken(token);
  }

  /** The service does it by itself. */
  reconnect(): void {}

  async close(): Promise<void> {
    const steps = [
      () => this.#engine.stopAudioCapture(),
      () => this.#engine.leaveRoom(),
      () => voice.destroyEngine(this.#engine),
    ];
    for (const step of steps) {
      try {
        await step();
      } catch (error) {
        log('❌ 语音清理失败: ', error);
      }
    }
  }
}
