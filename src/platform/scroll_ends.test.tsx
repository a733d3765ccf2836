/*
 * Scrolls an element first freely, then under a finger, and counts the `scrollend` events made up
 * for it.
 */
import { expect, test, vi } from 'vitest';
import { tellScrollEnds } from './scroll_ends';

test('a browser without "scrollend" tells it, too, once no finger holds the page', async () => {
  // Stops the browser's own events on the window, before they reach the scroller; dispatched ones
  // are not trusted and pass.
  window.addEventListener('scrollend', (event) => event.isTrusted && event.stopImmediatePropagation(), true);
  document.body.innerHTML = '<div style="height: 100px; overflow: auto"><p style="height: 1000px"></p></div>';
  const scroller = document.querySelector('div')!;
  const onEnd = vi.fn();
  scroller.addEventListener('scrollend', onEnd);
  const touch = (type: string, count: number) => {
    const touches = Array.from({ length: count }, (_, identifier) => new Touch({ identifier, target: scroller }));
    scroller.dispatchEvent(new TouchEvent(type, { touches, bubbles: true }));
  };
  // Twice the 150 ms of rest, so an end that was due would have come.
  const pause = () => new Promise((resolve) => setTimeout(resolve, 300));
  tellScrollEnds();

  scroller.scrollTo({ top: 300, behavior: 'smooth' });
  await vi.waitFor(() => expect(onEnd).toHaveBeenCalledOnce(), 3000);
  expect(scroller.scrollTop).toBe(300);

  touch('touchstart', 1);
  scroller.scrollTop = 400;
  await pause();
  expect(onEnd).toHaveBeenCalledOnce();
  // The scroller was remembered without a timer; lifting the finger starts one.
  touch('touchend', 0);
  await vi.waitFor(() => expect(onEnd).toHaveBeenCalledTimes(2));
  await pause();
  expect(onEnd).toHaveBeenCalledTimes(2);
});
