/*
 * Drives a real Navigator, drawn by NavigatorView, through a real browser history, and checks what
 * the student would see, focus or tap. beforeEach builds a fresh navigator on the shared back
 * stack and waits until the history is back at depth 0; a test then calls show() and opens pages,
 * sheets, dialogs or snackbars on the navigator. The routes and small views at the top report
 * through module variables, which beforeEach sets back in part. History, focus and animations
 * follow later than the calls that cause them, so most checks wait or poll; a check without
 * waiting means that the effect has to be there at once.
 */
import { action, observable } from 'mobx';
import { observer } from 'mobx-react-lite';
import type { CSSProperties } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Navigator, type PageHandle } from '@/core/navigator';
import { registry } from '@/core/registry';
import type { RouteEntry } from '@/core/route_table';
import { BrowserBackStack } from '@/platform/back_stack';
import { AppTheme } from '../theme/app_theme';
import { EndedByBack } from './ended_by_back';
import { NavigatorView } from './navigator_view';
import { usePage, useService } from './page_context';

/**
 * Put into the registry by the binding of the note route, with the page's id as its value; the
 * first test checks that it is gone again after the page has closed.
 */
class Counter {
  value = 0;
}

/**
 * Writes arguments, route parameter and service value into one line, so that a text match can
 * check them: '/note/physics' with arguments 7 begins with "note 7 of physics".
 */
function NotePage() {
  const page = usePage();
  const counter = useService(Counter);
  return <p>{`note ${String(page.arguments)} of ${page.parameters.room ?? 'none'}, ${counter.value}`}</p>;
}

/**
 * HomePage reads this box while it draws, so a new value asks for another drawing, and drawn
 * counts whether one took place.
 */
const shown = observable.box(0);
let drawn = 0;
const onScroll = vi.fn();
const HomePage = observer(() => {
  drawn += 1;
  return (
    <div data-testid="list" style={{ height: 200, overflow: 'auto' }} onScroll={onScroll} onScrollEnd={onScroll}>
      <div style={{ height: 2000 }}>home {shown.get()}</div>
    </div>
  );
});

/**
 * Read when '/broken' loads and again when FragileView draws, so one switch makes either of them
 * fail or succeed on the next try.
 */
let isBroken = true;
function FragileView() {
  if (isBroken) throw new Error('cannot be drawn');
  return <p>whole again</p>;
}

/**
 * The load of '/closed' rejects, so the route can only be passed if its guard sends the caller to
 * '/' first.
 */
const routes: RouteEntry[] = [
  { name: '/', load: async () => ({ view: HomePage }) },
  {
    name: '/note/:room',
    load: async () => ({
      view: NotePage,
      binding: (page: PageHandle) => {
        registry.put(Counter, Object.assign(new Counter(), { value: page.id }));
      },
    }),
  },
  { name: '/closed', guards: [() => '/'], load: () => Promise.reject(new Error('never asked')) },
  {
    name: '/broken',
    load: async () => {
      if (isBroken) throw new Error('no such file');
      return { view: FragileView };
    },
  },
];

let navigator: Navigator;
/**
 * One for the whole run, because the tests share one browser history; the navigator attached to it
 * is new for each test.
 */
const backStack = new BrowserBackStack();

beforeEach(async () => {
  registry.reset();
  // Before the first test there is no navigator yet, hence the question mark.
  navigator?.reset();
  navigator = new Navigator();
  navigator.attach(routes, backStack);
  navigator.toNamed('/', { replace: 'all' });
  // A step back that is still under way from the last test would add to the first of the next one.
  await vi.waitFor(() => expect(history.state?.depth ?? 0).toBe(0));
  drawn = 0;
  isBroken = true;
});

/**
 * Reads navigator when it is called, and so draws the one that beforeEach has just made.
 */
const show = () =>
  render(
    <AppTheme mode="light">
      <NavigatorView source={navigator} />
    </AppTheme>,
  );

/** The history follows a moment later, and one step too many would leave the page that runs the tests. */
async function pressBack(depth: number): Promise<void> {
  // The depth is the one expected before the step: with a page and a sheet open it is 2, and going
  // back leads to 1. Waiting for it also proves that earlier closes have reached the history.
  await vi.waitFor(() => expect(history.state?.depth).toBe(depth));
  history.back();
}

