/*
 * Drives the focus assistant in a browser through its ball, menu, floating clock, card and
 * settings, on top of an in-memory platform. Each test gets a new screen with its stores, and the
 * controller is put into it, so `world.find` and the widgets reach the same objects. Failures and
 * delays are forced by replacing a single call of a provider or of the platform. The outcome is
 * read from the rendered elements, the controller, the navigator and the preferences. Where
 * minutes of a session would have to pass, `remainingTime` is set directly.
 */
import { runInAction } from 'mobx';
import { beforeEach, expect, test, vi } from 'vitest';
import { page as browser, userEvent } from 'vitest/browser';
import { navigator } from '@/core/navigator';
import { PreferencesController } from '@/core/preferences_controller';
import { FocusLogProvider } from '@/data/focus/focus_log_provider';
import { FocusSettingsProvider } from '@/data/focus/focus_settings_provider';
import { FocusMode } from '@/models/focus_log_model';
import { MemoryLifecycle, MemoryLockTask, MemoryPermissions } from '@/platform/memory_platform';
import { Preferences } from '@/platform/preferences';
import { type TestScreen, testScreen } from '@/testing/test_screen';
import { FloatingSeat } from '@/widgets/floating/floating_seat';
import { FloatingFocusBall } from './ball/floating_focus_ball';
import { FocusAssistantController } from './focus_assistant_controller';
import { FocusAssistantMenu } from './focus_assistant_menu';
import { FloatingFocusTimer } from './timer/floating_focus_timer';

/**
 * In milliseconds, like the durations the controller takes.
 */
const minute = 60_000;
let world: TestScreen;
let focus: FocusAssistantController;

beforeEach(async () => {
  // The store failures provoked below carry this word, so they match the pattern of errors that
  // are expected.
  world = await testScreen({ stores: true, expectedErrors: /磁盘/ });
  const [logs, settings] = [world.find(FocusLogProvider), world.find(FocusSettingsProvider)];
  focus = world.put(FocusAssistantController, new FocusAssistantController(logs, settings));
});

/**
 * `exact` compares the whole name, so `暂停` does not also find a button labelled `勿扰模式已暂停`.
 */
const button = (name: string | RegExp) => browser.getByRole('button', { name, exact: true });
const pause = (time: number) => new Promise((resolve) => setTimeout(resolve, time));

test('the first tap explains the ball; then one tap starts one mode, two the other, and more start nothing more', async () => {
  // Without a replacement the spy calls through, so the sessions are really inserted while their
  // modes are collected for the last line.
  const start = vi.spyOn(world.find(FocusLogProvider), 'insert');
  world.show(<FloatingFocusBall />);
  await button('免打扰').click();
  await expect.element(browser.getByText('快速开启25分钟勿扰模式')).toBeVisible();
  // Going back closes the explanation without marking it as seen, which is why the next tap brings
  // it up again. The flag is set by its button.
  await navigator.back();
  await expect.element(button('知道了，不再展示')).not.toBeInTheDocument();
  await button('免打扰').click();
  await button('知道了，不再展示').click();
  expect(world.find(Preferences).getBool('focus_assistant_guide_shown')).toBe(true);
  // A start that a tap had merely delayed would show up by now; the taps spent on the explanation
  // must not lead to one.
  await pause(600);
  expect(start).not.toHaveBeenCalled();

  // The system still asks for the permission while the student goes on tapping.
  let allow = () => {};
  vi.spyOn(world.find(MemoryPermissions), 'request').mockReturnValueOnce(
    new Promise((resolve) => {
      // The executor of a promise runs at once, so `allow` already holds the resolver when the
      // taps below begin.
      allow = () => resolve('granted');
    }),
  );
  await button('免打扰').dblClick();
  await button('免打扰').click();
  await pause(600);
  allow();
  await expect.element(browser.getByText('已开启25分钟专注模式')).toBeVisible();
  await expect.element(button('免打扰')).not.toBeInTheDocument();
  await focus.cancelDurationAndMode();
  await button('免打扰').click();
  await expect.poll(() => focus.currentMode).toBe(FocusMode.doNotDisturb);
  // The three taps during the pending request left one row, of `focus`; the single tap after the
  // cancel left one of `doNotDisturb`.
  expect(start.mock.calls.map(([log]) => log.mode)).toEqual([FocusMode.focus, FocusMode.doNotDisturb]);
});

