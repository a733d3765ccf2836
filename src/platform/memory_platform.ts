/*
 * Test doubles for the abilities of a phone: they keep what the application asked for in plain
 * fields and answer from others that a test sets beforehand. What a device would report by itself,
 * such as a tap on a notification or a change of the keyboard, a test reports through methods that
 * are protected in the base classes and public here. `memoryPlatform` pairs a new instance of each
 * double with its abstract class, so a test has to steer the very instance that the application
 * was given.
 */
import { Subject } from 'rxjs';
import { AppInformation } from './app_information';
import { AppLifecycle } from './app_lifecycle';
import { AppClipboard } from './clipboard';
import { AppFiles, MemoryFiles } from './files';
import { Haptics } from './haptics';
import { ImageCodec } from './image_codec';
import { KeyboardInsets } from './keyboard_insets';
import { isSafeLink, LinkOpener } from './link_opener';
import { type LocalNotification, LocalNotifications } from './local_notifications';
import { LockTask } from './lock_task';
import { AppPermissions, type PermissionKind, type PermissionStatus } from './permissions';
import { PhotoGallery } from './photo_gallery';
import { PhotoPicker } from './photo_picker';
import type { PlatformAbility } from './platform_ability';
import { MemoryPreferences, Preferences } from './preferences';
import { MemorySecretStorage, SecretStorage } from './secret_storage';
import { type ShareAnswer, type SharedContent, ShareSheet } from './share_sheet';
import { SpeechRecognition } from './speech_recognition';
import { SystemBars } from './system_bars';
import { type VoiceEngine, type VoiceListener, VoiceService } from './voice/voice_engine';

/** Gives every picture back as it is. */
class MemoryImageCodec extends ImageCodec {
  /**
   * The same size for any blob, even one that holds no picture; nothing is decoded.
   */
  override async size() {
    return { width: 4, height: 3 };
  }
  /**
   * Options and signal are ignored: the bytes are neither turned nor made smaller, and are a JPEG
   * only if the blob was one.
   */
  override async encode(image: Blob) {
    return new Uint8Array(await image.arrayBuffer());
  }
}

/** Hands out the photos put into it; without any, the student backs out. */
export class MemoryPhotoPicker extends PhotoPicker {
  photos: Blob[] = [];
  override async pick() {
    // Takes from the front, so each photo is handed out once and in the order in which the test
    // put them.
    return this.photos.shift() ?? null;
  }
  override async pickMany() {
    // Empties the list and gives all that was in it; with no photos that is an empty array, not
    // null.
    return this.photos.splice(0);
  }
}

export class MemoryPhotoGallery extends PhotoGallery {
  readonly saved: string[] = [];
  override async save(_image: Blob, name: string) {
    this.saved.push(name);
    return 'gallery' as const;
  }
}

/** Allows everything that a test doesn't set otherwise; `answers` are what the student tells the system. */
export class MemoryPermissions extends AppPermissions {
  statuses: Partial<Record<PermissionKind, PermissionStatus>> = {};
  answers: Partial<Record<PermissionKind, PermissionStatus>> = {};
  readonly requested: PermissionKind[] = [];
  settingsOpened = 0;

  override async status(kind: PermissionKind) {
    return this.statuses[kind] ?? 'granted';
  }
  override async request(kind: PermissionKind) {
    this.requested.push(kind);
    // Without an answer the earlier status stays. Where neither is set, undefined is stored, which
    // `status` still reads as granted.
    this.statuses[kind] = this.answers[kind] ?? this.statuses[kind];
    return this.status(kind);
  }
  override async openSettings() {
    this.settingsOpened += 1;
    return true;
  }
}

/** Hears what a test puts into `heard`, and ends as soon as it is stopped, unless the test has it think longer. */
export class MemorySpeechRecognition extends SpeechRecognition {
  isThere = true;
  isSlow = false;
  heard = new Subject<string>();
  override async isAvailable() {
    return this.isThere;
  }
  override listen() {
    // Each listening has a subject of its own. A test must read `heard` after this call, as words
    // put into an earlier subject don't reach the new listener.
    this.heard = new Subject();
    return this.heard;
  }
  override stop() {
    // When slow, the stream stays open after the stop, and the test has to send the last words and
    // complete `heard` itself.
    if (!this.isSlow) this.heard.complete();
  }
}

class MemoryHaptics extends Haptics {
  override tap() {}
}

export class MemoryClipboard extends AppClipboard {
  text: string | null = null;
  override async write(text: string) {
    this.text = text;
  }
  override async read() {
    return this.text;
  }
}

class MemoryShareSheet extends ShareSheet {
  answer: ShareAnswer = 'done';
  readonly shared: SharedContent[] = [];
  override async share(content: SharedContent) {
    this.shared.push(content);
    return this.answer;
  }
}

export class MemoryLinkOpener extends LinkOpener {
  readonly opened: string[] = [];
  override canOpen(link: string) {
    // Plain http is allowed here, while `BrowserLinkOpener` refuses it by default. Schemes such as
    // "javascript:" are still refused.
    return isSafeLink(link, true);
  }
  override async open(link: string) {
    // A refused link leaves no trace in `opened`, and no touch by the student is needed first.
    if (this.canOpen(link)) this.opened.push(link);
    return this.canOpen(link);
  }
}

export class MemoryInformation extends AppInformation {
  override version = '1.0.0';
  override buildNumber = '1';
}

