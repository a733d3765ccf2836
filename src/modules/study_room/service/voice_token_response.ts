import { readText, readTime, type ValueMap } from '@/models/map_values';

/** What lets the student into the voice chat of one break. */
export interface VoiceTokenResponse {
  readonly token: string;
  readonly channelName: string;
  /** Under which the voice service knows the student. */
  readonly uid: string;
  readonly expiredTime: Date;
  readonly appId: string;
}

export const readVoiceToken = (map: ValueMap): VoiceTokenResponse => ({
  token: readText(map, 'token'),
  channelName: readText(map, 'channelName'),
  uid: readText(map, 'uid'),
  expiredTime: readTime(map, 'expiredTime'),
  appId: readText(map, 'appId'),
});