test('the back key closes the topmost thing and hands results back', async () => {
  const screen = await show();
  const page = navigator.toPath('/note/physics', { arguments: 7 });
  await expect.element(screen.getByText(/note 7 of physics/)).toBeVisible();
  const sheet = navigator.sheet(() => <p>a sheet</p>, { label: 'sheet' });
  const dialog = navigator.dialog<string>(
    (handle) => (
      <button type="button" onClick={() => handle.close('yes')}>
        confirm
      </button>
    ),
    { label: 'dialog' },
  );
  await screen.getByText('confirm').click();
  expect(await dialog.result).toBe('yes');
  // The dialog has already closed with 'yes'. A second close must do nothing, above all not close
  // the sheet that is now on top.
  dialog.close('again');
  expect(sheet.isOpen).toBe(true);

  // Page and sheet are left, which makes depth 2. The sheet goes first and hands back undefined,
  // as nobody gave it a result; the page follows from depth 1.
  await pressBack(2);
  expect(await sheet.result).toBeUndefined();
  expect(page.isOpen).toBe(true);
  await pressBack(1);
  await page.result;
  await expect.element(screen.getByText('home 0')).toBeVisible();
  await vi.waitFor(() => expect(history.state?.depth ?? 0).toBe(0));
  await vi.waitFor(() => expect(registry.isRegistered(Counter)).toBe(false));
});

