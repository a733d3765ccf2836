export type PermissionKind = 'camera' | 'microphone' | 'notifications' | 'photos' | 'storage';

/**
 * "denied" may still be asked for; "permanentlyDenied" can only be changed in the settings; "unavailable" says that
 * the device has nothing to allow, for example no camera.
 */
export type PermissionStatus = 'granted' | 'denied' | 'permanentlyDenied' | 'unavailable';

export abstract class AppPermissions {
  abstract status(kind: PermissionKind): Promise<PermissionStatus>;
  /** Lets the system ask the student. */
  abstract request(kind: PermissionKind): Promise<PermissionStatus>;
  /** Opens the application's page in the system settings; false where there is none. */
  abstract openSettings(): Promise<boolean>;
}

export class BrowserPermissions extends AppPermissions {
  /** What was allowed in this run, for web views, which can't be asked. */
  readonly #granted = new Set<PermissionKind>();

  override async status(kind: PermissionKind): Promise<PermissionStatus> {
    // Choosing photos and downloading files needs no permission in a browser.
    if (kind === 'photos' || kind === 'storage') return 'granted';
    if (kind === 'notifications') {
      return typeof Notification === 'undefined' ? 'unavailable' : fromState(Notification.permission);
    }
    if (!navigator.mediaDevices) return 'unavailable';
    try {
      return fromState((await navigator.permissions.query({ name: kind })).state);
    } catch {
      return this.#granted.has(kind) ? 'granted' : 'denied';
    }
  }

  override async request(kind: PermissionKind): Promise<PermissionStatus> {
    const status = await this.status(kind);
    if (status !== 'denied') return status;
    if (kind === 'notifications') return fromState(await Notification.requestPermission());
    try {
      const stream = await navigator.mediaDevices.getUserMedia(kind === 'camera' ? { video: true } : { audio: true });
      for (const track of stream.getTracks()) track.stop();
      this.#granted.add(kind);
      return 'granted';
    } catch (error) {
      if (error instanceof DOMException && error.name === 'NotFoundError') return 'unavailable';
      return this.status(kind);
    }
  }

  override async openSettings(): Promise<boolean> {
    return false;
  }
}

export function fromState(state: PermissionState | NotificationPermission | 'prompt-with-rationale'): PermissionStatus {
  if (state === 'granted') return 'granted';
  return state === 'denied' ? 'permanentlyDenied' : 'denied';
}
