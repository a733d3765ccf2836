import { clock } from '@/base/clock';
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
  /** Milliseconds since 1970. */
  readonly end: number;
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
    const { roomId, channel } = this._rooms.breakOf(student, room);
    const end = clock.now().getTime() + this._settings.voiceTokenSeconds * 1000;
    const pass: VoicePass = { roomId, channel, student, signIn, end };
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

  /** Null for a pass that isn't one, or is no longer: it counts for one break, one seat and one sign-in. */
  read(token: unknown): VoicePass | null {
    const pass = this.#read(token);
    const isGood = pass && this._tokens.isSignedIn(pass.signIn) && this.#channelNow(pass) === pass.channel;
    return isGood ? pass : null;
  }

  #channelNow({ student, roomId }: VoicePass): string | null {
    try {
      return this._rooms.breakOf(student, roomId).channel;
    } catch (error) {
      if (error instanceof Refusal) return null;
      throw error;
    }
  }

  #read(token: unknown): VoicePass | null {
    const [content, signature] = typeof token === 'string' ? token.split('.') : [];
    if (!content || !signature || !this._tokens.isDigest(signature, `voice ${content}`)) return null;
    const pass: VoicePass = JSON.parse(Buffer.from(content, 'base64url').toString());
    return pass.end > clock.now().getTime() ? pass : null;
  }
}
