import { LocalNotifications } from '../local_notifications';
import { AppPermissions } from '../permissions';
import type { PlatformAbility } from '../platform_ability';
import { ShareSheet } from '../share_sheet';
import { SpeechRecognition } from '../speech_recognition';
import { ShellNotifications } from './shell_notifications';
import { ShellPermissions } from './shell_permissions';
import { ShellShareSheet } from './shell_share_sheet';
import { ShellSpeechRecognition } from './shell_speech_recognition';

/** What the shell of the Android phone does in place of its web view. This folder is loaded only there. */
export const shellPlatform = (): PlatformAbility[] => [
  [AppPermissions, new ShellPermissions()],
  [LocalNotifications, new ShellNotifications()],
  [ShareSheet, new ShellShareSheet()],
  [SpeechRecognition, new ShellSpeechRecognition()],
];
