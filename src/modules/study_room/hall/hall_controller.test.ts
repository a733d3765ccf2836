/*
 * Drives HallController against a fake session and the real navigator, and judges it by the open
 * pages, the dialogs and the calls that the session has noted. enterHall builds a fresh session
 * and a fresh hall page, so a test can call it again for another kind of room. Joins that end in a
 * question stay pending until the test closes the dialog, so they are started first, answered and
 * only then awaited.
 */
import { observable, runInAction } from 'mobx';
import { beforeEach, expect, test, vi } from 'vitest';
import { navigator, type OverlayHandle } from '@/core/navigator';
import { StudyRoomModel, StudyRoomStatus } from '@/models/study_room_model';
import { StudySchedule } from '@/models/study_schedule';
import { type TestWorld, testWorld } from '@/testing/test_world';
import { StudyRoomController } from '../session/study_room_controller';
import { HallController } from './hall_controller';

const schedule = { focusMinutes: 25, breakMinutes: 5, cycles: 1 };
const room = (status: StudyRoomStatus) => StudyRoomModel.fromJson({ roomId: 'K7', name: '晨读', status, schedule });

let world: TestWorld;
let hall: HallController;

beforeEach(async () => {
  world = await testWorld({ pages: { '/study-room/solo-study/:roomId': '' } });
});

/** The session answers each join with a room in this state, and tells what it was asked to do. */
function enterHall(status: StudyRoomStatus, { isRoomOwner = false } = {}) {
  const calls: unknown[] = [];
  // Observable, because the controller watches currentRoom while it asks about the report.
  const session = observable({
    currentRoom: null as StudyRoomModel | null,
    isRoomOwner,
    ensureRoomContext: async () => {
      session.currentRoom = room(status);
      return 'joinedSuccessfully' as const;
    },
    createRoom: async (wanted: object) => {
      calls.push(wanted);
      return room(status);
    },
    reactivateRoom: async (roomId: string) => {
      calls.push(`reopen ${roomId}`);
      return true;
    },
    leaveRoom: async ({ isSilent = false } = {}) => {
      // Notes a farewell only while there is a room to leave, so a repeated leaveRoom adds nothing
      // to the calls.
      if (session.currentRoom) calls.push(isSilent ? 'leave silently' : 'leave');
      session.currentRoom = null;
    },
    sitDown: () => {},
    navigateToReportPage: async ({ isCompleted }: { isCompleted: boolean }) => {
      calls.push(`report ${isCompleted}`);
      session.currentRoom = null;
    },
  });
  world.put(StudyRoomController, session);
  hall = new HallController(navigator.to({ view: () => null }, { name: 'hall' }));
  return { session, calls };
}

const pages = () => navigator.entries.flatMap((entry) => (entry.kind === 'page' && entry.isOpen ? [entry.name] : []));
/**
 * The dialog opens only after the join has gone through its awaits, so it has to be waited for.
 * Closed dialogs are passed over.
 */
const dialog = () => vi.waitUntil(() => navigator.entries.find((entry) => entry.kind === 'dialog' && entry.isOpen));
const answer = async (value: boolean) => ((await dialog()) as OverlayHandle<boolean>).close(value);

test('taps beside each other lead into one room', async () => {
  const { calls } = enterHall(StudyRoomStatus.waiting);
  const schedule = new StudySchedule(25, 5, 4);
  // The first join sets busyWith before it waits for anything, so the three taps after it find the
  // hall busy and do nothing.
  await Promise.all([hall.join('k7'), hall.openRoom('K7'), hall.createSoloRoom(schedule), hall.join('k7')]);
  expect(pages()).toEqual(['hall', 'StudyRoomMultiStudyPage']);
  await Promise.all([hall.createSoloRoom(schedule), hall.createSoloRoom(schedule)]);
  // Two taps have created one room. The escapes spell the same sign as soloRoomSign.
  expect(calls).toEqual([{ name: '\u{1F9D8}\u200D\u2640\uFE0F 单人自习室', maxMembers: 1, schedule }]);
});

// Only ASCII letters and digits are kept, so the full-width ones must have been folded before. In
// an invitation the number ends at a line break or at the first other sign: "ab1 2cd" does not run
// on into "APP", and "ab12cd" stops before "打开".
test.each([
  ['ＡＢ１２ｃｄ', 'AB12CD'],
  ['ab12\u200B cd。', 'AB12CD'],
  ['小明同学邀请你一起自习了！\n\n房间号:ab1 2cd\u2005\n\nAPP下载：https://example.com', 'AB12CD'],
  ['房间号：ab12cd打开「晴窗手帐」APP，输入房间号一起自习吧！', 'AB12CD'],
])('%j names a room', async (typed, number) => {
  enterHall(StudyRoomStatus.waiting);
  await hall.join(typed);
  // The page gets the number that was read from the text, not the roomId of the session's room,
  // which is K7 here.
  expect(navigator.topPage!.arguments).toEqual({ roomId: number });
});

test('of a closed room one message tells', async () => {
  const { session } = enterHall(StudyRoomStatus.waiting);
  Object.assign(session, { ensureRoomContext: async () => 'roomClosed' });
  await hall.join('K7');
  expect((await dialog())!.options).toMatchObject({ label: '房间已关闭' });
  expect(navigator.snackbars).toEqual([]);
});

test('a room that is over offers its report, and its owner to reopen it; who wants neither is not in it', async () => {
  const finished = enterHall(StudyRoomStatus.finished);
  const looking = hall.join('K7');
  await answer(true);
  // The hall is busy until this join has ended, and would ignore the next one.
  await looking;
  const hesitating = hall.join('K7');
  await dialog();
  // Reopened while the question stands: what starts now must not find the student there.
  runInAction(() => {
    finished.session.currentRoom = room(StudyRoomStatus.waiting);
  });
  // Checked before the question is answered: the change of status alone has made the student
  // leave.
  expect(finished.calls).toEqual(['report true', 'leave silently']);
  await answer(false);
  await hesitating;

  const closed = enterHall(StudyRoomStatus.closed, { isRoomOwner: true });
  const reopening = hall.join('K7');
  await answer(true);
  await reopening;
  // The farewell comes first, as a late one would take away the owner's seat in the reopened room.
  expect(closed.calls).toEqual(['leave silently', 'reopen K7']);
  expect(pages().at(-1)).toBe('StudyRoomMultiStudyPage');
});
