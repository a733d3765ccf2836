/*
 * Runs the shell's abilities against a faked native side. `beforeAll` stubs the Capacitor bridge
 * so that plug-in calls end in the `answers` table, then loads `shellPlatform` and picks the
 * abilities out of its pairs. The tests steer the phone through shared variables such as
 * `isPinned`, `isWanted` and `shareFailure`, and read what reached it from `held`, `shared` and
 * `releases`. Nothing resets these between tests: the lock test counts on the one release made
 * during construction, and the notification test leaves `isWanted` false.
 */
import { firstValueFrom, toArray } from 'rxjs';
import { beforeAll, expect, test, vi } from 'vitest';
import { AppLifecycle } from '../app_lifecycle';
import { LocalNotifications } from '../local_notifications';
import { LockTask } from '../lock_task';
import { AppPermissions } from '../permissions';
import { MemoryPreferences } from '../preferences';
import { ShareSheet } from '../share_sheet';
import { SpeechRecognition } from '../speech_recognition';

type Scheduled = { notifications: { id: number }[] };

/** What the shell's native side answers, by plug-in and method. */
const answers: Record<string, Record<string, (options: never) => unknown>> = {
  LocalNotifications: {
    schedule: ({ notifications }: Scheduled) => {
      // Plays the plug-in that asks by itself. `post` has to look at `areEnabled` first, or this
      // throw would reject where the test expects false.
      if (!isWanted) throw new Error('The phone asks the student');
      held.push(...notifications);
    },
    cancel: ({ notifications: [cancelled] }: Scheduled) => {
      held = held.filter((notification) => notification.id !== cancelled!.id);
    },
    getPending: () => ({ notifications: held }),
    createChannel: () => {},
    areEnabled: () => ({ value: isWanted }),
    checkExactNotificationSetting: () => ({ exact_alarm: 'granted' }),
    checkPermissions: () => ({ display: 'prompt' }),
    requestPermissions: () => ({ display: 'granted' }),
    // Only the name matters: `beforeAll` builds the method list from these keys, and listeners go
    // to `nativeCallback` instead.
    addListener: () => {},
  },
  App: { addListener: () => {} },
  Phone: {
    pinScreen: () => {},
    unpinScreen: () => {
      releases += 1;
    },
    // Hands over the promise itself, so a test decides when the phone answers. It has to be set
    // before the first poll.
    isScreenPinned: () => isPinned,
    checkPermissions: () => ({ camera: 'prompt-with-rationale' }),
    requestPermissions: () => ({ camera: 'granted' }),
    addListener: () => {},
  },
  SpeechRecognition: {
    available: () => ({ available: true }),
    start: () => ({}),
    // Never settles, so waiting for it would hang. `stop` is called after each hearing, because
    // the teardown of `listen` also runs on completion and on failure.
    stop: () => new Promise(() => {}),
    checkPermissions: () => ({ speechRecognition: 'prompt' }),
    requestPermissions: () => ({ speechRecognition: 'denied' }),
  },
  Filesystem: {
    // Fails as on a first run, when nothing has been shared yet; `share` must swallow this and go
    // on to write the file.
    rmdir: () => Promise.reject(new Error('Folder does not exist')),
    // The address carries both the path and the decoded bytes, so one string proves where the file
    // went and what it held.
    writeFile: ({ path, data }: { path: string; data: string }) => ({ uri: `file:///cache/${path}#${atob(data)}` }),
  },
  Share: {
    share: ({ files: [file] }: { files: string[] }) => {
      // Sharing without files fails with the current `shareFailure`, which lets a test choose the
      // message.
      if (!file) throw new Error(shareFailure);
      shared = file;
    },
  },
};

let held: Scheduled['notifications'] = [];
let shared = '';
let shareFailure = '';
let isPinned: Promise<{ value: boolean }>;
let isWanted = true;
let releases = 0;
/** The last run ended in the middle of a pinned session. */
const preferences = new MemoryPreferences({ isScreenLockWanted: 'true' });
/**
 * One target plays both `document` and `window`, so an event sent here arrives whichever of the
 * two was listened to.
 */
