import { LocalNotifications } from '../local_notifications';
import { AppPermissions } from '../permissions';
import type { PlatformAbility } from '../platform_ability';
import { SpeechRecognition } from '../speech_recognition';
import { ShellNotifications } from './shell_notifications';
import { ShellPermissions } from './shell_permissions';
import { ShellSpeechRecognition } from './shell_speech_recognition';

/** What the shell of the Android phone does in place of its web view. This folder is loaded only there. */
export const shellPlatform = (): PlatformAbility[] => [
  [AppPermissions, new ShellPermissions()],
  [LocalNotifications, new ShellNotifications()],
  [SpeechRecognition, new ShellSpeechRecognition()],
];
