import { AppInformation, BuildInformation } from './app_information';
import { AppLifecycle, BrowserLifecycle } from './app_lifecycle';
import { AppClipboard, BrowserClipboard } from './clipboard';
import { AppFiles, BrowserFiles } from './files';
import { BrowserHaptics, Haptics } from './haptics';
import { BrowserImageCodec, ImageCodec } from './image_codec';
import { BrowserKeyboardInsets, KeyboardInsets } from './keyboard_insets';
import { BrowserLinkOpener, LinkOpener } from './link_opener';
import { BrowserNotifications, LocalNotifications } from './local_notifications';
import { BrowserLockTask, LockTask } from './lock_task';
import { AppPermissions, BrowserPermissions, ShellPermissions } from './permissions';
import { BrowserPhotoGallery, PhotoGallery } from './photo_gallery';
import { BrowserPhotoPicker, PhotoPicker } from './photo_picker';
import { BrowserPreferences, Preferences } from './preferences';
import { BrowserSecretStorage, SecretStorage } from './secret_storage';
import { BrowserShareSheet, ShareSheet } from './share_sheet';
import { BrowserSpeechRecognition, isInShell, ShellSpeechRecognition, SpeechRecognition } from './speech_recognition';
import { BrowserSystemBars, SystemBars } from './system_bars';

/** An ability's abstract class with the object that has the ability. */
export type PlatformAbility = readonly [key: abstract new () => unknown, ability: object];

export interface PlatformOptions {
  /** Whether links without encryption may be opened; asked at each link. */
  allowsHttp?: () => boolean;
}

/** Everything the application asks of the phone or the browser beneath, except its databases. */
export async function browserPlatform(options: PlatformOptions = {}): Promise<PlatformAbility[]> {
  const preferences = await BrowserPreferences.open();
  return [
    [Preferences, preferences],
    [SecretStorage, new BrowserSecretStorage(preferences)],
    [AppFiles, new BrowserFiles()],
    [ImageCodec, new BrowserImageCodec()],
    [PhotoPicker, new BrowserPhotoPicker()],
    [PhotoGallery, new BrowserPhotoGallery()],
    [AppPermissions, isInShell() ? new ShellPermissions() : new BrowserPermissions()],
    [SpeechRecognition, isInShell() ? new ShellSpeechRecognition() : new BrowserSpeechRecognition()],
    [Haptics, new BrowserHaptics()],
    [AppClipboard, new BrowserClipboard()],
    [ShareSheet, new BrowserShareSheet()],
    [LinkOpener, new BrowserLinkOpener(options.allowsHttp)],
    [AppInformation, new BuildInformation()],
    [AppLifecycle, new BrowserLifecycle()],
    [KeyboardInsets, new BrowserKeyboardInsets()],
    [SystemBars, new BrowserSystemBars()],
    [LockTask, new BrowserLockTask()],
    [LocalNotifications, new BrowserNotifications()],
  ];
}
