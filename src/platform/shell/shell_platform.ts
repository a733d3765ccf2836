import { AppLifecycle } from '../app_lifecycle';
import { BackStack } from '../back_stack';
import { AppClipboard } from '../clipboard';
import { LocalNotifications } from '../local_notifications';
import { LockTask } from '../lock_task';
import { AppPermissions } from '../permissions';
import { PhotoGallery } from '../photo_gallery';
import type { PlatformAbility } from '../platform_ability';
import type { Preferences } from '../preferences';
import { ShareSheet } from '../share_sheet';
import { SpeechRecognition } from '../speech_recognition';
import { StorageGuard } from '../storage_guard';
import { SystemBars } from '../system_bars';
import { ShellBackStack } from './shell_back_stack';
import { ShellClipboard } from './shell_clipboard';
import { ShellLifecycle } from './shell_lifecycle';
import { ShellLockTask } from './shell_lock_task';
import { ShellNotifications } from './shell_notifications';
import { ShellPermissions } from './shell_permissions';
import { ShellPhotoGallery } from './shell_photo_gallery';
import { ShellShareSheet } from './shell_share_sheet';
import { ShellSpeechRecognition } from './shell_speech_recognition';
import { ShellStorageGuard } from './shell_storage_guard';
import { ShellSystemBars } from './shell_system_bars';

/** What the shell of the Android phone does in place of its web view. This folder is loaded only there. */
export const shellPlatform = (preferences: Preferences): PlatformAbility[] => [
  [AppClipboard, new ShellClipboard()],
  [AppLifecycle, new ShellLifecycle()],
  [AppPermissions, new ShellPermissions()],
  [BackStack, new ShellBackStack()],
  [LocalNotifications, new ShellNotifications()],
  [LockTask, new ShellLockTask(preferences)],
  [PhotoGallery, new ShellPhotoGallery()],
  [ShareSheet, new ShellShareSheet()],
  [SpeechRecognition, new ShellSpeechRecognition()],
  [StorageGuard, new ShellStorageGuard()],
  [SystemBars, new ShellSystemBars()],
];
