/*
 * Turns a phone number and a delivered SMS code into an account with tokens, and changes profiles.
 * `sendCode` stores a digest of the code, `login` checks it, marks it as used and hands over to
 * `signIn`, which creates or updates the student and has the tokens issued. Whatever is wrong with
 * the input is thrown as a `Refusal` before the first write.
 */
import { randomInt, randomUUID } from 'node:crypto';
import { clock } from '@/base/clock';
import { visibleText } from '@/base/text';
import { isMobileNumber } from '@/models/user_model';
import { SteadyDates } from './passed_time';
import { Refusal } from './replies';
import type { BackendSettings } from './settings';
import type { SmsCode, Store, Student } from './store';
import type { Tokens } from './tokens';

/**
 * A class of its own, so that the login route can count wrong codes and no other refusal.
 */
export class WrongCode extends Refusal {
  constructor() {
    super('验证码错误');
  }
}

/** The answer to a login may get lost: for so long its code opens the account once more, from the same address. */
const repeatTime = 60_000;

/** Sign-in by phone number and SMS code, and the student's profile. */
export class Accounts {
  /**
   * Milliseconds for everything about codes. Profiles take their dates from `clock` instead.
   */
  readonly #dates = new SteadyDates();

  constructor(
    private readonly _store: Store,
    private readonly _tokens: Tokens,
    private readonly _settings: BackendSettings,
  ) {}

  sendCode(phone: string): void {
    checkPhone(phone);
    const now = this.#dates.now();
    const earlier = this.#codeOf(phone);
    const pause = this._settings.smsPauseSeconds * 1000;
    // With a pause of 60 seconds and a code sent 12.5 seconds ago, 47.5 are left, which is rounded
    // up to 48. Zero or less means no wait.
    const wait = earlier && earlier.used_at === null ? Math.ceil((earlier.sent_at + pause - now) / 1000) : 0;
    if (wait > 0) throw new Refusal(`验证码发送过于频繁，请${wait}秒后再试`);
    // The upper bound is exclusive, and a drawn 42 becomes 000042.
    const code = this._settings.smsCode ?? String(randomInt(1_000_000)).padStart(6, '0');
    this._store.saveSmsCode({ phone, digest: this.#digest(phone, code), sent_at: now, used_at: null, used_from: null });
    this._settings.deliverCode(phone, code);
  }

  login(phone: string, code: string, address: string) {
    checkPhone(phone);
    const now = this.#dates.now();
    const sent = this.#codeOf(phone);
    const isUsed = sent !== null && sent.used_at !== null;
    if (!sent || (isUsed && (sent.used_from !== address || now >= sent.used_at! + repeatTime))) {
      throw new Refusal('请先获取验证码');
    }
    // Only for an unused code: one that was used in its last second can still be repeated for a
    // minute.
    if (!isUsed && now >= sent.sent_at + this._settings.smsCodeSeconds * 1000)
      throw new Refusal('验证码已过期，请重新获取');
    // Compared last, so a guess at a missing or expired code does not count as a wrong one.
    if (sent.digest !== this.#digest(phone, code)) throw new WrongCode();
    return this._store.transaction(() => {
      // The mark and the sign-in share one transaction, so a failed sign-in does not cost the
      // student the code. A repetition leaves `used_at` alone, or it would prolong its own minute.
      if (!isUsed) this._store.saveSmsCode({ ...sent, used_at: now, used_from: address });
      return this.signIn(phone);
    });
  }

  /** Signs in without a code. An unknown number gets an account. */
  signIn(phone: string) {
    const now = clock.now().toISOString();
    const known = this._store.studentByPhone(phone);
    const student: Student = known
      ? { ...known, last_login_at: now }
      : {
          id: randomUUID(),
          phone,
          nickname: null,
          avatar: 'default_avatar',
          created_at: now,
          updated_at: now,
          last_login_at: now,
        };
    this._store.saveStudent(student);
    return { user: userOf(student), tokens: this._tokens.signIn(student), isNewUser: !known };
  }

  /** Repeatable: the application sends every change twice. */
  updateProfile(student: Student, change: { nickname?: string; avatar?: string }): Student {
    const nickname = change.nickname === undefined ? student.nickname : visibleText(change.nickname);
    const avatar = change.avatar ?? student.avatar;
    // The upper limit counts code points: twenty emoji of one code point each pass, although their
    // `length` is 40.
    if (change.nickname !== undefined && (nickname!.length < 2 || [...nickname!].length > 20)) {
      throw new Refusal('昵称需为2至20个字符');
    }
    if (change.avatar !== undefined && !isAvatar(change.avatar)) throw new Refusal('头像格式不正确');
    const changed = { ...student, nickname, avatar, updated_at: clock.now().toISOString() };
    this._store.saveStudent(changed);
    return changed;
  }

  /** One that was sent in the future, before a restart, is none: its time would not come for hours. */
  #codeOf(phone: string): SmsCode | null {
    const code = this._store.smsCode(phone);
    return code && code.sent_at <= this.#dates.now() ? code : null;
  }

  #digest(phone: string, code: string): string {
    // The number is part of the digest, so equal codes for two phones are stored differently.
    return this._tokens.digest(`sms ${phone} ${code}`);
  }
}

/** The student as the interface writes one. */
export function userOf(student: Student) {
  // Null becomes undefined, which JSON leaves out.
  return {
    _id: student.id,
    phone: student.phone,
    nickname: student.nickname ?? undefined,
    avatar: student.avatar ?? undefined,
    createdAt: student.created_at,
    updatedAt: student.updated_at,
    lastLoginAt: student.last_login_at,
  };
}

function checkPhone(phone: string): void {
  if (!isMobileNumber(phone)) throw new Refusal('手机号格式不正确');
}

function isAvatar(avatar: string): boolean {
  return (
    avatar === 'default_avatar' ||
    /^data:image\/(jpeg|png|webp);base64,[A-Za-z0-9+/]+={0,2}$/.test(avatar) ||
    (/^https?:\/\//.test(avatar) && URL.canParse(avatar))
  );
}