test('the menu starts what was dialled, nothing for no time, and says why it could not', async () => {
  world.show(<FocusAssistantMenu />);
  // Goes the whole way from the menu to the confirmed dial. Without keys the dial keeps the 25
  // minutes it opens with.
  const dialAndStart = async (keys: string) => {
    await button('专注助手').click();
    await browser.getByRole('menuitem', { name: '专注模式' }).click();
    browser.getByRole('slider', { name: '时长' }).element().focus();
    if (keys) await userEvent.keyboard(keys);
    await button('确定').click();
  };
  // Holds the key for 25 repeats before releasing it. At one minute each they bring the dial from
  // 25 down to 0.
  await dialAndStart('{ArrowLeft>25/}');
  // When nothing starts, no element appears that could be awaited, so a short wait has to do
  // before the state is read.
  await pause(50);
  expect(focus).toMatchObject({ currentMode: FocusMode.off, hasTimeLeft: false });

  // Only this insert fails. The next one reaches the store again, so the last start also shows
  // that a failed one blocks nothing.
  vi.spyOn(world.find(FocusLogProvider), 'insert').mockRejectedValueOnce(new Error('磁盘'));
  await dialAndStart('');
  await expect.element(browser.getByText('开启失败: 磁盘')).toBeVisible();
  await dialAndStart('{ArrowRight}');
  await expect.element(button('专注计时')).toBeVisible();
  // One step to the right of the initial 25.
  expect(focus.initialDuration).toBe(26 * minute);
  await expect.element(button('专注助手')).not.toBeInTheDocument();
});

test('a second finger neither turns the dial nor opens the clock that was dragged', async () => {
  // The dispatched events belong to no active pointer, and the browser's own `setPointerCapture`
  // would throw for their ids.
  vi.spyOn(Element.prototype, 'setPointerCapture').mockImplementation(() => {});
  // Pointer 1 is the primary finger; another id makes an event of a second finger.
  const touch = (element: Element, type: string, clientX: number, clientY: number, pointerId = 1) =>
    element.dispatchEvent(
      new PointerEvent(type, { pointerId, isPrimary: pointerId === 1, clientX, clientY, bubbles: true }),
    );
  world.show(<FocusAssistantMenu />);
  await button('专注助手').click();
  await browser.getByRole('menuitem', { name: '专注模式' }).click();
  const dial = browser.getByRole('slider', { name: '时长' });
  const { left, right, top, bottom } = dial.element().getBoundingClientRect();
  const [x, y] = [(left + right) / 2, (top + bottom) / 2];
  // Pointer 1 goes from the bottom of the dial to its left side, which reads 45.
  touch(dial.element(), 'pointerdown', x, bottom - 20);
  touch(dial.element(), 'pointermove', left + 20, y);
  await expect.element(dial).toHaveAttribute('aria-valuenow', '45');
  // Pointer 2 makes a whole press at the top while pointer 1 is still down. The dial must keep its
  // 45, also after pointer 1 has moved once more to the same spot.
  for (const type of ['pointerdown', 'pointermove', 'pointerup']) touch(dial.element(), type, x, top + 20, 2);
  touch(dial.element(), 'pointermove', left + 20, y);
  await expect.element(dial).toHaveAttribute('aria-valuenow', '45');
  touch(dial.element(), 'pointerup', left + 20, y);
  await button('取消').click();

  await focus.startFocusMode(25 * minute);
  FloatingFocusTimer.show();
  await expect.element(button('专注计时')).toBeVisible();
  const clock = button('专注计时').element() as HTMLElement;
  // Dispatched pointer events bring no `click` of the browser's own after the `pointerup`. The
  // `click()` below is the first one, and it must open the card although a drag came before it.
  for (const [type, place] of [
    ['pointerdown', 0],
    ['pointermove', 100],
    ['pointerup', 100],
  ] as const)
    touch(clock, type, place, place);
  // As keys and screen readers do it.
  clock.click();
  await expect.element(button('暂停')).toBeVisible();
});

test('a session that is ended while the phone is still being locked leaves the way free for the next one', async () => {
  // Otherwise the first tap would be spent on the explanation of the ball.
  world.find(Preferences).setBool('focus_assistant_guide_shown', true);
  world.show(<FloatingFocusBall />);
  // This promise never settles, so whatever waits for the first session's lock stays unfinished.
  // Ending that session and starting another must work all the same; the second `enter` is
  // answered as usual.
  vi.spyOn(world.find(MemoryLockTask), 'enter').mockReturnValueOnce(new Promise(() => {}));
  await button('免打扰').click();
  await button('专注计时').click();
  await button('结束').click();
  await pause(350);
  await button('免打扰').click();
  await expect.element(browser.getByText('已开启25分钟勿扰模式')).toBeVisible();
});

