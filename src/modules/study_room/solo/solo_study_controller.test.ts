import { observable, runInAction } from 'mobx';
import { beforeEach, expect, test, vi } from 'vitest';
import { navigator, type PageOf } from '@/core/navigator';
import { registry } from '@/core/registry';
import { StudyRoomModel } from '@/models/study_room_model';
import { FocusAssistantController } from '@/modules/focus/focus_assistant_controller';
import { MemoryLifecycle } from '@/platform/memory_platform';
import { type TestWorld, testWorld } from '@/testing/test_world';
import { StudyRoomApiService } from '../service/study_room_api_service';
import type { SessionOutcome } from '../session/session_end';
import { StudyRoomController } from '../session/study_room_controller';
import { SoloStudyController } from './solo_study_controller';

/**
 * Comes to 180 seconds, 1 + 1 + 1 minutes: no break follows the last cycle.
 */
const schedule = { focusMinutes: 1, breakMinutes: 1, cycles: 2 };
type SoloStudyPage = PageOf<'/study-room/solo-study/:roomId'>;

let world: TestWorld;
let study: SoloStudyController;
let page: SoloStudyPage;
let calls: string[];
let studied: SessionOutcome['period'];
const focus = observable({
  isPaused: false,
  pauseTimer: () => {},
  // A tap only clears the controller's own pause. The assistant's must end here, or the time would
  // still be held.
  resumeTimer: () => {
    focus.isPaused = false;
  },
});
const session = observable({
  currentRoom: StudyRoomModel.fromJson({ roomId: 'K7', name: '晨读', status: 'waiting', schedule }),
  isEnding: false,
  // Being in the room already, the controller needs neither returnTo nor ensureRoomContext.
  isIn: () => true,
  sitDown: () => {},
  // Never settles, so a countdown that waited for the backend would not start.
  startRoom: () => new Promise<void>(() => {}),
  leaveRoom: async () => void calls.push('leave'),
  navigateToReportPage: async ({ isCompleted, period }: SessionOutcome) => {
    calls.push(`report ${isCompleted}`);
    studied = period;
  },
  doNotDisturb: {
    isActive: false,
    start: async () => false,
    end: async () => void calls.push('free the phone'),
  },
});

beforeEach(async () => {
  // Must come before the page opens, so that the countdown's interval is a fake one.
  vi.useFakeTimers();
  calls = [];
  const binding = (opened: SoloStudyPage) => void registry.put(SoloStudyController, new SoloStudyController(opened));
  world = await testWorld({ pages: { '/study-room/solo-study/:roomId': { view: () => null, binding } } });
  world.put(FocusAssistantController, focus as unknown as FocusAssistantController);
  world.put(StudyRoomController, session as unknown as StudyRoomController);
  world.put(StudyRoomApiService, {});
  page = navigator.toNamed('/study-room/solo-study/K7');
  // Lets the asynchronous entry finish, which starts the countdown.
  await vi.advanceTimersByTimeAsync(0);
  study = page.scope.find(SoloStudyController);
});

const pass = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000);

test('the time runs without do-not-disturb and without the backend, rests, and ends in a completed report', async () => {
  expect([study.remainingTime, study.cycles, study.prompt]).toEqual([180_000, '1/2', '🎯 专注学习中']);
  await pass(61);
  expect([study.remainingTime, study.prompt]).toEqual([119_000, '☕ 短暂休息']);
  await pass(119);
  expect([study.remainingTime, study.cycles, study.progress]).toEqual([0, '2/2', 1]);
  // The tick at 180 seconds only reaches zero. The next one, at 181, completes the session, and
  // the report follows 3 seconds later, at 184.
  await pass(1);
  expect(calls).toEqual(['free the phone']);
  await pass(3);
  expect(calls).toEqual(['free the phone', 'report true']);
});

test('a session that ends while the phone sleeps lasts no longer than its schedule', async () => {
  const start = Date.now();
  await pass(60);
  // In the background the jump counts as time that passed; in the next test the application stays
  // in front, and a jump counts for nothing.
  world.find(MemoryLifecycle).setInForeground(false);
  vi.setSystemTime(start + 8 * 3_600_000);
  // The first tick comes at 8 h + 1 s and finds the time over since 8 h + 1 s − 180 s. The report
  // opens at 8 h + 5 s; less that excess, the end is 184 seconds after the start.
  await pass(5);
  expect(calls.at(-1)).toBe('report true');
  // With the congratulation.
  expect(studied).toEqual({ start: new Date(start), end: new Date(start + 184_000) });
});

test('a clock that is set right meanwhile neither ends the time nor holds it', async () => {
  await pass(60);
  vi.setSystemTime(Date.now() + 3_600_000);
  await pass(60);
  vi.setSystemTime(Date.now() - 7_200_000);
  // 60 + 60 + 63 make 183 seconds, one short of the report.
  await pass(63);
  expect(calls).toEqual(['free the phone']);
  await pass(1);
  expect(studied!.end.getTime() - studied!.start.getTime()).toBe(184_000);
});

test('a pause of the focus assistant holds the time, a tap ends it; a page that closes leaves its room', async () => {
  runInAction(() => {
    focus.isPaused = true;
  });
  await pass(30);
  expect([study.remainingTime, study.prompt]).toEqual([180_000, '⏸️ 暂停中']);
  // The time is held by the assistant alone, so this tap resumes. Ticks went on during the pause
  // without counting, hence 179 seconds remain and not 149.
  study.togglePause();
  await pass(1);
  expect(study.remainingTime).toBe(179_000);
  // Closing the page leaves the room without a report and without completing the session.
  page.close();
  await pass(1);
  expect(calls).toEqual(['leave']);
});
