/*
 * Reads the details of a shared link, four texts and the time it expires, from a map into one
 * object.
 */
import { readText, readTime, type ValueMap } from './map_values';

/** A link under which others may see a student's statistics. */
export class ShareData {
  constructor(
    readonly shareCode: string,
    readonly passcode: string,
    readonly shareUrl: string,
    readonly qrCodeData: string,
    readonly expiresAt: Date,
  ) {}

  /**
   * The arguments go by position, and four of them are strings, so the compiler wouldn't notice
   * two that changed places.
   */
  static fromJson(map: ValueMap): ShareData {
    return new ShareData(
      readText(map, 'shareCode'),
      readText(map, 'passcode'),
      readText(map, 'shareUrl'),
      readText(map, 'qrCodeData'),
      readTime(map, 'expiresAt'),
    );
  }
}
