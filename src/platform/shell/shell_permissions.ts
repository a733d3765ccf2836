import { LocalNotifications as notifications } from '@capacitor/local-notifications';
import { SpeechRecognition as recogniser } from '@capacitor-community/speech-recognition';
import { BrowserPermissions, fromState, type PermissionKind, type PermissionStatus } from '../permissions';

/** Asks through the plug-in that uses a permission: the web view knows none of them, or would ask for more. */
export class ShellPermissions extends BrowserPermissions {
  override async status(kind: PermissionKind): Promise<PermissionStatus> {
    if (kind === 'notifications') return fromState((await notifications.checkPermissions()).display);
    if (kind !== 'microphone') return super.status(kind);
    return fromState((await recogniser.checkPermissions()).speechRecognition);
  }

  override async request(kind: PermissionKind): Promise<PermissionStatus> {
    if (kind === 'notifications') return fromState((await notifications.requestPermissions()).display);
    if (kind !== 'microphone') return super.request(kind);
    return fromState((await recogniser.requestPermissions()).speechRecognition);
  }
}