test('the back key closes the open card before the page, the arrow both; the card counts the minutes of its day', async () => {
  // Ten minutes before midnight, so that the session can run over into the next day.
  world.now = new Date(2027, 2, 1, 23, 50);
  navigator.to({ view: () => 'notes' });
  const page = navigator.to({ view: () => 'note' });
  await focus.startFocusMode(25 * minute);
  FloatingFocusTimer.show();
  await button('专注计时').click();
  // With 5 of 25 minutes left, 20 are focused, which the card shows against the target of 120.
  runInAction(() => {
    focus.remainingTime = 5 * minute;
  });
  await expect.element(browser.getByText('20/120分钟')).toBeVisible();
  // It is now the next day, and after the change of the lifecycle the card must count from 0
  // again.
  world.now = new Date(2027, 2, 2, 0, 10);
  world.find(MemoryLifecycle).setInForeground(false);
  await expect.element(browser.getByText('0/120分钟')).toBeVisible();
  await navigator.back();
  await expect.element(button('暂停')).not.toBeInTheDocument();
  expect(page.isOpen).toBe(true);
  await button('专注计时').click();
  await expect.element(button('结束')).toBeVisible();
  await page.back();
  expect(page.isOpen).toBe(false);
  await expect.element(button('结束')).not.toBeInTheDocument();
});

test('the open card is whole wherever the clock stands, and can be dragged away from the edge', async () => {
  // The stored place is at the right and bottom edges, the two that the open card is measured
  // against below.
  world.find(Preferences).setNumber('floatingTimerPositionX', 1);
  world.find(Preferences).setNumber('floatingTimerPositionY', 1);
  await focus.startFocusMode(25 * minute);
  FloatingFocusTimer.show();
  // Showing the clock twice must leave a single one, or the locator below would match two buttons.
  FloatingFocusTimer.show();
  await button('专注计时').click();
  const card = browser.getByRole('region', { name: '专注计时' });
  const box = () => card.element().getBoundingClientRect();
  expect(box().right).toBeLessThanOrEqual(innerWidth);
  expect(box().bottom).toBeLessThanOrEqual(innerHeight);
  // Fitting the card into the window must not overwrite the place stored for the clock.
  expect(world.find(Preferences).getNumber('floatingTimerPositionX')).toBe(1);
  await expect.element(browser.getByText('0/120分钟')).toBeVisible();

  // The drag begins on the pause button, which must not take it for a tap. The grabbed point lies
  // 10 pixels inside the button, and so inside the card, which is why the card's left edge has to
  // end left of the drop at 100.
  await userEvent.dragAndDrop(button('暂停'), browser.getByRole('main').or(browser.getByRole('document')), {
    sourcePosition: { x: 10, y: 10 },
    targetPosition: { x: 100, y: 300 },
  });
  expect(focus.isPaused).toBe(false);
  expect(box().left).toBeLessThan(100);
  await button('暂停').click();
  await button('收起').click();
  expect(focus.isPaused).toBe(true);
  await button('专注计时').click();
  await button('结束').click();
  await expect.element(card).not.toBeInTheDocument();
});

test('on a page of keys the clock stands in the bar, and above the next page where it stood before', async () => {
  // The page with the seat lies below. Closing the page above it brings the clock into the seat,
  // and opening another takes it out again.
  const keys = world.show(<FloatingSeat />);
  world.show(<>笔记</>);
  await focus.startFocusMode(25 * minute);
  FloatingFocusTimer.show();
  const place = () => button('专注计时').element().getBoundingClientRect();
  await expect.element(button('专注计时')).toBeVisible();
  const before = place();
  navigator.topPage!.close();
  // Polled, because the clock moves only some time after the page has closed. A top of 0 is the
  // place in the bar.
  await expect.poll(() => place().top).toBe(0);

  await button('专注计时').click();
  await button('暂停').click();
  expect(focus.isPaused).toBe(true);
  await button('收起').click();
  await expect.element(button('继续')).not.toBeInTheDocument();
  world.show(<>笔记</>);
  await expect.poll(place).toEqual(before);
  navigator.topPage!.close();
  await button('专注计时').click();
  await button('结束').click();
  // Once the session has ended, neither the clock nor its card may leave an entry in the
  // navigator.
  await expect.poll(() => navigator.entries).toEqual([keys]);
});

