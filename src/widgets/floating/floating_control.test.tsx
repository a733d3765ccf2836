/*
 * Plays pointer and key events on a FloatingControl and checks which callback each gesture ends
 * in, where the control comes to rest, and that a click following the gesture does not reach what
 * lies beneath. The pauses are real time, measured against the 500 ms that the control uses for
 * both long press and double tap. In the first test the steps build on each other, since they
 * share one control and one list of calls.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { UiPositionService } from '@/core/ui_position_service';
import { testWorld } from '@/testing/test_world';
import { FloatingControl } from './floating_control';

beforeEach(async () => {
  (await testWorld()).put(UiPositionService, new UiPositionService());
});

const pause = (time: number) => new Promise((resolve) => setTimeout(resolve, time));

test('tells tap, double tap, long press and drag apart, and remembers its place inside the screen', async () => {
  const seen: string[] = [];
  const control = (
    <FloatingControl
      name="ball"
      label="专注"
      onTap={() => seen.push('tap')}
      onDoubleTap={() => seen.push('double')}
      onLongPress={() => seen.push('long')}
    >
      <div style={{ width: 48, height: 48 }} />
    </FloatingControl>
  );
  const screen = await render(control);
  const element = screen.getByRole('button').element();
  // Pointer 1 stands for the first finger; any other id is sent as a second, not primary one.
  const send = (type: string, clientX: number, clientY: number, pointerId = 1) =>
    element.dispatchEvent(
      new PointerEvent(type, { pointerId, isPrimary: pointerId === 1, clientX, clientY, bubbles: true, button: 0 }),
    );
  // The browser knows no active pointer for events made by a script, and the real method would
  // throw.
  Element.prototype.setPointerCapture = () => {};
  const box = element.getBoundingClientRect();
  const [x, y] = [box.left + 10, box.top + 10];

  send('pointerdown', x, y);
  send('pointerup', x, y);
  // With onDoubleTap given, a single tap is told only after 500 ms without a second one, hence the
  // wait.
  await vi.waitFor(() => expect(seen).toEqual(['tap']));
  // The second tap cancels the waiting first one and is told as a double at once. Its shift of 2
  // pixels stays below the 8 that begin a drag.
  for (const _ of [1, 2]) {
    send('pointerdown', x, y);
    send('pointerup', x + 2, y);
  }
  await pause(350);
  expect(seen).toEqual(['tap', 'double']);
  send('pointerdown', x, y);
  // Longer than the 500 ms of a long press, which also ends the press, so lifting the finger adds
  // no tap.
  await pause(550);
  send('pointerup', x, y);
  await pause(350);
  expect(seen).toEqual(['tap', 'double', 'long']);

  seen.length = 0;
  (element as HTMLElement).focus();
  // Enter taps at once, without waiting for a second one. The menu key arrives as a contextmenu
  // event and stands for the long press.
  await userEvent.keyboard('{Enter}{ContextMenu}');
  expect(seen.splice(0)).toEqual(['tap', 'long']);

  send('pointerdown', x, y);
  send('pointermove', 100, 200);
  const held = element.getBoundingClientRect();
  // A second finger goes through a whole gesture, yet must neither move the control nor end the
  // first one's drag.
  for (const type of ['pointerdown', 'pointermove', 'pointerup']) send(type, 300, 600, 2);
  expect(element.getBoundingClientRect()).toEqual(held);
  // Far outside the screen: the place is clamped to x 0 and y 1, and is stored when the finger
  // lifts.
  send('pointermove', -500, 5000);
  send('pointerup', -500, 5000);
  await pause(350);
  expect(seen).toEqual([]);
  await screen.unmount();
  // A new control of the same name reads the stored place, the lower left corner, 8 pixels from
  // the edges.
  const again = await render(control);
  const moved = again.getByRole('button').element().getBoundingClientRect();
  expect(moved.left).toBe(8);
  expect(moved.bottom).toBe(window.innerHeight - 8);
});

test.each([
  { press: 'a tap that takes the control away', time: 0 },
  { press: 'a long press', time: 550 },
])('$press does not also tap what is there when the finger is lifted', async ({ time }) => {
  const onTapBeneath = vi.fn();
  const screen = await render(
    <button type="button" onClick={onTapBeneath}>
      beneath
    </button>,
  );
  // The callback may name control before it is assigned, as it runs only at the tap, after the
  // render is done.
  const control = await render(
    <FloatingControl name="ball" label="专注" onTap={() => control.unmount()} onLongPress={() => {}}>
      <div style={{ width: 48, height: 48 }} />
    </FloatingControl>,
  );
  Element.prototype.setPointerCapture = () => {};
  const touch = { pointerId: 1, pointerType: 'touch', isPrimary: true, bubbles: true, cancelable: true, button: 0 };
  const ball = control.getByRole('button', { name: '专注' }).element();
  ball.dispatchEvent(new PointerEvent('pointerdown', touch));
  await pause(time);
  ball.dispatchEvent(new PointerEvent('pointerup', touch));
  // As on a phone, where the click goes to whatever is there by then.
  const beneath = screen.getByRole('button', { name: 'beneath' }).element();
  beneath.dispatchEvent(new PointerEvent('click', touch));
  expect(onTapBeneath).not.toHaveBeenCalled();
  // By now the guard has lapsed, so a click meant for the button beneath counts again.
  await pause(350);
  beneath.dispatchEvent(new PointerEvent('click', touch));
  expect(onTapBeneath).toHaveBeenCalledOnce();
});
