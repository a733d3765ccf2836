/** What lets the student into one voice channel. */
export interface VoicePass {
  readonly appId: string;
  readonly token: string;
  readonly channelName: string;
  /** Under which the others know the student. */
  readonly uid: string;
}

/** What an engine tells. Levels reach from 0 to 255 and come every half second. */
export interface VoiceListener {
  onJoined(uid: string): void;
  onLeft(uid: string): void;
  onOwnLevel(level: number): void;
  onLevels(levels: ReadonlyMap<string, number>): void;
  /** The loudest of all who can be heard. */
  onActiveSpeaker(uid: string): void;
  onError(code: string): void;
  /** The student is out, though nobody here has closed the channel. */
  onEnded(): void;
}

/** One voice channel, from the microphone to the others' voices. Whoever opens it closes it. */
export interface VoiceEngine {
  startCapture(): Promise<void>;
  /** The student hears the others and is not heard until `publish`. */
  join(pass: VoicePass): Promise<void>;
  publish(isHeard: boolean): Promise<void>;
  renewToken(token: string): Promise<void>;
  /** The connection may be dead without a word. */
  reconnect(): void;
  /** Ends everything, the microphone first, also after a failed step. Never fails. */
  close(): Promise<void>;
}

export const levelInterval = 500;

/** Talking with others. */
export abstract class VoiceService {
  /** `backend` is where the local voice service lies, which connects phones by themselves. */
  abstract open(appId: string, backend: string, listener: VoiceListener): Promise<VoiceEngine>;
}
