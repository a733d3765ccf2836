/*
 * Builds a list of pairs, each a class that stands for an ability and the object that provides it.
 * `browserPlatform` makes the complete list for a browser, and `appPlatform` starts from that list
 * and, inside the shell, lays the shell's pairs over it. One `Preferences` object is opened before
 * everything else and shared: it has its own pair, carries the secret storage and is handed to the
 * shell.
 */
import { AppInformation, BuildInformation } from './app_information';
import { AppLifecycle, BrowserLifecycle } from './app_lifecycle';
import { BackStack, BrowserBackStack } from './back_stack';
import { AppClipboard, BrowserClipboard } from './clipboard';
import { AppFiles, BrowserFiles } from './files';
import { BrowserHaptics, Haptics } from './haptics';
import { BrowserImageCodec, ImageCodec } from './image_codec';
import { isInShell } from './in_shell';
import { BrowserKeyboardInsets, KeyboardInsets } from './keyboard_insets';
import { BrowserLinkOpener, LinkOpener } from './link_opener';
import { BrowserNotifications, LocalNotifications } from './local_notifications';
import { BrowserLockTask, LockTask } from './lock_task';
import { AppPermissions, BrowserPermissions } from './permissions';
import { BrowserPhotoGallery, PhotoGallery } from './photo_gallery';
import { BrowserPhotoPicker, PhotoPicker } from './photo_picker';
import type { PlatformAbility } from './platform_ability';
import { BrowserPreferences, Preferences } from './preferences';
import { BrowserSecretStorage, SecretStorage } from './secret_storage';
import { BrowserShareSheet, ShareSheet } from './share_sheet';
import { BrowserSpeechRecognition, SpeechRecognition } from './speech_recognition';
import { BrowserStorageGuard, StorageGuard } from './storage_guard';
import { BrowserSystemBars, SystemBars } from './system_bars';
import { BrowserVoiceService } from './voice/browser_voice_service';
import { VoiceService } from './voice/voice_engine';

export interface PlatformOptions {
  /** Whether links without encryption may be opened; asked at each link. */
  allowsHttp?: () => boolean;
}

/** Everything the application asks of the phone or the browser beneath, except its databases. */
export async function appPlatform(options: PlatformOptions): Promise<PlatformAbility[]> {
  const abilities = await browserPlatform(options);
  // Outside the shell the import below is never reached, so a plain browser doesn't load the
  // shell's module.
  if (!isInShell()) return abilities;
  const { shellPlatform } = await import('./shell/shell_platform');
  // Takes the preferences that are already open instead of opening them a second time. The cast
  // holds because `browserPlatform` always lists them.
  const preferences = new Map<unknown, object>(abilities).get(Preferences) as Preferences;
  // A Map keeps the last value given for a key, so the shell's pairs must come second to win. With
  // A and B from the browser and B and C from the shell, the result is the browser's A, then the
  // shell's B and C.
  return [...new Map([...abilities, ...shellPlatform(preferences)])];
}

/** What any browser does, and the web view of a phone where its shell does nothing better. */
export async function browserPlatform(options: PlatformOptions = {}): Promise<PlatformAbility[]> {
  // Must be open before the list is made, since the secret storage is built on it. If opening
  // fails, the whole platform fails.
  const preferences = await BrowserPreferences.open();
  return [
    [Preferences, preferences],
    [SecretStorage, new BrowserSecretStorage(preferences)],
    [AppFiles, new BrowserFiles()],
    [ImageCodec, new BrowserImageCodec()],
    [PhotoPicker, new BrowserPhotoPicker()],
    [PhotoGallery, new BrowserPhotoGallery()],
    [AppPermissions, new BrowserPermissions()],
    [SpeechRecognition, new BrowserSpeechRecognition()],
    [Haptics, new BrowserHaptics()],
    [AppClipboard, new BrowserClipboard()],
    [ShareSheet, new BrowserShareSheet()],
    [LinkOpener, new BrowserLinkOpener(options.allowsHttp)],
    [AppInformation, new BuildInformation()],
    [AppLifecycle, new BrowserLifecycle()],
    [BackStack, new BrowserBackStack()],
    [KeyboardInsets, new BrowserKeyboardInsets()],
    [SystemBars, new BrowserSystemBars()],
    [StorageGuard, new BrowserStorageGuard()],
    [LockTask, new BrowserLockTask()],
    [LocalNotifications, new BrowserNotifications()],
    [VoiceService, new BrowserVoiceService()],
  ];
}
