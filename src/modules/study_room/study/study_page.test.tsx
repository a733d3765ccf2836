/*
 * Drives the study page in a real browser against an observable session object, checking what is
 * drawn, clicked, copied and asked. Before each test a new screen is set up with a voice pass and
 * an empty list of notes. open() then registers a session in the wanted status and opens the page,
 * and tests change that session inside runInAction to let time or phases move on. A probe hooked
 * into React records the elements behind the components that ran, which lets the first test prove
 * that a tick or a voice level redraws only small parts.
 */
import { observable, observableRef, runInAction } from 'mobx';
import { beforeEach, expect, test, vi } from 'vitest';
import { page as screen } from 'vitest/browser';
import { AppConfig } from '@/core/app_config';
import { navigator } from '@/core/navigator';
import { StudyMemberModel, StudyMemberRole } from '@/models/study_member_model';
import { StudyRoomModel, StudyRoomStatus } from '@/models/study_room_model';
import { StudyPhase } from '@/models/study_schedule';
import { AuthController } from '@/modules/account/auth_controller';
import { MemoryClipboard, MemoryVoiceService } from '@/platform/memory_platform';
import { ShareSheet } from '@/platform/share_sheet';
import { type TestScreen, testScreen } from '@/testing/test_screen';
import type { StudyNoteReceived } from '../service/study_events';
import { StudyNoteController } from '../service/study_note_controller';
import { StudyRoomApiService } from '../service/study_room_api_service';
import { StudyRoomController } from '../session/study_room_controller';
import { MemberFace } from './member_face';
import { openStudyPage } from './open_study_page';

/** Tells which parts of the page React draws. It has to be there before React is. */
const drawing = vi.hoisted(() => {
  interface Fiber {
    tag: number;
    flags: number;
    stateNode: Element;
    child: Fiber | null;
    sibling: Fiber | null;
    alternate: Fiber | null;
  }
  // React tags a fiber of a DOM element with 5 and sets flag bit 1 on a component whose render
  // really ran. Both are internals of React, so an upgrade that renumbers them would break the
  // probe.
  const hostElement = 5;
  const performedWork = 1;
  const drawn = new Set<Element>();
  const visit = (fiber: Fiber | null): void => {
    if (!fiber) return;
    // React keeps the same child pointer when it skips a whole subtree, so an unchanged pointer
    // means that nothing below was drawn. Descending regardless would count old flags left there
    // by earlier commits.
    const wasTouched = fiber.child !== fiber.alternate?.child;
    // A component has no element of its own, so the first one found down its chain of first
    // children stands for it. A component that renders nothing ends at null and is not recorded.
    let element: Fiber | null = fiber;
    while (element && element.tag !== hostElement) element = element.child;
    if (fiber.flags & performedWork && element) drawn.add(element.stateNode);
    if (wasTouched) visit(fiber.child);
    visit(fiber.sibling);
  };
  Object.assign(globalThis, {
    __REACT_DEVTOOLS_GLOBAL_HOOK__: {
      supportsFiber: true,
      renderers: new Map(),
      inject: () => 1,
      // root.current is the tree that was just committed, and the alternate of each fiber leads to
      // its state before.
      onCommitFiberRoot: (_id: number, root: { current: Fiber }) => visit(root.current.child),
      onCommitFiberUnmount: () => {},
    },
  });
  return drawn;
});

/**
 * The index becomes the user id: '我' is u0, the owner and current user, and 'lily' is u4. The
 * empty name and the ones with emoji are there for the layout and the fallbacks.
 */
const nicknames = ['我', '🐱喵', 'a小明🎓🎓🎓', '很长很长很长的名字', 'lily', '', '王小红', '欧阳', '甲'];
const members = nicknames.map((nickname, index) => {
  const role = index === 0 ? StudyMemberRole.owner : StudyMemberRole.member;
  return new StudyMemberModel({ userId: `u${index}`, nickname, role });
});
const roomOf = (status: StudyRoomStatus) =>
  StudyRoomModel.fromJson({
    roomId: 'K7XQ2M',
    name: '期末冲刺',
    ownerId: 'u0',
    maxMembers: 9,
    status,
    schedule: { focusMinutes: 25, breakMinutes: 5, cycles: 2 },
  });

let world: TestScreen;
let session: ReturnType<typeof sessionIn>;

/**
 * Rooms and member lists are held by reference, so replacing them is noticed while their contents
 * stay plain. The three spies are marked false because MobX would otherwise wrap them, and the
 * mock functions could no longer be inspected.
 */
const sessionIn = (status: StudyRoomStatus) =>
  observable(
    {
      currentRoom: roomOf(status),
      members,
      currentUserId: 'u0',
      isRoomOwner: true,
      currentCycle: 1,
      localCurrentPhase: StudyPhase.focus as StudyPhase,
      localRemainingSeconds: 300,
      isEnding: false,
      isCutOff: false,
      // Right after the entry it is only beginning.
      doNotDisturb: { hasBegun: true, isActive: false },
      // Makes the page controller start with isLoading false, so the room is drawn at once.
      isIn: () => true,
      ensureRoomContext: async () => 'alreadyInRoom' as const,
      sitDown: () => {},
      closeWithSession: <T,>(overlay: T) => overlay,
      checkAndSyncDoNotDisturbMode: async () => false,
      startRoom: vi.fn(async () => {}),
      leaveRoom: vi.fn(async () => {}),
      navigateToReportPage: vi.fn(async () => {}),
    },
    {
      currentRoom: observableRef,
      members: observableRef,
      startRoom: false,
      leaveRoom: false,
      navigateToReportPage: false,
    },
  );

