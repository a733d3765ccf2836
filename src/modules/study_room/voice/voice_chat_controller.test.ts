/*
 * Drives a `VoiceChatController` through joining, speaking, failing and leaving, with an in-memory
 * voice service in place of a real engine. `beforeEach` builds a fresh world with fake timers and
 * a room in a short break. The tests act from three sides: they call the controller, change the
 * observable `room` so that the controller's reaction ends the chat, or speak as the engine
 * through `voice.listener`. The outcome is read from the controller's state, the snackbars and the
 * order of `voice.calls`, where a final `close` shows that the engine was let go.
 */
import { observable, runInAction } from 'mobx';
import { beforeEach, expect, test, vi } from 'vitest';
import { AppConfig } from '@/core/app_config';
import { navigator } from '@/core/navigator';
import { StudyRoomStatus } from '@/models/study_room_model';
import { StudyPhase } from '@/models/study_schedule';
import { MemoryLifecycle, MemoryVoiceService } from '@/platform/memory_platform';
import { AppPermissions, type PermissionStatus } from '@/platform/permissions';
import { type TestWorld, testWorld } from '@/testing/test_world';
import { StudyRoomApiService } from '../service/study_room_api_service';
import { StudyRoomController } from '../session/study_room_controller';
import { VoiceChatController } from './voice_chat_controller';

const pass = { token: 'pass', channelName: 'room_K_cycle_1', uid: 'me', appId: 'local' };
let world: TestWorld;
let voice: MemoryVoiceService;
let room: {
  currentRoom: { status: StudyRoomStatus; roomId: string } | null;
  localCurrentPhase: StudyPhase;
  isEnding: boolean;
};
let chat: VoiceChatController;

beforeEach(async () => {
  vi.useFakeTimers();
  world = await testWorld({ expectedErrors: /语音|引擎/ });
  voice = world.find(MemoryVoiceService);
  room = observable({
    currentRoom: { status: StudyRoomStatus.running, roomId: 'K' },
    localCurrentPhase: StudyPhase.shortBreak,
    currentCycle: 1,
    isEnding: false,
  });
  world.put(AppConfig, { studyBaseUrl: 'http://rooms' });
  world.put(AppPermissions, { status: async () => 'granted' as const });
  world.put(StudyRoomController, room as unknown as StudyRoomController);
  // Each pass lasts one hour from the moment it is asked for, so a renewed one brings a later
  // expiry.
  const getVoiceToken = async () => ({ ...pass, expiredTime: new Date(Date.now() + 3_600_000) });
  world.put(StudyRoomApiService, { getVoiceToken });
  // Comes last: the controller looks up the room and the API while it is constructed, so both must
  // be registered before.
  chat = world.put(VoiceChatController, new VoiceChatController());
});

const told = () => navigator.snackbars.map(({ message }) => message);

test('a student joins unheard, speaks, and is out with the end of the break', async () => {
  expect(await chat.joinVoiceChat()).toBe(true);
  voice.listener!.onJoined('friend');
  expect(chat.microphoneReminder).toBe('有同学加入了语音讨论！');
  // Speech is a level strictly above 15: here 16 counts, and further down 15 does not, which takes
  // the reminder away at once.
  voice.listener!.onLevels(new Map([['friend', 16]]));
  expect(chat.participants).toEqual([{ uid: 'friend', isSpeaking: true }]);
  voice.listener!.onOwnLevel(40);
  expect(chat.microphoneReminder).toContain('点击开启麦克风');
  voice.listener!.onOwnLevel(15);
  expect(chat.microphoneReminder).toBeNull();
  await chat.toggleMute();
  expect(chat.isMuted).toBe(false);
  // The pass expires after 60 minutes and is renewed 5 minutes earlier, so 55 minutes bring
  // exactly one `renewToken`.
  await vi.advanceTimersByTimeAsync(55 * 60_000);

  runInAction(() => {
    room.localCurrentPhase = StudyPhase.focus;
  });
  expect(chat.status).toBe('disconnected');
  // The old listener can still be called, but the count of ends has grown since it was made, so
  // its events are dropped.
  voice.listener!.onJoined('late');
  expect(chat.participants).toEqual([]);
  await vi.runAllTimersAsync();
  expect(voice.calls).toEqual([
    'open local',
    'startCapture',
    'join room_K_cycle_1',
    'publish true',
    'renewToken pass',
    'close',
  ]);
  expect(await chat.joinVoiceChat()).toBe(false);
  expect(told()).toEqual(['当前不在休息阶段，无法加入语音讨论']);
});

