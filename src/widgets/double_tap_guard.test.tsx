/*
 * Sends made-up taps to a plain button while the guard listens on the document, to check which
 * clicks get through.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { ignoreSecondTap } from './double_tap_guard';

afterEach(() => document.body.replaceChildren());

test('a second tap is known by its finger, also where a click doesn’t tell what it came from', () => {
  const button = document.createElement('button');
  document.body.append(button);
  const onTap = vi.fn();
  button.addEventListener('click', onTap);
  const tap = (pointerType: string) => {
    button.dispatchEvent(new PointerEvent('pointerdown', { pointerType, bubbles: true }));
    // A detail of 1 looks like a single click, so only the pointerdown before it can tell finger
    // from mouse.
    button.dispatchEvent(new MouseEvent('click', { detail: 1, bubbles: true }));
  };
  tap('touch');
  ignoreSecondTap();
  tap('touch');
  expect(onTap).toHaveBeenCalledTimes(1);
  // Another click of a mouse is meant as it is.
  tap('mouse');
  expect(onTap).toHaveBeenCalledTimes(2);
});
