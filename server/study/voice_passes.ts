import { Refusal } from '../replies';
import type { BackendSettings } from '../settings';
import type { Session } from '../store';
import type { Tokens } from '../tokens';
import type { StudyRooms } from './study_rooms';

export interface VoicePass {
  readonly roomId: string;
  readonly channel: string;
  readonly student: string;
  /** The sign-in that has got it. */
  readonly signIn: string;
  /** Milliseconds since 1970, by the room's clock. */
  readonly end: number;
  /** Milliseconds until then, from when it was shown. */
  readonly left: number;
}

/** What lets a student into the voice channel of one break. */
export class VoicePasses {
  constructor(
    private readonly _tokens: Tokens,
    private readonly _settings: BackendSettings,
    private readonly _rooms: StudyRooms,
  ) {}

  /** Refuses whoever doesn't sit in a room that has its break. */
  issue({ id: signIn, student_id: student }: Session, room: string) {
    const { roomId, channel, now } = this._rooms.breakOf(student, room);
    const end = now.getTime() + this._settings.voiceTokenSeconds * 1000;
    const pass: Omit<VoicePass, 'left'> = { roomId, channel, student, signIn, end };
    const content = Buffer.from(JSON.stringify(pass)).toString('base64url');
    return {
      token: `${content}.${this._tokens.digest(`voice ${content}`)}`,
      channelName: channel,
      uid: student,
      expiredTime: new Date(end).toISOString(),
      // The application then talks over this backend, not over a voice service.
      appId: 'local',
    };
  }

  /** Refuses a pass that isn't one, or is no longer: it counts for one break, one seat and one sign-in. */
  read(token: unknown): VoicePass {
    const [content, signature] = typeof token === 'string' ? token.split('.') : [];
    if (!content || !signature || !this._tokens.isDigest(signature, `voice ${content}`)) throw notAPass();
    const pass: VoicePass = JSON.parse(Buffer.from(content, 'base64url').toString());
    const { channel, now } = this._rooms.breakOf(pass.student, pass.roomId);
    const left = pass.end - now.getTime();
    if (channel !== pass.channel || left <= 0 || !this._tokens.isSignedIn(pass.signIn)) throw notAPass();
    return { ...pass, left };
  }
}

const notAPass = () => new Refusal('语音凭证已失效');