test.each([
  { failing: 'startCapture', message: '初始化音频引擎失败' },
  { failing: 'join room_K_cycle_1', message: '加入语音房间失败' },
])('when $failing fails, the microphone is off again', async ({ failing, message }) => {
  voice.failing = failing;
  expect(await chat.joinVoiceChat()).toBe(false);
  expect(told()).toEqual([message]);
  // The failed `_connect` closes the engine it opened before the error reaches `joinVoiceChat`.
  expect(voice.calls.at(-1)).toBe('close');
  expect(chat.status).toBe('failed');
  voice.failing = null;
  expect(await chat.joinVoiceChat()).toBe(true);
});

test('a refused microphone is named; a dead connection is opened anew, and one that the backend has ended can be', async () => {
  const permissions = world.put(AppPermissions, { status: async () => 'permanentlyDenied' as PermissionStatus });
  expect(await chat.joinVoiceChat()).toBe(false);
  expect(chat.advice).toBe('需要麦克风权限才能使用语音功能');
  permissions.status = async () => 'granted';
  await chat.joinVoiceChat();
  world.find(MemoryLifecycle).setInForeground(false);
  world.find(MemoryLifecycle).setInForeground(true);
  expect(voice.calls.at(-1)).toBe('reconnect');
  voice.listener!.onEnded();
  expect(chat.status).toBe('failed');
  expect(voice.calls.at(-1)).toBe('close');
});

test('whoever leaves is not heard while the report is being made', async () => {
  await chat.joinVoiceChat();
  // The phase is still a break; `isEnding` alone makes `canTalk` false.
  runInAction(() => {
    room.isEnding = true;
  });
  expect(voice.calls.at(-1)).toBe('close');
});

test('no microphone waits for a silent network when the break is over', async () => {
  const open = voice.open.bind(voice);
  // `join` never settles, so it is the end of the break that closes the engine, which `_connect`
  // stored before capture began.
  voice.open = async (...options) => ({ ...(await open(...options)), join: () => new Promise(() => {}) });
  void chat.joinVoiceChat();
  await vi.waitFor(() => expect(voice.calls).toContain('startCapture'));
  runInAction(() => {
    room.localCurrentPhase = StudyPhase.focus;
  });
  expect(voice.calls.at(-1)).toBe('close');
});

test('of a microphone that was switched as the student left, nothing is said', async () => {
  const open = voice.open.bind(voice);
  voice.open = async (...options) => ({
    ...(await open(...options)),
    publish: async () => void (await vi.advanceTimersByTimeAsync(1000)),
  });
  await chat.joinVoiceChat();
  // Not awaited, so the room changes while `publish` is pending. `toggleMute` then finds its
  // engine gone and leaves the state alone.
  const switching = chat.toggleMute();
  // Another room has its break at the same time.
  runInAction(() => {
    room.currentRoom = { status: StudyRoomStatus.running, roomId: 'M' };
  });
  await switching;
  expect([chat.status, chat.microphoneReminder, chat.isMuted]).toEqual(['disconnected', null, true]);
});

test('whoever leaves the page while joining is not heard afterwards', async () => {
  const open = voice.open.bind(voice);
  voice.open = async (...options) => {
    const engine = await open(...options);
    // Replacing the controller ends it before it holds the engine, so `_connect` must close that
    // engine itself once `open` returns.
    world.put(VoiceChatController, {});
    return engine;
  };
  expect(await chat.joinVoiceChat()).toBe(false);
  expect(voice.calls.at(-1)).toBe('close');
  expect(told()).toEqual([]);
});