export class MemoryLifecycle extends AppLifecycle {
  isClosed = false;
  override close() {
    this.isClosed = true;
  }
  override setInForeground(isInForeground: boolean) {
    super.setInForeground(isInForeground);
  }
  override reportMemoryPressure() {
    super.reportMemoryPressure();
  }
  override reportLostConnections() {
    super.reportLostConnections();
  }
}

class MemoryKeyboardInsets extends KeyboardInsets {
  /**
   * Only makes the protected method callable, so that a test can raise and lower the keyboard; the
   * observable values change in the base class.
   */
  override update(isVisible: boolean, bottom: number) {
    super.update(isVisible, bottom);
  }
}

export class MemorySystemBars extends SystemBars {
  areHidden = false;
  override fitTo() {}
  override async hide() {
    this.areHidden = true;
    return true;
  }
  override async show() {
    this.areHidden = false;
  }
}

/** Locks at once. Where the student is asked first, or there is no lock, a test says so. */
export class MemoryLockTask extends LockTask {
  /**
   * With 'asks', `enter` gives true while `isOn` stays false, until the test plays the student's
   * consent with `setOn(true)`. With 'impossible' it gives false.
   */
  answer: 'locked' | 'asks' | 'impossible' = 'locked';
  override async enter() {
    if (this.answer === 'locked') this.setOn(true);
    return this.answer !== 'impossible';
  }
  override async leave() {
    this.setOn(false);
  }
  override setOn(isOn: boolean) {
    super.setOn(isOn);
  }
}

/** Can't schedule, like a browser, unless a test says so. */
export class MemoryNotifications extends LocalNotifications {
  canSchedule = false;
  readonly shown: string[] = [];
  readonly scheduled = new Map<number, Date>();
  readonly #payloads = new Map<number, string | undefined>();
  override async openChannel() {}
  override async show({ body }: LocalNotification) {
    // Only the body is kept, so a test compares texts and not whole notifications.
    this.shown.push(body);
    return true;
  }
  override async schedule({ id, payload }: LocalNotification, time: Date) {
    // Kept apart from the times because `pendingIds` needs it. The same number again replaces both
    // payload and time, as on a device.
    this.#payloads.set(id, payload);
    if (this.canSchedule) this.scheduled.set(id, time);
    return this.canSchedule;
  }
  override async cancel(id: number) {
    // The payload may stay behind: `pendingIds` starts from the scheduled numbers and no longer
    // comes across it.
    this.scheduled.delete(id);
  }
  override async pendingIds(feature: string) {
    // The "|" is part of the comparison, so "countdown_reminder|7" counts for "countdown_reminder"
    // but not for "countdown". A notification without a payload belongs to no feature.
    return [...this.scheduled.keys()].filter((id) => this.#payloads.get(id)?.startsWith(`${feature}|`));
  }
  override reportTap(notification: { payload?: string; id?: number }) {
    super.reportTap(notification);
  }
}

/** Tests answer for the others by `listener`. */
export class MemoryVoiceService extends VoiceService {
  listener: VoiceListener | null = null;
  readonly calls: string[] = [];
  /** The step that fails. */
  failing: string | null = null;

  override async open(appId: string, _backend: string, listener: VoiceListener): Promise<VoiceEngine> {
    // The call is noted before it may fail, so a failed step also stands in `calls`. `failing`
    // must equal the whole entry with its argument, for example "publish true" and not "publish".
    const call = async (name: string) => {
      this.calls.push(name);
      if (name === this.failing) throw new Error(`${name} fails`);
    };
    await call(`open ${appId}`);
    // Set only once the opening has succeeded; after a failed one the listener is still the
    // former, or null.
    this.listener = listener;
    return {
      startCapture: () => call('startCapture'),
      join: ({ channelName }) => call(`join ${channelName}`),
      publish: (isHeard) => call(`publish ${isHeard}`),
      renewToken: (token) => call(`renewToken ${token}`),
      // Noted without `call`, so this step can't be made to fail through `failing`.
      reconnect: () => void this.calls.push('reconnect'),
      close: () => call('close'),
    };
  }
}

/** A phone for tests, in the form of `browserPlatform`. */
export function memoryPlatform(): PlatformAbility[] {
  // Everything is made anew on each call, so what one test leaves in these instances doesn't show
  // up in those of another.
  return [
    [Preferences, new MemoryPreferences()],
    [SecretStorage, new MemorySecretStorage()],
    [AppFiles, new MemoryFiles()],
    [ImageCodec, new MemoryImageCodec()],
    [PhotoPicker, new MemoryPhotoPicker()],
    [PhotoGallery, new MemoryPhotoGallery()],
    [AppPermissions, new MemoryPermissions()],
    [SpeechRecognition, new MemorySpeechRecognition()],
    [Haptics, new MemoryHaptics()],
    [AppClipboard, new MemoryClipboard()],
    [ShareSheet, new MemoryShareSheet()],
    [LinkOpener, new MemoryLinkOpener()],
    [AppInformation, new MemoryInformation()],
    [AppLifecycle, new MemoryLifecycle()],
    [KeyboardInsets, new MemoryKeyboardInsets()],
    [SystemBars, new MemorySystemBars()],
    [LockTask, new MemoryLockTask()],
    [LocalNotifications, new MemoryNotifications()],
    [VoiceService, new MemoryVoiceService()],
  ];
}
