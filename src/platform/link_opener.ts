import { ensureUserGesture } from './user_gesture';

/** Opens links outside the application. */
export abstract class LinkOpener {
  abstract canOpen(link: string): boolean;
  /** False when the link is refused or the student would rather stay. */
  abstract open(link: string): Promise<boolean>;
}

/** Application stores: the common scheme and those of the stores that updates name. */
const storeSchemes = ['market:', 'tmast:', 'mimarket:', 'vivomarket:', 'oppomarket:', 'appmarket:', 'hiapp:'];

/** Anything but web and store addresses could run inside the application ("javascript:") or reach into the phone. */
export function isSafeLink(link: string, allowsHttp: boolean): boolean {
  if (!URL.canParse(link)) return false;
  const scheme = new URL(link).protocol;
  return scheme === 'https:' || storeSchemes.includes(scheme) || (scheme === 'http:' && allowsHttp);
}

export class BrowserLinkOpener extends LinkOpener {
  constructor(private readonly _allowsHttp: () => boolean = () => false) {
    super();
  }

  override canOpen(link: string): boolean {
    return isSafeLink(link, this._allowsHttp());
  }

  override async open(link: string): Promise<boolean> {
    if (!this.canOpen(link) || !(await ensureUserGesture('打开链接'))) return false;
    // The browser hands a store's scheme to the store; in a new tab it would leave an empty page behind.
    if (new URL(link).protocol.startsWith('http')) window.open(link, '_blank', 'noopener,noreferrer');
    else location.assign(link);
    return true;
  }
}
