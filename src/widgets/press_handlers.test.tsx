/*
 * Checks that pressHandlers swallows the click that ends a long press, yet takes later clicks as
 * taps. It runs on real time, so the waits have to outlast the delays in the handlers.
 */
import { expect, test, vi } from 'vitest';
import { page as screen, userEvent } from 'vitest/browser';
import { testScreen } from '@/testing/test_screen';
import { pressHandlers } from './press_handlers';

test('only the click of a long press itself is no tap', async () => {
  const world = await testScreen();
  const [onTap, onLongPress] = [vi.fn(), vi.fn()];
  world.show(
    <div {...pressHandlers(onTap, onLongPress)}>
      <button type="button">卡片</button>
    </div>,
  );
  const card = screen.getByRole('button');
  await expect.element(card).toBeVisible();
  const element = card.element() as HTMLElement;
  // The calls add up over the test, so it waits for one more than before. The release then starts
  // the 300 ms in which a click still belongs to the press.
  const pressLong = async () => {
    const { length } = onLongPress.mock.calls;
    element.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
    await vi.waitFor(() => expect(onLongPress).toHaveBeenCalledTimes(length + 1));
    element.dispatchEvent(new PointerEvent('pointerup', { bubbles: true }));
  };
  await pressLong();
  element.click();
  expect(onTap).not.toHaveBeenCalled();

  // Most phones send no click.
  await pressLong();
  element.focus();
  // The keydown ends that time early, so the click the button makes of Enter counts.
  await userEvent.keyboard('{Enter}');
  expect(onTap).toHaveBeenCalledTimes(1);
  await pressLong();
  await new Promise((resolve) => setTimeout(resolve, 400));
  // As a screen reader does it.
  element.click();
  expect(onTap).toHaveBeenCalledTimes(2);
});