const webPage = Object.assign(new EventTarget(), { visibilityState: 'visible' });
const connection = Object.assign(new EventTarget(), { type: 'wifi' });
let lock: LockTask;
let lifecycle: AppLifecycle;
/** What the page has asked to hear, by event. */
const listeners = new Map<string, () => void>();
let notifications: LocalNotifications;
let permissions: AppPermissions;
let speech: SpeechRecognition;
let sheet: ShareSheet;

beforeAll(async () => {
  // Its presence makes Capacitor's core take the platform for Android.
  vi.stubGlobal('androidBridge', {});
  vi.stubGlobal('Capacitor', {
    PluginHeaders: Object.entries(answers).map(([name, methods]) => ({
      name,
      methods: Object.keys(methods).map((name) => ({ name, rtype: name === 'addListener' ? undefined : 'promise' })),
    })),
    // `async` turns a throw in the table into a rejection, as a failing native call would give.
    nativePromise: async (plugin: string, method: string, options: never) => answers[plugin]![method]!(options),
    nativeCallback: (_plugin: string, _method: string, options: { eventName: string }, listener: () => void) => {
      listeners.set(options.eventName, listener);
      return '';
    },
  });
  vi.stubGlobal('document', webPage);
  vi.stubGlobal('window', webPage);
  vi.stubGlobal('navigator', { connection });
  // The plug-ins look for the shell when they are loaded.
  const { shellPlatform } = await import('./shell_platform');
  const abilities = new Map<unknown, object>(shellPlatform(preferences));
  permissions = abilities.get(AppPermissions) as AppPermissions;
  notifications = abilities.get(LocalNotifications) as LocalNotifications;
  sheet = abilities.get(ShareSheet) as ShareSheet;
  speech = abilities.get(SpeechRecognition) as SpeechRecognition;
  lock = abilities.get(LockTask) as LockTask;
  lifecycle = abilities.get(AppLifecycle) as AppLifecycle;
});

// Of two matches the first alone is given. "No match" is in the `silence` list and becomes an
// empty text, while "Network error" is not and reaches the listener as a failure.
test.each<[string, () => unknown, string[] | RegExp]>([
  ['words', () => ({ matches: ['勾股定理', '钩骨定理'] }), ['勾股定理']],
  ['silence', () => Promise.reject(new Error('No match')), ['']],
  ['no network', () => Promise.reject(new Error('Network error')), /Network/],
])('the phone hears %s', async (_name, start, expected) => {
  answers.SpeechRecognition!.start = start;
  expect(await speech.isAvailable()).toBe(true);
  // `toArray` waits for completion, so this also shows that the text comes exactly once.
  const heard = firstValueFrom(speech.listen().pipe(toArray()));
  if (expected instanceof RegExp) await expect(heard).rejects.toThrow(expected);
  else expect(await heard).toEqual(expected);
});

// Before the request both "prompt" and "prompt-with-rationale" read as "denied"; a "denied" that
// follows the request means "permanentlyDenied".
test.each([
  ['camera', 'granted'],
  ['microphone', 'permanentlyDenied'],
] as const)('the phone is asked for the %s', async (kind, answer) => {
  expect(await permissions.status(kind)).toBe('denied');
  expect(await permissions.request(kind)).toBe(answer);
});

