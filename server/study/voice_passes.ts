import { clock } from '@/base/clock';
import type { BackendSettings } from '../settings';
import type { Tokens } from '../tokens';

export interface VoicePass {
  readonly roomId: string;
  readonly channel: string;
  readonly student: string;
  /** Milliseconds since 1970. */
  readonly end: number;
}

/** What lets a student into the voice channel of one break. */
export class VoicePasses {
  constructor(
    private readonly _tokens: Tokens,
    private readonly _settings: BackendSettings,
  ) {}

  issue(student: string, { roomId, cycle }: { roomId: string; cycle: number }) {
    const channel = `room_${roomId}_cycle_${cycle}`;
    const end = clock.now().getTime() + this._settings.voiceTokenSeconds * 1000;
    const pass: VoicePass = { roomId, channel, student, end };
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

  /** Null for a pass that isn't one, or is no longer. */
  read(token: unknown): VoicePass | null {
    const [content, signature] = typeof token === 'string' ? token.split('.') : [];
    if (!content || !signature || !this._tokens.isDigest(signature, `voice ${content}`)) return null;
    const pass: VoicePass = JSON.parse(Buffer.from(content, 'base64url').toString());
    return pass.end > clock.now().getTime() ? pass : null;
  }
}