/**
 * The session has to be registered before the page opens, because the page controller looks it up
 * while it is being constructed. Waiting for the heading ensures that the room is drawn before a
 * test goes on.
 */
async function open(status: StudyRoomStatus): Promise<void> {
  session = sessionIn(status);
  world.put(StudyRoomController, session as unknown as StudyRoomController);
  openStudyPage('K7XQ2M');
  await expect.element(screen.getByRole('heading', { name: '期末冲刺' })).toBeVisible();
}

beforeEach(async () => {
  world = await testScreen({ stores: true, pages: { '/': '笔记' } });
  world.put(AppConfig, { appDownloadUrl: 'https://get.example', studyBaseUrl: '' });
  // The pass is valid for 3,600,000 ms, one hour, so it can't expire during a test.
  const expiredTime = new Date(Date.now() + 3_600_000);
  const pass = { token: 'pass', channelName: 'room', uid: 'u0', appId: 'local', expiredTime };
  world.put(StudyRoomApiService, { getVoiceToken: async () => pass });
  world.put(StudyNoteController, { receivedNotes: [], setCurrentRoom: async () => {} });
});

test('with nine members who all talk, only clocks and changed members are drawn', async () => {
  await open(StudyRoomStatus.running);
  // The voice chat is only mounted outside the focus phase, so its buttons don't exist before this
  // change.
  runInAction(() => {
    session.localCurrentPhase = StudyPhase.shortBreak;
  });
  await screen.getByRole('button', { name: '加入连麦' }).click();
  await screen.getByRole('button', { name: '开启麦克风' }).click();
  const voices = world.find(MemoryVoiceService).listener!;
  for (const { userId } of members.slice(1)) voices.onJoined(userId);
  // Each call reports new random levels from 40 up to 41, so the numbers differ every time
  // although everybody keeps talking. A member passed as silent gets 0.
  const speak = (silent?: string) => {
    voices.onOwnLevel(40 + Math.random());
    voices.onLevels(
      new Map(members.slice(1).map(({ userId }) => [userId, userId === silent ? 0 : 40 + Math.random()])),
    );
  };
  speak();
  await expect.element(screen.getByText('9 人已连麦')).toBeVisible();
  await expect.poll(() => screen.getByRole('img', { name: '正在说话' }).elements().length).toBe(9);
  // Lets the draws caused by joining settle, so that they don't land in the set after it is
  // cleared.
  await new Promise((resolve) => setTimeout(resolve, 100));

  const timer = screen.getByRole('timer').element();
  const lily = screen.getByRole('button', { name: 'lily' }).element();
  drawing.clear();
  // Ten ticks take the clock from 300 to 290 seconds. Only in the fifth does u4, lily, fall silent
  // for one report, and the next tick lets her talk again, so her tile is the only one with a
  // reason to change.
  for (let second = 1; second <= 10; second++) {
    runInAction(() => {
      session.localRemainingSeconds -= 1;
    });
    speak();
    speak(second === 5 ? 'u4' : undefined);
    // Waits for a frame, which gives React time to commit before the next tick. Otherwise several
    // changes could merge into one draw.
    await new Promise((resolve) => requestAnimationFrame(resolve));
  }
  expect([...drawing].filter((element) => element !== timer && !lily.contains(element))).toEqual([]);
  // These two checks keep the one above honest: a probe that recorded nothing would pass it as
  // well.
  expect(drawing).toContain(timer);
  expect([...drawing].some((element) => lily.contains(element))).toBe(true);
});

test('a note that nobody has read leaves the way to the voices free', async () => {
  const note = { noteId: 'n1', fromUserId: 'u4', fromNickname: 'lily', content: '晚' };
  // Replaces the controller from beforeEach, and must do so before the page opens and reads the
  // notes.
  world.put(StudyNoteController, { receivedNotes: [note as StudyNoteReceived], setCurrentRoom: async () => {} });
  await open(StudyRoomStatus.running);
  runInAction(() => {
    session.localCurrentPhase = StudyPhase.shortBreak;
  });
  // It needs 2 seconds to come to rest.
  const paper = screen.getByRole('button', { name: 'lily 发来小纸条' });
  await expect.element(paper).toBeVisible();
  // Jumps to the end of the fall, so the clicks meet the note where it comes to rest.
  for (const fall of paper.element().getAnimations()) fall.finish();
  await screen.getByRole('button', { name: '加入连麦' }).click({ timeout: 3000 });
  // This button is only there once the status is connected, so finding it also proves that the
  // first click got through.
  await screen.getByRole('button', { name: '退出连麦' }).click({ timeout: 3000 });
});

