/*
 * Turns the decoded body of a login answer into read-only models. `LoginResponseModel.fromJson`
 * first checks that both halves are objects, then hands each to its own model's `fromJson`, so a
 * broken answer throws and no half-filled model comes out.
 */
import { optional, readInteger, type ValueMap } from '@/models/map_values';
import { UserModel } from '@/models/user_model';
import { isObject } from './api_response';

/** The tokens that a login hands out. */
class TokenModel {
  constructor(
    readonly accessToken: string,
    readonly refreshToken: string,
    /** Seconds. */
    readonly expiresIn: number,
    readonly tokenType: string,
  ) {}

  static fromJson(map: ValueMap): TokenModel {
    // A missing or null token becomes the empty string, which the checks below refuse;
    // `String(null)` alone would pass as 'null'.
    const accessToken = String(map.accessToken ?? '');
    const refreshToken = String(map.refreshToken ?? '');
    if (!accessToken) throw new Error('AccessToken为空');
    if (!refreshToken) throw new Error('RefreshToken为空');
    return new TokenModel(
      accessToken,
      refreshToken,
      optional(map, 'expiresIn', readInteger) ?? 900,
      String(map.tokenType ?? 'Bearer'),
    );
  }
}

/** What a successful login answers. */
export class LoginResponseModel {
  constructor(
    readonly user: UserModel,
    readonly tokens: TokenModel,
    readonly isNewUser: boolean | null,
  ) {}

  static fromJson(map: ValueMap): LoginResponseModel {
    if (!isObject(map.user)) throw new Error('用户数据为空');
    if (!isObject(map.tokens)) throw new Error('Token数据为空');
    // Other values, such as 1 or 'true', become null, which keeps "not said" apart from false.
    const isNewUser = typeof map.isNewUser === 'boolean' ? map.isNewUser : null;
    return new LoginResponseModel(UserModel.fromJson(map.user), TokenModel.fromJson(map.tokens), isNewUser);
  }
}