test('Escape closes what lies on top, one after the other, wherever the focus stands', async () => {
  const screen = await show();
  const sheet = navigator.sheet(() => <input aria-label="name" />, { label: 'sheet' });
  await screen.getByRole('textbox').click();
  const dialog = navigator.dialog(() => <p>a dialog</p>, { label: 'dialog' });
  await expect.element(screen.getByText('a dialog')).toBeVisible();
  // Puts the focus on the body, outside the dialog, so that Escape has to work without a focused
  // element in the layer it closes.
  (document.activeElement as HTMLElement).blur();
  await userEvent.keyboard('{Escape}');
  await dialog.result;
  expect(sheet.isOpen).toBe(true);
  // The field in the sheet had the focus before the dialog came, and gets it back.
  await expect.element(screen.getByRole('textbox')).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await sheet.result;
  // Nothing but the first page is left now, and Escape must leave it open.
  await userEvent.keyboard('{Escape}');
  expect(navigator.topPage?.name).toBe('/');

  // This end is a mere spy and does not take EndedByBack off the page. The guard therefore goes on
  // refusing, and the page has to be open after the key.
  const end = vi.fn();
  const page = navigator.to({
    view: () => (
      <>
        <p>picking</p>
        <EndedByBack end={end} />
      </>
    ),
  });
  await expect.element(screen.getByText('picking')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.poll(() => end.mock.calls).toHaveLength(1);
  expect(page.isOpen).toBe(true);
});

test('a page closes and is replaced beneath others', async () => {
  const screen = await show();
  const lower = navigator.toPath('/note/a', { arguments: 1 });
  const upper = navigator.toPath('/note/b', { arguments: 2 });
  await expect.element(screen.getByText(/note 2 of b/)).toBeVisible();
  // Swaps the page under the topmost one. The checks that follow don't wait: the lower page counts
  // as closed at once, while the upper one stays open and on top.
  navigator.toPath('/note/c', { arguments: 3, replace: lower });
  expect(lower.isOpen).toBe(false);
  expect(upper.isOpen).toBe(true);
  expect(navigator.topPage).toBe(upper);
  // Uncovers what is beneath, which has to be the new page c and no longer a.
  upper.close();
  await expect.element(screen.getByText(/note 3 of c/)).toBeVisible();
});

test('a guard may refuse the way back, but not a close', async () => {
  await show();
  const page = navigator.toPath('/note/a');
  let mayLeave = false;
  // Looks up mayLeave at each call, so the same guard first refuses and later agrees. Being async,
  // it also shows that the navigator waits for the answer.
  const guard = vi.fn(async () => mayLeave);
  page.addBackGuard(guard);
  await pressBack(1);
  await vi.waitFor(() => expect(guard).toHaveBeenCalledOnce());
  expect(page.isOpen).toBe(true);
  mayLeave = true;
  // Waits for depth 1 before it steps back, so this works only if the history stands at the page's
  // depth after the refusal.
  await pressBack(1);
  await page.result;
  expect(navigator.topPage?.name).toBe('/');
});

test('on the last page the back key closes what is open within it, and then leaves', async () => {
  await show();
  // addBackGuard returns the function that removes the guard. The guard calls it from within
  // itself, which works because end has its value long before the back key runs the guard.
  const end = navigator.topPage!.addBackGuard(() => {
    end();
    return false;
  });
  // The first page alone stands at depth 0; its guard adds the step that the back key can use up.
  // Once the guard is gone, the depth has to return to 0.
  await pressBack(1);
  await vi.waitFor(() => expect(navigator.topPage!.isGuarded).toBe(false));
  await vi.waitFor(() => expect(history.state?.depth ?? 0).toBe(0));
  expect(navigator.topPage?.name).toBe('/');
});

test('a covered page keeps its place and is not drawn again until it is shown', async () => {
  const screen = await show();
  const list = screen.getByTestId('list');
  await expect.element(list).toBeVisible();
  list.element().scrollTop = 700;
  const page = navigator.toPath('/note/a', { arguments: 1 });
  // The new page covers the list only when this holds; scroll events sent earlier would still
  // reach a list in view.
  await vi.waitFor(() => expect(getComputedStyle(list.element()).display).toBe('none'));
  // Setting scrollTop to 700 has already caused calls, which must not count below.
  onScroll.mockClear();
  // A hidden element still receives events sent to it by hand, so this checks that the handler is
  // cut off and not just that no scrolling happens.
  for (const type of ['scroll', 'scrollend']) list.element().dispatchEvent(new Event(type));
  expect(onScroll).not.toHaveBeenCalled();
  const before = drawn;
  action(() => shown.set(5))();
  // There is no event to wait for when nothing should happen, so this leaves time for an unwanted
  // drawing to show up.
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(drawn).toBe(before);
  page.close();
  // The change made while the page was covered appears now: 5, not 0.
  await expect.element(screen.getByText('home 5')).toBeVisible();
  expect(list.element().scrollTop).toBe(700);
});

// The four openings pile up without being closed, so each movement is also checked with the
// earlier layers beneath it.
test('nothing that has come to rest is still held by its movement, which could leave it unpainted', async () => {
  await show();
  const open = [
    () => navigator.toPath('/note/a'),
    () => navigator.dialog(() => <p>in a dialog</p>, { label: 'dialog' }),
    () => navigator.sheet(() => <p>in a sheet</p>, { label: 'sheet' }),
    () => navigator.drawer(() => <p>in a drawer</p>, { label: 'drawer' }),
  ];
  for (const next of open) {
    next();
    // First waits for a movement to begin; otherwise the next check could pass before it has
    // started. An animation that is over but still holds its final state is listed too, so the
    // empty list says more than that the movement has ended.
    await vi.waitFor(() => expect(document.getAnimations()).not.toEqual([]));
    await vi.waitFor(() => expect(document.getAnimations()).toEqual([]));
  }
});

test('guards send elsewhere', async () => {
  await show();
  expect(navigator.toPath('/closed').name).toBe('/');
  // An unknown path throws during the call itself, with the path in the message, and not through a
  // promise.
  expect(() => navigator.toPath('/nowhere')).toThrow('/nowhere');
});

test('what cannot be loaded or drawn offers another try and the way back, and nothing else suffers', async () => {
  const screen = await show();
  const retry = screen.getByRole('button', { name: '重试' });
  const back = screen.getByRole('button', { name: '返回' });
  // Covers both ways to fail, loading in the first opening and drawing in the others, for a page,
  // a sheet and a dialog.
  const openings = [
    () => navigator.toPath('/broken'),
    () => navigator.to({ view: FragileView }),
    () => navigator.sheet(() => <FragileView />, { label: 'sheet' }),
    () => navigator.dialog(FragileView, { label: 'dialog' }),
  ];
  // Opens everything twice: once to leave by the back button, once to try again. The first retry
  // happens while the view is still broken and must bring the button back; the second one
  // succeeds.
  for (const open of openings) {
    // The round before has ended with a whole view, so it has to be broken again.
    isBroken = true;
    const left = open();
    await back.click();
    await left.result;
    await expect.element(back).not.toBeInTheDocument();
    const entry = open();
    await retry.click();
    await expect.element(retry).toBeVisible();
    isBroken = false;
    await retry.click();
    await expect.element(screen.getByText('whole again')).toBeVisible();
    entry.close();
    await expect.element(screen.getByText('whole again')).not.toBeInTheDocument();
  }
  await expect.element(screen.getByText('home', { exact: false })).toBeVisible();
});

test('the way back from the only page leads to the library', async () => {
  const screen = await show();
  // Replacing all leaves no page beneath, so the back button can't just uncover one and has to
  // open '/'.
  const broken = navigator.toPath('/broken', { replace: 'all' });
  await screen.getByRole('button', { name: '返回' }).click();
  await broken.result;
  await expect.element(screen.getByText('home', { exact: false })).toBeVisible();
});

test('a page takes the focus and gives it back, but takes it from no field and nothing above it', async () => {
  const screen = await show();
  navigator.to({ view: () => <button type="button">open</button> });
  const opener = screen.getByRole('button', { name: 'open' });
  await opener.click();
  // Loaded asynchronously, and without a field to focus, so the layer itself takes the focus. Its
  // accessible name comes from the heading.
  const note = navigator.to(async () => ({ view: () => <h1>详情</h1> }));
  const layer = screen.getByRole('group', { name: '详情' });
  await expect.element(layer).toHaveFocus();
  expect(getComputedStyle(layer.element()).outlineStyle).toBe('none');

  // The field takes the focus as soon as it is mounted, and the page must then leave it there.
  // Closing the page gives the focus back to the layer below.
  const search = navigator.to({ view: () => <input aria-label="search" ref={(field) => field?.focus()} /> });
  await expect.element(screen.getByLabelText('search')).toHaveFocus();
  search.close();
  await expect.element(layer).toHaveFocus();

  const cover = navigator.cover(() => <button type="button">retry</button>, { label: 'cover' });
  const retry = screen.getByRole('button', { name: 'retry' });
  await retry.click();
  // Opened while the cover lies above it: the page is in the document, but the focus has to stay
  // on the cover's button until the cover closes.
  const beneath = navigator.to({ view: () => <h1>提醒</h1> });
  await expect.element(screen.getByText('提醒')).toBeInTheDocument();
  await expect.element(retry).toHaveFocus();
  cover.close();
  await expect.element(screen.getByRole('group', { name: '提醒' })).toHaveFocus();

  // Closed from the top down, the last one returns the focus to the button that had it before note
  // was opened.
  beneath.close();
  note.close();
  await expect.element(opener).toHaveFocus();
});

test('the focus goes on to the nearest button when a key makes its own go away, and back to one that was busy', async () => {
  const screen = await show();
  const ids = observable([1, 2, 3, 4]);
  const isBusy = observable.box(false);
  const Cards = observer(() => (
    <>
      <button type="button" disabled={isBusy.get()} onClick={action(() => isBusy.set(true))}>
        refresh
      </button>
      {ids.map((id) => (
        <div key={id}>
          <button type="button">open {id}</button>
          <button type="button" onClick={action(() => ids.remove(id))}>
            delete {id}
          </button>
        </div>
      ))}
    </>
  ));
  navigator.to({ view: Cards });
  const button = (name: string) => screen.getByRole('button', { name, exact: true });
  await expect.element(button('refresh')).toBeVisible();
  // A button counts as pressed only once the page has been there for a moment.
  await new Promise((resolve) => setTimeout(resolve, 350));
  // Tab reaches refresh and Enter makes it busy. A disabled button loses the focus, here to the
  // body, and must get it back when it is enabled again.
  await userEvent.keyboard('{Tab}{Enter}');
  await expect.element(button('refresh')).toBeDisabled();
  await vi.waitFor(() => expect(document.activeElement).toBe(document.body));
  isBusy.set(false);
  await expect.element(button('refresh')).toHaveFocus();

  // From refresh the four tabs pass open 1, delete 1 and open 2 and end on delete 2. Enter removes
  // that card, and the focus goes on to delete 3.
  await userEvent.keyboard('{Tab}{Tab}{Tab}{Tab}{Enter}');
  await expect.element(button('delete 3')).toHaveFocus();
  // A mouse finds its next button by itself.
  await button('delete 1').click();
  await expect.element(button('delete 1')).not.toBeInTheDocument();
  // After a click the focus is left on the body, unlike after the key above.
  expect(document.activeElement).toBe(document.body);
});

test('snackbars are shown one after the other', async () => {
  const screen = await show();
  navigator.snackbar('提示', '第一条', { duration: 300 });
  navigator.snackbar('提示', '第二条', { duration: 300 });
  await expect.element(screen.getByText('第一条')).toBeVisible();
  // Checked at once, without waiting, because the second text is due as soon as the 300 ms of the
  // first are over.
  expect(screen.getByText('第二条').elements()).toHaveLength(0);
  await expect.element(screen.getByText('第二条')).toBeVisible();
  await vi.waitFor(() => expect(navigator.snackbars).toHaveLength(0));
});

test('a snackbar makes way for what the student does next, but a failure is told to the end', async () => {
  const screen = await show();
  // Lets the snackbar stand for a moment before the click, so that the click counts as something
  // the student does after it has appeared.
  const goOn = async () => {
    await new Promise((resolve) => setTimeout(resolve, 400));
    document.body.click();
  };
  // With a minute to run, it can disappear within the test only because of the click, not because
  // its time is up.
  navigator.snackbar('', '已保存', { duration: 60_000 });
  await expect.element(screen.getByText('已保存')).toBeVisible();
  await goOn();
  await vi.waitFor(() => expect(navigator.snackbars).toHaveLength(0));

  navigator.snackbar('', '保存失败', { duration: 60_000, tone: 'error' });
  await expect.element(screen.getByText('保存失败')).toBeVisible();
  await goOn();
  // Gives the failure message time to go away, if the click had wrongly dismissed it, before it is
  // counted.
  await new Promise((resolve) => setTimeout(resolve, 700));
  expect(navigator.snackbars).toHaveLength(1);
});

test('a text at the lower edge leaves the line free that is being typed', async () => {
  const screen = await show();
  navigator.to({
    view: () => (
      <div style={{ height: '100%', overflow: 'auto' }}>
        <div contentEditable suppressContentEditableWarning>
          {Array.from({ length: 50 }, (_, index) => `line ${index}`).map((line) => (
            <p key={line}>{line}</p>
          ))}
        </div>
      </div>
    ),
  });
  const last = screen.getByText('line 49');
  // Scrolls the last line into view and puts the caret there, at the very place where a text at
  // the lower edge would otherwise stand.
  await last.click();
  navigator.snackbar('', '已移除', { position: 'bottom', duration: 60_000 });
  await expect.element(screen.getByText('已移除')).toBeVisible();
  // CSS modules change class names, so the box is found by a part of its name. Its lower edge must
  // not reach below the top of the line.
  const lower = screen.getByText('已移除').element().closest('[class*=snackbar]')!.getBoundingClientRect().bottom;
  expect(lower).toBeLessThanOrEqual(last.element().getBoundingClientRect().top);
});

test('a text at the lower edge covers no button, but for those that can be scrolled away', async () => {
  const screen = await show();
  // The height of 60 is also the limit used below: a distance of more than 60 from the lower edge
  // means that the text has moved above such a button.
  const atEdge = { position: 'absolute', bottom: 0, height: 60, width: 200 } as const;
  const page = navigator.to({
    view: () => (
      <div style={{ height: '100%', overflow: 'auto' }}>
        {Array.from({ length: 50 }, (_, index) => `card ${index}`).map((name) => (
          <button key={name} type="button" style={{ display: 'block', width: '100%', height: 100 }}>
            {name}
          </button>
        ))}
      </div>
    ),
  });
  await expect.element(screen.getByText('card 49')).toBeInTheDocument();
  navigator.snackbar('', '已移除', { position: 'bottom', duration: 60_000 });
  // The distance in pixels from the lower edge of the text to that of the window, measured anew at
  // each call.
  const toEdge = () => innerHeight - screen.getByText('已移除').element().getBoundingClientRect().bottom;
  await expect.element(screen.getByText('已移除')).toBeVisible();
  // At the top of the list the cards under the text can still be scrolled away, so it may stay
  // low.
  expect(toEdge()).toBeLessThan(60);
  const list = screen.getByText('card 0').element().parentElement!;
  // At its end the list scrolls no further, and the last card would stay covered; the text has to
  // rise. Back at the top it sinks again.
  list.scrollTop = list.scrollHeight;
  await expect.poll(toEdge).toBeGreaterThan(60);
  list.scrollTop = 0;
  await expect.poll(toEdge).toBeLessThan(60);
  navigator.to({
    view: () => (
      <button type="button" style={atEdge}>
        save
      </button>
    ),
  });
  await expect.poll(toEdge).toBeGreaterThan(60);
  const covering = navigator.to({ view: () => <p>no buttons</p> });
  await expect.poll(toEdge).toBeLessThan(60);
  covering.close();
  // Two frames instead of a poll: the text has to be above the uncovered button almost at once,
  // not just some time later.
  for (const _ of [1, 2]) await new Promise(requestAnimationFrame);
  expect(toEdge()).toBeGreaterThan(60);
  page.close();
});

test('a text at the upper edge stands below the bar and what cannot be scrolled away, also in a sheet', async () => {
  const screen = await show();
  const button = (name: string, style: CSSProperties) => (
    <button type="button" style={{ display: 'block', height: 50, ...style }}>
      {name}
    </button>
  );
  const content = <div style={{ height: 1000 }}>{button('first row', {})}</div>;
  // The gap between the lower edge of the named button and the upper edge of the snackbar; it is
  // negative where they overlap.
  const below = (name: string) => {
    const { top } = screen.getByText('已保存').element().closest('[class*=snackbar]')!.getBoundingClientRect();
    return top - screen.getByText(name).element().getBoundingClientRect().bottom;
  };
  navigator.to({
    view: () => (
      <>
        {button('back', { height: 56 })}
        <div data-list style={{ height: 500, overflow: 'auto' }}>
          {content}
        </div>
      </>
    ),
  });
  await expect.element(screen.getByText('back')).toBeVisible();
  navigator.snackbar('', '已保存', { duration: 60_000 });
  await expect.element(screen.getByText('已保存')).toBeVisible();
  // The bar is 56 high and the first row 50, so the text stands at 56 + 50 + 12 = 118, counted
  // from the top of the page.
  await expect.poll(() => below('first row')).toBe(12);
  // The first row has left the view, so the bar alone counts and the text moves up to 56 + 12 =
  // 68.
  document.querySelector('[data-list]')!.scrollTop = 200;
  await expect.poll(() => below('back')).toBe(12);

  // The snackbar from before is still there and has to find its place anew, below the sticky
  // button that stays put while the sheet scrolls.
  navigator.sheet(
    () => (
      <>
        {button('close', { position: 'sticky', top: 0 })}
        <div style={{ height: 1000 }} />
      </>
    ),
    { label: 'sheet' },
  );
  await expect.element(screen.getByText('close')).toBeVisible();
  await expect.poll(() => below('close')).toBe(12);
});

test('the second tap of a double tap does not reach what the first has opened or uncovered', async () => {
  const screen = await show();
  const onTap = vi.fn();
  navigator.dialog(
    () => (
      <button type="button" onClick={onTap}>
        delete
      </button>
    ),
    { label: 'dialog' },
  );
  await expect.element(screen.getByText('delete')).toBeInTheDocument();
  // One event serves for all taps; it can be dispatched again once the previous dispatch is over.
  // As a touch it stands for a finger, not a mouse.
  const touch = new PointerEvent('click', { bubbles: true, pointerType: 'touch' });
  const tap = (text = 'delete') => screen.getByText(text).element().dispatchEvent(touch);
  // Comes as soon as the button is in the document, like the second half of a double tap, and must
  // be swallowed.
  tap();
  expect(onTap).not.toHaveBeenCalled();
  // Taps again until one gets through. The loop ends with that tap, so onTap has been called
  // exactly once.
  await vi.waitFor(() => {
    tap();
    expect(onTap).toHaveBeenCalled();
  });
  navigator.snackbar('', '已暂停', { action: { label: '继续', onTap: () => {} } });
  await expect.element(screen.getByText('继续')).toBeVisible();
  // The first tap removes the snackbar, the second hits the delete button in the same moment. The
  // count must therefore still be 1.
  tap('继续');
  tap();
  expect(navigator.snackbars).toHaveLength(0);
  expect(onTap).toHaveBeenCalledTimes(1);
});