test('the lock holds from when the student agrees until they leave it, and does not outlive its session', async () => {
  // The constructor found the leftover mark and called `leave`, which unpinned once and removed
  // the mark.
  expect(releases).toBe(1);
  expect(preferences.keys()).toEqual([]);
  // Has to precede `enter`, or its interval would run on real time.
  vi.useFakeTimers();
  const answer = async (value: boolean) => {
    isPinned = Promise.resolve({ value });
    // Exactly one poll; the async variant also lets the awaited answer arrive before `isOn` is
    // read.
    await vi.advanceTimersByTimeAsync(500);
    return lock.isOn;
  };
  expect(await lock.enter()).toBe(true);
  for (const value of [false, true, false]) expect(await answer(value)).toBe(value);

  // An answer that comes after the session has ended counts no more.
  isPinned = new Promise((resolve) => setTimeout(resolve, 700, { value: true }));
  // The poll at 500 ms asks, `leave` then ends the session, and `true` arrives at 700 ms. `#watch`
  // no longer matches by then, so the lock stays off.
  await vi.advanceTimersByTimeAsync(500);
  expect(preferences.keys()).toHaveLength(1);
  await lock.leave();
  expect(preferences.keys()).toEqual([]);
  await vi.advanceTimersByTimeAsync(1000);
  expect(lock.isOn).toBe(false);
  vi.useRealTimers();
});

test('the application hears that memory runs short', () => {
  const listener = vi.fn();
  lifecycle.onMemoryPressure(listener);
  listeners.get('memoryPressure')!();
  expect(listener).toHaveBeenCalledOnce();
});

test('a sleeping phone is told what to show, and what no longer', async () => {
  expect(await permissions.request('notifications')).toBe('granted');
  const channel = {
    id: 'exam_channel',
    name: '考试提醒',
    description: '',
    importance: 'max',
    sound: 'exam_reminder',
  } as const;
  await notifications.openChannel(channel);
  const notification = { id: 7, channel, title: '考试倒计时', body: '高考', payload: 'countdown_reminder|1|高考' };
  // Months count from zero: this is 6 June 2027, 9:00 local time.
  const at = new Date(2027, 5, 6, 9);
  expect(await notifications.schedule(notification, at)).toBe(true);
  expect(held).toMatchObject([{ id: 7, channelId: 'exam_channel', schedule: { at, allowWhileIdle: true } }]);
  // The payload begins with "countdown_reminder|", so id 7 belongs to that feature and not to
  // "focus".
  expect(await notifications.pendingIds('countdown_reminder')).toEqual([7]);
  expect(await notifications.pendingIds('focus')).toEqual([]);
  await notifications.cancel(7);
  expect(held).toEqual([]);

  // A session that ends as soon as it has begun.
  await Promise.all([notifications.schedule(notification, at), notifications.cancel(7)]);
  expect(held).toEqual([]);
  isWanted = false;
  expect(await notifications.schedule(notification, at)).toBe(false);
});

test('a picture is shared as a file of the phone', async () => {
  expect(await sheet.share({ text: '报告', files: [new File(['picture'], 'report.png')] })).toBe('done');
  expect(shared).toBe('file:///cache/shared/report.png#picture');
  // Hides the outer `answers` within this test. The last key stands for a message outside the
  // `closed` list.
  const answers = { 'Share canceled': 'closed', "Can't share while sharing is in progress": 'closed', 其他: 'refused' };
  for (const [failure, answer] of Object.entries(answers)) {
    shareFailure = failure;
    expect(await sheet.share({ text: '报告' })).toBe(answer);
  }
});

test('the application hears when its connections may be dead', () => {
  const listener = vi.fn();
  lifecycle.onLostConnections(listener);
  const see = (visibilityState: string) => {
    Object.assign(webPage, { visibilityState }).dispatchEvent(new Event('visibilitychange'));
  };
  const connect = (type: string) => Object.assign(connection, { type }).dispatchEvent(new Event('change'));
  // The type is "wifi" already, so this counts for nothing, and neither does going hidden. The
  // three calls come from becoming visible, the switch to cellular, and `online`.
  connect('wifi');
  see('hidden');
  expect(listener).not.toHaveBeenCalled();
  see('visible');
  connect('cellular');
  webPage.dispatchEvent(new Event('online'));
  expect(listener).toHaveBeenCalledTimes(3);
});