test('the second tap of a double tap takes back nothing, and reaches nothing beneath the clock', async () => {
  const onTapBeneath = vi.fn();
  world.show(
    <button type="button" onClick={onTapBeneath}>
      beneath
    </button>,
  );
  await focus.startFocusMode(25 * minute);
  FloatingFocusTimer.show();
  // Sends both clicks itself, because the second may have to land on a different element: the one
  // a finger would meet after the first tap has changed the screen. After `暂停` that is the same
  // place, now reading `继续`.
  const doubleTap = async (name: string, second: string) => {
    await expect.element(button(name)).toBeVisible();
    // The first tap of a pair must count and the second, 20 ms later, must not. The wait keeps
    // each pair clear of the one before.
    await pause(350);
    for (const target of [name, second]) {
      const touch = new PointerEvent('click', { bubbles: true, cancelable: true, pointerType: 'touch' });
      button(target).element().dispatchEvent(touch);
      await pause(20);
    }
  };
  await doubleTap('专注计时', 'beneath');
  await doubleTap('暂停', '继续');
  expect(focus.isPaused).toBe(true);
  await doubleTap('结束', 'beneath');
  expect(focus.currentMode).toBe(FocusMode.off);
  expect(onTapBeneath).not.toHaveBeenCalled();
});

test('the settings hold the target and whether the clock shows before the last minute', async () => {
  world.find(MemoryLockTask).answer = 'impossible';
  world.show(<FocusAssistantMenu />);
  const open = async () => {
    await button('专注助手').click();
    await browser.getByRole('menuitem', { name: '设置' }).click();
  };
  await open();
  await browser.getByLabelText('小时').selectOptions('1');
  await browser.getByLabelText('分钟', { exact: true }).selectOptions('30');
  await browser.getByRole('switch').click();
  // The total follows the fields before they are saved, 1 × 60 + 30 = 90, while the controller
  // still has its 120 after the cancel.
  await expect.element(browser.getByText('目标 90 分钟')).toBeVisible();
  await button('取消').click();
  expect(focus.dailyTarget).toBe(120);

  await open();
  await browser.getByLabelText('小时').selectOptions('1');
  await browser.getByRole('switch').click();
  // The target is stored before the switch, so when it fails the preference must still be `true`,
  // although the switch has been turned off in the dialog.
  vi.spyOn(world.find(FocusSettingsProvider), 'setDailyTarget').mockRejectedValueOnce(new Error('磁盘'));
  await button('保存').click();
  await expect.element(browser.getByText('保存失败: 磁盘')).toBeVisible();
  expect(world.find(PreferencesController).getBoolSetting()).toBe(true);
  // What is changed while a slow phone stores them would be lost.
  const { promise: stored, resolve: finish } = Promise.withResolvers<void>();
  vi.spyOn(world.find(FocusSettingsProvider), 'setDailyTarget').mockReturnValueOnce(stored);
  await button('保存').click();
  // The switch is off, so a click that got through would turn it on. The fields are inert during
  // the save, which hides them from queries by role and makes both `includeHidden` and `force`
  // necessary.
  await browser.getByRole('switch', { includeHidden: true }).click({ force: true });
  await expect.element(browser.getByRole('switch', { includeHidden: true })).not.toBeChecked();
  finish();
  // One hour and the 0 minutes left by 120 % 60 make 60. The provider's call was replaced, so this
  // is the value the controller itself took over.
  await expect.poll(() => focus.dailyTarget).toBe(60);

  // Only intervals are faked. `pause` rests on `setTimeout` and goes on working, while the
  // session's ticks wait for `advanceTimersByTime`.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  await focus.startDoNotDisturbMode(25 * minute);
  FloatingFocusTimer.show();
  runInAction(() => {
    focus.remainingTime = 5 * minute;
  });
  // `elements()` does not wait, so a clock that appeared wrongly needs this time to be noticed.
  // With 5 minutes left and the switch off there must be none.
  await pause(300);
  expect(button('专注计时').elements()).toEqual([]);
  // They count the running session, like its card and the statistics.
  await button('勿扰模式进行中').click();
  await browser.getByRole('menuitem', { name: '设置' }).click();
  await expect.element(browser.getByText('已专注 20 分钟')).toBeVisible();
  await button('取消').click();
  runInAction(() => {
    focus.remainingTime = 61_000;
  });
  // The session can be paused and ended all the same.
  await button('勿扰模式进行中').click();
  await browser.getByRole('menuitem', { name: '暂停' }).click();
  expect(focus.isPaused).toBe(true);
  await button('勿扰模式已暂停').click();
  await browser.getByRole('menuitem', { name: '继续' }).click();
  // Two seconds take the 61 below a minute, and the clock appears although the switch is off.
  vi.advanceTimersByTime(2000);
  await expect.element(button('专注计时')).toBeVisible();
});
