/*
 * Reads the student from a backend answer, with the phone number as the one value that must be
 * there, and writes the same fields back as a plain map. fromJson goes through textOf and timeOf,
 * which turn missing values, and times that can't be read, into null instead of failing.
 */
import { localIso } from '@/base/clock';
import type { ValueMap } from './map_values';

export interface UserFields {
  id?: string | null;
  phone: string;
  nickname?: string | null;
  avatar?: string | null;
  createdAt?: Date | null;
  updatedAt?: Date | null;
  lastLoginAt?: Date | null;
}

/** The signed-in student, as the backend describes them. */
export class UserModel {
  readonly id: string | null;
  readonly phone: string;
  readonly nickname: string | null;
  readonly avatar: string | null;
  readonly createdAt: Date | null;
  readonly updatedAt: Date | null;
  readonly lastLoginAt: Date | null;

  constructor(fields: UserFields) {
    this.id = fields.id ?? null;
    this.phone = fields.phone;
    this.nickname = fields.nickname ?? null;
    this.avatar = fields.avatar ?? null;
    this.createdAt = fields.createdAt ?? null;
    this.updatedAt = fields.updatedAt ?? null;
    this.lastLoginAt = fields.lastLoginAt ?? null;
  }

  static fromJson(map: ValueMap): UserModel {
    // An empty object would fail at the phone below as well; testing it first gives it a message
    // of its own.
    if (Object.keys(map).length === 0) throw new Error('用户数据为空对象');
    const phone = textOf(map.phone);
    if (!phone) throw new Error('用户手机号不能为空');
    // _id goes before id. toJson writes id, so the fallback is what lets its output be read back.
    return new UserModel({
      id: textOf(map._id) ?? textOf(map.id),
      phone,
      nickname: textOf(map.nickname),
      avatar: textOf(map.avatar),
      createdAt: timeOf(map.createdAt),
      updatedAt: timeOf(map.updatedAt),
      lastLoginAt: timeOf(map.lastLoginAt),
    });
  }

  /**
   * Times are written through localIso, and those not set stay null.
   */
  toJson() {
    const { id, phone, nickname, avatar, createdAt, updatedAt, lastLoginAt } = this;
    return {
      id,
      phone,
      nickname,
      avatar,
      createdAt: createdAt && localIso(createdAt),
      updatedAt: updatedAt && localIso(updatedAt),
      lastLoginAt: lastLoginAt && localIso(lastLoginAt),
    };
  }

  /**
   * updatedAt has to be given with each change. Leave lastLoginAt out to keep it: an explicit
   * undefined overrides it and becomes null.
   */
  copyWith(changes: { updatedAt: Date; lastLoginAt?: Date }): UserModel {
    return new UserModel({ ...this, ...changes });
  }
}

/** A mainland mobile number, without spaces and country code. */
export const isMobileNumber = (phone: string): boolean => /^1[3-9]\d{9}$/.test(phone);

/** The backend's ids may be numbers. */
const textOf = (value: unknown) => (value === undefined || value === null ? null : String(value));

/** A time that can't be read is as good as none. */
function timeOf(value: unknown): Date | null {
  // A missing value is read as an empty text, which gives an invalid date and so null, just as a
  // malformed time does.
  const time = new Date(textOf(value) ?? '');
  return Number.isNaN(time.getTime()) ? null : time;
}