test('the owner starts the room once and invites friends', async () => {
  await open(StudyRoomStatus.waiting);
  await expect.element(screen.getByText('k7xq2m房主，点击"开启自习"即可开始')).toBeVisible();
  let answer = () => {};
  // The start stays pending until answer() is called. The two direct clicks run back to back, so
  // the second arrives while the first is still being worked on.
  session.startRoom.mockImplementation(() => new Promise((resolve) => (answer = resolve)));
  const button = screen.getByRole('button', { name: '开启自习' }).element() as HTMLElement;
  button.click();
  button.click();
  expect(session.startRoom).toHaveBeenCalledTimes(1);
  answer();

  // Without a current user the nickname is empty, which is why the text expected below begins with
  // 同学.
  world.put(AuthController, {});
  // Only the answer 'refused' makes the controller copy the invitation instead.
  vi.spyOn(world.find(ShareSheet), 'share').mockResolvedValue('refused');
  await screen.getByRole('button', { name: '邀请朋友' }).click();
  await expect.poll(() => world.find(MemoryClipboard).text).toMatch(/^同学邀请你一起自习了！\n\n房间号：k7xq2m\n\n/);
  expect(world.find(MemoryClipboard).text).toMatch(/\nhttps:\/\/get.example\n\n期待你的加入，一起高效学习！$/);
  for (const [appDownloadUrl, words] of [
    ['https://class.example', '不用安装，用浏览器打开这个网址：\nhttps://class.example'],
    ['http://127.0.0.1:4173', '其他手机进不来：\nhttp://127.0.0.1:4173'],
  ] as const) {
    world.put(AppConfig, { isLocalSetup: true, appDownloadUrl });
    await screen.getByRole('button', { name: '邀请朋友' }).click();
    await expect.poll(() => world.find(MemoryClipboard).text).toContain(words);
    expect(world.find(MemoryClipboard).text).not.toMatch(/APP|应用市场/);
  }

  // A waiting room is left without a question, so the start page shows right away.
  void navigator.back();
  await expect.element(screen.getByText('笔记')).toBeVisible();
  expect(session.leaveRoom).toHaveBeenCalledTimes(1);
});

test('a running room is left by back key or quick swipe, after a question', async () => {
  await open(StudyRoomStatus.running);
  const question = screen.getByRole('dialog', { name: '退出自习？' });
  // The events carry no pointerType, so the swipe handlers don't take them for a mouse. They have
  // to bubble, because React listens at its root.
  const touch = (element: Element, type: string, clientX: number, isPrimary = true) =>
    element.dispatchEvent(new PointerEvent(type, { clientX, clientY: 400, isPrimary, bubbles: true }));
  const swipe = (element: Element, distance: number) => {
    touch(element, 'pointerdown', 200);
    touch(element, 'pointermove', 200 + distance / 2);
    touch(element, 'pointerup', 200 + distance);
  };
  const grid = screen.getByRole('button', { name: 'lily' }).element();
  // 8 pixels stay below the tremor of 18, so this counts as a tap.
  swipe(grid, 8);
  touch(grid, 'pointerdown', 100);
  // The second finger empties the trail. Each pointerup is then measured against itself, a
  // distance of 0, although the fingers are 200 pixels apart.
  for (const type of ['pointerdown', 'pointerup']) touch(grid, type, 300, false);
  touch(grid, 'pointerup', 100);
  // The tool strip stops pointerdown before it reaches the page, so 120 pixels that would
  // otherwise be enough start no trail.
  swipe(screen.getByRole('button', { name: '计算器' }).element(), 120);
  expect(question.elements()).toEqual([]);
  swipe(grid, -120);
  await expect.element(question.getByText(/会随机选择房间中的同学为新房主/)).toBeVisible();
  await question.getByRole('button', { name: '取消' }).click();
  await expect.poll(() => question.elements()).toEqual([]);
  expect(session.navigateToReportPage).not.toHaveBeenCalled();

  void navigator.back();
  await question.getByRole('button', { name: '确定退出' }).click();
  // One more step back right after the confirmation must not ask for the report again: the list of
  // calls has to hold exactly one entry.
  void navigator.back();
  await expect.poll(() => session.navigateToReportPage.mock.calls).toEqual([[{ isCompleted: false }]]);
});

// Data that can't be shown as a picture falls back to the first character of the nickname, in
// upper case, and an empty nickname to a question mark. The cat emoji takes two UTF-16 units and
// must not be cut in half.
test.each([
  { avatarType: 'emoji', avatarData: '🦊', nickname: 'lily', shown: '🦊' },
  { avatarType: 'asset', avatarData: '../../api/user/me', nickname: '🐱喵', shown: '🐱' },
  { avatarType: null, avatarData: null, nickname: 'lily', shown: 'L' },
  { avatarType: null, avatarData: null, nickname: '', shown: '?' },
])('a member with $avatarData is shown as $shown', async ({ shown, ...fields }) => {
  world.show(<MemberFace member={new StudyMemberModel({ userId: 'u1', ...fields })} />);
  await expect.element(screen.getByText(shown, { exact: true })).toBeVisible();
  expect(document.querySelector('img')).toBeNull();
});
